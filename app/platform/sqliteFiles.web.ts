/** Where SQLite keeps its files in the browser, whatever their names here. */
const FOLDER = 'expo-sqlite';
/** A database and its journal, and the two after a damaged one. */
const FILES = ['1', '2', '3', '4', '5', '6'];

/**
 * In the browser SQLite uses the files that it finds, and makes new ones only where there is none: a page closed in the
 * middle of its very first start would leave too few for good.
 */
export async function prepareSqliteFiles(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(FOLDER, { create: true });
  await Promise.all(FILES.map((name) => folder.getFileHandle(name, { create: true })));
}
