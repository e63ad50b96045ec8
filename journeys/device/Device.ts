import { pbkdf2Sync } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, type SQLInputValue } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';

import { Engine, type Recording } from './Engine';
import { nativeSide } from './nativeSide';

/** Timeout in ms, long enough for a busy machine. */
const TIMEOUT = 120_000;
const CHECK_INTERVAL = 50;
/** Pause between two taps in ms, on the device's own clock. */
const BETWEEN_TAPS = 800;
/** Maximum number of screen lines in an error message. Only the last lines are shown, because they are on top. */
const MAX_LINES = 60;
export const ZONE = 'America/New_York';
const TABLET = { width: 1180, height: 820 };

type Files = Record<string, { text: string; time: number }>;

interface DeviceOptions {
  system: 'android' | 'ios';
  /** Path of the app's bundle for this system. */
  bundle: string;
  /** Folder for the SQLite file. */
  folder: string;
  server: { restPort: number; graphqlPort: number };
  /** Path of the JavaScript engine that real devices use. Defaults to Node. */
  engine?: string | undefined;
  files?: Files;
  /** Receives one recording for each start of the app. */
  recordings?: Recording[];
}

interface News {
  files?: Files;
  failure?: string;
  /** Native module or function that the app tried to use but that isn't simulated. */
  missed?: string;
  log?: string;
  /** Text of a toast or system dialog. */
  shown?: string;
  /** Announcement for screen readers. */
  said?: string;
}

/** How long the engine was busy, in ms. */
export interface Work {
  total: number;
  longest: number;
}

interface Query {
  source: string;
  values: SQLInputValue[];
}

interface Request {
  url: string;
  method: string;
  headers: [string, string][];
  text: string;
}

interface Key {
  password: number[];
  salt: number[];
  iterations: number;
  length: number;
  digest: string;
}

function deriveKey({ password, salt, iterations, length, digest }: Key): number[] {
  return [...pbkdf2Sync(Uint8Array.from(password), Uint8Array.from(salt), iterations, length, digest)];
}

/**
 * Simulated tablet. It runs the app's real bundle with React Native's real renderer and a real SQLite file. The native
 * side is simulated by `native/` inside the engine, and by this class where it needs files or the network.
 */
export class Device {
  files: Files;
  private engine: Engine<News> | undefined;
  private database: DatabaseSync | undefined;
  private failure: string | undefined;
  private readonly shown: string[] = [];
  private readonly said: string[] = [];
  private readonly log: string[] = [];
  private readonly missed = new Set<string>();

  constructor(private readonly options: DeviceOptions) {
    this.files = options.files ?? {};
  }

  /** Starts the app. Can be called again after `kill`. */
  async start(): Promise<void> {
    const { engine: program, system, bundle, folder, recordings } = this.options;
    const database = new DatabaseSync(join(folder, 'app.db'));
    const works = {
      sql: (query: Query) => runQuery(database, query),
      fetch: (request: Request) => this.fetch(request),
      deriveKey,
    };
    const recording = recordings && { told: [], said: [] };
    if (recording) recordings.push(recording);
    const engine = new Engine<News>({ program, zone: ZONE, works, onNews: this.handleNews, recording });
    Object.assign(this, { engine, database });
    engine.run(`__settings = ${JSON.stringify({ ...TABLET, system, zone: ZONE, files: this.files })}`);
    // Record the times that the app gets, unless this is a replay, which already knows them.
    if (recording) engine.run('globalThis.__times ??= []');
    engine.runScript(nativeSide());
    // Enable the app's log, which is disabled in a bundle. Errors that the app catches only appear there.
    engine.runScript(readFileSync(bundle, 'utf8').replace('enableDevLogs: false', 'enableDevLogs: true'));
    await engine.ask('start');
  }

  async kill(): Promise<void> {
    await this.engine?.kill();
    this.database?.close();
    Object.assign(this, { engine: undefined, database: undefined });
  }

  private handleNews = ({ files, failure, missed, log, shown, said }: News): void => {
    if (files) this.files = files;
    if (missed !== undefined) this.missed.add(missed);
    if (log !== undefined) this.log.push(log);
    if (shown !== undefined) this.shown.push(shown);
    if (said !== undefined) this.said.push(said);
    this.failure ??= failure;
  };

  /** Executes a request of the app. All server addresses are routed to this run's own server. */
  private async fetch({ url, method, headers, text }: Request): Promise<object> {
    const { host, port, pathname, search } = new URL(url);
    const { restPort, graphqlPort } = this.options.server;
    const response = await fetch(`http://127.0.0.1:${port === '3010' ? graphqlPort : restPort}${pathname}${search}`, {
      method,
      headers: [...headers, ['x-forwarded-host', host]],
      ...(text && { body: text }),
    });
    return { status: response.status, headers: [...response.headers], text: await response.text() };
  }

  /** Adds a line of text to the recording. */
  mark(text: string): void {
    this.engine?.run(`print(${JSON.stringify(text)})`);
  }

  /** Returns how long the engine was busy since the last call: in total, and the longest time without a pause. */
  workDone(): Promise<Work> {
    return this.ask('workDone');
  }

  private ask<Answer>(command: string, ...args: unknown[]): Promise<Answer> {
    if (!this.engine) throw new Error('The app is not running.');
    return this.engine.ask(command, ...args);
  }

  /** Retries an attempt until it succeeds. Throws after a timeout or if the app fails. */
  private async until(what: string, attempt: () => boolean | Promise<boolean>): Promise<void> {
    const end = Date.now() + TIMEOUT;
    while (!(await attempt()) || this.failure !== undefined) {
      if (this.failure !== undefined) throw new Error(`The app failed: ${this.failure}\n${this.traces()}`);
      if (Date.now() > end) throw new Error(`${what}. ${await this.describeScreen()}\n${this.traces()}`);
      await wait(CHECK_INTERVAL);
    }
  }

  private async describeScreen(): Promise<string> {
    const lines = await this.screen();
    return `On the screen:\n  ${lines.slice(-MAX_LINES).join('\n  ')}`;
  }

  private traces(): string {
    const missed = [...this.missed].join(', ') || 'nothing';
    const said = this.said.join(', ') || 'nothing';
    return `Looked for in vain on the native side: ${missed}\nSaid: ${said}\nLog:\n  ${this.log.slice(-10).join('\n  ')}`;
  }

  private screen(): Promise<string[]> {
    return this.ask('screen');
  }

  see(text: string): Promise<void> {
    return this.until(`No "${text}" to see`, async () => (await this.screen()).some((line) => line.includes(text)));
  }

  /** Waits for a toast or a system dialog with this text. */
  seeShown(text: string): Promise<void> {
    return this.until(`Nobody was shown "${text}"`, () => this.shown.includes(text));
  }

  /** Waits until this text has been announced to screen readers. It must be announced exactly once. */
  async hear(text: string): Promise<void> {
    const isSaidOnce = (): boolean => this.said.filter((said) => said === text).length === 1;
    await this.until(`"${text}" isn't said once`, isSaidOnce);
    this.said.length = 0;
  }

  /** Waits until the app has finished what it is doing, as a caregiver would before the next tap. */
  private pause(): Promise<void> {
    return this.until('The app stays busy', () => this.ask('pause', BETWEEN_TAPS));
  }

  async tap(text: string): Promise<void> {
    await this.pause();
    await this.until(`No "${text}" to tap`, () => this.ask('tap', text, false));
  }

  /** Simulates the second tap of a double tap: taps the same place again as soon as `text` appears. */
  tapAgain(text: string): Promise<void> {
    return this.until(`No "${text}" to tap`, () => this.ask('tap', text, true));
  }

  /** Simulates a tap that was meant for a list but hits a button, because the keyboard has just moved it there. */
  tapRaised(text: string): Promise<void> {
    return this.until(`No "${text}" to tap`, () => this.ask('tapRaised', text));
  }

  /** Simulates a double tap on a text field. The second tap hits the button that the keyboard has moved there. */
  async tapTwice(label: string, text: string): Promise<void> {
    await this.pause();
    await this.until(`No "${label}" or "${text}" to tap`, () => this.ask('tapTwice', label, text));
    await this.pause();
  }

  type(label: string, text: string): Promise<void> {
    return this.until(`No field "${label}"`, () => this.ask('type', label, text));
  }

  /** Presses "Next" on the keyboard. */
  next(): Promise<void> {
    return this.until('No field to go on from', () => this.ask('next'));
  }

  /** Selects an item in a picker wheel. */
  choose(label: string, item: string): Promise<void> {
    return this.until(`No "${item}" to choose for "${label}"`, () => this.ask('choose', label, item));
  }

  scan(barcode: string): Promise<void> {
    return this.until('No camera to scan with', () => this.ask('scan', barcode));
  }

  async back(): Promise<void> {
    await this.pause();
    await this.ask('back');
  }

  /** Turns the screen off. Only for Android. */
  async turnOff(): Promise<void> {
    await this.pause();
    await this.ask('turnOff');
  }
}

function runQuery(database: DatabaseSync, { source, values }: Query): object {
  const statement = database.prepare(source);
  statement.setReturnArrays(true);
  const rows = statement.all(...values);
  const written = database.prepare('SELECT changes() AS changes, last_insert_rowid() AS lastInsertRowId').get();
  return { rows, columns: statement.columns().map(({ name }) => name), ...written };
}
