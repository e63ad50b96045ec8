/** Simulates Expo's native modules. */
import { documentDirectory, FileSystemDirectory, FileSystemFile } from './files';
import { call, engine, type Members, named, nothing, type Work } from './outside';
import { settings } from './renderer';

class EventEmitter {
  private readonly listeners = new Map<string, Set<Work>>();

  addListener(name: string, listener: Work): { remove: () => void } {
    const known = this.listeners.get(name) ?? new Set<Work>();
    this.listeners.set(name, known.add(listener));
    return { remove: () => known.delete(listener) };
  }

  emit(name: string, ...args: unknown[]): void {
    for (const listener of [...(this.listeners.get(name) ?? [])]) listener(...args);
  }
}
class SharedObject extends EventEmitter {
  release = nothing;
}
class SharedRef extends SharedObject {}
class NativeModule extends EventEmitter {}

interface SqlAnswer {
  columns: string[];
  rows: unknown[][];
  changes: number;
  lastInsertRowId: number;
}

/** As on a real device, `runAsync` returns the first row, and the others are fetched separately. */
class NativeStatement extends SharedObject {
  source = '';
  private answer?: SqlAnswer;

  async runAsync(_database: unknown, values: Record<string, unknown>): Promise<object> {
    this.answer = (await call('sql', { source: this.source, values: Object.values(values) })) as SqlAnswer;
    const { changes, lastInsertRowId, rows } = this.answer;
    return { changes, lastInsertRowId, firstRowValues: rows[0] ?? [] };
  }

  getAllAsync(): Promise<unknown[][]> {
    return Promise.resolve(this.answer?.rows.slice(1) ?? []);
  }

  getColumnNamesAsync(): Promise<string[]> {
    return Promise.resolve(this.answer?.columns ?? []);
  }

  finalizeAsync = (): Promise<void> => Promise.resolve();
}

class NativeDatabase extends SharedObject {
  initAsync = (): Promise<void> => Promise.resolve();
  closeAsync = (): Promise<void> => Promise.resolve();

  prepareAsync(statement: NativeStatement, source: string): Promise<void> {
    statement.source = source;
    return Promise.resolve();
  }
}

interface Reply {
  status: number;
  headers: [string, string][];
  text: string;
}

class NativeResponse extends SharedObject {
  reply: Reply = { status: -1, headers: [], text: '' };
  bodyUsed = false;
  url = '';
  redirected = false;
  statusText = '';

  get _rawHeaders(): [string, string][] {
    return this.reply.headers;
  }

  get status(): number {
    return this.reply.status;
  }

  text(): Promise<string> {
    return Promise.resolve(this.reply.text);
  }
}

class NativeRequest extends SharedObject {
  cancel = nothing;

  constructor(private readonly response: NativeResponse) {
    super();
  }

  async start(url: string, init: Members, body: Uint8Array | null): Promise<NativeResponse> {
    const text = body ? new TextDecoder().decode(body) : '';
    this.response.reply = (await call('fetch', { url, method: init.method, headers: init.headers, text })) as Reply;
    return this.response;
  }
}

class AudioPlayer extends SharedObject {
  replace = nothing;
  play = nothing;
  pause = nothing;
  remove = nothing;
  seekTo = (): Promise<void> => Promise.resolve();
}

const GRANTED = { granted: true, status: 'granted', canAskAgain: true, expires: 'never' };
const granted = (): Promise<object> => Promise.resolve(GRANTED);
const digits = (): string => String(Math.random()).slice(2, 14).padEnd(12, '0');
const randomUUID = (): string => `aaaaaaaa-bbbb-4ccc-8ddd-${digits()}`;

const MODULES: Readonly<Record<string, Members>> = {
  ExpoSQLite: {
    NativeDatabase,
    NativeStatement,
    ensureDatabasePathExistsAsync: () => Promise.resolve(),
    defaultDatabaseDirectory: '/data/user/0/app.caregiver/files/SQLite',
    bundledExtensions: {},
  },
  FileSystem: {
    FileSystemFile,
    FileSystemDirectory,
    documentDirectory,
  },
  ExpoFetchModule: { NativeRequest, NativeResponse },
  ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: () => Promise.resolve() },
  ExpoAsset: { downloadAsync: (url: string) => Promise.resolve(url) },
  ExpoCrypto: { randomUUID },
  ExpoCryptoAES: { EncryptionKey: SharedObject, SealedData: SharedObject },
  ExpoLocalization: {
    getCalendars: () => [{ calendar: 'gregory', timeZone: settings.zone, uses24hourClock: false, firstWeekday: 1 }],
    getLocales: () => [{ languageTag: 'en-US', languageCode: 'en', regionCode: 'US' }],
  },
  ExpoNetwork: {
    getNetworkStateAsync: () => Promise.resolve({ type: 'WIFI', isConnected: true, isInternetReachable: true }),
  },
  ExpoScreenOrientation: {},
  ExpoAudio: {
    AudioPlayer,
    AudioRecorder: SharedObject,
    AudioPlaylist: SharedObject,
    setAudioModeAsync: () => Promise.resolve(),
  },
};

/**
 * Modules whose missing members aren't reported, because the app also looks for some that such a device doesn't have.
 */
const INCOMPLETE = {
  ExpoDevice: {
    brand: 'Maker',
    modelName: 'Tablet',
    designName: 'tablet1',
    modelId: 'Tablet1,1',
    deviceName: 'Ward 3',
  },
  ExpoApplication: {
    nativeApplicationVersion: '4.0.0',
    nativeBuildVersion: '1',
    androidId: 'dd96dec43fb81c97',
    getIosIdForVendorAsync: () => Promise.resolve('5A0E2C4F-6B1D-4E8A-9C3F-7D2B1A0E9F84'),
  },
  ExpoCamera: { getCameraPermissionsAsync: granted, requestCameraPermissionsAsync: granted },
  ExponentConstants: { manifest: null, executionEnvironment: 'bare', statusBarHeight: 24 },
};

const modules: Members = {
  ...INCOMPLETE,
  ...Object.fromEntries(
    Object.entries(MODULES).map(([name, members]) => [name, named(name, Object.assign(new NativeModule(), members))]),
  ),
};

engine.expo = {
  EventEmitter,
  SharedObject,
  SharedRef,
  NativeModule,
  expoModulesCoreVersion: { version: '58.0.0', major: 58, minor: 0, patch: 0 },
  uuidv4: randomUUID,
  getViewConfig: () => ({
    validAttributes: {},
    directEventTypes: { topBarcodeScanned: { registrationName: 'onBarcodeScanned' } },
  }),
  modules,
};
