import { DEVICE_FILE_NAME, DeviceFile } from './deviceFile';
import { deleteDatabase, openConnection } from './sqliteConnection';

/** SQLite's own error messages for a file that it can't read. */
const DAMAGED = /database disk image is malformed|file is not a database/;
/** Reads every row, since damage is noticed only when the damaged part is read. */
const READ_ALL: Readonly<Record<string, string>> = {
  row: 'SELECT total(length(body)) FROM row',
  setting: 'SELECT total(length(value)) FROM setting',
};

/** The only table of a damaged file that was emptied. It says that the next file has replaced this one. */
const REPLACED = 'replaced';

const damaged = new Set<string>();

/** Reads the whole file, which throws if it is damaged. Returns false if the file was replaced by the next one. */
async function readAll(file: DeviceFile): Promise<boolean> {
  const tables = await file.query<{ name: string }>('SELECT name FROM sqlite_master');
  for (const table of tables) {
    const sql = READ_ALL[table.name];
    if (sql) await file.query(sql);
  }
  return !tables.some(({ name }) => name === REPLACED);
}

/**
 * Opens the first undamaged file. A damaged one is left as it is, since its contents may still be recovered, and the
 * file with the next number replaces it. Every later start finds the same file in the same way.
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

/** Deletes the contents of damaged files. The empty files stay, so that the next start finds the current one. */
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

/** The SQLite file of this installation, opened once for the process. */
export function deviceFile(): Promise<DeviceFile> {
  opened ??= openUndamaged().catch((error: unknown) => {
    // Let the next caller try again: a browser page that is just closing may still have the file open.
    opened = undefined;
    throw error;
  });
  return opened;
}
