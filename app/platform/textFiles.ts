import { Directory, File, Paths } from 'expo-file-system';
import { PermissionsAndroid, Platform } from 'react-native';

export interface TextFile {
  readonly name: string;
  /** Creation time on iOS, last modification on Android (ms since the epoch). */
  readonly time: number;
}

function fileNamed(name: string): File {
  return new File(Paths.document, name);
}

export async function listTextFiles(): Promise<TextFile[]> {
  const entries = await Promise.resolve(Paths.document.list());
  return entries
    .filter((entry) => entry instanceof File)
    .map((file) => {
      const { creationTime, modificationTime } = file.info();
      return { name: file.name, time: (Platform.OS === 'ios' ? creationTime : modificationTime) ?? 0 };
    });
}

export async function readTextFile(name: string): Promise<string | null> {
  const file = fileNamed(name);
  return file.exists ? file.text() : null;
}

/** Writes to a temporary file first, so that a failure leaves the old text intact. */
export async function writeTextFile(name: string, text: string): Promise<void> {
  const draft = fileNamed(`${name}.new`);
  await draft.write(text);
  await draft.move(fileNamed(name), { overwrite: true });
}

export function deleteTextFile(name: string): Promise<void> {
  fileNamed(name).delete();
  return Promise.resolve();
}

/**
 * Returns the app's folder in `Download`, and creates it if needed. This goes through the parent folder, because the
 * app can only write to existing folders outside its own storage.
 */
function downloads(): Directory {
  return new Directory('file:///storage/emulated/0/Download').createDirectory('Vyncourt');
}

/** Returns the names of the files in the app's download folder. Android only. */
export async function listDownloads(): Promise<string[]> {
  const entries = await Promise.resolve(downloads().list());
  return entries.map(({ name }) => name);
}

export async function copyToDownloads(name: string, target: string): Promise<void> {
  const text = await fileNamed(name).text();
  await downloads().createFile(target, 'text/plain').write(text);
}

export async function mayUseDownloads(): Promise<boolean> {
  // Since Android 11, apps can write their own files there without permission.
  if (Platform.OS !== 'android' || Platform.Version >= 30) return true;
  const { READ_EXTERNAL_STORAGE, WRITE_EXTERNAL_STORAGE } = PermissionsAndroid.PERMISSIONS;
  const answers = await PermissionsAndroid.requestMultiple([WRITE_EXTERNAL_STORAGE, READ_EXTERNAL_STORAGE]);
  return Object.values(answers).every((answer) => answer === PermissionsAndroid.RESULTS.GRANTED);
}

export async function openTextFile(name: string): Promise<void> {
  await File.preview(fileNamed(name));
}
