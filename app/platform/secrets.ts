import { randomUUID } from 'expo-crypto';
import { pbkdf2 } from 'react-native-quick-crypto';

export const randomUuid: () => string = randomUUID;

/** PBKDF2 with SHA-256: 32 bytes as hexadecimal digits. */
export function pbkdf2Text(password: string, salt: string, iterations: number): Promise<string> {
  return new Promise((resolve, reject) => {
    pbkdf2(password, salt, iterations, 32, 'SHA-256', (error, key) => {
      if (error || !key) reject(error ?? new Error('no key derived'));
      else resolve(key.toString('hex'));
    });
  });
}
