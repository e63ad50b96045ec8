import { Directory, File, Paths } from 'expo-file-system';
import { PermissionsAndroid, Platform } from 'react-native';

export interface TextFile {
  readonly name: string;
  /** When it was made (iOS) or last changed (Android), in milliseconds since 1970. */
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

/** Writes to a new file first, so that a failure leaves the old text intact. */
export async function writeTextFile(name: string, text: string): Promise<void> {
  const draft = fileNamed(`${name}.new`);
  await draft.write(text);
  await draft.move(fileNamed(name), { overwrite: true });
}

export function deleteTextFile(name: string): Promise<void> {
  fileNamed(name).delete();
  return Promise.resolve();
}

/** The app's folder in `Download`. Outside its own storage, the app can write only in existing folders. */
function downloads(): Directory {
  return new Directory('file:///storage/emulated/0/Download').createDirectory('Vyncourt');
}

/** Android only: the names of the files that are already in the app's download folder. */
export async function listDownloads(): Promise<string[]> {
  const entries = await Promise.resolve(downloads().list());
  return entries.map(({ name }) => name);
}

export async function copyToDownloads(name: string, target: string): Promise<void> {
  const text = await fileNamed(name).text();
  await downloads().createFile(target, 'text/plain').write(text);
}

export async function mayUseDownloads(): Promise<boolean> {
  // From Android 11 on an app may write its own files there without asking.
  if (Platform.OS !== 'android' || Platform.Version >= 30) return true;
  const { READ_EXTERNAL_STORAGE, WRITE_EXTERNAL_STORAGE } = PermissionsAndroid.PERMISSIONS;
  const answers = await PermissionsAndroid.requestMultiple([WRITE_EXTERNAL_STORAGE, READ_EXTERNAL_STORAGE]);
  return Object.values(answers).every((answer) => answer === PermissionsAndroid.RESULTS.GRANTED);
}

export async function openTextFile(name: string): Promise<void> {
  await File.preview(fileNamed(name));
}
