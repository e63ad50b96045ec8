import { bytesToHex } from '@noble/hashes/utils.js';

export function randomUuid(): string {
  return crypto.randomUUID();
}

export async function pbkdf2Text(password: string, salt: string, iterations: number): Promise<string> {
  const bytes = new TextEncoder();
  const key = await crypto.subtle.importKey('raw', bytes.encode(password), 'PBKDF2', false, ['deriveBits']);
  const parameters = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes.encode(salt), iterations };
  return bytesToHex(new Uint8Array(await crypto.subtle.deriveBits(parameters, key, 256)));
}
