import { DEVICE_FILE_NAME, DeviceFile } from './deviceFile';
import { openConnection } from './sqliteConnection';

let opened: Promise<DeviceFile> | undefined;

/** The SQLite file of this installation, opened once for the process. */
export function deviceFile(): Promise<DeviceFile> {
  opened ??= openConnection(DEVICE_FILE_NAME)
    .then((connection) => DeviceFile.open(connection))
    .catch((error: unknown) => {
      // The next caller tries again: a browser page that is just closing still holds the file.
      opened = undefined;
      throw error;
    });
  return opened;
}
