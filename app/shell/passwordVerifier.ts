import { pbkdf2Text, randomUuid } from '../platform/secrets';

const ITERATIONS = 100_000;

/**
 * Creates the text that the device stores to verify the password later: the iteration count, the salt and the salted
 * hash.
 */
export async function createPasswordVerifier(password: string): Promise<string> {
  const salt = randomUuid();
  return `${ITERATIONS}.${salt}.${await pbkdf2Text(password, salt, ITERATIONS)}`;
}

export async function isPasswordOf(verifier: string | null | undefined, password: string): Promise<boolean> {
  const [count, salt, hash] = (verifier ?? '').split('.');
  const iterations = Number(count);
  if (!salt || !hash || !Number.isInteger(iterations) || iterations < 1) return false;
  return (await pbkdf2Text(password, salt, iterations)) === hash;
}
