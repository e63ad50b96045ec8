import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import type { ProviderSchedule, ShiftProvider } from '../emar/types';
import { cleanKeyValueStore, getKeyValue, setKeyValue, setKeyValues } from '../shell/settingsStore';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { isHeldElsewhere } from '../emar/session/providerLock';
import { reDownloadProviderSchedule, reDownloadUpdatedResident } from './syncUtil';
import { chooseProvider, Device, firstDownload } from '../testing/device';
import { smallCommunity, stubBrowser } from '../testing/setup';

const {
  DOWNLOADING_FAIL_DUE_TO_DATA_PARSING: DATA,
  DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR: DATABASE,
  DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR: SERVER,
} = RESIDENT_SCREEN_TEXT;

const LOCK = 'UpdateMedProviderSchedule';
const ROOT = 'updateMedProviderSchedule';

let server: RunningServer;
beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
beforeEach(async () => {
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  server = await startServer({ restPort: 0, graphqlPort: 0, community: smallCommunity });
  return server.stop;
});
afterAll(() => {
  vi.unstubAllGlobals();
});

const choose = (provider: number | 'services') =>
  chooseProvider(`http://localhost:${server.restPort}`, 'ann', provider);
const sessions = async () => (await getDataDB('Session_Login')).data.length;
const residents = async () => (await getDataDB('Resident')).data.map((resident) => resident.Res_Number);
const schedule = () => server.control.rows('Med_Provider_Schedule')[0];

describe('a medication pass', () => {
  it('stores its residents on the device and locks its schedule on the server', async () => {
    const choice = await choose(1);
    // The change stamp is from before the download, so the first sync includes changes made during it.
    const chosenAt = Number(choice.provider?.Schedule.Epoch_Time);
    expect(await firstDownload(choice)).toEqual({ kind: 'complete' });
    expect([await residents(), await sessions()]).toEqual([[1, 2], 1]);
    expect(Number(await getKeyValue('Epoch_Time'))).toBe(chosenAt);
    const session = await getKeyValue('session_id');
    expect(schedule()).toMatchObject({ Checked_Out: true, Login_External_ID: `VYN.${session}` });
    expect(server.control.rows('Med_Provider_Sched_Log')).toMatchObject([{ Mobile_Session_ID: Number(session) }]);
  });

  it('stores no residents after it is closed, because they would appear under the next provider', async () => {
    const choice = await choose(1);
    const isClosed = () => server.control.requests.some(({ kind }) => kind === 'ListResidents');
    expect(await firstDownload(choice, { isClosed })).toEqual({ kind: 'closed' });
    expect(await residents()).toEqual([]);
  });

  it.each<[string, Fault, message: string]>([
    ["the server can't parse the request for employees", { kind: 'ListEmployees', status: 400 }, DATA],
    ['the employees cannot be downloaded', { kind: 'ListEmployees', status: 503 }, SERVER],
    ['the residents cannot be downloaded', { kind: 'ListResidents', lost: true }, SERVER],
    ['the schedules cannot be downloaded', { kind: 'ListMedProviderSchedules', broken: true }, SERVER],
    ['the lock fails', { kind: LOCK, status: 500 }, SERVER],
    ['the response to the lock is lost', { kind: LOCK, lost: true }, SERVER],
    ['the server refuses the lock', { kind: LOCK, answer: { data: { [ROOT]: { status: 'error' } } } }, SERVER],
    ['the response to the lock is empty', { kind: LOCK, answer: { data: {} } }, SERVER],
  ])("doesn't open a session if %s, and succeeds on the next attempt", async (_name, fault, message) => {
    const choice = await choose(1);
    server.control.fail(fault);
    expect(await firstDownload(choice)).toEqual({ kind: 'failed', message });
    expect(await sessions()).toBe(0);
    expect(await firstDownload(choice)).toEqual({ kind: 'complete' });
    expect(schedule()).toMatchObject({ Checked_Out: true });
  });

  it("doesn't open a session if the doses can't be listed, because due ones would be missed", async () => {
    const { communityData, provider } = await choose(1);
    const unreadable = { ...communityData, prePour: null as never };
    expect(await firstDownload({ communityData: unreadable, provider })).toEqual({ kind: 'failed', message: DATA });
    expect(await sessions()).toBe(0);
  });

  it("doesn't open a session if any write fails, and removes residents who have left on the next attempt", async () => {
    const everybody = Array.from({ length: 12 }, (_, place) => place + 1);
    const { store } = server.control.world;
    for (const Res_Number of everybody) {
      store.put('Resident', { ...store.get('Resident', 1), Res_Number });
      store.put('Unit_History', { ...store.get('Unit_History', 1), Unique_ID: Res_Number, Res_Number });
    }
    store.put('Med_Provider', {
      Med_Provider_ID: 1,
      Res_Med_Providers: everybody.map((Res_Number) => ({ Res_Number })),
    });
    const choice = await choose(1);
    const database = await localDatabase();
    const write = database.write.bind(database);
    const stored: number[] = [];
    for (let failing = 1; ; failing += 1) {
      let writes = 0;
      vi.spyOn(database, 'write').mockImplementation((work) => {
        writes += 1;
        return writes === failing ? Promise.reject(new Error('disk I/O error')) : write(work);
      });
      const outcome = await firstDownload(choice);
      vi.restoreAllMocks();
      if (writes < failing) break;
      expect(outcome).toEqual({ kind: 'failed', message: DATABASE });
      expect(await sessions()).toBe(0);
      stored.push((await residents()).length);
    }
    // In one of the attempts, the write failed after some residents had been stored.
    expect(stored).toContain(5);
    expect(await residents()).toEqual(everybody);
    const provider = { ...choice.provider, ResMedProvider: JSON.stringify(everybody.slice(1)) } as ShiftProvider;
    expect(await firstDownload({ ...choice, provider })).toEqual({ kind: 'complete' });
    expect(await residents()).toEqual(everybody.slice(1));
  });

  it('can be selected again if the lock was never confirmed', async () => {
    server.control.fail({ kind: 'UpdateMedProviderSchedule', lost: true });
    expect(await firstDownload(await choose(1))).toMatchObject({ kind: 'failed' });
    expect(await isHeldElsewhere(schedule() as unknown as ProviderSchedule)).toBe(false);
    await setKeyValue('session_id', 99);
    expect(await isHeldElsewhere(schedule() as unknown as ProviderSchedule)).toBe(true);
  });

  it.each([
    ['leaves the schedule to a colleague who has locked it at the same time', true, 'held'],
    ['keeps the schedule if the second check fails', false, 'complete'],
  ])('%s', async (_name, isTaken, kind) => {
    server.control.fail({ kind: LOCK, delay: 50 });
    const running = firstDownload(await choose(1));
    await vi.waitFor(() => expect(server.control.requests.at(-1)?.kind).toBe(LOCK));
    // If the app is killed after this point, it reopens with its session. Its own lock doesn't keep it out.
    expect(await sessions()).toBe(1);
    await vi.waitFor(() => expect(schedule()).toMatchObject({ Checked_Out: true }));
    expect(server.control.rows('Med_Provider_Sched_Log')).toEqual([]);
    server.control.world.store.put('Employee', { ID: 'U2', First_Name: 'Ben', Last_Name: 'Ash' });
    if (isTaken) server.control.lockProvider(1, 'U2');
    else server.control.fail({ kind: 'ListMedProviderSchedules', status: 503 });
    expect(await running).toMatchObject({ kind, ...(isTaken && { by: { by: 'Ben, Ash' } }) });
    expect(await sessions()).toBe(isTaken ? 0 : 1);
    expect(schedule()).toMatchObject({ Checked_Out: true, ...(isTaken && { Checked_Out_By_Emp_ID: 'U2' }) });
  });

  it("reports who holds the schedule, and doesn't lock it", async () => {
    const choice = await choose(1);
    server.control.world.store.put('Employee', { ID: 'U2', First_Name: 'Ben', Last_Name: 'Ash' });
    server.control.lockProvider(1, 'U2');
    expect(await firstDownload(choice)).toMatchObject({ kind: 'held', by: { module: 'Med', by: 'Ben, Ash' } });
    expect(await sessions()).toBe(0);
    expect(schedule()).toMatchObject({ Checked_Out_By_Emp_ID: 'U2' });
  });
});

describe('the Services', () => {
  it('are downloaded one list at a time before the session is opened', async () => {
    const rows: string[] = [];
    expect(await firstDownload(await choose('services'), { onRowDone: (row) => rows.push(row) })).toEqual({
      kind: 'complete',
    });
    expect(rows).toEqual([
      'Resident List',
      'Allergies',
      'Pharmacies',
      'Resident Diagnoses',
      'Resident Contacts',
      'LOA',
      'Service Type',
      'Schedule',
      'Medical Professional',
      'Employee',
    ]);
    expect([await residents(), await sessions(), await getKeyValue('resNumbers')]).toEqual([[1, 2], 1, '[1,2]']);
    expect((await getDataDB('Schedule')).data).toHaveLength(30);
  });

  it("don't store the staff's password hashes", async () => {
    await firstDownload(await choose('services'));
    const { data } = await getDataDB('Employee');
    expect(data.map((employee) => employee.Password_SHA256_1)).toEqual(['', '', '']);
  });

  it.each<[string, Fault, message: string]>([
    ["the server can't parse the request for a list", { kind: 'listAllergies', status: 400 }, DATA],
    ['a list cannot be downloaded', { kind: 'listAllergies', status: 503 }, SERVER],
    ['the schedule cannot be read', { kind: '/vynScheduleDownloadAPI', broken: true }, DATA],
    ['the response with the schedule is lost', { kind: '/vynScheduleDownloadAPI', lost: true }, DATA],
  ])("don't open a session if %s, and succeed on the next attempt", async (_name, fault, message) => {
    const choice = await choose('services');
    server.control.fail(fault);
    expect(await firstDownload(choice)).toEqual({ kind: 'failed', message });
    expect(await sessions()).toBe(0);
    expect(await firstDownload(choice)).toEqual({ kind: 'complete' });
  });

  it('are downloaded for all residents even if one has an empty pharmacy', async () => {
    const choice = await choose('services');
    const listResPharmacies = { totalCount: 1, results: [{ Unique_ID: 1, Res_Number: 1, PharmacyDetails: {} }] };
    server.control.fail({ kind: 'listResPharmacies', answer: { data: { listResPharmacies } } });
    expect(await firstDownload(choice)).toEqual({ kind: 'complete' });
  });

  it('report who holds the schedule', async () => {
    const choice = await choose('services');
    server.control.world.store.put('Employee', { ID: 'U2', First_Name: 'Ben', Last_Name: 'Ash' });
    server.control.lockProvider('MAIN CARE', 'U2');
    expect(await firstDownload(choice)).toMatchObject({ kind: 'held', by: { module: 'Service', by: 'Ash, Ben' } });
  });

  it("don't count as downloaded if the server sends an incomplete list", async () => {
    const choice = await choose('services');
    const answer = { data: { listAllergies: { totalCount: 2, results: [{ Unique_ID: 1, Res_Number: 1 }] } } };
    server.control.fail({ kind: 'listAllergies', answer });
    expect(await firstDownload(choice)).toEqual({ kind: 'failed', message: SERVER });
  });

  it('are up to date after the first sync, including changes made during the download', async () => {
    const { store } = server.control.world;
    vi.useFakeTimers({ toFake: ['Date'] });
    const onRowDone = (row: string): void => {
      if (row !== 'Allergies') return;
      store.put('Allergies', { Unique_ID: 7, Res_Number: 1, Facility: 'MAIN', Allergy: 'Penicillin' });
      vi.setSystemTime(Date.now() + 5_000);
    };
    expect(await firstDownload(await choose('services'), { onRowDone })).toEqual({ kind: 'complete' });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: true });
    vi.useRealTimers();
    expect((await getDataDB('Allergies')).data).toMatchObject([{ Allergy: 'Penicillin' }]);
  });

  it('are updated by a sync when a resident returns from leave', async () => {
    const { store } = server.control.world;
    const leave = { Unique_ID: 5, Res_Number: 1, Facility: 'MAIN', From_Date: '01/01/2026', From_Time: '08:00:00' };
    store.put('Res_Leave_of_Absence', { ...leave, To_Date: '12/31/2099', To_Time: '08:00:00' });
    await firstDownload(await choose('services'));
    store.put('Res_Leave_of_Absence', { ...leave, To_Date: '01/02/2026', To_Time: '08:00:00' });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: true });
    expect((await getDataDB('Res_Leave_of_Absence')).data).toMatchObject([{ To_Date: '01/02/2026' }]);
  });

  it('include all details of a new resident after a sync, and later changes', async () => {
    const { store } = server.control.world;
    store.put('Allergies', { Unique_ID: 7, Res_Number: 3, Facility: 'MAIN', Allergy: 'Penicillin' });
    await firstDownload(await choose('services'));
    const allergies = async () => (await getDataDB('Allergies')).data.map((row) => row.Allergy);
    expect(await allergies()).toEqual([]);

    await setKeyValue('Epoch_Time', store.stamp() + 1);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5_000 });
    store.put('Resident', { ...store.get('Resident', 1), Res_Number: 3 });
    server.control.fail({ kind: 'listResContacts', status: 503 });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: false });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: true });
    expect(await allergies()).toEqual(['Penicillin']);

    await setKeyValue('Epoch_Time', store.stamp() + 1);
    vi.setSystemTime(Date.now() + 5_000);
    store.put('Allergies', { Unique_ID: 7, Allergy: 'Penicillin, severe' });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: true });
    expect(await allergies()).toEqual(['Penicillin, severe']);
    vi.useRealTimers();
  });

  it('are downloaded by a sync for a resident who has left independent living, even if they are old', async () => {
    const { store } = server.control.world;
    const setTypeOfUnits = (Product_Type: string): void => {
      for (const unit of store.rows('Unit_History')) store.put('Unit_History', { ...unit, Product_Type });
    };
    store.put('Companies', { Code: 'MAIN', TVX_Exclude_IL_Residents: true });
    setTypeOfUnits('IL');
    await firstDownload(await choose('services'));
    expect((await getDataDB('Schedule')).data).toEqual([]);

    // Only the unit changes, not the resident's own record.
    setTypeOfUnits('AL');
    await setKeyValue('Epoch_Time', store.stamp());
    // The residents and their services were last changed before the last sync.
    const unchanged = [...store.rows('Resident'), ...store.rows('Schedule')];
    for (const entry of unchanged) Object.assign(entry, { LastMod_Stamp: 2 });
    expect(await reDownloadUpdatedResident('MAIN')).toEqual({ success: true });
    expect(await reDownloadProviderSchedule()).toEqual({ success: true });
    expect((await getDataDB('Schedule')).data).toHaveLength(store.rows('Schedule').length);
  });

  it('include changes made before the medication pass upload returned a new change stamp', async () => {
    await firstDownload(await choose('services'));
    const { store } = server.control.world;
    await setKeyValues({ unmergedEpoch: store.stamp(), Epoch_Time: store.stamp() + 60 });
    store.put('Schedule', { ...store.rows('Schedule')[0], note: 'moved to the garden' });
    expect(await reDownloadProviderSchedule()).toEqual({ success: true });
    expect((await getDataDB('Schedule', { where: "Note = 'moved to the garden'" })).data).toHaveLength(1);
    await setKeyValue('unmergedEpoch', null);
  });

  it('only update the change stamp after the changes were stored', async () => {
    await firstDownload(await choose('services'));
    const { store } = server.control.world;
    await setKeyValue('Epoch_Time', store.stamp() + 1);
    expect(await reDownloadProviderSchedule()).toEqual({ success: true });
    expect(await getKeyValue('Epoch_Time')).toBe(String(store.stamp() + 1));

    await setKeyValue('Epoch_Time', 5);
    const database = await localDatabase();
    const write = vi.spyOn(database, 'write').mockRejectedValue(new Error('disk I/O error'));
    expect(await reDownloadProviderSchedule()).toEqual({ success: false });
    expect(await getKeyValue('Epoch_Time')).toBe('5');
    write.mockRestore();
    expect(await reDownloadProviderSchedule()).toEqual({ success: true });
    expect(Number(await getKeyValue('Epoch_Time'))).toBeGreaterThan(5);
  });
});

it.each([1, 'services' as const])('requests complete lists, from login to sync (%s)', async (provider) => {
  await firstDownload(await choose(provider));
  expect(await (await Device.start(`http://localhost:${server.restPort}`)).sync()).toBe(true);
  const limits = server.control.requests.flatMap(({ kind, body }) => {
    const variables = body.variables as Readonly<Record<string, { limit?: number }>>;
    const filters = [...String(body.query).matchAll(/\$(\w+): \w+_List_Filters/g)];
    return filters.map(([, name = '']) => `${kind}: ${String(variables[name]?.limit)}`);
  });
  expect(new Set(limits).size).toBeGreaterThan(15);
  expect(limits.filter((limit) => !limit.endsWith(': 50000'))).toEqual([]);
});

it.each([1, 'services' as const])(
  'leaves no session and no locked schedule, at whatever point the download is closed (%s)',
  async (provider) => {
    const choice = await choose(provider);
    const isReached = new Set<string>();
    for (let point = 1; point < 60; point += 1) {
      let checks = 0;
      const outcome = await firstDownload(choice, { isClosed: () => (checks += 1) >= point });
      isReached.add(outcome.kind);
      expect(await sessions()).toBe(outcome.kind === 'complete' ? 1 : 0);
      // The Services schedule is locked by its download. The screen releases it, not this function.
      if (provider === 1) expect(schedule()?.Checked_Out === true).toBe(outcome.kind === 'complete');
      if (outcome.kind === 'complete') break;
    }
    expect([...isReached]).toEqual(['closed', 'complete']);
  },
);

it.each([1, 'services' as const])("reports that the download can't be stored (%s)", async (provider) => {
  const choice = await choose(provider);
  const write = vi.spyOn(await localDatabase(), 'write').mockRejectedValue(new Error('disk I/O error'));
  expect(await firstDownload(choice)).toEqual({ kind: 'failed', message: DATABASE });
  write.mockRestore();
});
