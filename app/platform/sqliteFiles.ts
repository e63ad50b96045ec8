/** No-op, because devices create database files on demand. */
export function prepareSqliteFiles(): Promise<void> {
  return Promise.resolve();
}
