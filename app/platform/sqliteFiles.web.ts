/** The folder in which SQLite keeps its files in the browser, whatever the databases are called. */
const FOLDER = 'expo-sqlite';
/** Enough for a database with its journal, and for others that replace damaged ones. */
const FILES = ['1', '2', '3', '4', '5', '6'];

/**
 * Creates SQLite's files in advance. In the browser, SQLite creates files only if it finds none. If the page were
 * closed during the very first start, there would be too few from then on.
 */
export async function prepareSqliteFiles(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(FOLDER, { create: true });
  await Promise.all(FILES.map((name) => folder.getFileHandle(name, { create: true })));
}
