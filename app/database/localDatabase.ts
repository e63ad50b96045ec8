import { deviceFile } from '../platform/installation';
import { ObjectDatabase } from '../platform/objectDatabase';
import { databaseOption } from './databaseOption';

let opened: Promise<ObjectDatabase> | undefined;
let tellUnreadable: (() => void) | undefined;
const unreadable = new Set<string>();

/** Sets the callback that tells the user that a table can't be read. It is called once per table. */
export function onTableUnreadable(listener: () => void): void {
  tellUnreadable = listener;
}

function handleReadFailed(table: string): void {
  if (unreadable.has(table)) return;
  unreadable.add(table);
  tellUnreadable?.();
}

/** Returns the local database. Opens it on the first call. */
export function localDatabase(): Promise<ObjectDatabase> {
  opened ??= deviceFile()
    .then((file) => ObjectDatabase.open(file, databaseOption.types, databaseOption.schemaVersion))
    .then((database) => Object.assign(database, { onReadFailed: handleReadFailed }))
    .catch((error: unknown) => {
      opened = undefined;
      handleReadFailed(databaseOption.file);
      throw error;
    });
  return opened;
}
