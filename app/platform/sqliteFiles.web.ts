/** Folder where SQLite keeps its files in the browser, regardless of the databases' names. */
const FOLDER = 'expo-sqlite';
/** Enough files for a database with its journal, and for others that replace damaged ones. */
const FILES = ['1', '2', '3', '4', '5', '6'];

/**
 * Creates SQLite's files in advance. In the browser, SQLite only creates its files if there are none yet. If the page
 * was closed during the very first start, it would be stuck with too few of them.
 */
export async function prepareSqliteFiles(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(FOLDER, { create: true });
  await Promise.all(FILES.map((name) => folder.getFileHandle(name, { create: true })));
}

/**
 * Ends SQLite's worker when somebody leaves the page and the browser keeps it in memory for the back button. Otherwise,
 * the worker would keep SQLite's files locked, and the app couldn't read them when it is opened again by its address.
 */
globalThis.Worker = new Proxy(Worker, {
  construct(Original, settings: ConstructorParameters<typeof Worker>) {
    const worker = new Original(...settings);
    window.addEventListener('pagehide', ({ persisted }) => {
      if (persisted) worker.terminate();
    });
    return worker;
  },
});

// The back button shows a kept page again, but its worker is gone, so the app must start again.
window.addEventListener('pageshow', ({ persisted }) => {
  if (persisted) window.location.reload();
});
