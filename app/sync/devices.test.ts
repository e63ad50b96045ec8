import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import type { Row, Table } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import type { SqliteConnection } from '../platform/sqliteConnection';
import type { Device, Work } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

/** One run of the app on a device. After the app is killed, pending database and network calls never return. */
interface Run {
  file: string;
  isKilled: boolean;
  connections: SqliteConnection[];
  requests: Promise<unknown>[];
}

const runs = await vi.hoisted(async () => {
  const { AsyncLocalStorage } = await import('node:async_hooks');
  return new AsyncLocalStorage<Run>();
});
const never = new Promise<never>(() => undefined);
const whileAlive =
  <Arguments extends unknown[], Result>(run: Run | undefined, work: (...given: Arguments) => Promise<Result>) =>
  async (...given: Arguments): Promise<Result> => {
    if (run?.isKilled) return never;
    const result = await work(...given).catch((error: unknown) =>
      run?.isKilled ? never : Promise.reject(error as Error),
    );
    return run?.isKilled ? never : result;
  };

vi.mock('../platform/sqliteConnection', async (importOriginal) => {
  const { openConnection } = await importOriginal<typeof import('../platform/sqliteConnection')>();
  return {
    openConnection: async (): Promise<SqliteConnection> => {
      const run = runs.getStore() as Run;
      const connection = await openConnection(run.file);
      run.connections.push(connection);
      return {
        run: whileAlive(run, (sql, values) => connection.run(sql, values)),
        all: whileAlive(run, (sql, values) => connection.all(sql, values)),
        close: () => connection.close(),
      };
    },
  };
});

/** The random day is reproducible. Set the environment variable SEED for a different one and STEPS for a longer one. */
const SEED = Number(process.env.SEED ?? 1);
const STEPS = Number(process.env.STEPS ?? 80);

let state = SEED;
/** Returns a pseudorandom number from 0 to 1, based on the seed. */
function random(): number {
  state = (state + 0x6d2b79f5) | 0;
  let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
}
const pick = <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(random() * items.length)];
const happens = (chance: number): boolean => random() < chance;

const MEDICATION: readonly Work[] = [
  'given',
  'corrected',
  'notGiven',
  'attempted',
  'asNeeded',
  'removed',
  'refill',
  'note',
];
const FAULTS: readonly Fault[] = [
  { lost: true },
  { broken: true },
  { status: 503 },
  { status: 500, answer: { errors: [{ message: 'Failed' }] } },
  { answer: { message: 'No room' } },
];

/**
 * Recordings that two caregivers may make for the same dose. The test only checks that all devices agree, not who wins.
 */
const SHARED: readonly Work[] = ['given', 'notGiven', 'attempted'];
const COUNTED_ORDERS = [1, 2];
const DELIVERED = 30;
const PULSE = '72';

const UPLOADS = ['/emarSyncUploadAPI', '/vynSchedulePutAPI'];

let folder: string;
let server: RunningServer;
const onServer = (table: Table, field: string, value: unknown): Row[] =>
  server.control.rows(table).filter((row) => row[field] === value);

/** Adds a pharmacy delivery to the server's current balance. */
function bookDelivery(): void {
  const { store } = server.control.world;
  const [last, ...others] = onServer('Med_Count_Log', 'Most_Current', true);
  if (!last || others.length > 0) return;
  const { Res_Med_ID, Group_Res_Med_ID, Rx_Number, When, Qty_Remaining: Previous_Remaining } = last;
  store.put('Med_Count_Log', { ...last, Most_Current: false });
  store.put('Med_Count_Log', {
    ...{ Res_Med_ID, Group_Res_Med_ID, Rx_Number, When, Most_Current: true, Previous_Remaining },
    ...{ Adjust_Qty: DELIVERED, Qty_Remaining: Number(Previous_Remaining) + DELIVERED, Qty_Dispensed: DELIVERED },
  });
}

/**
 * Whether the server's balance matches its log. It may not for a while, because a removal is uploaded before the new
 * balance.
 */
function isBookRight(): boolean {
  const left = server.control.rows('Med_Count_Log').reduce((sum, row) => sum + Number(row.Adjust_Qty), 0);
  const current = onServer('Med_Count_Log', 'Most_Current', true);
  return current.length === 1 && current[0]?.Qty_Remaining === left;
}

/** Simulates the office: it changes an order or deletes one whose supply isn't counted, and may book a delivery. */
function workInTheOffice(step: number): void {
  const { store } = server.control.world;
  if (happens(0.3)) bookDelivery();
  const order = pick(store.rows('Res_Medications'));
  if (order && [3, 4].includes(order.Res_Med_ID as number) && happens(0.2)) {
    store.remove('Res_Medications', order.Res_Med_ID);
  } else if (order) {
    store.put('Res_Medications', { ...order, Dosage: `${step} mg` });
  }
}

/** Simulates a colleague who unlocks all schedules. Devices that are still in use then lock theirs again. */
function unlockSchedules(): void {
  const { store } = server.control.world;
  for (const row of store.rows('Med_Provider_Schedule')) {
    store.put('Med_Provider_Schedule', { ...row, Checked_Out: false });
  }
}

/** Saves every row on the server again, so that the next download includes all of them. */
function touchEverything(): void {
  const { store } = server.control.world;
  for (const table of ['Med_Delivery', 'Res_Medications', 'Med_Count_Log', 'Schedule'] as const) {
    for (const row of store.rows(table)) store.put(table, row);
  }
}

/** The latest recording for a key. */
interface Recording {
  work: Work;
  note: string;
  /** Whether the tablet has changed to another provider since. Only the server must still have the recording then. */
  isLeft?: boolean;
}

function checkOnServer(key: string, { work, note }: Recording, isWaiting: boolean): void {
  const label = `${work} ${note} ${key}`;
  const sent = [
    ...onServer('Med_Delivery', 'Note', note),
    ...onServer('Heedwell', 'H4L_Note', note),
    ...server.control.rows('Schedule').filter((row) => (row.Service_Received as Row | undefined)?.Note === note),
  ];
  // Dose and service IDs can be equal, because the server numbers each table separately.
  const counts = work === 'service' ? [] : onServer('Med_Count_Log', 'Med_Delivery_UUID', key);
  if (isWaiting) {
    expect(
      [sent.length, counts.length].every((number) => number <= 1),
      label,
    ).toBe(true);
    return;
  }
  expect(sent, label).toHaveLength(1);
  const isGiven = ['given', 'corrected', 'asNeeded'].includes(work);
  const isCounted = isGiven && COUNTED_ORDERS.includes(Number(sent[0]?.Res_Med_ID));
  expect(counts, label).toHaveLength(isCounted ? 1 : 0);
  if (!isGiven) return;
  expect(onServer('Res_Vitals', 'Res_Vitals_UUID', sent[0]?.Res_Vitals_UUID), label).toMatchObject([{ Pulse: PULSE }]);
}

class Tablet {
  readonly recordings = new Map<string, Recording>();
  private run: Run = { file: '', isKilled: true, connections: [], requests: [] };
  private app!: typeof import('../testing/device');
  private device!: Device;

  constructor(
    private readonly user: string,
    private provider: number | 'services',
  ) {}

  async start(isNew = false): Promise<void> {
    this.run = { file: join(folder, this.user), isKilled: false, connections: [], requests: [] };
    vi.resetModules();
    await this.do(async () => {
      // Only import this once. A later import would return the app of the tablet that was started last.
      this.app = await import('../testing/device');
      const { chooseProvider, Device, firstDownload } = this.app;
      const cloudHost = `http://localhost:${server.restPort}`;
      if (isNew) await firstDownload(await chooseProvider(cloudHost, this.user, this.provider));
      this.device = await Device.start(cloudHost);
    });
  }

  private do<Result>(work: () => Promise<Result>): Promise<Result> {
    return runs.run(this.run, work);
  }

  async kill(): Promise<void> {
    this.run.isKilled = true;
    for (const connection of this.run.connections) await connection.close();
    // Let the server finish pending requests, as it would before anyone reopens the app.
    await Promise.allSettled(this.run.requests);
  }

  async record(number: number): Promise<void> {
    const note = `${this.user} ${number}`;
    if (this.provider !== 'services' && happens(0.3)) {
      await this.do(() => this.device.record(pick(SHARED) as Work, note, pick, true));
      return;
    }
    const work = this.provider === 'services' ? 'service' : (pick(MEDICATION) as Work);
    const key = await this.do(() => this.device.record(work, note, pick));
    if (key !== undefined) this.recordings.set(`${work === 'refill' ? 'refill ' : ''}${key}`, { work, note });
  }

  /** Records a dose that several providers share. It is the same dose on every call. */
  recordShared = (work: Work, note: string): Promise<string | undefined> =>
    this.do(() => this.device.record(work, note, ([first]) => first, true));

  /** Changes to another provider during the day, after everything was uploaded. */
  async changeProvider(provider: number): Promise<void> {
    await this.do(async () => {
      expect(await this.app.changeProvider(provider)).toBe(true);
      this.device = await this.app.Device.start(`http://localhost:${server.restPort}`);
    });
    this.provider = provider;
    for (const recording of this.recordings.values()) recording.isLeft = true;
  }

  sync = (): Promise<boolean> => this.do(() => this.device.sync());
  hasUnsentWork = (): Promise<boolean> => this.do(() => this.device.hasUnsentWork());
  isRemovalWaiting = (): Promise<boolean> => this.do(() => this.device.isRemovalWaiting());
  pass = () => this.do(() => this.device.pass());
  balance = () => this.do(() => this.device.balance());

  /**
   * Checks that each recording is unchanged on the device. It must also be on the server exactly once, unless it is
   * still waiting.
   */
  async check(): Promise<void> {
    for (const [key, recording] of this.recordings) {
      const { work, note, isLeft = false } = recording;
      const label = `${work} ${note} ${key}`;
      const rows = await this.do(() => this.device.rowsWith(note));
      if (work === 'removed') {
        const isWaiting = await this.do(() => this.device.isRemovalWaiting(key));
        expect(isWaiting || onServer('Med_Delivery', 'UUID', key).length === 0, label).toBe(true);
        expect(await this.do(() => this.device.hasDose(key)), label).toBe(false);
      } else if (work === 'refill') {
        const [order] = onServer('Res_Medications', 'Res_Med_ID', Number(key.slice('refill '.length)));
        expect(!order || order.Needs_Refill === true || (await this.hasUnsentWork()), label).toBe(true);
      } else if (isLeft) {
        checkOnServer(key, recording, false);
      } else {
        expect(rows, label).toEqual([{ key, isWaiting: expect.any(Boolean) as boolean }]);
        checkOnServer(key, recording, rows[0]?.isWaiting === true);
      }
    }
  }
}

beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (...given: Parameters<typeof fetch>) => {
    const run = runs.getStore();
    return whileAlive(run, () => {
      const answer = fetch(...given);
      run?.requests.push(answer);
      return answer;
    })();
  });
});
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'devices-'));
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
});
afterEach(async () => {
  await server.stop();
  rmSync(folder, { recursive: true });
});
afterAll(() => {
  vi.unstubAllGlobals();
});

it(`never loses, duplicates or overwrites a recording, whatever fails (SEED=${SEED})`, async () => {
  const [ann, ben, cleo] = [new Tablet('ann', 1), new Tablet('ben', 2), new Tablet('cleo', 'services')];
  const tablets = [ann, ben, cleo];
  let annsProvider = 1;
  for (const tablet of tablets) await tablet.start(true);
  for (const tablet of tablets) expect(await tablet.sync()).toBe(true);
  const asked = server.control.requests.map(({ kind }) => kind);
  const kinds = [...new Set([...asked, 'DeleteMedDelivery'])].filter((kind) => kind !== '/login');

  for (let step = 0; step < STEPS; step += 1) {
    const tablet = pick(tablets) as Tablet;
    if (happens(0.2)) workInTheOffice(step);
    if (happens(0.1)) unlockSchedules();
    if (happens(0.5)) {
      await tablet.record(step);
      continue;
    }
    const refused = happens(0.2) ? pick([...tablet.recordings.keys()]) : undefined;
    if (refused !== undefined) server.control.refuse([refused]);
    if (happens(0.5)) server.control.fail({ ...pick(FAULTS), kind: pick(happens(0.4) ? UPLOADS : kinds) });
    if (happens(0.3)) touchEverything();
    const isDisturbed = happens(0.4);
    if (isDisturbed) for (const kind of UPLOADS) server.control.fail({ kind, delay: 20 });
    const running = tablet.sync();
    if (isDisturbed) {
      await wait(random() * 40);
      await tablet.record(step);
    }
    if (happens(0.3)) {
      await wait(random() * 30);
      await tablet.kill();
      await tablet.start();
    } else if ((await running) && !isDisturbed && refused === undefined) {
      // If the server refuses a removal, the removal keeps waiting, but everything else is uploaded.
      expect(await tablet.hasUnsentWork()).toBe(await tablet.isRemovalWaiting());
      const { left, there } = await tablet.balance();
      if (isBookRight()) expect(left).toBe(there);
    }
    server.control.clearFaults();
    server.control.world.refused.clear();
    await tablet.check();
    if (tablet === ann && happens(0.2) && (await ann.sync()) && !(await ann.hasUnsentWork())) {
      annsProvider = annsProvider === 1 ? 3 : 1;
      await ann.changeProvider(annsProvider);
      await ann.check();
    }
  }

  for (const tablet of tablets) {
    expect(await tablet.sync()).toBe(true);
    expect(await tablet.hasUnsentWork()).toBe(false);
    await tablet.check();
  }
  const orders = server.control.rows('Res_Medications').map((row) => [row.Res_Med_ID, row.Dosage ?? '']);
  const doses = server.control
    .rows('Med_Delivery')
    .filter((row) => orders.some(([id]) => id === row.Res_Med_ID))
    .map((row) => [row.UUID, row.Given === true, row.Note ?? '']);
  for (const tablet of [ann, ben]) {
    expect(await tablet.sync()).toBe(true);
    const pass = await tablet.pass();
    expect(pass.orders.sort()).toEqual(orders.sort());
    expect(pass.doses.sort()).toEqual(doses.sort());
    expect(isBookRight()).toBe(true);
    expect((await tablet.balance()).left).toBe(onServer('Med_Count_Log', 'Most_Current', true)[0]?.Qty_Remaining);
  }
  expect(onServer('Med_Provider_Schedule', 'Checked_Out', true)).toHaveLength(2);
  expect(onServer('Res_Vitals', 'Source', 'S')).toHaveLength(cleo.recordings.size);
}, 180_000);

it.each<[work: Work, when: string, note: string, fault?: Fault]>([
  ['attempted', '', 'asleep'],
  ['attempted', ', even if its first upload fails', 'asleep', { kind: '/emarSyncUploadAPI', status: 503 }],
  ['attempted', ', even if the response to its upload is lost', 'asleep', { kind: '/emarSyncUploadAPI', lost: true }],
  ['attempted', ", even if the server doesn't answer at first", 'asleep', { kind: 'ListMedDeliveries', status: 503 }],
  ['notGiven', '', 'Refused .* K\nasleep'],
])(
  'a dose recorded as "%s" is merged into the colleague\'s record if a colleague has given it in the meantime%s',
  async (work, _when, note, fault) => {
    const [ann, ben] = [new Tablet('ann', 1), new Tablet('ben', 2)];
    for (const tablet of [ann, ben]) await tablet.start(true);
    const UUID = await ben.recordShared(work, 'asleep');
    expect(await ann.recordShared('given', 'with tea')).toBe(UUID);
    expect(await ann.sync()).toBe(true);
    const [given] = onServer('Med_Delivery', 'UUID', UUID);

    if (fault) {
      server.control.fail(fault);
      expect(await ben.sync()).toBe(false);
      expect(onServer('Med_Delivery', 'UUID', UUID)).toMatchObject([{ Given: true }]);
    }
    expect(await ben.sync()).toBe(true);
    expect(await ben.hasUnsentWork()).toBe(false);
    const { Given_or_Recorded_Person_ID, Given_or_Recorded_When, Med_Provider_ID, Res_Vitals_UUID } = given ?? {};
    const Note = expect.stringMatching(new RegExp(`^with tea\n${note}$`)) as string;
    expect(onServer('Med_Delivery', 'UUID', UUID)).toMatchObject([
      {
        ...{ Given: true, Given_or_Recorded_Person_ID, Given_or_Recorded_When, Med_Provider_ID: 1, Res_Vitals_UUID },
        ...{ Attempts_Count: 1, Attempts_Log: expect.stringContaining('U2') as string, Note },
      },
    ]);
    expect(Med_Provider_ID).toBe(1);
    // The attempt's readings are kept in addition to the colleague's.
    expect(onServer('Res_Vitals', 'Pulse', PULSE)).toHaveLength(2);
    expect(await ann.sync()).toBe(true);
    for (const tablet of [ann, ben]) {
      expect((await tablet.pass()).doses).toContainEqual([UUID, true, Note]);
    }
  },
);

const REFUSED_BY_BEN = expect.stringMatching(/^ann\nRefused .* B\nben$/) as string;

it.each<[course: string, record: Row]>([
  [
    'ben notGiven, ann given, ben syncs, ann loses, ann syncs',
    { Given: true, Given_or_Recorded_Person_ID: 'U1', Attempts_Count: 1, Note: REFUSED_BY_BEN },
  ],
  [
    'ben notGiven, ann notGiven, ben syncs, ann loses, ann syncs',
    { Not_Given_Reason: 'Refused', Given_or_Recorded_Person_ID: 'U1', Attempts_Count: 1, Note: REFUSED_BY_BEN },
  ],
  [
    'ben notGiven, ann attempted, ben syncs, ann loses, ann syncs',
    { Not_Given_Reason: 'Refused', Given_or_Recorded_Person_ID: 'U2', Attempts_Count: 1, Note: 'ann\nben' },
  ],
  ['ben attempted, ann attempted, ben syncs, ann syncs', { Attempts_Count: 2, Note: 'ann\nben' }],
  [
    'ann given, ann loses, ben attempted, ben syncs, ann syncs',
    { Given: true, Given_or_Recorded_Person_ID: 'U1', Attempts_Count: 1, Note: 'ann\nben' },
  ],
])('a dose mentions both caregivers who recorded it, each only once: %s', async (course, record) => {
  const tablets: Record<string, Tablet> = { ann: new Tablet('ann', 1), ben: new Tablet('ben', 2) };
  for (const tablet of Object.values(tablets)) await tablet.start(true);
  const recorded = new Set<string | undefined>();
  for (const step of course.split(', ')) {
    const [who = '', what = ''] = step.split(' ');
    const tablet = tablets[who] as Tablet;
    if (what === 'loses') server.control.fail({ kind: '/emarSyncUploadAPI', lost: true });
    if (['loses', 'syncs'].includes(what)) expect(await tablet.sync()).toBe(what === 'syncs');
    else recorded.add(await tablet.recordShared(what as Work, who));
  }
  const [UUID, ...others] = recorded;
  expect(others).toEqual([]);
  touchEverything();
  for (const tablet of Object.values(tablets)) {
    expect(await tablet.sync()).toBe(true);
    expect(onServer('Med_Delivery', 'UUID', UUID)).toMatchObject([record]);
    expect((await tablet.pass()).doses).toContainEqual([UUID, record.Given === true, record.Note]);
  }
});
