import { setTimeout as wait } from 'node:timers/promises';

import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, getRecordDBCount, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { updateProviderSchOnAutoLogout } from '../emar/session/providerLock';
import { deviceFile } from '../platform/installation';
import { createPasswordVerifier } from '../shell/passwordVerifier';
import { processValues } from '../shell/processValues';
import { cleanKeyValueStore, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { DATA_NOT_REMOVED, STORAGE_FULL } from '../shell/texts/syncTexts';
import { setListsOld } from '../sync/scheduleHolder';
import type { SyncProgress } from '../sync/syncState';
import { chooseProvider, Device, firstDownload } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';
import { listDumpNames } from './dumpFolder';
import { LockedSession, readProviderSelection } from './lockedSession';

const files = vi.hoisted(() => ({ isFull: false }));
vi.mock('../platform/textFiles', async (importOriginal) => {
  const textFiles = await importOriginal<typeof import('../platform/textFiles')>();
  return {
    ...textFiles,
    writeTextFile: (name: string, text: string) =>
      files.isFull ? Promise.reject(new Error('no space left')) : textFiles.writeTextFile(name, text),
  };
});

const CREDENTIALS = { company: 'OAK', userName: 'ann', password: 'acorn' };
const UPLOAD = '/emarSyncUploadAPI';

let server: RunningServer;
let session: LockedSession;
/** Everything shown to the user, in order, except for the sync popup. */
let shown: string[];
let popup: SyncProgress | undefined;

const storage = await deviceFile();

beforeAll(resolveLocalhosts);
beforeEach(async () => {
  stubBrowser();
  files.isFull = false;
  shown = [];
  popup = undefined;
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
});
afterEach(async () => {
  session.close();
  vi.useRealTimers();
  await server.stop();
});

/** Simulates an app restart while a session is open on the device. */
async function reopen(provider: number | 'services' = 1): Promise<Device> {
  const cloudHost = `http://localhost:${server.restPort}`;
  await firstDownload(await chooseProvider(cloudHost, CREDENTIALS.userName, provider));
  await setKeyValue('ENCRYPTED_PASSWORD', await createPasswordVerifier(CREDENTIALS.password));
  session = await findSession();
  return Device.start(cloudHost);
}

async function findSession(): Promise<LockedSession> {
  return new LockedSession(await readProviderSelection(), {
    showNoNetwork: () => shown.push('no network'),
    showNoNetworkForUpload: () => shown.push('not synced'),
    authenticationError: (message = 'Error trying to login') => shown.push(message),
    showLoggedOff: (message) => shown.push(message),
    showTakenOver: (message) => shown.push(message),
    onSync: (change) => {
      popup = change;
    },
    onUnlocked: () => shown.push('unlocked'),
    resetTo: (route) => shown.push(route),
  });
}

const record = async (device: Device): Promise<string> =>
  (await device.record('given', 'taken with juice', ([first]) => first)) ?? '';
const isHeld = (): boolean => server.control.rows('Med_Provider_Schedule').some((row) => row.Checked_Out === true);
function deleteSchedules(): void {
  const { store } = server.control.world;
  for (const row of store.rows('Med_Provider_Schedule')) {
    store.remove('Med_Provider_Schedule', row.Med_Prov_Sched_ID);
  }
}
const dayBefore = (days: number): string => server.control.world.now().plusDays(-days).date();
/** Moves the session's schedule to an earlier day, as if the caregiver had logged in then. Returns the schedule. */
async function moveToEarlierDay(days: number) {
  const { store } = server.control.world;
  const [schedule = {}] = store.rows('Med_Provider_Schedule');
  const Start_Date = dayBefore(days);
  store.put('Med_Provider_Schedule', { ...schedule, Start_Date });
  const provider = JSON.parse((await getKeyValue('selectedProvider')) ?? '') as { Schedule: object };
  const Schedule = { ...provider.Schedule, Start_Date };
  await setKeyValue('selectedProvider', JSON.stringify({ ...provider, Schedule }));
  return schedule;
}
const isOnServer = (): boolean => server.control.rows('Med_Delivery').some((row) => row.Note === 'taken with juice');
const isLocked = async (): Promise<boolean> => (await getRecordDBCount('Session_Login')) > 0;
async function dumps(): Promise<string> {
  const { readTextFile } = await import('../platform/textFiles');
  const [name = ''] = await listDumpNames();
  return (await readTextFile(name)) ?? '';
}

describe('reopening a locked session', () => {
  it.each([
    [1, 'ModuleScreen'],
    ['services', 'DrawerRootNavigatorScheduleByTime'],
  ] as const)('opens its module: %s', async (provider, route) => {
    await reopen(provider);
    processValues.facilityTimeZone = undefined;
    await session.handleCurrentSessionPress(CREDENTIALS);
    expect(shown).toEqual([route]);
    expect(processValues.facilityTimeZone).toBe('C');
    // The session held its schedule the whole time, so no sync is needed.
    expect(server.control.requests.some(({ kind }) => kind === UPLOAD)).toBe(false);
  });

  it.each([
    ['the wrong password', { password: 'Acorn' }, 'Password incorrect'],
    ['a different user', { userName: 'ben' }, 'Password incorrect'],
    ['a different company', { company: 'ELM' }, 'Password incorrect'],
  ])('fails with %s', async (_name, change, message) => {
    await reopen();
    await session.handleCurrentSessionPress({ ...CREDENTIALS, ...change });
    expect(shown).toEqual([message]);
  });

  it('shows the normal login if an earlier logout has ended the session since it was found', async () => {
    await reopen();
    await deleteEntireDatabase();
    await session.handleCurrentSessionPress(CREDENTIALS);
    await session.unlockHandler();
    expect(shown).toEqual(['unlocked', 'Error trying to login', 'unlocked']);
  });

  it.each<[string, () => void, shown: unknown, isHeld: boolean]>([
    [
      'a colleague has locked it',
      () => server.control.lockProvider('1', 'U2'),
      expect.stringMatching(/^Med Provider Schedule has been checked-out on .+ by .*, ben\.$/),
      true,
    ],
    [
      'the server can’t say who has locked it',
      () => server.control.fail({ kind: 'ListMedProviderSchedules', status: 503 }),
      'no network',
      false,
    ],
    [
      'the server fails to lock it',
      () => server.control.fail({ kind: 'UpdateMedProviderSchedule', status: 503 }),
      'no network',
      false,
    ],
    [
      'the device has no space for new lists',
      () => void vi.spyOn(storage, 'commit').mockRejectedValueOnce(new Error('database or disk is full')),
      STORAGE_FULL,
      false,
    ],
    [
      'the server can’t confirm the session',
      () => server.control.fail({ kind: '/validateSession', status: 503 }),
      'no network',
      false,
    ],
  ])('locks its schedule again, but not if %s', async (_name, prepare, expected, isTaken) => {
    await reopen();
    await updateProviderSchOnAutoLogout(true);
    prepare();
    await session.handleCurrentSessionPress(CREDENTIALS);
    expect([shown, isHeld(), await isLocked()]).toEqual([[expected], isTaken, true]);
  });

  it.each(['ListMedProviderSchedules', 'UpdateMedProviderSchedule'])(
    'times out like a login if the server stops responding after it has confirmed the session: %s',
    async (kind) => {
      await reopen();
      await updateProviderSchOnAutoLogout(true);
      server.control.fail({ kind, silent: true });
      server.control.requests.length = 0;
      vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
      const opening = session.handleCurrentSessionPress(CREDENTIALS);
      while (server.control.requests.at(-1)?.kind !== kind) await new Promise(setImmediate);
      await vi.advanceTimersByTimeAsync(17_000);
      expect(shown).toEqual(['no network']);
      await opening;
    },
  );

  it.each<[string, prepare: () => Promise<unknown>]>([
    ['from yesterday', () => moveToEarlierDay(1)],
    ['whose schedule was released', () => updateProviderSchOnAutoLogout(true)],
  ])('opens a session %s even if each answer takes 9 seconds', async (_name, prepare) => {
    await reopen();
    await prepare();
    server.control.fail({ delay: 600, times: 3 });
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
    const opening = session.handleCurrentSessionPress(CREDENTIALS);
    // For the app, time passes 15 times as fast as for the server, so a delay of 600 ms takes 9 seconds.
    while (shown.length === 0) {
      await wait(10);
      await vi.advanceTimersByTimeAsync(150);
    }
    await opening;
    expect(shown).toEqual(['ModuleScreen']);
  });

  it("shows no sync and doesn't open the session once another login is required", async () => {
    await record(await reopen());
    await setListsOld(true);
    server.control.fail({ kind: UPLOAD, delay: 500 });
    const opening = session.handleCurrentSessionPress(CREDENTIALS);
    await vi.waitFor(() => expect(popup?.isShown).toBe(true));
    session.close();
    popup = undefined;
    await opening;
    expect([popup, shown, isOnServer()]).toEqual([undefined, [], true]);
  });

  it('never shows stale lists from before its schedule was released, whichever request fails, even after a restart', async () => {
    await reopen();
    const { store } = server.control.world;
    const doses = store.rows('Med_Delivery');
    /** Simulates a colleague who unlocks the schedule, gives a dose and leaves before the session is reopened. */
    const comeBack = async (fault?: string): Promise<{ isOpen: boolean; isDoseKnown: boolean }> => {
      await updateProviderSchOnAutoLogout(true);
      const { UUID, ...dose } = doses.pop() ?? {};
      store.put('Med_Delivery', { ...dose, UUID, Given: true });
      if (fault) server.control.fail({ kind: fault, status: 503 });
      const open = async (): Promise<boolean> => {
        shown = [];
        session = await findSession();
        await session.handleCurrentSessionPress(CREDENTIALS);
        if (popup?.isShown) session.onCloseSyncDlg();
        await vi.waitFor(() => expect(shown).toHaveLength(1));
        return shown[0] === 'ModuleScreen';
      };
      let isOpen = await open();
      server.control.clearFaults();
      // If the session doesn't open, retry as a caregiver would.
      isOpen ||= await open();
      const { data } = await getDataDB('MedDelivery', { where: 'UUID = $0 AND Given = true', args: [UUID as string] });
      return { isOpen, isDoseKnown: data.length === 1 };
    };
    server.control.requests.length = 0;
    const isUpToDate = { isOpen: true, isDoseKnown: true };
    expect(await comeBack()).toEqual(isUpToDate);
    const kinds = new Set(server.control.requests.map(({ kind }) => kind));
    expect(kinds.size).toBeGreaterThan(15);
    for (const kind of kinds) expect(await comeBack(kind), kind).toEqual(isUpToDate);
  });

  it.each([
    [true, 0, 'still exists'],
    [false, 0, 'still exists'],
    [true, 1, 'still exists'],
    [false, 1, 'still exists'],
    [false, 0, 'can no longer be changed'],
    [false, 0, 'is deleted'],
  ])(
    'never shows a dose as due if a colleague gave it in a later shift (lock shown first: %s, days since that shift began: %i, the session’s own schedule %s)',
    async (isLockShown, daysAgo, own) => {
      await reopen();
      const { store } = server.control.world;
      const schedule = await moveToEarlierDay(daysAgo + 1);
      server.control.lockProvider('1', 'U2');
      const [, hers] = store.rows('Med_Provider_Schedule');
      store.put('Med_Provider_Schedule', { ...hers, Start_Date: dayBefore(daysAgo) });
      if (isLockShown) await session.handleCurrentSessionPress(CREDENTIALS);
      expect(shown).toHaveLength(isLockShown ? 1 : 0);
      const { UUID, ...dose } = store.rows('Med_Delivery')[0] ?? {};
      store.put('Med_Delivery', { ...dose, UUID, Given: true });
      store.put('Med_Provider_Schedule', { ...hers, Start_Date: dayBefore(daysAgo), Checked_Out: false });
      if (own === 'is deleted') store.remove('Med_Provider_Schedule', schedule.Med_Prov_Sched_ID);
      if (own === 'can no longer be changed') server.control.fail({ kind: 'UpdateMedProviderSchedule', status: 503 });
      shown = [];
      await session.handleCurrentSessionPress(CREDENTIALS);
      await vi.waitFor(() => expect(shown).toEqual(['ModuleScreen']));
      const { data } = await getDataDB('MedDelivery', { where: 'UUID = $0 AND Given = true', args: [UUID as string] });
      expect(data).toHaveLength(1);
    },
  );

  it('opens the Services directly, even if an earlier medication session left stale lists', async () => {
    await reopen();
    await setListsOld(true);
    await deleteEntireDatabase();
    await reopen('services');
    await session.handleCurrentSessionPress(CREDENTIALS);
    expect(shown).toEqual(['DrawerRootNavigatorScheduleByTime']);
  });

  it('reports a missing connection', async () => {
    await reopen();
    vi.stubGlobal('navigator', { onLine: false });
    await session.handleCurrentSessionPress(CREDENTIALS);
    expect(shown).toEqual(['no network']);
  });
});

describe('logging out a locked session', () => {
  it.each([1, 'services'] as const)('releases everything: %s', async (provider) => {
    await reopen(provider);
    await session.unlockHandler();
    expect(shown).toEqual(['unlocked']);
    expect(popup?.isShown).toBe(false);
    expect([isHeld(), await isLocked(), await getRecordDBCount('Resident')]).toEqual([false, false, 0]);
    expect(server.control.rows('HandHeld_Session').at(-1)?.Still_Logged_In).toBe(false);
    expect([await getKeyValue('userName'), await getKeyValue('ENCRYPTED_PASSWORD')]).toEqual(['ann', null]);
  });

  it.each<[string, way: 'unlockHandler' | 'onPressYesFromUnlockSessionModal', prepare: () => void, isTaken: boolean]>([
    ['a colleague has taken over', 'unlockHandler', () => server.control.lockProvider('1', 'U2'), true],
    [
      'a colleague has taken over',
      'onPressYesFromUnlockSessionModal',
      () => server.control.lockProvider('1', 'U2'),
      true,
    ],
    ['the office has deleted', 'unlockHandler', deleteSchedules, false],
    ['the office has deleted', 'onPressYesFromUnlockSessionModal', deleteSchedules, false],
  ])('does not need to release a schedule that %s: %s', async (_name, way, prepare, isTaken) => {
    await reopen();
    prepare();
    await session[way]();
    expect([shown, isHeld(), await isLocked()]).toEqual([['unlocked'], isTaken, false]);
  });

  it('keeps a dose on the device until it is uploaded', async () => {
    await record(await reopen());
    server.control.fail({ kind: UPLOAD, status: 503 });
    await session.unlockHandler();
    expect(popup).toMatchObject({ isShown: true, syncStatus: 'failed', showUploadCrossIcon: true });
    expect([isOnServer(), isHeld(), await isLocked(), shown]).toEqual([false, true, true, []]);
    await session.onTryAgainSyncDlg();
    expect([isOnServer(), isHeld(), await isLocked(), shown]).toEqual([true, false, false, ['unlocked']]);
  });

  it('shows how many doses the server rejected, and keeps them', async () => {
    server.control.refuse([await record(await reopen())]);
    await session.unlockHandler();
    expect(popup).toMatchObject({ isShown: true, syncStatus: 'completed', notSynced: 1 });
    expect(popup?.syncFailMedications.scheduled).toHaveLength(1);
    expect([isHeld(), await isLocked()]).toEqual([true, true]);
  });

  it.each([1, 2])('stops when its popup is closed: %s taps', async (taps) => {
    await record(await reopen());
    server.control.fail({ kind: UPLOAD, delay: 200 });
    const logout = session.unlockHandler();
    await vi.waitFor(() => expect(popup?.isShown).toBe(true));
    for (let tap = 0; tap < taps; tap += 1) session.onCloseSyncDlg();
    await logout;
    expect(popup?.isShown).toBe(taps === 1);
    expect([await isLocked(), shown]).toEqual([true, []]);
  });

  it('can be restarted while the previous attempt is still waiting for the server', async () => {
    await record(await reopen());
    server.control.fail({ kind: UPLOAD, delay: 1_000 });
    const first = session.unlockHandler();
    await vi.waitFor(() => expect(popup?.isShown).toBe(true));
    session.onCloseSyncDlg();
    await first;
    await session.unlockHandler();
    expect([shown, isHeld(), await isLocked()]).toEqual([['unlocked'], false, false]);
    await new Promise((resolve) => setTimeout(resolve, 1_100));
    expect(shown).toEqual(['unlocked']);
  });

  it('does not start until the server can confirm the session', async () => {
    await record(await reopen());
    server.control.fail({ kind: '/validateSession', answer: {} });
    await session.unlockHandler();
    expect([shown, await isLocked(), isOnServer()]).toEqual([['not synced'], true, false]);
  });

  it.each([
    ['UpdateMedProviderSchedule', 1],
    ['UpdateScheduleStatus', 'services'],
    ['updateHandHeldSession', 1],
  ] as const)('can be retried after %s has failed', async (kind, provider) => {
    await reopen(provider);
    server.control.fail({ kind, status: 503 });
    await session.unlockHandler();
    expect([shown, await isLocked()]).toEqual([['Upload did not complete due to connection issue.'], true]);
    await session.unlockHandler();
    expect([shown.at(-1), isHeld()]).toEqual(['unlocked', false]);
  });

  it('does not start without a connection', async () => {
    await record(await reopen());
    vi.stubGlobal('navigator', { onLine: false });
    await session.unlockHandler();
    expect([shown, await isLocked()]).toEqual([['not synced'], true]);
  });
});

describe('discarding a locked session', () => {
  it('asks for confirmation, and saves unsent work to a file', async () => {
    const device = await reopen();
    expect(await session.getDataOnUnlockSession()).toContain('There is no data on the device');
    const key = await record(device);
    expect(await session.getDataOnUnlockSession()).toMatch(/WARNING: [^]*Total change count: 1\n$/);
    files.isFull = true;
    await session.onPressYesFromUnlockSessionModal();
    expect([shown, await isLocked()]).toEqual([[DATA_NOT_REMOVED], true]);
    files.isFull = false;
    await session.onPressYesFromUnlockSessionModal();
    expect([shown.at(-1), await isLocked(), isHeld()]).toEqual(['unlocked', false, false]);
    expect(await dumps()).toContain(key);
  });

  it('releases the schedule even if the server can’t say whether the session is still valid', async () => {
    await reopen();
    server.control.fail({ kind: '/validateSession', status: 503 });
    await session.onPressYesFromUnlockSessionModal();
    expect([shown, isHeld(), await isLocked()]).toEqual([['unlocked'], false, false]);
  });

  it('fails if its schedule can’t be released, because everybody would be locked out of it', async () => {
    await record(await reopen());
    server.control.fail({ kind: 'UpdateMedProviderSchedule', status: 503 });
    await session.onPressYesFromUnlockSessionModal();
    expect([shown, isHeld(), await isLocked()]).toEqual([['no network'], true, true]);
  });

  it('uploads pending deletions before the user answers', async () => {
    const device = await reopen();
    const key = server.control.rows('Med_Delivery')[0]?.UUID as string;
    await insertInDB('RecycleBin', { UUID: 'R', Table_Name: 'MedDelivery', Record: JSON.stringify({ UUID: key }) });
    await session.getDataOnUnlockSession();
    expect(server.control.rows('Med_Delivery').some((row) => row.UUID === key)).toBe(false);
    expect(await device.hasUnsentWork()).toBe(false);
  });

  it('is the only option after the server has ended the session, and still loses no work', async () => {
    await record(await reopen());
    await insertInDB('Med_Count_Log', { UUID: 'C', Is_Changed: true, Adjust_Qty: 0 });
    server.control.endSessions();
    await session.handleCurrentSessionPress(CREDENTIALS);
    expect(shown).toEqual([expect.stringMatching(/^Session number \d+ has already been logged off\. To continue/)]);
    await session.sessionLoggedOut();
    expect([shown.at(-1), await isLocked()]).toEqual(['unlocked', false]);
    expect(await dumps()).toContain('taken with juice');
  });
});
