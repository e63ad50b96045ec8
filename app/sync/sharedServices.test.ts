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
/** Returns a different time for each opened form. Readings with the same resident and time would count as one set. */
function timeOfOpening(): string {
  openings += 1;
  return new Date(Date.UTC(2026, 2, 5, 8, openings)).toISOString().slice(0, 19).replace('T', ' ');
}

/** State of a service, as shown by the server or in a caregiver's list. */
interface Shown {
  state: 'open' | 'confirmed' | 'cancelled';
  pulse: string;
  note: string;
}

function onServer(UUID: string): Shown {
  const { completed, Service_Received } = entry(UUID);
  const { Canceled_Code, Note, Res_Vitals_UUID } = (completed ? Service_Received : {}) as Row;
  const state = completed ? (Canceled_Code ? 'cancelled' : 'confirmed') : 'open';
  return { state, pulse: (readings(Res_Vitals_UUID).Pulse ?? '') as string, note: (Note ?? '') as string };
}

/** A caregiver with their own tablet. All caregivers share one list of services. */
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

  async shown(UUID: string): Promise<Shown> {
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

  /** Corrects a service. Omitted fields keep the values that the form shows when it opens. */
  correct = (UUID: string, values: Partial<ServiceRecord>): Promise<void> =>
    this.record(UUID, (record) => {
      const entered = { ...record, ...values };
      return this.records.confirmedRecord(entered, entered.Minutes_of_Service_Actual ?? 0);
    });

  /** Selects "Discard Services" in the drawer. */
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

/** Runs `work` when the next request of this kind starts, before it reaches the server. */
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

/** The note is uploaded in the second caregiver's name, so it mentions the first. */
const NOTE_OF_BOTH = expect.stringMatching(/^with tea\nConfirmed 03\/05\/26 \d+:\d\d AM ann\nasleep$/) as string;

it.each<[when: string, typed: string, note: string, fault?: Fault]>([
  ['', '', 'with tea'],
  [', but its note is kept', 'asleep', NOTE_OF_BOTH],
  [", even if the server doesn't answer at first", 'asleep', NOTE_OF_BOTH, { kind: DOWNLOAD, status: 503 }],
  [', even if the response to its upload is lost', 'asleep', NOTE_OF_BOTH, { kind: UPLOAD, lost: true }],
  [
    ', even if the server no longer knows the session',
    '',
    'with tea',
    { kind: DOWNLOAD, answer: { scheduleList: { message: 'Session ID not found' } } },
  ],
])('a colleague’s confirmation wins over a cancellation%s', async (_when, typed, note, fault) => {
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
  expect([onServer(UUID), await ann.shown(UUID), await ben.shown(UUID)]).toEqual([both, both, both]);
});

it('a service keeps both notes if two caregivers have confirmed it', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ben.confirm(UUID, '74', 'asleep');
  await ann.confirm(UUID, '72', 'with tea');
  expect([await ann.sync(), await ben.sync(), await ann.sync()]).toEqual([true, true, true]);
  const both = { state: 'confirmed', pulse: '74', note: NOTE_OF_BOTH };
  expect([onServer(UUID), await ann.shown(UUID), await ben.shown(UUID)]).toEqual([both, both, both]);
});

it('readings are kept if the response to the upload of a cancellation is lost', async () => {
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

it('a colleague can cancel a confirmed service after downloading the confirmation', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '72');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ben.cancel(UUID, 'wrong');
  // Ben corrects the note before it is uploaded.
  await ben.cancel(UUID, 'wrong resident');
  server.control.world.store.put('Schedule', entry(UUID));
  server.control.fail({ kind: UPLOAD, status: 503 });
  expect(await ben.sync()).toBe(false);
  expect([await ben.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID)).toMatchObject({ state: 'cancelled', note: 'wrong resident' });
  expect(await ann.shown(UUID)).toMatchObject({ state: 'cancelled' });
});

it('readings are only uploaded again if they have changed', async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '27');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ben.confirm(UUID, '72');
  expect(await ben.sync()).toBe(true);
  // This tablet still shows the first pulse, and only the note is corrected.
  await ann.confirm(UUID, '27', 'with tea');
  expect([await ann.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID).pulse).toBe('72');
  expect((await ann.shown(UUID)).pulse).toBe('72');

  await ann.confirm(UUID, '73');
  during(UPLOAD, () => ann.confirm(UUID, '74'));
  expect(await ann.sync()).toBe(true);
  expect(await ann.sync()).toBe(true);
  expect(onServer(UUID).pulse).toBe('74');
});

it("a correction can be reversed, and a new note doesn't restore an old reading", async () => {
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

it("a discarded correction doesn't affect the next correction or the next sync", async () => {
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  const UUID = someService();
  await ann.confirm(UUID, '72', 'with tea');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  await ann.confirm(UUID, '27', 'wrong resident');
  await ann.confirm(UUID, '28');
  await ann.discard();
  const { state, pulse, note } = await ann.shown(UUID);
  expect([state, pulse, note]).toEqual(['confirmed', '72', 'with tea']);

  // Ann only corrects the note before her next sync. In the meantime, Ben has corrected the pulse.
  await ben.confirm(UUID, '73');
  expect(await ben.sync()).toBe(true);
  await ann.confirm(UUID, pulse, 'with milk');
  expect([await ann.sync(), onServer(UUID)]).toEqual([true, { state, pulse: '73', note: 'with milk' }]);

  // Ben's cancellation isn't merged while Ann's correction is waiting. Later, its change stamp is too old for an
  // incremental download.
  await ann.confirm(UUID, '27');
  await ben.cancel(UUID, 'asleep');
  expect(await ben.sync()).toBe(true);
  server.control.fail({ kind: UPLOAD, status: 503 });
  await ann.sync();
  await ann.discard();
  for (const row of server.control.world.store.rows('Schedule')) row.LastMod_Stamp = 2;
  expect(await ann.sync()).toBe(true);
  expect(await ann.shown(UUID)).toMatchObject({ state: 'cancelled', note: 'asleep' });
});

it('two caregivers can correct different fields, and discarding only undoes the caregiver’s own correction', async () => {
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

  // A colleague's correction wins over a cancellation and its note.
  expect(await ben.sync()).toBe(true);
  await ann.correct(UUID, { Record_Pulse: '29' });
  await ben.cancel(UUID, 'asleep');
  expect([await ben.sync(), await ann.sync()]).toEqual([true, true]);
  expect(onServer(UUID)).toEqual({ state: 'confirmed', pulse: '29', note: 'with milk' });
});

it("a discarded reading isn't restored by the next recording", async () => {
  const ann = await new Caregiver().start('ann');
  const UUID = someService();
  await ann.confirm(UUID, '');
  expect(await ann.sync()).toBe(true);
  await ann.confirm(UUID, '27');
  await ann.discard();
  await ann.confirm(UUID, '', 'with tea');
  expect([await ann.sync(), onServer(UUID)]).toEqual([true, { state: 'confirmed', pulse: '', note: 'with tea' }]);
});

it('a service that is canceled while the server is being asked waits for the next upload', async () => {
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

/**
 * The random morning is reproducible. Set the environment variable SEED for a different one and STEPS for a longer one.
 */
const SEED = Number(process.env.SEED ?? 1);
const STEPS = Number(process.env.STEPS ?? 120);
const FAULTS: readonly Fault[] = [
  { lost: true },
  { broken: true },
  { status: 503 },
  { answer: { message: 'No room' } },
];

let state = SEED;
/** Returns a pseudorandom number from 0 to 1, based on the seed. */
function random(): number {
  state = (state * 48_271) % 2_147_483_647;
  return state / 2_147_483_647;
}
const pick = <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(random() * items.length)];
const happens = (chance: number): boolean => random() < chance;

it(`shows the same list to all caregivers, and keeps every confirmation and correction (SEED=${SEED})`, async () => {
  const team: Caregiver[] = [];
  for (const user of ['ann', 'ben', 'cleo']) team.push(await new Caregiver().start(user));
  const services = server.control
    .rows('Schedule')
    .slice(0, 8)
    .map((row) => row.UUID as string);
  /** Latest recorded pulse, keyed by service. */
  const taken = new Map<string, string>();
  /**
   * Whether no caregiver has an unsent change to the service. If two correct the same field at the same time, either
   * may win.
   */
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
    const { state: known, pulse } = await caregiver.shown(UUID);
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
    const shown = onServer(UUID);
    if (taken.has(UUID)) expect(shown).toMatchObject({ state: 'confirmed', pulse: taken.get(UUID) });
    for (const caregiver of team) expect(await caregiver.shown(UUID)).toEqual(shown);
  }
}, 180_000);

it("a colleague's confirmation stays unchanged if the canceled service only had the office's note", async () => {
  const UUID = someService();
  server.control.world.store.put('Schedule', { ...entry(UUID), note: 'ask first' });
  const [ann, ben] = [await new Caregiver().start('ann'), await new Caregiver().start('ben')];
  await ben.cancel(UUID, (await ben.shown(UUID)).note);
  await ann.confirm(UUID, '72', 'with tea');
  expect([await ann.sync(), await ben.sync()]).toEqual([true, true]);
  expect(entry(UUID).Service_Received).toMatchObject({ Note: 'with tea', Employee_ID: 'U1' });
});
