import { pbkdf2Sync } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, type SQLInputValue } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';

import { Engine, type Recording } from './Engine';
import { nativeSide } from './nativeSide';

/** A busy machine takes its time. */
const PATIENCE = 30_000;
const BETWEEN_LOOKS = 50;
/** In milliseconds, on the device's own clock. */
const BETWEEN_TAPS = 800;
/** What lies on top comes last. */
const MOST_LINES = 60;
export const ZONE = 'America/New_York';
const TABLET = { width: 1180, height: 820 };

type Files = Record<string, { text: string; time: number }>;

interface DeviceOptions {
  system: 'android' | 'ios';
  /** The app as it is bundled for that system. */
  bundle: string;
  /** Where its SQLite file lies. */
  folder: string;
  server: { restPort: number; graphqlPort: number };
  /** The program of the devices' own engine; else Node stands in for it. */
  engine?: string | undefined;
  files?: Files;
  /** Takes one recording for each start. */
  recordings?: Recording[];
}

interface News {
  files?: Files;
  failure?: string;
  /** Something native that the app looked for in vain. */
  missed?: string;
  log?: string;
  /** A toast, or a dialog of the system. */
  shown?: string;
  /** By a screen reader, though nobody has moved to it. */
  said?: string;
}

/** In milliseconds. */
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
 * A tablet without the tablet: the app's own bundle on React Native's own renderer, with a real SQLite file. The
 * native side is played by `native/` inside of the engine, and by this class where it needs a file or a network.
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

  /** Starts the app, also again after it was killed. */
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
    engine.runScript(nativeSide());
    // The app's own log is off in a bundle; failures that it catches are seen only there.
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

  /** Every server address of the app leads to this run's own server. */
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

  /** A line for whoever reads a recording. */
  mark(text: string): void {
    this.engine?.run(`print(${JSON.stringify(text)})`);
  }

  /** How long the engine was at work since it was last asked, and how long at most without a pause. */
  workDone(): Promise<Work> {
    return this.ask('workDone');
  }

  private ask<Answer>(command: string, ...args: unknown[]): Promise<Answer> {
    if (!this.engine) throw new Error('The app is not running.');
    return this.engine.ask(command, ...args);
  }

  /** Tries again until it works; a failure of the app ends the waiting. */
  private async until(what: string, attempt: () => boolean | Promise<boolean>): Promise<void> {
    const end = Date.now() + PATIENCE;
    while (!(await attempt()) || this.failure !== undefined) {
      if (this.failure !== undefined) throw new Error(`The app failed: ${this.failure}\n${this.traces()}`);
      if (Date.now() > end) throw new Error(`${what}. ${await this.describeScreen()}\n${this.traces()}`);
      await wait(BETWEEN_LOOKS);
    }
  }

  private async describeScreen(): Promise<string> {
    const lines = await this.screen();
    return `On the screen:\n  ${lines.slice(-MOST_LINES).join('\n  ')}`;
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

  /** A toast, or a dialog of the system. */
  seeShown(text: string): Promise<void> {
    return this.until(`Nobody was shown "${text}"`, () => this.shown.includes(text));
  }

  /** What a screen reader says by itself, once each time. */
  async hear(text: string): Promise<void> {
    const isSaidOnce = (): boolean => this.said.filter((said) => said === text).length === 1;
    await this.until(`"${text}" isn't said once`, isSaidOnce);
    this.said.length = 0;
  }

  /** Whoever looks at the screen first lets the app finish what it is doing. */
  private pause(): Promise<void> {
    return this.until('The app stays busy', () => this.ask('pause', BETWEEN_TAPS));
  }

  async tap(text: string): Promise<void> {
    await this.pause();
    await this.until(`No "${text}" to tap`, () => this.ask('tap', text, false));
  }

  /** The second tap of a double tap, as soon as this has come to lie under it. */
  tapAgain(text: string): Promise<void> {
    return this.until(`No "${text}" to tap`, () => this.ask('tap', text, true));
  }

  type(label: string, text: string): Promise<void> {
    return this.until(`No field "${label}"`, () => this.ask('type', label, text));
  }

  /** Presses "Next" on the keyboard. */
  next(): Promise<void> {
    return this.until('No field to go on from', () => this.ask('next'));
  }

  /** Turns a wheel. */
  choose(label: string, item: string): Promise<void> {
    return this.until(`No "${item}" to choose for "${label}"`, () => this.ask('choose', label, item));
  }

  scan(barcode: string): Promise<void> {
    return this.until('No camera to scan with', () => this.ask('scan', barcode));
  }

  async back(): Promise<void> {
    await this.pause();
    await this.until('The app stays busy', () => this.ask('back'));
  }
}

function runQuery(database: DatabaseSync, { source, values }: Query): object {
  const statement = database.prepare(source);
  statement.setReturnArrays(true);
  const rows = statement.all(...values);
  const written = database.prepare('SELECT changes() AS changes, last_insert_rowid() AS lastInsertRowId').get();
  return { rows, columns: statement.columns().map(({ name }) => name), ...written };
}
