import dns from 'node:dns';

/** Lets Node reach names such as app4.localhost, as browsers do. */
export function resolveLocalhosts(): void {
  const { lookup } = dns;
  const patched = (name: string, ...rest: unknown[]): void => {
    const host = name.endsWith('.localhost') ? '127.0.0.1' : name;
    (lookup as (...args: unknown[]) => void)(host, ...rest);
  };
  Object.assign(dns, { lookup: patched });
}
