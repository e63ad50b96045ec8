import { DEVICE_FILE_NAME, DeviceFile } from './deviceFile';
import { deleteDatabase, openConnection } from './sqliteConnection';

/** SQLite's own words for a file that it can't read. */
const DAMAGED = /database disk image is malformed|file is not a database/;
/** Damage shows only where it is read. */
const READ_ALL: Readonly<Record<string, string>> = {
  row: 'SELECT total(length(body)) FROM row',
  setting: 'SELECT total(length(value)) FROM setting',
};

/** The only table of a file that was emptied after the next one had taken its place. */
const REPLACED = 'replaced';

const damaged = new Set<string>();

/** False where the file only leads on to the next one. */
async function readAll(file: DeviceFile): Promise<boolean> {
  const tables = await file.query<{ name: string }>('SELECT name FROM sqlite_master');
  for (const table of tables) {
    const sql = READ_ALL[table.name];
    if (sql) await file.query(sql);
  }
  return !tables.some(({ name }) => name === REPLACED);
}

/**
 * A damaged file is left as it is: somebody may still save what it holds. The next name takes its place, and every later
 * start comes the same way to the same file.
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

/** Removes what the damaged files still hold of earlier sessions. Their names stay, and lead on to the current file. */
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
    // The next caller tries again: a browser page that is just closing still holds the file.
    opened = undefined;
    throw error;
  });
  return opened;
}
