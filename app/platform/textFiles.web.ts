import type { DeviceFile } from './deviceFile';
import { now } from './clock';
import { deviceFile } from './installation';
import type { TextFile } from './textFiles';

const SCHEMA =
  'CREATE TABLE IF NOT EXISTS text_file (name TEXT PRIMARY KEY, time INTEGER NOT NULL, body TEXT NOT NULL)';

/** Opens the app's database file, where the browser version stores text files as rows. */
async function files(): Promise<DeviceFile> {
  const file = await deviceFile();
  await file.commit([[SCHEMA, []]]);
  return file;
}

export async function listTextFiles(): Promise<TextFile[]> {
  return (await files()).query<TextFile>('SELECT name, time FROM text_file');
}

export async function readTextFile(name: string): Promise<string | null> {
  const found = await (await files()).query<{ body: string }>('SELECT body FROM text_file WHERE name = ?', [name]);
  return found[0]?.body ?? null;
}

export async function writeTextFile(name: string, text: string): Promise<void> {
  const file = await files();
  await file.commit([
    ['INSERT OR REPLACE INTO text_file (name, time, body) VALUES (?, ?, ?)', [name, now().getTime(), text]],
  ]);
}

export async function deleteTextFile(name: string): Promise<void> {
  await (await files()).commit([['DELETE FROM text_file WHERE name = ?', [name]]]);
}

/** Returns an empty list, because the browser itself keeps the names in its download folder unique. */
export function listDownloads(): Promise<string[]> {
  return Promise.resolve([]);
}

export async function copyToDownloads(name: string, target: string): Promise<void> {
  const text = await readTextFile(name);
  if (text === null) throw new Error('no such file');
  const address = URL.createObjectURL(new Blob([text], { type: 'text/plain' }));
  const link = document.createElement('a');
  link.href = address;
  link.download = target;
  link.click();
  URL.revokeObjectURL(address);
}

export function mayUseDownloads(): Promise<boolean> {
  return Promise.resolve(true);
}

export async function openTextFile(name: string): Promise<void> {
  await copyToDownloads(name, name);
}
