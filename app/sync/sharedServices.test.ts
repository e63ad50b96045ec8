import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import type { Row } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import type { ServiceItem, ServiceRecord } from '../services/servicesContracts';
import type { Device } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

const UPLOAD = '/vynSchedulePutAPI';
const DOWNLOAD = '/vynScheduleDownloadAPI';

let server: RunningServer;
const entry = (UUID: string): Row => server.control.rows('Schedule').find((row) => row.UUID === UUID) ?? {};
const readings = (Res_Vitals_UUID: unknown): Row =>
  server.control.rows('Res_Vitals').find((row) => row.Res_Vitals_UUID === Res_Vitals_UUID) ?? {};

let openings = 0;
/** No two in the same second: what one resident has taken at one time is one set. */
function timeOfOpening(): string {
  openings += 1;
  return new Date(Date.UTC(2026, 2, 5, 8, openings)).toISOString().slice(0, 19).replace('T', ' ');
}

/** What the server and the lists tell of a service. */
interface Told {
  state: 'open' | 'confirmed' | 'cancelled';
  pulse: string;
  note: string;
}

function onServer(UUID: string): Told {
  const { completed, Service_Received } = entry(UUID);
  const { Canceled_Code, Note, Res_Vitals_UUID } = (completed ? Service_Received : {}) as Row;
  const state = completed ? (Canceled_Code ? 'cancelled' : 'confirmed') : 'open';
  return { state, pulse: (readings(Res_Vitals_UUID).Pulse ?? '') as string, note: (Note ?? '') as string };
}

/** A caregiver with a tablet of her own, and with the list that all of them share. */
class Caregiver {
  private device!: Device;
  private services!: typeof import('../services/schedule/readServices');
  private records!: typeof import('../services/record/serviceRecord');
  private writing!: typeof import('../services/record/writeService');
  private drawer!: typeof import('../drawer/drawerFlow');

  async start(user: string): Promise<this> {
    vi.resetModules();
    const { chooseProvider, Device: App, firstDownload } = await import('../testing/device');
    this.services = await import('../services/schedule/readServices');
    this.records = await import('../services/record/serviceRecord');
    this.writing = await import('../services/record/writeService');
    this.drawer = await import('../drawer/drawerFlow');
    const cloudHost = `http://localhost:${server.restPort}`;
    expect(await firstDownload(await chooseProvider(cloudHost, user, 'services'))).toEqual({ kind: 'complete' });
    this.device = await App.start(cloudHost);
    return this;
  }

  sync = (): Promise<boolean> => this.device.sync();
  hasUnsentWork = (): Promise<boolean> => this.device.hasUnsentWork();

  async list(): Promise<ServiceItem[]> {
    return (await this.services.readServices(undefined)).services;
  }

  async told(UUID: string): Promise<Told> {
    const service = (await this.list()).find((item) => item.UUID === UUID);
    const { Completed, Canceled_Code, Record_Pulse, Note = '' } = service ?? {};
    const state = Completed ? (Canceled_Code ? 'cancelled' : 'confirmed') : 'open';
    return { state, pulse: (Record_Pulse || '') as string, note: Note };
  }

  async isWaiting(UUID: string): Promise<boolean> {
    const service = (await this.list()).find((item) => item.UUID === UUID);
    return service?.Is_Changed === true && service.Is_Synced === false;
  }

  confirm = (UUID: string, Record_Pulse: string, Note?: string): Promise<void> =>
    this.correct(UUID, { Record_Pulse, ...(Note !== undefined && { Note }), Minutes_of_Service_Actual: 5 });

  /** What isn't named stays as the form opens with it. */
  correct = (UUID: string, values: Partial<ServiceRecord>): Promise<void> =>
    this.record(UUID, (record) => {
      const entered = { ...record, ...values };
      return this.records.confirmedRecord(entered, entered.Minutes_of_Service_Actual ?? 0);
    });

  /** "Discard Services". */
  async discard(): Promise<void> {
    const { DrawerFlow } = this.drawer;
    const host = { show: vi.fn(), refreshLists: vi.fn(), closeDrawer: vi.fn() };
    await new DrawerFlow(host as unknown as ConstructorParameters<typeof DrawerFlow>[0]).discardServices();
  }

  cancel = (UUID: string, Note = ''): Promise<void> =>
    this.record(UUID, (record) => this.records.cancelledRecord(record, { Canceled_Code: 'REF', Note, minutes: 1 }));

  private async record(UUID: string, decide: (record: ServiceRecord) => ServiceRecord): Promise<void> {
    const service = (await this.list()).find((item) => item.UUID === UUID);
    const record = this.records.recordOfItem(service as ServiceItem, timeOfOpening());
    expect(await this.writing.writeService(decide(record), true)).toBe('stored');
  }
}

beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
beforeEach(async () => {
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
  const { store } = server.control.world;
  store.put('Companies', { ...store.get('Companies', 'MAIN'), TVX_Service_ShareSchedule: true });
});
afterEach(() => server.stop());
afterAll(() => {
  vi.unstubAllGlobals();
});

/** Does something while the next call of a kind is under way: the server gets it only then. */
function during(kind: string, work: () => Promise<void>): void {
  const { fetch } = globalThis;
  const calls = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    if ((url as string).endsWith(kind)) {
      calls.mockRestore();
      await work();
    }
    return fetch(url, request);
  });
}

const someService = (): string => server.control.rows('Schedule')[0]?.UUID as string;

/** The upload goes in the name of the second one. */
const NOTE_OF_BOTH = expect.stringMatching(/^with tea\nConfirmed 03\/05\/26 \d+:\d\d AM ann\nasleep$/) as string;

it.each<[when: string, typed: string, note: string, fault?: Fault]>([
  ['', '', 'with tea'],
  [', and keeps what was typed with it', 'asleep', NOTE_OF_BOTH],
  [', also when the server can not tell at first', 'asleep', NOTE_OF_BOTH, { kind: DOWNLOAD, status: 503 }],
  [', also when the answer to its upload is lost', 'asleep', NOTE_OF_BOTH, { kind: UPLOAD, lost: true }],
  [
    ', also when the server has lost the session',
    '',
    'with tea',
    { kind: DOWNLOAD, answer: { scheduleList: { message: 'Session ID not found' } } },
  ],
])('a cancellation gives way to what a colleague has confirmed meanwhile%s', async (_when, typed, note, fault) => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ben.cancel(UUID, typed);
  await ann.confirm(UUID, '72', 'with tea');
  expect(await ann.sync()).toBe(true);

  if (fault) server.control.fail(fault);
  await ben.sync();
  expect(onServer(UUID)).toMatchObject({ state: 'confirmed', pulse: '72' });
  server.control.clearFaults();
  expect(await ben.sync()).toBe(true);
  expect(await ben.hasUnsentWork()).toBe(false);
  expect(await ann.sync()).toBe(true);
  const both = { state: 'confirmed', pulse: '72', note };
  expect([onServer(UUID), await ann.told(UUID), await ben.told(UUID)]).toEqual([both, both, both]);
});

it('a service that two have confirmed tells what both have noted', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ben.confirm(UUID, '74', 'asleep');
  await ann.confirm(UUID, '72', 'with tea');
  expect([await ann.sync(), await ben.sync(), await ann.sync()]).toEqual([true, true, true]);
  const both = { state: 'confirmed', pulse: '74', note: NOTE_OF_BOTH };
  expect([onServer(UUID), await ann.told(UUID), await ben.told(UUID)]).toEqual([both, both, both]);
});

it('readings outlive a cancellation whose answer was lost', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ben.cancel(UUID);
  server.control.fail({ kind: UPLOAD, lost: true });
  expect([await ben.sync(), await ann.sync()]).toEqual([false, true]);
  await ann.confirm(UUID, '72');
  expect(await ann.sync()).toBe(true);
  server.control.fail({ kind: DOWNLOAD, status: 503 });
  expect([await ben.sync(), onServer(UUID).pulse]).toEqual([false, '72']);
  expect([await ben.sync(), onServer(UUID).pulse]).toEqual([true, '72']);
});

it('a confirmation that was known can be taken back, also by a colleague', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '72');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ben.cancel(UUID, 'wrong');
  // Put right before it was sent.
  await ben.cancel(UUID, 'wrong resident');
  server.control.world.store.put('Schedule', entry(UUID));
  server.control.fail({ kind: UPLOAD, status: 503 });
  expect(await ben.sync()).toBe(false);
  expect([await ben.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID)).toMatchObject({ state: 'cancelled', note: 'wrong resident' });
  expect(await ann.told(UUID)).toMatchObject({ state: 'cancelled' });
});

it('readings go up once, and again only after a change', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '27');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ben.confirm(UUID, '72');
  expect(await ben.sync()).toBe(true);
  // The first pulse still stands here, and isn't what is corrected.
  await ann.confirm(UUID, '27', 'with tea');
  expect([await ann.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID).pulse).toBe('72');
  expect((await ann.told(UUID)).pulse).toBe('72');

  await ann.confirm(UUID, '73');
  during(UPLOAD, () => ann.confirm(UUID, '74'));
  expect(await ann.sync()).toBe(true);
  expect(await ann.sync()).toBe(true);
  expect(onServer(UUID).pulse).toBe('74');
});

it('a correction can be taken back, and a new note brings no old reading with it', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '27');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ben.confirm(UUID, '72');
  expect([await ben.sync(), await ann.sync()]).toEqual([true, true]);
  await ann.confirm(UUID, '27');
  expect(await ann.sync()).toBe(true);
  expect(onServer(UUID).pulse).toBe('27');

  const cleo = await new Caregiver().start('cleo');
  await ann.confirm(UUID, '28');
  expect(await ann.sync()).toBe(true);
  await cleo.confirm(UUID, '27', 'with tea');
  expect(await cleo.sync()).toBe(true);
  expect(onServer(UUID)).toMatchObject({ pulse: '28', note: 'with tea' });
});

it('a correction that was discarded leaves nothing behind: not in the next one, and not after the next sync', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '72', 'with tea');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ann.confirm(UUID, '27', 'wrong resident');
  await ann.confirm(UUID, '28');
  await ann.discard();
  const { state, pulse, note } = await ann.told(UUID);
  expect([state, pulse, note]).toEqual(['confirmed', '72', 'with tea']);

  // Before the next sync only the note is put right; a colleague has corrected the pulse meanwhile.
  await ben.confirm(UUID, '73');
  expect(await ben.sync()).toBe(true);
  await ann.confirm(UUID, pulse, 'with milk');
  expect([await ann.sync(), onServer(UUID)]).toEqual([true, { state, pulse: '73', note: 'with milk' }]);

  // What came while a correction waited was passed over, and is old for the server by now.
  await ann.confirm(UUID, '27');
  await ben.cancel(UUID, 'asleep');
  expect(await ben.sync()).toBe(true);
  server.control.fail({ kind: UPLOAD, status: 503 });
  await ann.sync();
  await ann.discard();
  for (const row of server.control.world.store.rows('Schedule')) row.LastMod_Stamp = 2;
  expect(await ann.sync()).toBe(true);
  expect(await ann.told(UUID)).toMatchObject({ state: 'cancelled', note: 'asleep' });
});

it('two who correct different things of a service have both corrected it, and discarding takes back only the own', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.correct(UUID, { Record_Pulse: '72', Record_Weight: '150', Note: 'with tea', Minutes_of_Service_Actual: 5 });
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  const of = async (caregiver: Caregiver): Promise<unknown[]> => {
    const service = (await caregiver.list()).find((item) => item.UUID === UUID);
    return [service?.Record_Pulse, service?.Record_Weight, service?.Note, service?.Minutes_of_Service_Actual];
  };
  const sent = (): unknown[] => {
    const { Res_Vitals_UUID, Note, Minutes_of_Service_Actual } = entry(UUID).Service_Received as Row;
    const { Pulse, Weight } = readings(Res_Vitals_UUID);
    return [Pulse, Weight, Note, Minutes_of_Service_Actual];
  };

  await ben.correct(UUID, { Record_Weight: '160', Minutes_of_Service_Actual: 9 });
  await ann.correct(UUID, { Record_Pulse: '27', Note: 'with milk' });
  expect(await ann.sync()).toBe(true);
  server.control.fail({ kind: UPLOAD, status: 503 });
  expect([await ben.sync(), await of(ben)]).toEqual([false, ['27', 160, 'with milk', 9]]);
  await ben.discard();
  expect(await of(ben)).toEqual(['27', 150, 'with milk', 5]);

  await ben.correct(UUID, { Record_Weight: '161', Minutes_of_Service_Actual: 8 });
  await ann.correct(UUID, { Record_Pulse: '28' });
  expect([await ann.sync(), await ben.sync(), await ann.sync()]).toEqual([true, true, true]);
  const both = ['28', 161, 'with milk', 8];
  expect([sent(), await of(ann), await of(ben)]).toEqual([both, both, both]);

  // A cancellation brings nothing into a service that somebody else knows as done.
  expect(await ben.sync()).toBe(true);
  await ann.correct(UUID, { Record_Pulse: '29' });
  await ben.cancel(UUID, 'asleep');
  expect([await ben.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID)).toEqual({ state: 'confirmed', pulse: '29', note: 'with milk' });
});

it('a reading that was discarded does not come back with the next recording of that time', async () => {
  const ann = await new Caregiver().start('ann');
  const UUID = someService();
  await ann.confirm(UUID, '');
  expect(await ann.sync()).toBe(true);
  await ann.confirm(UUID, '27');
  await ann.discard();
  await ann.confirm(UUID, '', 'with tea');
  expect([await ann.sync(), onServer(UUID)]).toEqual([true, { state: 'confirmed', pulse: '', note: 'with tea' }]);
});

it('a cancellation that is made while the server is asked waits for the next upload', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const [first, second] = server.control.rows('Schedule').map((row) => row.UUID as string) as [string, string];
  await ben.cancel(first);
  await ann.confirm(second, '72');
  expect(await ann.sync()).toBe(true);
  during(DOWNLOAD, () => ben.cancel(second));
  await ben.sync();
  expect(await ben.sync()).toBe(true);
  expect([onServer(first).state, onServer(second).state]).toEqual(['cancelled', 'confirmed']);
});

/** Each run plays the same morning; another SEED in the environment plays another, and STEPS a longer one. */
const SEED = Number(process.env.SEED ?? 1);
const STEPS = Number(process.env.STEPS ?? 120);
const FAULTS: readonly Fault[] = [
  { lost: true },
  { broken: true },
  { status: 503 },
  { answer: { message: 'No room' } },
];

let state = SEED;
/** Between 0 and 1, in an order that the seed decides. */
function random(): number {
  state = (state * 48_271) % 2_147_483_647;
  return state / 2_147_483_647;
}
const pick = <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(random() * items.length)];
const happens = (chance: number): boolean => random() < chance;

it(`shows all who share a list the same, and keeps each confirmation and correction (SEED=${SEED})`, async () => {
  const team: Caregiver[] = [];
  for (const user of ['ann', 'ben', 'cleo']) team.push(await new Caregiver().start(user));
  const services = server.control
    .rows('Schedule')
    .slice(0, 8)
    .map((row) => row.UUID as string);
  /** The last pulse that was taken with a service, by the service. */
  const taken = new Map<string, string>();
  /** Two who correct the same at once are both right. */
  const isLeftAlone = async (UUID: string): Promise<boolean> => {
    for (const caregiver of team) if (await caregiver.isWaiting(UUID)) return false;
    return true;
  };

  for (let step = 0; step < STEPS; step += 1) {
    const caregiver = pick(team) as Caregiver;
    const UUID = pick(services) as string;
    if (happens(0.4)) {
      if (happens(0.5)) server.control.fail({ ...pick(FAULTS), kind: pick([UPLOAD, DOWNLOAD]) });
      await caregiver.sync();
      server.control.clearFaults();
      continue;
    }
    const { state: known, pulse } = await caregiver.told(UUID);
    if (known !== 'confirmed' && happens(0.4)) {
      await caregiver.cancel(UUID, happens(0.5) ? `note ${step}` : '');
    } else if (known === 'confirmed' ? pulse === taken.get(UUID) && (await isLeftAlone(UUID)) : !taken.has(UUID)) {
      await caregiver.confirm(UUID, String(40 + step));
      taken.set(UUID, String(40 + step));
    }
  }

  for (const caregiver of [...team, ...team]) expect(await caregiver.sync()).toBe(true);
  for (const caregiver of team) expect(await caregiver.hasUnsentWork()).toBe(false);
  for (const UUID of services) {
    const told = onServer(UUID);
    if (taken.has(UUID)) expect(told).toMatchObject({ state: 'confirmed', pulse: taken.get(UUID) });
    for (const caregiver of team) expect(await caregiver.told(UUID)).toEqual(told);
  }
}, 180_000);
