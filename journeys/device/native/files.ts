/** Simulates the device's file system. */
import { tell } from './outside';
import { settings } from './renderer';

const OWN = 'file:///data/user/0/app.caregiver/';
export const documentDirectory = `${OWN}files/`;

const files = new Map(Object.entries(settings.files));
const folders = new Set([documentDirectory, 'file:///storage/emulated/0/Download/']);

const asFolder = (uri: string): string => uri.replace(/\/*$/, '/');

/** Throws if the app has no access. Outside its own folders, it can only use existing files and folders. */
function checkPermission(uri: string): void {
  if (!uri.startsWith(OWN) && !files.has(uri) && !folders.has(asFolder(uri))) {
    throw new Error(`Missing permission for ${uri}`);
  }
}

/** Sends the files to the host process, so that they survive a restart of the app. */
const keep = (): void => tell({ files: Object.fromEntries(files) });

export class FileSystemFile {
  constructor(public uri: string) {}

  validatePath(): void {
    // All paths are valid here.
  }

  get exists(): boolean {
    return files.has(this.uri);
  }

  private get content(): { text: string; time: number } {
    const found = files.get(this.uri);
    if (!found) throw new Error(`no file ${this.uri}`);
    return found;
  }

  info(): object {
    const { time } = this.content;
    return { exists: true, uri: this.uri, modificationTime: time, creationTime: time };
  }

  text(): Promise<string> {
    return Promise.resolve(this.content.text);
  }

  write(text: string): Promise<void> {
    checkPermission(this.uri);
    files.set(this.uri, { text, time: Date.now() });
    keep();
    return Promise.resolve();
  }

  move(target: FileSystemFile): Promise<void> {
    checkPermission(target.uri);
    files.set(target.uri, this.content);
    files.delete(this.uri);
    this.uri = target.uri;
    keep();
    return Promise.resolve();
  }

  /** Always fails, because there is no other app that could show the file. */
  preview(): Promise<void> {
    return Promise.reject(new Error(`no preview of ${this.uri}`));
  }

  delete(): void {
    files.delete(this.uri);
    keep();
  }
}

export class FileSystemDirectory {
  constructor(readonly uri: string) {}

  validatePath(): void {
    // All paths are valid here.
  }

  createDirectory(name: string): FileSystemDirectory {
    checkPermission(this.uri);
    const uri = `${asFolder(this.uri)}${name}/`;
    folders.add(uri);
    return new FileSystemDirectory(uri);
  }

  createFile(name: string): FileSystemFile {
    checkPermission(this.uri);
    const uri = `${asFolder(this.uri)}${encodeURI(name)}`;
    files.set(uri, { text: '', time: Date.now() });
    return new FileSystemFile(uri);
  }

  listAsRecords(): object[] {
    checkPermission(this.uri);
    const start = asFolder(this.uri);
    return [...files.keys()]
      .filter((uri) => uri.startsWith(start) && !uri.slice(start.length).includes('/'))
      .map((uri) => ({ isDirectory: false, uri }));
  }
}
