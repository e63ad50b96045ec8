import {
  copyToDownloads,
  deleteTextFile,
  listDownloads,
  listTextFiles,
  readTextFile,
  type TextFile,
  writeTextFile,
} from '../platform/textFiles';
import { now } from '../platform/clock';
import { parseJSON } from '../shell/commonUtils';
import { isIOS } from '../shell/deviceUtils';

const RECORD_FILE = 'fileRecord.json';

/** When the list was last closed, and which files were copied, keyed by their timestamp. */
type FileRecord = Readonly<Record<string, number | boolean | undefined>> & { lastTimeOpen?: number };

export interface DumpFile extends TextFile {
  /** Whether the file can be deleted: it was copied or, on iOS, already existed when the list was last closed. */
  canDelete: boolean;
}

async function readRecord(): Promise<FileRecord> {
  return parseJSON<FileRecord | null>(await readTextFile(RECORD_FILE).catch(() => null)) ?? {};
}

async function addToRecord(members: FileRecord): Promise<void> {
  await writeTextFile(RECORD_FILE, JSON.stringify({ ...(await readRecord()), ...members }));
}

const isTextFile = ({ name }: TextFile): boolean => name.indexOf('.txt') > 0;

export async function listDumpNames(): Promise<string[]> {
  return (await listTextFiles()).filter(isTextFile).map(({ name }) => name);
}

/** Returns the text files on the device, newest first. */
export async function listDumpFiles(): Promise<DumpFile[]> {
  const files = (await listTextFiles()).filter(isTextFile).sort((a, b) => b.time - a.time);
  const record = await readRecord();
  return files.map((file) => ({
    ...file,
    canDelete: isIOS ? (record.lastTimeOpen ?? 0) > file.time : record[String(file.time)] === true,
  }));
}

export function noteClosed(): Promise<void> {
  return addToRecord({ lastTimeOpen: now().getTime() });
}

/** Returns a name that isn't taken yet by adding a number: "log.txt", "log 1.txt", "log 2.txt". */
function freeName(name: string, taken: readonly string[]): string {
  if (!taken.includes(name)) return name;
  const [start = ''] = name.split('.');
  const [stem = '', count = '0'] = start.split(' ');
  return freeName(`${stem} ${(Number.parseInt(count, 10) || 0) + 1}.txt`, taken);
}

/** Copies a file to the device's download folder. Returns its name there, which may have a number added. */
export async function downloadDump({ name, time }: TextFile): Promise<string> {
  const target = freeName(name, await listDownloads());
  await copyToDownloads(name, target);
  await addToRecord({ [String(time)]: true });
  return target;
}

export const deleteDump = deleteTextFile;
