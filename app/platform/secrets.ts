import { randomUUID } from 'expo-crypto';
import { pbkdf2 } from 'react-native-quick-crypto';

export const randomUuid: () => string = randomUUID;

/** Derives a 32-byte key with PBKDF2 and SHA-256. Returns it as a hex string. */
export function pbkdf2Text(password: string, salt: string, iterations: number): Promise<string> {
  return new Promise((resolve, reject) => {
    pbkdf2(password, salt, iterations, 32, 'SHA-256', (error, key) => {
      if (error || !key) reject(error ?? new Error('no key derived'));
      else resolve(key.toString('hex'));
    });
  });
}
