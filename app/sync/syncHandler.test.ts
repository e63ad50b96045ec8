import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { AutoSync } from '../drawer/autoSync';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase, deleteRecord } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import { deviceFile } from '../platform/installation';
import type { ProviderSchedule, ShiftProvider } from '../emar/types';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { MINUTE } from '../shell/dateFormat';
import { emar, processValues } from '../shell/processValues';
import { cleanKeyValueStore, getKeyValue, setKeyValue, setKeyValues } from '../shell/settingsStore';
import { SIGNS_OF_WORK } from '../shell/signsOfWork';
import { getSyncDownloadDlgInfo } from '../shell/syncDialogInfo';
import { LISTS_OLD_MSG, STORAGE_FULL } from '../shell/texts/syncTexts';
import { communityNow, formatWall, recordedWhen } from '../shell/wallClock';
import { learnEarly, uploadEarly } from './earlyUpload';
import { lockProvider } from './medDownload';
import { SyncHandler, type SyncHost, type SyncRequest } from './syncHandler';
import type { SyncProgress } from './syncState';
import { inTurn } from './turns';
import { chooseProvider, firstDownload } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

const UPLOAD = '/emarSyncUploadAPI';
const EARLIER = '03/05/2026 07:45:00 AM';

let server: RunningServer;
let session: ReturnType<SyncHost['session']>;
const host = {
  session: () => session,
  onChange: vi.fn(),
  signalLogout: vi.fn(),
  showTakenOver: vi.fn(),
  showNoNetwork: vi.fn(),
  refreshLists: vi.fn(() => Promise.resolve()),
  leave: vi.fn(),
  closeDrawer: vi.fn(),
};

beforeAll(async () => {
  // If midnight passed in the community between two tests, the session would be from an earlier shift.
  vi.useFakeTimers({ toFake: ['Date'] });
  resolveLocalhosts();
  stubBrowser();
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  const choice = await chooseProvider(`http://localhost:${server.restPort}`, 'ann', 1);
  await firstDownload(choice);
  session = { communityData: choice.communityData, medProvider: choice.provider };
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await server.stop();
});
beforeEach(async () => {
  vi.clearAllMocks();
  emar.enableAutoSync = true;
  server.control.clearFaults();
  server.control.requests.length = 0;
  await setKeyValues({ Epoch_Time: 5, LastSyncDateTime: EARLIER });
});

const asked = (kind: string) => server.control.requests.filter((request) => request.kind === kind).length;
const SYNC_DATA: SyncRequest = { withDownload: true };

it.each<[string, Fault[], shown: object, expected: { epoch: 'old' | 'new'; lastSync: 'old' | 'new' }]>([
  [
    'everything succeeded',
    [],
    { syncStatus: 'completed', downloadingStatus: 'completed' },
    { epoch: 'new', lastSync: 'new' },
  ],
  [
    'the upload failed',
    [{ kind: UPLOAD, lost: true }],
    { syncStatus: 'failed', isUploadingCompleted: false, showUploadCrossIcon: true },
    { epoch: 'old', lastSync: 'old' },
  ],
  [
    'the download failed',
    [{ kind: 'ListMedDeliveries', status: 503 }],
    { isUploadingCompleted: true, downloadingStatus: 'failed', showUploadCrossIcon: true },
    { epoch: 'old', lastSync: 'new' },
  ],
  [
    'both failed',
    [
      { kind: UPLOAD, status: 503 },
      { kind: 'ListResidents', status: 503 },
    ],
    { syncStatus: 'failed', downloadingStatus: 'failed' },
    { epoch: 'old', lastSync: 'old' },
  ],
])(
  'shows that %s, and requests missing changes with the next sync',
  async (_name, faults, shown, { epoch, lastSync }) => {
    for (const fault of faults) server.control.fail(fault);
    // Residents must not be opened during a sync. While doses are only partly merged, one could be given twice.
    const isOpenable = new Set<boolean>();
    const onChange = ({ isShown }: SyncProgress): void => {
      if (isShown) isOpenable.add(!processValues.DisableMoveToMedPass);
    };
    const handler = new SyncHandler({ ...host, onChange });
    await handler.syncDataHandler(SYNC_DATA);
    expect(handler.state).toMatchObject({ isShown: true, ...shown });
    expect([...isOpenable]).toEqual([false]);
    expect((await getKeyValue('Epoch_Time')) === '5').toBe(epoch === 'old');
    expect((await getKeyValue('LastSyncDateTime')) === EARLIER).toBe(lastSync === 'old');
    expect([await getKeyValue('unmergedEpoch'), processValues.DisableMoveToMedPass]).toEqual([null, false]);
    handler.dispose();
  },
);

it("shows a download as failed if it can't be stored", async () => {
  const database = await localDatabase();
  const write = vi.spyOn(database, 'write').mockRejectedValue(new Error('disk I/O error'));
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  write.mockRestore();
  expect(handler.state.downloadingStatus).toBe('failed');
  expect(await getKeyValue('Epoch_Time')).toBe('5');
  handler.dispose();
});

it.each<[string, SyncRequest, before: Record<string, number>]>([
  ['a sync', SYNC_DATA, {}],
  ['a sync after an interrupted one', SYNC_DATA, { Epoch_Time: 9, unmergedEpoch: 5 }],
  ['a logout', { route: 'Login' }, {}],
])('uploads what was recorded before the storage was full: %s', async (_name, request, before) => {
  const [dose] = (await getDataDB('MedDelivery')).data;
  const recorded = { UUID: dose?.UUID, Given: true, Note: 'halved', Is_Changed: true, Is_Synced: false };
  await insertInDB('MedDelivery', recorded, true);
  await setKeyValues(before);
  const full = vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
  const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(request);
  full.mockRestore();
  const [upload] = server.control.requests.filter(({ kind }) => kind === UPLOAD);
  expect(upload?.body.medDeliveryUploadData).toMatchObject([{ UUID: dose?.UUID, Note: 'halved' }]);
  expect(alert.mock.calls).toEqual([['Error', STORAGE_FULL, 'OK', expect.anything()]]);
  expect([handler.state.syncStatus, await getKeyValue('Epoch_Time'), host.leave.mock.calls]).toEqual([
    'failed',
    '5',
    [],
  ]);
  handler.dispose();
  await new SyncHandler(host).syncDataHandler(SYNC_DATA);
  expect(await getKeyValue('unmergedEpoch')).toBeNull();
});

it.each<[string, SyncRequest, enableAutoSync: boolean, isAsked: boolean]>([
  ['a sync may interrupt the user', SYNC_DATA, true, true],
  ['the user is recording', SYNC_DATA, false, false],
  ['the module screen is open', { ...SYNC_DATA, fromModuleScreen: true }, false, true],
  ['the user is logging out', { route: 'Login' }, true, false],
])('decides whether to download if %s', async (_name, request, enableAutoSync, isAsked) => {
  emar.enableAutoSync = enableAutoSync;
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(request);
  expect([asked(UPLOAD), asked('ListResidents') > 0, handler.state.isUploadOnly]).toEqual([1, isAsked, !isAsked]);
  expect((await getKeyValue('Epoch_Time')) === '5').toBe(!isAsked);
  handler.dispose();
});

it.each([
  ['"Try again"', false],
  ['an automatic sync', true],
])('%s logs out only after a successful upload, and shows what was refused', async (_name, isAutomatic) => {
  const [dose] = (await getDataDB('MedDelivery')).data;
  await insertInDB('MedDelivery', { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
  const handler = new SyncHandler(host);
  const repeat = () => handler.syncDataHandler({ ...handler.request, isAutomatic: true });
  server.control.fail({ kind: UPLOAD, status: 503, times: 2 });
  await handler.syncDataHandler({ route: 'Login' });
  await repeat();
  server.control.refuse([dose?.UUID ?? '']);
  expect(host.leave).not.toHaveBeenCalled();
  await (isAutomatic ? repeat() : handler.onTryAgainSyncDlg());
  // Without refusals, the popup would be closed by now. It stays open so that the user can read what was refused.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect([handler.state.isShown, host.leave.mock.calls]).toEqual([true, []]);
  handler.onCloseSyncDlg();
  expect(host.leave).toHaveBeenCalledExactlyOnceWith('Login', 1);
  const refused = { notSynced: 1, syncFailMedications: { scheduled: [dose?.Medication] } };
  expect(handler.state).toMatchObject({ isShown: false, ...refused });
  server.control.fail({ kind: UPLOAD, status: 503 });
  await handler.syncDataHandler(SYNC_DATA);
  // Wait until the sync has ended. Otherwise, its last requests would be counted in the next test.
  await vi.waitFor(() => expect(handler.hasFailed).toBe(true));
  expect(handler.state).toMatchObject({ syncStatus: 'failed', ...refused });
  handler.dispose();
});

/** Logs out while uploads fail, until an automatic sync has repeated the logout as well. */
async function failToLogOut(): Promise<SyncHandler> {
  const handler = new SyncHandler(host);
  server.control.fail({ kind: UPLOAD, status: 503, times: 2 });
  await handler.syncDataHandler({ route: 'Login' });
  await handler.syncDataHandler({ ...handler.request, isAutomatic: true });
  return handler;
}

it.each<[string, (handler: SyncHandler) => void]>([
  ['X', (handler) => handler.onCloseSyncDlg()],
  ['Ok', (handler) => handler.stay()],
])(
  'downloads the current lists for somebody who stays after a failed logout: double tap on "%s"',
  async (_name, tap) => {
    const handler = await failToLogOut();
    expect(asked('ListResidents')).toBe(0);
    tap(handler);
    // The second tap must not end the sync that the first one has started.
    tap(handler);
    await vi.waitFor(() => expect(handler.state.downloadingStatus).toBe('completed'));
    expect(host.leave).not.toHaveBeenCalled();
    handler.dispose();
  },
);

it('downloads the current lists even if "Try again" was pressed in between, and shows a loader until then', async () => {
  const handler = await failToLogOut();
  server.control.fail({ kind: UPLOAD, status: 503 });
  await handler.onTryAgainSyncDlg();
  server.control.fail({ kind: '/validateSession', delay: 300, times: 2 });
  const repeated = handler.syncDataHandler({ ...handler.request, isAutomatic: true });
  await vi.waitFor(() => expect(asked('/validateSession')).toBe(4));
  handler.onCloseSyncDlg();
  await repeated;
  expect(handler.state).toMatchObject({ isShown: false, isChecking: true });
  await vi.waitFor(() => expect(handler.state.downloadingStatus).toBe('completed'));
  handler.dispose();
});

it('starts a sync even if "Try again" is tapped repeatedly while the server is slow', async () => {
  const handler = new SyncHandler(host);
  server.control.fail({ kind: UPLOAD, status: 503 });
  await handler.syncDataHandler(SYNC_DATA);
  server.control.fail({ kind: '/validateSession', delay: 300, times: 2 });
  const first = handler.onTryAgainSyncDlg();
  await vi.waitFor(() => expect(asked('/validateSession')).toBe(2));
  await handler.onTryAgainSyncDlg();
  await first;
  expect([asked('/validateSession'), handler.state.downloadingStatus]).toEqual([2, 'completed']);
  handler.dispose();
});

it('shows a download as failed when the user stops waiting for it, and offers to try again', async () => {
  server.control.fail({ kind: 'ListResidents', silent: true });
  const handler = new SyncHandler(host);
  const sync = handler.syncDataHandler(SYNC_DATA);
  await vi.waitFor(() => expect(asked('ListResidents')).toBe(1));
  handler.onCloseSyncDlg();
  await sync;
  const { downloadingStatus, isUploadingCompleted } = handler.state;
  expect(getSyncDownloadDlgInfo(downloadingStatus, isUploadingCompleted)).toMatchObject({
    Title: 'Download Failed',
    ButtonName: 'Try again',
  });
  handler.dispose();
});

it.each([
  ['upload', UPLOAD],
  ['schedule check', 'ListMedProviderSchedules'],
])('ends a sync during its %s when the user stops waiting, so that the next one can start', async (_name, kind) => {
  server.control.fail({ kind, silent: true });
  const handler = new SyncHandler(host);
  const first = handler.syncDataHandler(SYNC_DATA);
  await vi.waitFor(() => expect(asked(kind)).toBe(1));
  await handler.syncDataHandler(SYNC_DATA);
  await handler.syncDataHandler({ route: 'Login' });
  handler.onCloseSyncDlg();
  expect(handler.state).toMatchObject({ isShown: true, syncStatus: 'failed' });
  expect(handler.autoSyncFailed).toBe(true);

  // Each drawer has its own sync handler.
  const other = new SyncHandler(host);
  const order: string[] = [];
  const second = other.syncDataHandler(SYNC_DATA).then(() => order.push('second'));
  await first.then(() => order.push('first'));
  expect([handler.state.syncStatus, asked('ListResidents')]).toEqual(['failed', 0]);
  await second;
  // The logout that was waiting for the first sync is dropped.
  expect([order, asked(kind), other.state.syncStatus]).toEqual([['first', 'second'], 2, 'completed']);
  handler.onCloseSyncDlg();
  expect(handler.state.isShown).toBe(false);
  other.dispose();
});

it('repeats a logout that was waiting for an automatic sync when that found no connection', async () => {
  server.control.fail({ kind: '/validateSession', delay: 100, status: 503 });
  const handler = new SyncHandler(host);
  const automatic = handler.syncDataHandler({ ...SYNC_DATA, isAutomatic: true });
  await handler.syncDataHandler({ route: 'Login' });
  await automatic;
  expect(host.showNoNetwork).toHaveBeenCalledOnce();
  await handler.syncDataHandler({ ...handler.request, isAutomatic: true });
  await vi.waitFor(() => expect(host.leave).toHaveBeenCalledWith('Login', 0));
});

it("doesn't read complete tables if there are no changes to upload or download", async () => {
  await setKeyValue('Epoch_Time', server.control.world.store.stamp() + 60);
  const database = await localDatabase();
  const read = vi.spyOn(database, 'read');
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  expect(handler.state.downloadingStatus).toBe('completed');
  expect(read.mock.calls.length).toBeGreaterThan(0);
  expect(read.mock.calls.filter(([, query]) => !query?.where).map(([type]) => type.name)).toEqual([]);
  read.mockRestore();
  handler.dispose();
});

it('requests changes again if the app was killed before merging them', async () => {
  await setKeyValue('unmergedEpoch', 987_654);
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  const [request] = server.control.requests.filter(({ kind }) => kind === 'ListDeleteKeysExchSyncs');
  expect(JSON.stringify(request?.body)).toContain('987654');
  handler.dispose();
});

it('retries an upload that failed while the app was in the background', async () => {
  const handler = new SyncHandler(host);
  handler.setActive(false);
  server.control.fail({ kind: UPLOAD, lost: true });
  await handler.syncDataHandler(SYNC_DATA);
  handler.setActive(true);
  await vi.waitFor(() => expect(handler.state.syncStatus).toBe('completed'));
  handler.dispose();
});

it('does not retry it if the login screen replaces the page when the app returns', async () => {
  const handler = new SyncHandler(host);
  handler.setActive(false);
  server.control.fail({ kind: UPLOAD, lost: true });
  await handler.syncDataHandler(SYNC_DATA);
  handler.setActive(true);
  handler.dispose();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(asked(UPLOAD)).toBe(1);
});

it('stops the user if a colleague has taken over the schedule, but still allows a logout', async () => {
  server.control.lockProvider('1', 'U2');
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  expect(host.showTakenOver.mock.calls).toEqual([
    [expect.stringMatching(/^Med Provider Schedule has been checked-out/)],
  ]);
  expect([asked(UPLOAD), asked('ListResidents'), handler.state.isShown]).toEqual([1, 0, false]);
  expect([await getKeyValue('Epoch_Time'), await getKeyValue('unmergedEpoch')]).toEqual(['5', null]);
  await handler.syncDataHandler({ route: 'Login' });
  await vi.waitFor(() => expect(host.leave).toHaveBeenCalledWith('Login', 0));
  expect(host.showTakenOver).toHaveBeenCalledOnce();
  await lockProvider();
});

/** Runs `play` in a session that was opened in yesterday's shift. */
async function inEarlierSession(play: (provider: ShiftProvider) => Promise<void>): Promise<void> {
  const { store } = server.control.world;
  const [schedule = {}] = store.rows('Med_Provider_Schedule');
  const { medProvider } = session;
  if (!medProvider) throw new Error('no provider');
  const Start_Date = server.control.world.now().plusDays(-1).date();
  store.put('Med_Provider_Schedule', { ...schedule, Start_Date });
  const earlier = { ...medProvider, Schedule: { ...(medProvider.Schedule as ProviderSchedule), Start_Date } };
  await setKeyValue('selectedProvider', JSON.stringify(earlier));
  await play(earlier);
  store.remove('Med_Provider_Schedule', store.rows('Med_Provider_Schedule')[1]?.Med_Prov_Sched_ID);
  store.put('Med_Provider_Schedule', schedule);
  await setKeyValue('selectedProvider', JSON.stringify(medProvider));
}

it("stops a session from an earlier shift if a colleague holds the current shift's schedule", () =>
  inEarlierSession(async (medProvider) => {
    const handler = new SyncHandler({ ...host, session: () => ({ ...session, medProvider }) });
    await handler.syncDataHandler(SYNC_DATA);
    expect(host.showTakenOver).not.toHaveBeenCalled();
    server.control.lockProvider('1', 'U2');
    await handler.syncDataHandler(SYNC_DATA);
    expect(host.showTakenOver).toHaveBeenCalledOnce();
    handler.dispose();
  }));

it('uploads a dose soon in a session from an earlier shift, because a colleague could give it again', async () => {
  const { communityData } = session;
  await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity));
  const [dose] = (await getDataDB('MedDelivery')).data;
  const given = { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false, Sync_Fail: false };
  const give = () => insertInDB('MedDelivery', given, true);
  const sync = vi.fn(() => Promise.resolve());
  const clock = new AutoSync(communityData, { isBusy: () => false, hasGivenUp: () => false, sync });
  /** Runs the next check of the automatic sync. Returns the number of uploads and syncs so far. */
  const check = async () => {
    await clock.autoSync();
    return [asked(UPLOAD), sync.mock.calls.length];
  };
  await give();
  await inShift(240, async () => expect(await check()).toEqual([0, 0]));
  await inEarlierSession(async () => {
    server.control.fail({ kind: 'ListMedProviderSchedules', status: 503 });
    expect(await check()).toEqual([0, 0]);
    // If an upload is slow, the next check comes before it has finished.
    await Promise.all([check(), check()]);
    expect(await check()).toEqual([1, 0]);
    await give();
    emar.enableAutoSync = false;
    await uploadEarly();
    expect(asked(UPLOAD)).toBe(1);
    new SyncHandler(host).setActive(false);
    await vi.waitFor(() => expect(asked(UPLOAD)).toBe(2));
    emar.enableAutoSync = true;
    await give();
    server.control.lockProvider('1', 'U2');
    expect(await check()).toEqual([3, 1]);
    await give();
    processValues.isStorageFull = true;
    expect(await check()).toEqual([3, 1]);
    new SyncHandler(host).setActive(false);
    await vi.waitFor(() => expect([asked(UPLOAD), processValues.isStorageFull]).toEqual([4, false]));
  });
});

/** Runs `play` in a session whose shift of eight hours ends after the given number of minutes. */
async function inShift(minutesLeft: number, play: () => Promise<void>): Promise<void> {
  const { communityData, medProvider } = session;
  const now = communityNow(communityData.selectedCommunity);
  const clock = (minutes: number) => formatWall(new Date(now.getTime() + minutes * MINUTE), 'hh:mm A');
  const start = new Date(now.getTime() + (minutesLeft - 480) * MINUTE);
  const Schedule = { ...(medProvider?.Schedule as ProviderSchedule), Start_Date: formatWall(start, 'MM/DD/YYYY') };
  const shift = { ...medProvider, Schedule, Shift_Start: clock(minutesLeft - 480), Shift_End: clock(minutesLeft) };
  await setKeyValue('selectedProvider', JSON.stringify(shift));
  await play();
  await setKeyValue('selectedProvider', JSON.stringify(medProvider));
}

type Page = 'the residents' | 'an open resident' | 'a resident opened in between';

it.each<[minutesLeft: number, isPutAway: boolean, page: Page, uploads: number]>([
  [240, false, 'the residents', 0],
  [240, true, 'the residents', 1],
  [240, true, 'an open resident', 1],
  [20, false, 'the residents', 1],
  [20, false, 'an open resident', 0],
  [20, false, 'a resident opened in between', 0],
  [470, false, 'the residents', 1],
  [470, true, 'an open resident', 1],
])(
  '%i minutes before the end of the shift, device put away: %s, page: %s, early uploads: %i',
  (minutesLeft, isPutAway, page, uploads) =>
    inShift(minutesLeft, async () => {
      emar.enableAutoSync = page !== 'an open resident';
      const [dose] = (await getDataDB('MedDelivery')).data;
      const given = { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false, Sync_Fail: false };
      await insertInDB('MedDelivery', given, true);
      await insertInDB('Heedwell', { UUID: 'NOTE', Res_Number: 101, H4L_Note: 'Restless' }, true);
      const isOpenedLater = page === 'a resident opened in between';
      if (isOpenedLater) server.control.fail({ kind: 'ListMedProviderSchedules', delay: 100 });
      const upload = uploadEarly({ isPutAway });
      if (isOpenedLater) {
        await vi.waitFor(() => expect(asked('ListMedProviderSchedules')).toBe(1));
        emar.enableAutoSync = false;
      }
      await upload;
      expect(asked(UPLOAD)).toBe(uploads);
      // Observation notes wait for the next sync.
      expect(server.control.rows('Heedwell')).toEqual([]);
      await deleteRecord({ UUID: 'NOTE' }, 'Heedwell', 'UUID');
    }),
);

it.each([
  [240, 'an attempt', false, { Attempts_Count: 1 }],
  [20, 'an attempt', true, { Attempts_Count: 1 }],
  [240, 'a pour', true, { Is_Poured: true, Poured_When: 1 }],
])(
  '%i minutes before the end of the shift, %s is uploaded while its resident is still open: %s',
  (minutesLeft, _name, isUploaded, recording) =>
    inShift(minutesLeft, async () => {
      const [given, other] = (await getDataDB('MedDelivery')).data.map(({ UUID }) => UUID);
      server.control.world.store.put('Med_Delivery', { UUID: other, Given: false, Attempts_Count: 0 });
      const waiting = { Is_Changed: true, Is_Synced: false, Sync_Fail: false };
      await insertInDB('MedDelivery', { UUID: given, Given: true, ...waiting }, true);
      await insertInDB('MedDelivery', { UUID: other, Given: false, ...recording, ...waiting }, true);
      const isSent = async () => (await getDataDB('MedDelivery')).data.find(({ UUID }) => UUID === other)?.Is_Synced;
      emar.enableAutoSync = false;
      await uploadEarly({ isPutAway: true });
      expect([asked(UPLOAD), await isSent()]).toEqual([1, isUploaded]);
      emar.enableAutoSync = true;
      await uploadEarly({ isPutAway: true });
      expect(await isSent()).toBe(true);
    }),
);

it('a dose that was uploaded as given by mistake looks refused as soon as that is corrected and the device is put away', () =>
  inShift(240, async () => {
    emar.enableAutoSync = false;
    const [dose] = (await getDataDB('MedDelivery')).data;
    const time = communityNow(session.communityData.selectedCommunity).toISOString();
    const when = { Given_or_Recorded_DT: time, Given_or_Recorded_When: recordedWhen(time) };
    const row = { UUID: dose?.UUID, ...when, Given_or_Recorded_Person_ID: 'E1', Is_Changed: true, Is_Synced: false };
    for (const Given of [true, false]) {
      await insertInDB('MedDelivery', { ...row, Given, Is_Not_Given: !Given, Sync_Fail: false }, true);
      await uploadEarly({ isPutAway: true });
      expect(server.control.world.store.get('Med_Delivery', dose?.UUID)).toMatchObject({ Given });
    }
  }));

it.each([
  [470, 0],
  [20, 1],
])(
  "%i minutes before the end of the shift, early uploads if the server can't say what colleagues have recorded: %i",
  (minutesLeft, uploads) =>
    inShift(minutesLeft, async () => {
      const [dose] = (await getDataDB('MedDelivery')).data;
      await insertInDB('MedDelivery', { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
      server.control.fail({ kind: 'ListMedDeliveries', status: 503 });
      await uploadEarly();
      expect(asked(UPLOAD)).toBe(uploads);
    }),
);

it('after a failed logout, uploads doses soon after the device is back online', () =>
  inShift(20, async () => {
    emar.enableAutoSync = false;
    const [dose] = (await getDataDB('MedDelivery')).data;
    await insertInDB('MedDelivery', { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
    const screen = { isBusy: () => false, hasGivenUp: () => false, isFailureShown: () => true, sync: vi.fn() };
    const clock = new AutoSync(session.communityData, screen);
    const back = performance.now() + 10 * MINUTE;
    const time = vi.spyOn(performance, 'now');
    server.control.fail({ kind: 'ListMedProviderSchedules', status: 503, times: 2 });
    for (const minutes of [5, 3]) {
      time.mockReturnValue(back - minutes * MINUTE);
      await clock.autoSync();
    }
    time.mockReturnValue(back);
    const { navigator, fetch } = globalThis;
    vi.stubGlobal('navigator', { onLine: false });
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
    await clock.autoSync();
    vi.stubGlobal('navigator', navigator);
    vi.stubGlobal('fetch', fetch);
    // After a router restarts, Wi-Fi is back before the server can be reached.
    server.control.fail({ kind: 'ListMedProviderSchedules', status: 503 });
    await clock.autoSync();
    time.mockReturnValue(back + MINUTE);
    await clock.autoSync();
    expect(asked(UPLOAD)).toBe(1);
    time.mockRestore();
  }));

it('uploads doses if nobody touches the screen for a minute, even if a resident is open', () =>
  inShift(240, async () => {
    const { communityData } = session;
    await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity));
    const [dose] = (await getDataDB('MedDelivery')).data;
    const given = { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false, Sync_Fail: false };
    const sync = vi.fn();
    const clock = new AutoSync(communityData, { isBusy: () => false, hasGivenUp: () => false, sync });
    clock.start();
    const touched = performance.now() + MINUTE;
    const time = vi.spyOn(performance, 'now');
    const uploads: number[] = [];
    for (const isResidentOpen of [false, true]) {
      emar.enableAutoSync = !isResidentOpen;
      if (isResidentOpen) server.control.lockProvider('1', 'U2');
      await insertInDB('MedDelivery', given, true);
      time.mockReturnValue(touched);
      SIGNS_OF_WORK.onPointerDown();
      for (const minutes of [0.9, 1.1]) {
        time.mockReturnValue(touched + minutes * MINUTE);
        await clock.autoSync();
        uploads.push(asked(UPLOAD));
      }
    }
    // The storage was full at the last upload, but there is room again.
    processValues.isStorageFull = true;
    await insertInDB('MedDelivery', given, true);
    time.mockReturnValue(touched + 10 * MINUTE);
    await clock.autoSync();
    expect([...uploads, asked(UPLOAD), processValues.isStorageFull]).toEqual([0, 1, 1, 2, 3, false]);
    time.mockRestore();
    // A colleague has taken over the schedule. A sync tells the caregiver, but only once. The first one is skipped, because
    // the caregiver opens the next resident before it starts.
    sync.mockImplementationOnce(() => (emar.enableAutoSync = false));
    for (let check = 0; check < 3; check++) {
      emar.enableAutoSync = true;
      await clock.autoSync();
    }
    expect(sync).toHaveBeenCalledTimes(2);
    clock.stop();
    await lockProvider();
  }));

it('uploads doses when the device is put away even if the storage is full, but only once, and shows no message', () =>
  inShift(240, async () => {
    const [dose] = (await getDataDB('MedDelivery')).data;
    await insertInDB('MedDelivery', { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
    const full = vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    await uploadEarly({ isPutAway: true });
    await uploadEarly({ isPutAway: true });
    full.mockRestore();
    expect([asked(UPLOAD), alert.mock.calls]).toEqual([1, []]);
    processValues.isStorageFull = false;
  }));

it("an exchange of doses doesn't queue behind a sync that the user has started, because that would abort the sync", () =>
  inShift(20, async () => {
    const { communityData } = session;
    await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity));
    const [dose] = (await getDataDB('MedDelivery')).data;
    await insertInDB('MedDelivery', { UUID: dose?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
    server.control.fail({ kind: 'ListMedProviderSchedules', delay: 300 });
    server.control.fail({ kind: UPLOAD, delay: 3_500 });
    const clock = new AutoSync(communityData, { isBusy: () => false, hasGivenUp: () => false, sync: vi.fn() });
    const early = clock.autoSync();
    const handler = new SyncHandler(host);
    await Promise.all([handler.syncDataHandler(SYNC_DATA), early]);
    expect([asked(UPLOAD), handler.state.isUploadingCompleted]).toEqual([1, true]);
    handler.dispose();
  }));

it.each([
  [470, true],
  [240, false],
  [20, true],
])(
  '%i minutes before the end of the shift, learns which open doses a colleague has just given: %s',
  (minutesLeft, isLearned) =>
    inShift(minutesLeft, async () => {
      const { communityData } = session;
      await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity));
      const refreshLists = vi.fn(() => Promise.resolve());
      const sync = vi.fn();
      const clock = new AutoSync(communityData, { isBusy: () => false, hasGivenUp: () => false, refreshLists, sync });
      const open = await getDataDB('MedDelivery', { where: 'Given = false' });
      const [given, attempted] = open.data.map(({ UUID }) => UUID);
      const Given_or_Recorded_Date = formatWall(communityNow(communityData.selectedCommunity), 'YYYY-MM-DD');
      const { Scheduled_When } = server.control.world.store.get('Med_Delivery', given) ?? {};
      const withoutTime = { UUID: given, Given: true, Given_or_Recorded_Date, Scheduled_When: 0 };
      server.control.world.store.put('Med_Delivery', withoutTime);
      server.control.world.store.put('Med_Delivery', { UUID: attempted, Attempts_Count: 1 });
      const openDoses = async () => (await getDataDB('MedDelivery', { where: 'Given = false' })).data.length;
      await clock.autoSync();
      await clock.autoSync();
      expect(await openDoses()).toBe(open.data.length - Number(isLearned));
      expect([refreshLists.mock.calls.length, sync.mock.calls.length]).toEqual([Number(isLearned), 0]);
      const corrected = { UUID: given, Given: false, Given_or_Recorded_Date: '', Scheduled_When };
      server.control.world.store.put('Med_Delivery', corrected);
      await clock.autoSync();
      expect(await openDoses()).toBe(open.data.length);

      // Somebody who opens a resident doesn't have to wait for a slow server.
      const questions = asked('ListMedDeliveries');
      server.control.fail({ kind: 'ListMedDeliveries', silent: true });
      const check = clock.autoSync();
      await vi.waitFor(() => expect(asked('ListMedDeliveries')).toBe(questions + Number(isLearned)));
      const tappedAt = performance.now();
      await inTurn(() => Promise.resolve());
      expect(performance.now() - tappedAt).toBeLessThan(2_500);
      await check;
    }),
);

it('at a shift change, devices exchange as-needed doses, their counts, results and removals', () =>
  inShift(20, async () => {
    const { store } = server.control.world;
    const Given_or_Recorded_Date = formatWall(communityNow(session.communityData.selectedCommunity), 'YYYY-MM-DD');
    const dose = { Facility: 'MAIN', Res_Number: 2, PRN: true, Given: true, Given_or_Recorded_Date };
    store.put('Med_Delivery', { ...dose, UUID: 'PRN', Res_Med_ID: 1 });
    store.put('Med_Count_Log', { UUID: 'COUNT', Med_Delivery_UUID: 'PRN', Res_Med_ID: 1, Adjust_Qty: -1 });
    store.put('Med_Delivery', { ...dose, UUID: 'OF AN UNKNOWN ORDER', Res_Med_ID: 99 });
    store.put('Med_Delivery', { ...dose, UUID: 'REMOVED HERE', Res_Med_ID: 1 });
    const Record = JSON.stringify({ UUID: 'REMOVED HERE' });
    await insertInDB('RecycleBin', { UUID: 'REMOVAL', Table_Name: 'MedDelivery', Record, Is_Synced: false }, true);
    // The next exchange makes up for the counts.
    server.control.fail({ kind: 'ListMedCountLogsSync', status: 503 });
    expect([await learnEarly(), await learnEarly()]).toEqual([true, false]);
    const given = async () => (await getDataDB('MedDelivery', { where: 'PRN = true' })).data;
    const counts = async () => (await getDataDB('Med_Count_Log', { where: "Med_Delivery_UUID = 'PRN'" })).data.length;
    expect(await given()).toMatchObject([{ UUID: 'PRN', Res_Med_ID: 1, Given: true, PRN_Results: '' }]);
    expect(await counts()).toBe(1);

    store.put('Med_Delivery', { UUID: 'PRN', PRN_Results: 'Effective' });
    expect([await learnEarly(), await learnEarly()]).toEqual([true, false]);
    expect(await given()).toMatchObject([{ PRN_Results: 'Effective' }]);

    store.put('Med_Count_Log', { UUID: 'POURED', Med_Delivery_UUID: 'PRN', Res_Med_ID: 1, Adjust_Qty: -1 });
    expect([await learnEarly(), await counts()]).toEqual([false, 2]);

    store.remove('Med_Delivery', 'PRN');
    for (const count of ['COUNT', 'POURED']) store.remove('Med_Count_Log', count);
    expect([await learnEarly(), await learnEarly()]).toEqual([true, false]);
    expect([await given(), await counts()]).toEqual([[], 0]);

    await uploadEarly();
    expect(store.get('Med_Delivery', 'REMOVED HERE')).toBeUndefined();
    await deleteRecord({ UUID: 'REMOVAL' }, 'RecycleBin', 'UUID');
  }));

it.each<[string, SyncRequest, isTaken: boolean]>([
  ['locks an unlocked schedule again if this device is in use', SYNC_DATA, true],
  ["doesn't lock an unlocked schedule again if this device isn't in use", { ...SYNC_DATA, isAutomatic: true }, false],
])('%s', async (_name, request, isTaken) => {
  const { store } = server.control.world;
  const [schedule] = store.rows('Med_Provider_Schedule');
  store.put('Med_Provider_Schedule', { ...schedule, Checked_Out: false });
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(request);
  expect(store.rows('Med_Provider_Schedule')).toMatchObject([{ Checked_Out: isTaken }]);
  handler.dispose();
  await lockProvider();
});

it('blocks lists from before the schedule was unlocked until a download succeeds', async () => {
  const { store } = server.control.world;
  store.put('Med_Provider_Schedule', { ...store.rows('Med_Provider_Schedule')[0], Checked_Out: false });
  server.control.fail({ kind: 'ListMedDeliveries', status: 503 });
  const handler = new SyncHandler(host);
  for (const isLed of [true, false]) {
    await handler.syncDataHandler(SYNC_DATA);
    host.showTakenOver.mockClear();
    handler.onCloseSyncDlg();
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(host.showTakenOver.mock.calls).toEqual(isLed ? [[LISTS_OLD_MSG]] : []);
  }
});

it.each([
  ['runs', 2],
  ['is postponed because the user is recording', 1],
])(
  'logs out after a sync if the logout was confirmed during its session check and the sync then %s',
  async (_name, uploads) => {
    server.control.fail({ kind: '/validateSession', delay: 100 });
    const handler = new SyncHandler(host);
    const first = handler.syncDataHandler({ ...SYNC_DATA, isAutomatic: true });
    emar.enableAutoSync = uploads === 2;
    await handler.syncDataHandler({ route: 'Login' });
    expect(asked(UPLOAD)).toBe(0);
    await first;
    await vi.waitFor(() => expect(host.leave).toHaveBeenCalledWith('Login', 0));
    expect([asked(UPLOAD), handler.state.isShown]).toEqual([uploads, false]);
  },
);

it.each<[string, SyncRequest]>([
  ['a sync', SYNC_DATA],
  ['a logout', { route: 'Login' }],
])(
  'shows a user who requests %s that an automatic sync is running, and whether it succeeds',
  async (_name, request) => {
    const { communityData } = session;
    const selectedCommunitySetting = { ...communityData.selectedCommunitySetting, Mobile_Auto_Sync_Minutes: 5 };
    const ofSession = { ...session, communityData: { ...communityData, selectedCommunitySetting } };
    const handler = new SyncHandler({ ...host, session: () => ofSession });
    server.control.fail({ kind: '/validateSession', status: 503, delay: 50, times: 3 });
    const isAutomatic = true;
    await handler.syncDataHandler({ ...SYNC_DATA, isAutomatic });
    await handler.syncDataHandler({ ...SYNC_DATA, isAutomatic });
    expect(host.showNoNetwork).toHaveBeenCalledOnce();
    const waiting = handler.syncDataHandler({ ...SYNC_DATA, isAutomatic });
    expect(handler.state.isChecking).toBe(false);
    await handler.syncDataHandler(request);
    expect(handler.state.isChecking).toBe(true);
    await waiting;
    expect([handler.state.isChecking, host.showNoNetwork.mock.calls.length]).toEqual([false, 2]);
  },
);

it("doesn't report a missing connection if “Try again” is tapped twice", async () => {
  server.control.fail({ kind: UPLOAD, status: 503 });
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  server.control.fail({ kind: '/validateSession', delay: 50 });
  await Promise.all([handler.onTryAgainSyncDlg(), handler.onTryAgainSyncDlg()]);
  expect([handler.state.syncStatus, host.showNoNetwork.mock.calls.length]).toEqual(['completed', 0]);
  handler.dispose();
});

it("doesn't interrupt a user who has started recording during the session check", async () => {
  server.control.fail({ kind: '/validateSession', delay: 50 });
  const handler = new SyncHandler(host);
  const sync = handler.syncDataHandler({ ...SYNC_DATA, isAutomatic: true });
  expect(processValues.DisableMoveToMedPass).toBe(false);
  emar.enableAutoSync = false;
  await sync;
  expect([asked(UPLOAD), handler.state.isShown, emar.isAutoSyncPassed]).toEqual([0, false, true]);
});

it.each<[string, () => void, 'showNoNetwork' | 'signalLogout']>([
  [
    "a device whose session can't be confirmed",
    () => server.control.fail({ kind: '/validateSession', status: 503 }),
    'showNoNetwork',
  ],
  ['a device without a connection', () => vi.stubGlobal('navigator', { onLine: false }), 'showNoNetwork'],
  ['a device that is still downloading', () => (emar.isDownloadingProgress = true), 'showNoNetwork'],
  ['a session that the server has ended', () => server.control.endSessions(), 'signalLogout'],
])("doesn't upload anything from %s", async (_name, prepare, notice) => {
  prepare();
  const handler = new SyncHandler(host);
  await handler.syncDataHandler(SYNC_DATA);
  expect([asked(UPLOAD), handler.state.isShown, host[notice].mock.calls.length]).toEqual([0, false, 1]);
  stubBrowser();
  emar.isDownloadingProgress = false;
});

it('creates a new session to download the services if the server no longer knows the old one, or shows a failure', async () => {
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  const choice = await chooseProvider(`http://localhost:${server.restPort}`, 'ann', 'services');
  await firstDownload(choice);
  session = { communityData: choice.communityData };
  const SCHEDULE = '/vynScheduleDownloadAPI';
  const isUnknown: Fault = {
    kind: SCHEDULE,
    answer: { scheduleList: { available: false, message: 'Session ID not found' } },
  };
  const handler = new SyncHandler(host);
  server.control.requests.length = 0;
  server.control.fail(isUnknown);
  await handler.syncDataHandler(SYNC_DATA);
  expect([asked(SCHEDULE), handler.state.downloadingStatus]).toEqual([2, 'completed']);
  server.control.fail(isUnknown);
  server.control.fail({ kind: 'createHandHeldSession', status: 503 });
  await handler.syncDataHandler(SYNC_DATA);
  expect([asked(SCHEDULE), handler.state.downloadingStatus]).toEqual([3, 'failed']);
  handler.dispose();
});
