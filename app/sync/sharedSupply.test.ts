import { afterAll, beforeAll, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import type { Row } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import type { Device } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

const SUPPLY = { Res_Med_ID: 1, Group_Res_Med_ID: 1, Rx_Number: 'RX' };
const NONE = { Qty_Dispensed: 0, Actual_Remaining: 0, Entered_Remaining: 0 };
const WAITS = { Is_Changed: true, Is_Synced: false };

let server: RunningServer;
const counts = (fields: Row): Row[] =>
  server.control
    .rows('Med_Count_Log')
    .filter((row) => Object.entries(fields).every(([name, value]) => row[name] === value));

let When = 0;
const ACTIONS = { pours: 'Poured', gives: 'Given', wastes: 'Wasted' } as const;

/** A caregiver with their own tablet. All caregivers take doses from the same supply. */
class Caregiver {
  private device!: Device;
  private result!: typeof import('../emar/writers/deliveryResult');
  private removal!: typeof import('../emar/writers/prnRemoval');

  async start(user: string, provider: number): Promise<this> {
    vi.resetModules();
    const { chooseProvider, Device: App, firstDownload } = await import('../testing/device');
    this.result = await import('../emar/writers/deliveryResult');
    this.removal = await import('../emar/writers/prnRemoval');
    const cloudHost = `http://localhost:${server.restPort}`;
    expect(await firstDownload(await chooseProvider(cloudHost, user, provider))).toEqual({ kind: 'complete' });
    this.device = await App.start(cloudHost);
    return this;
  }

  syncs = (): Promise<boolean> => this.device.sync();
  left = async (): Promise<number> => (await this.device.balance()).left;

  async takes(UUID: string, quantity: number, Action: string): Promise<void> {
    When += 1;
    const Previous_Remaining = await this.left();
    const dose = { UUID, Res_Med_ID: SUPPLY.Res_Med_ID, Res_Number: 2, Facility: 'MAIN', Given: Action === 'Given' };
    const balance = { Adjust_Qty: -quantity, Previous_Remaining, Qty_Remaining: Previous_Remaining - quantity };
    const count = { ...SUPPLY, ...NONE, ...balance, UUID: `${UUID} count`, Med_Delivery_UUID: UUID, Action, When };
    const isStored = await this.result.saveRecording({
      doses: [{ rows: [{ ...dose, ...WAITS }], columns: [...Object.keys(dose), ...Object.keys(WAITS)] }],
      counts: [{ ...count, ...WAITS, NarcoticCountSetup: true }],
    });
    expect(isStored).toBe(true);
  }

  removes = (UUID: string): Promise<boolean> =>
    this.removal.removePrnRecord({ communityPermissions: {}, updateMedicationList: vi.fn() }, { UUID, Res_Med_ID: 1 });
}

let caregivers: Record<string, Caregiver>;
beforeAll(async () => {
  resolveLocalhosts();
  stubBrowser();
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
  caregivers = { ann: await new Caregiver().start('ann', 1), ben: await new Caregiver().start('ben', 2) };
});
afterAll(async () => {
  await server.stop();
  vi.unstubAllGlobals();
});

/**
 * Simulates the office: it either books a delivery or corrects the balance with a new initial value, which starts from
 * 0.
 */
function book(what: string, quantity: number): void {
  When += 1;
  const [last] = counts({ Most_Current: true });
  const Qty_Remaining = Number(last?.Qty_Remaining) + quantity;
  const isNew = what === 'misses';
  const Adjust_Qty = isNew ? Qty_Remaining : quantity;
  const balance = { Adjust_Qty, Previous_Remaining: Qty_Remaining - Adjust_Qty, Qty_Remaining };
  const Action = isNew ? 'Initial Value' : 'Received';
  const { store } = server.control.world;
  store.put('Med_Count_Log', { ...last, Most_Current: false });
  store.put('Med_Count_Log', { ...SUPPLY, ...NONE, ...balance, Action, When, Most_Current: true });
}

/** Runs a step such as "ann gives A 2". Within a course, the same name refers to the same dose. */
async function play(sentence: string, course: string): Promise<void> {
  const [who = '', what = '', name = '', quantity = '1'] = sentence.split(' ');
  const caregiver = caregivers[who];
  const dose = `${course}: ${name}`;
  if (!caregiver) book(what, Number(name));
  else if (what === 'syncs') expect(await caregiver.syncs()).toBe(true);
  else if (what === 'removes') expect(await caregiver.removes(dose)).toBe(true);
  else if (what === 'asks') {
    server.control.fail({ kind: 'ListMedCountLogsSync', status: 503 });
    await caregiver.syncs();
  } else await caregiver.takes(dose, Number(quantity), ACTIONS[what as keyof typeof ACTIONS]);
}

const BOTH_SYNC = ['ann syncs', 'ben syncs'];

it.each<[course: string, change: number, sentences: string[], log?: Record<string, string | undefined>]>([
  [
    'a dose is removed after a delivery was booked',
    29,
    ['ann gives A 2', 'office delivers 30', 'ann syncs', 'ann gives B', 'ann removes A'],
  ],
  [
    'a dose is removed before a delivery was downloaded',
    30,
    ['ann gives A', 'ann syncs', 'office delivers 30', 'ann removes A'],
  ],
  [
    'two caregivers count at the same time, twice in a row',
    -5,
    ['ann gives A', 'ben gives B', ...BOTH_SYNC, 'ann gives C 2', 'ben gives D', ...BOTH_SYNC],
  ],
  [
    'ben removes his dose before he has downloaded the dose that ann gave',
    -1,
    ['ben gives B', 'ben syncs', 'ann syncs', 'ann gives A', 'ann syncs', 'ben removes B'],
  ],
  ...Object.entries({
    ...{ 'ann removes A': -3, 'ben removes B': -3, 'ann removes C': -3 },
    ...{ 'ann gives A 2': -5, 'ben gives B 2': -5 },
  }).map(([change, left]): [string, number, string[]] => [
    `two caregivers count at the same time and, after the next count, ${change}`,
    left,
    ['ann gives A', 'ben gives B', 'ben gives D', ...BOTH_SYNC, 'ann syncs', 'ann gives C', change],
  ]),
  ...Object.entries({ gives: 'Given', wastes: 'Wasted' }).map(
    ([end, Action]): [string, number, string[], Record<string, string>] => [
      `ben pours, ann counts, ben ${end}`,
      -2,
      ['ben pours B', 'ben syncs', 'ann syncs', 'ann gives A', `ben ${end} B`, 'ben syncs'],
      { B: Action },
    ],
  ),
  [
    'ben removes a dose, and ann cannot download changes when she uploads the next one',
    -1,
    ['ben gives B', 'ben syncs', 'ann syncs', 'ann gives A', 'ben removes B', 'ben syncs', 'ann asks in vain'],
    { B: undefined },
  ],
  [
    'a dose from before a delivery is corrected while changes cannot be downloaded',
    28,
    ['ann gives A', 'ann syncs', 'office delivers 30', 'ann gives A 2', 'ann asks in vain'],
  ],
  [
    'both caregivers remove a dose from before a delivery',
    30,
    ['ann gives A', 'ben gives B', ...BOTH_SYNC, 'office delivers 30', ...BOTH_SYNC, 'ann removes A', 'ben removes B'],
  ],
  [
    'the office enters a new initial value after a dose that is still waiting for upload and before the next one',
    -11,
    ['ann gives A 2', 'office misses -10', 'ann gives B', 'ann syncs'],
  ],
  [
    'an earlier dose is uploaded after a new initial value, while the other caregiver continues counting',
    -11,
    ['ben gives B', 'office misses -10', 'ann syncs', 'ben syncs', 'ann gives A', 'ann syncs'],
  ],
  [
    'a removal is waiting for upload while the other caregiver continues counting from the removed dose',
    -1,
    ['ben gives B', 'ben asks in vain', 'ben removes B', 'ben asks in vain', 'ann syncs', 'ann gives A', 'ann syncs'],
  ],
  [
    'the office enters a new initial value between pouring and giving a dose',
    -11,
    ['ben pours B', 'ben syncs', 'office misses -10', 'ben syncs', 'ben gives B'],
  ],
  [
    'one of three counts is corrected while the other caregiver also counts',
    -5,
    ['ann gives A', 'ann gives B', 'ann gives C', ...BOTH_SYNC, 'ann gives B 2', 'ben gives D', 'ben syncs'],
  ],
])('%s: %d', async (course, change, sentences, log = {}) => {
  const [before] = counts({ Most_Current: true });
  for (const sentence of [...sentences, ...BOTH_SYNC, 'ann syncs']) await play(sentence, course);
  const left = Number(before?.Qty_Remaining) + change;
  expect(counts({ Most_Current: true })).toMatchObject([{ Qty_Remaining: left }]);
  for (const caregiver of Object.values(caregivers)) expect(await caregiver.left()).toBe(left);
  for (const [name, Action] of Object.entries(log)) {
    expect(counts({ UUID: `${course}: ${name} count` }).map((row) => row.Action)).toEqual(Action ? [Action] : []);
  }
});

it('the other caregiver can continue counting if a removal was uploaded without the new balance', async () => {
  const { ann, ben } = caregivers as { ann: Caregiver; ben: Caregiver };
  const before = await ann.left();
  for (const sentence of ['ann gives A', ...BOTH_SYNC, 'ann removes A']) await play(sentence, 'half a removal');
  server.control.fail({ kind: '/emarSyncUploadAPI', status: 503 });
  expect([await ann.syncs(), await ben.syncs(), await ben.left()]).toEqual([false, true, before]);
  for (const sentence of ['ben gives B', 'ben syncs', 'ann syncs', 'ben syncs']) await play(sentence, 'half a removal');
  expect([await ann.left(), await ben.left()]).toEqual([before - 1, before - 1]);
  expect(counts({ Most_Current: true })).toMatchObject([{ Qty_Remaining: before - 1 }]);
});
