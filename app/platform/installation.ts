import { DEVICE_FILE_NAME, DeviceFile } from './deviceFile';
import { openConnection } from './sqliteConnection';

/** SQLite's own words for a file that it can't read. */
const DAMAGED = /database disk image is malformed|file is not a database/;
/** Damage shows only where it is read. */
const READ_ALL: Readonly<Record<string, string>> = {
  row: 'SELECT total(length(body)) FROM row',
  setting: 'SELECT total(length(value)) FROM setting',
};

async function readAll(file: DeviceFile): Promise<void> {
  for (const table of await file.query<{ name: string }>('SELECT name FROM sqlite_master')) {
    const sql = READ_ALL[table.name];
    if (sql) await file.query(sql);
  }
}

/**
 * A damaged file is left as it is: somebody may still save what it holds. The next name takes its place, and every later
 * start comes the same way to the same file.
 */
async function openUndamaged(number = 1): Promise<DeviceFile> {
  const connection = await openConnection(number === 1 ? DEVICE_FILE_NAME : `${DEVICE_FILE_NAME}-${number}`);
  try {
    const file = await DeviceFile.open(connection);
    await readAll(file);
    return file;
  } catch (error) {
    if (!DAMAGED.test(String(error))) throw error;
    await connection.close().catch(() => undefined);
    return openUndamaged(number + 1);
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
