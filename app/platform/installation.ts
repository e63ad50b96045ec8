import { DEVICE_FILE_NAME, DeviceFile } from './deviceFile';
import { deleteDatabase, openConnection } from './sqliteConnection';

/** SQLite's error messages for a damaged file. */
const DAMAGED = /database disk image is malformed|file is not a database/;
/** Queries that read all rows, keyed by table. SQLite only detects damage when it reads the damaged part. */
const READ_ALL: Readonly<Record<string, string>> = {
  row: 'SELECT total(length(body)) FROM row',
  setting: 'SELECT total(length(value)) FROM setting',
};

/** Name of the only table in a damaged file that was emptied. It marks the file as replaced by the next one. */
const REPLACED = 'replaced';

const damaged = new Set<string>();

/** Reads the whole file. Throws if it is damaged. Returns false if it was replaced by the next file. */
async function readAll(file: DeviceFile): Promise<boolean> {
  const tables = await file.query<{ name: string }>('SELECT name FROM sqlite_master');
  for (const table of tables) {
    const sql = READ_ALL[table.name];
    if (sql) await file.query(sql);
  }
  return !tables.some(({ name }) => name === REPLACED);
}

/**
 * Opens the first undamaged file. A damaged file is left untouched, because its contents may still be recoverable, and
 * is replaced by the file with the next number. Later starts find the replacement in the same way.
 */
async function openUndamaged(number = 1): Promise<DeviceFile> {
  const name = number === 1 ? DEVICE_FILE_NAME : `${DEVICE_FILE_NAME}-${number}`;
  const connection = await openConnection(name);
  try {
    const file = await DeviceFile.open(connection);
    if (await readAll(file)) return file;
  } catch (error) {
    if (!DAMAGED.test(String(error))) throw error;
    damaged.add(name);
  }
  await connection.close().catch(() => undefined);
  return openUndamaged(number + 1);
}

/** Deletes the contents of damaged files. Keeps the empty files, so that the next start finds the current one. */
export async function emptyDamagedFiles(): Promise<void> {
  for (const name of damaged) {
    await deleteDatabase(name);
    const connection = await openConnection(name);
    await connection.run(`CREATE TABLE ${REPLACED} (id INTEGER)`);
    await connection.close();
    damaged.delete(name);
  }
}

let opened: Promise<DeviceFile> | undefined;

/** Returns the installation's SQLite file, which is opened once per process. */
export function deviceFile(): Promise<DeviceFile> {
  opened ??= openUndamaged().catch((error: unknown) => {
    // Let the next caller retry: a browser page that is just closing may still have the file open.
    opened = undefined;
    throw error;
  });
  return opened;
}
