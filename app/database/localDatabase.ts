import { deviceFile } from '../platform/installation';
import { ObjectDatabase } from '../platform/objectDatabase';
import { databaseOption } from './databaseOption';

let opened: Promise<ObjectDatabase> | undefined;
let tellUnreadable: (() => void) | undefined;
const unreadable = new Set<string>();

/** The user must hear of what can't be read, whatever a screen makes of it: once for each table. */
export function onTableUnreadable(listener: () => void): void {
  tellUnreadable = listener;
}

function handleReadFailed(table: string): void {
  if (unreadable.has(table)) return;
  unreadable.add(table);
  tellUnreadable?.();
}

/** The object database of this installation; opening it again costs nothing. */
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
