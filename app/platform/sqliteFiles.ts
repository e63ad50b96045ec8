/** Nothing to prepare: a device creates the files of a database when it needs them. */
export function prepareSqliteFiles(): Promise<void> {
  return Promise.resolve();
}
