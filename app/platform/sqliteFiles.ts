/** A device makes the files of a database as it needs them. */
export function prepareSqliteFiles(): Promise<void> {
  return Promise.resolve();
}
