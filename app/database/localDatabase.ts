import { deviceFile } from '../platform/installation';
import { ObjectDatabase } from '../platform/objectDatabase';
import { databaseOption } from './databaseOption';

let opened: Promise<ObjectDatabase> | undefined;

/** The object database of this installation; opening it again costs nothing. */
export function localDatabase(): Promise<ObjectDatabase> {
  opened ??= deviceFile()
    .then((file) => ObjectDatabase.open(file, databaseOption.types, databaseOption.schemaVersion))
    .catch((error: unknown) => {
      opened = undefined;
      throw error;
    });
  return opened;
}
