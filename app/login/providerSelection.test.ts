import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import type { FormName } from '../../server/forms';
import { type RunningServer, startServer } from '../../server/server';
import type { Row } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import { getDeviceUniqueId } from '../shell/deviceUtils';
import { stubBrowser } from '../testing/setup';
import { deleteEntireDatabase } from '../database/deletes';
import type { CommunityData, ShiftProvider } from '../emar/types';
import { login } from '../network/restLogin';
import { performHandheldSession } from '../network/graphqlCalls';
import { parseJSON } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { CONFIG } from '../shell/constants';
import { cleanKeyValueStore, getKeyValue, setKeyValues } from '../shell/settingsStore';
import { chooseCommunity } from './communityChoice';
import { getMedicationProviders, getServiceShifts, type ServiceShift } from './providerLists';
import { ProviderSelection } from './providerSelection';

const device = vi.hoisted(() => ({ isOnline: true, alerts: [] as string[] }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(device.isOnline) }));
vi.mock('../platform/alert', () => ({
  showOneButtonAlert: (title: string, message: string) => device.alerts.push(`${title}: ${message}`),
}));

const SERVER_ERROR = 'Error: Downloading did not complete due to the server connection issue.';
const RIGHTS = {
  isMedPassAccess: true,
  canChangeMedTime: true,
  services: true,
  excludeResidentInfo: true,
  vynUnlockProviderInfo: true,
};
const EARLY = 1;
const DAY = 3;
const TODAY = '03/05/2026';

let server: RunningServer;
let data: CommunityData;
let time: string;
const host = { showNoInternet: vi.fn(), showMedicationLock: vi.fn(), showServiceLock: vi.fn() };

async function open(community: Row = {}): Promise<void> {
  stubBrowser();
  server = await startServer({
    restPort: 0,
    graphqlPort: 0,
    now: '2026-03-05 10:30:00',
    community: {
      company: 'OAK',
      users: [{ userName: 'kim', password: 'acorn', employeeId: 'E1' }],
      held: { [DAY]: 'E2', HOUSE: 'E2', OWN: 'E1' },
      tables: {
        Companies: [{ Code: 'MAIN', Name: 'Oak House', ...community }],
        Employee: [
          { ID: 'E1', First_Name: 'Kim', Last_Name: 'Reed' },
          { ID: 'E2', First_Name: 'Lee', Last_Name: 'Hale' },
        ],
        Med_Provider: [
          { Med_Provider_ID: EARLY, Name: 'early', Shift_Start: '07:00 AM', Shift_End: '03:00 PM', Units: '1 to 5' },
          { Med_Provider_ID: 2, Name: 'Night', Shift_Start: '10:00 PM', Shift_End: '06:00 AM' },
          { Med_Provider_ID: DAY, Name: 'Day', Shift_Start: '06:00 AM', Shift_End: '02:00 PM' },
        ],
        Service_Provider: ['CARE', 'HOUSE', 'OWN'].map((Code) => ({
          Code,
          Name: Code,
          Shift_Begin_Time: '06:00 AM',
          Shift_End_Time: '02:00 PM',
        })),
      },
    },
  });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'OAK', userName: 'kim', password: 'acorn' });
  await setKeyValues({ loggedInUserData: JSON.stringify({ First_Name: 'Kim', Last_Name: 'Reed' }) });
  await performHandheldSession({ input: { PDA_Unit_ID: 'tablet 1', User_ID: 'E1' } });
  expect(await chooseCommunity({ id: 'MAIN', name: 'Oak House' }, RIGHTS)).toBe('entered');
  data = parseJSON(await getKeyValue('CommunityData')) as CommunityData;
  time = getCurrentTimeAsCommunityTimeZone(data.selectedCommunity);
}

beforeAll(resolveLocalhosts);
beforeEach(async () => {
  vi.stubEnv('TZ', 'Asia/Tokyo');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T16:30:00Z') });
  Object.assign(device, { isOnline: true, alerts: [] });
  vi.clearAllMocks();
  await deleteEntireDatabase();
  await cleanKeyValueStore();
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  await server.stop();
});

const selection = () => new ProviderSelection(data, time, host);
const stored = async (key: string): Promise<unknown> => parseJSON(await getKeyValue(key));
const schedulesOf = (provider: number): Row[] =>
  server.control.rows('Med_Provider_Schedule').filter((row) => row.Provider_ID === provider);

const listMedProviders = async () => (await getMedicationProviders(data, time)).providers;
const listServices = async () => (await getServiceShifts(data, time)).providers;

async function takeMedProvider(id: number): Promise<boolean> {
  const provider = (await listMedProviders()).find((entry) => entry.Med_Provider_ID === id);
  return selection().handleProviderItemClick(provider as ShiftProvider);
}

async function takeService(code: string): Promise<boolean> {
  const shift = (await listServices()).find(({ Code }) => Code === code);
  return selection().handleServiceProviderItemClick(shift as ServiceShift);
}

describe('a medication provider', () => {
  beforeEach(() => open());

  it('is listed during its shift, and shows a colleague’s lock', async () => {
    const listed = await listMedProviders();
    expect(listed.map(({ Name, Locked }) => [Name, Locked])).toEqual([
      ['Day', true],
      ['early', false],
    ]);
    device.isOnline = false;
    expect(await getMedicationProviders(data, time)).toEqual({
      providers: [],
      failure: 'Internet connection lost. Please check your WiFi/Data connection.',
    });
  });

  it('is taken together with the schedule of its current shift', async () => {
    server.control.world.store.put('Med_Provider_Schedule', {
      Provider_ID: EARLY,
      Start_Date: '03/04/2026',
      Checked_Out: true,
    });
    expect(await takeMedProvider(EARLY)).toBe(true);
    const sessionId = await getKeyValue('session_id');
    const [, schedule] = schedulesOf(EARLY);
    expect(schedule).toMatchObject({ Start_Date: TODAY, Login_External_ID: `VYN.${sessionId ?? ''}` });
    expect(await stored('medProviderSchedule')).toBe(schedule?.Med_Prov_Sched_ID);
    expect(await stored('selectedProvider')).toMatchObject({
      Name: 'early',
      Units: '1 to 5',
      ResMedProvider: '[]',
      Locked: false,
      Schedule: { Med_Prov_Sched_ID: schedule?.Med_Prov_Sched_ID, Start_Date: TODAY, Checked_Out: false },
    });
    expect(await stored('Provider_Selection_Config')).toEqual({
      medProviderSelected: true,
      serviceProviderSelected: false,
    });
    expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({
      Med_Provider_ID: EARLY,
      Med_Schedule_Date: '2026-03-05',
    });
    expect(await takeMedProvider(EARLY)).toBe(true);
    expect(schedulesOf(EARLY)).toHaveLength(2);
  });

  it.each<[string, Fault]>([
    ['ListMedProviderSchedules', { status: 503 }],
    ['ListMedProviderSchedules', { answer: { errors: [{ message: 'Failed' }] } }],
    ['ListMedProviderSchedules', { answer: { data: { listMedProviderSchedules: { totalCount: 1, results: [] } } } }],
    ['CreateMedProviderSchedule', { status: 503 }],
    ['CreateMedProviderSchedule', { answer: { data: { createMedProviderSchedule: null } } }],
    ['CreateMedProviderSchedule', { lost: true }],
  ])('is not taken without its schedule (%s, %o)', async (kind, fault) => {
    const [, early] = await listMedProviders();
    server.control.fail({ kind, ...fault });
    expect(await selection().handleProviderItemClick(early as ShiftProvider)).toBe(false);
    expect(device.alerts).toEqual([SERVER_ERROR]);
    expect(await getKeyValue('Provider_Selection_Config')).toBeNull();
    expect(await takeMedProvider(EARLY)).toBe(true);
    expect(schedulesOf(EARLY)).toHaveLength(1);
  });

  it('is not taken if its list of residents is incomplete', async () => {
    const [, early] = await listMedProviders();
    const Res_Med_Providers = { totalCount: 2, results: [{ Res_Number: 1 }] };
    const results = [{ Med_Provider_ID: EARLY, Facility: 'MAIN', Res_Med_Providers }];
    server.control.fail({ kind: 'ListMedProviders', answer: { data: { listMedProviders: { results } } } });
    expect(await selection().handleProviderItemClick(early as ShiftProvider)).toBe(false);
    expect(device.alerts).toEqual([SERVER_ERROR]);
    expect(await takeMedProvider(EARLY)).toBe(true);
  });

  it('has only one schedule, even if a colleague creates another at the same time', async () => {
    const [, early] = await listMedProviders();
    server.control.fail({ kind: 'CreateMedProviderSchedule', delay: 300 });
    const taken = selection().handleProviderItemClick(early as ShiftProvider);
    await vi.waitFor(() => {
      expect(server.control.requests.at(-1)).toMatchObject({ kind: 'CreateMedProviderSchedule' });
    });
    server.control.world.store.put('Med_Provider_Schedule', { Provider_ID: EARLY, Start_Date: TODAY });
    expect(await taken).toBe(true);
    expect(schedulesOf(EARLY)).toHaveLength(2);
    expect(await stored('medProviderSchedule')).toBe(schedulesOf(EARLY)[0]?.Med_Prov_Sched_ID);
  });

  it.each([
    ['a medication pass', { Checked_Out: true, PrePour_Checked_Out: false }],
    ['a pre-pour', { Checked_Out: false, PrePour_Checked_Out: true, PrePour_Checked_Out_Emp_ID: 'E2' }],
  ])('can be unlocked and taken if a colleague has locked it for %s', async (_work, flags) => {
    server.control.world.store.put('Med_Provider_Schedule', { ...schedulesOf(DAY)[0], ...flags });
    const colleagues = server.control.rows('HandHeld_Session').find((row) => row.Med_Provider_ID === DAY);
    expect(await takeMedProvider(DAY)).toBe(false);
    expect(await getKeyValue('selectedProvider')).toBeNull();
    expect(host.showMedicationLock).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ providerId: DAY, holder: 'Hale, Lee', time: '03/05/26 10:30 AM' }),
    );
    const [lock] = host.showMedicationLock.mock.lastCall as Parameters<ProviderSelection['unlockMedProviderSchedule']>;

    server.control.fail({ kind: 'UpdateMedProviderSchedule', status: 503 });
    expect(await selection().unlockMedProviderSchedule(lock)).toBe(false);
    expect(await takeMedProvider(DAY)).toBe(false);

    vi.setSystemTime(Date.now() + 20 * 60_000);
    expect(await selection().unlockMedProviderSchedule(lock)).toBe(true);
    expect(server.control.rows('HandHeld_Session').find((row) => row.Session_ID === colleagues?.Session_ID)).toEqual(
      expect.objectContaining({
        Still_Logged_In: false,
        Login_Minutes: 20,
        Logout_Date_Time: '2026-03-05 10:50:00C',
        Log: 'Mobile session discarded by: E1: Reed, Kim',
      }),
    );
    expect(server.control.rows('Med_Provider_Sched_Log').at(-1)).toMatchObject({
      Med_Prov_Sched_ID: lock.scheduleId,
      Description: 'Mobile session discarded by: E1: Reed, Kim',
    });
    expect(await takeMedProvider(DAY)).toBe(true);
  });

  it.each<[string, session: Row, isTaken: boolean, form?: FormName]>([
    ['has ended here', {}, true],
    ['has ended here, with spaces in its codes', {}, true, 'small letters and blanks'],
    ['has ended elsewhere', { PDA_Unit_ID: 'tablet 2' }, false],
    ['is still open here', { Still_Logged_In: true }, false],
    ['has ended here, but belonged to another user', { User_ID: 'E3' }, false],
  ])(
    'stays locked only while the session that locked it may still be in use: one that %s',
    async (_name, more, isAvailable, form) => {
      const PDA_Unit_ID = await getDeviceUniqueId();
      const { store } = server.control.world;
      const ended = { PDA_Unit_ID, User_ID: 'E2', Still_Logged_In: false, ...more };
      const { Session_ID } = store.put('HandHeld_Session', ended);
      store.put('Med_Provider_Schedule', { ...schedulesOf(DAY)[0], Login_External_ID: `VYN.${String(Session_ID)}` });
      server.control.form = form;
      expect(await takeMedProvider(DAY)).toBe(isAvailable);
    },
  );

  it.each([
    ['a medication pass', { Checked_Out: true, Checked_Out_By_Emp_ID: 'E2' }],
    ['a pre-pour', { PrePour_Checked_Out: true, PrePour_Checked_Out_Emp_ID: 'E2' }],
  ])('is refused while a colleague is using this device’s new schedule for %s', async (_work, hold) => {
    expect(await takeMedProvider(EARLY)).toBe(true);
    server.control.world.store.put('Med_Provider_Schedule', { ...schedulesOf(EARLY)[0], ...hold });
    expect(await takeMedProvider(EARLY)).toBe(false);
    expect(host.showMedicationLock).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ holder: 'Hale, Lee' }));
  });

  it.each([
    ['10:00 PM', '06:00 AM', '03:00:00 AM', '03/04/2026'],
    // Already listed before midnight because its first doses may be given early.
    ['12:30 AM', '08:00 AM', '11:45:00 PM', TODAY],
  ])('on shift from %s to %s takes, at %s, the schedule of %s', async (Shift_Start, Shift_End, clock, day) => {
    const shift = { Med_Provider_ID: 2, Name: 'Night', Shift_Start, Shift_End, Locked: false, Schedule: {} };
    const atNight = new ProviderSelection(data, `${TODAY} ${clock}`, host);
    expect(await atNight.handleProviderItemClick(shift)).toBe(true);
    expect(schedulesOf(2).map((schedule) => schedule.Start_Date)).toEqual([day]);
  });

  it('takes the new day’s schedule if that day has begun since the providers were listed', async () => {
    const shift = { Med_Provider_ID: 2, Name: 'Nurses', Shift_Start: '07:00 AM', Shift_End: '07:00 AM' };
    const beforeHandover = new ProviderSelection(data, `${TODAY} 06:50:00 AM`, host);
    expect(await beforeHandover.handleProviderItemClick({ ...shift, Locked: false, Schedule: {} })).toBe(true);
    expect(schedulesOf(2).map((schedule) => schedule.Start_Date)).toEqual([TODAY]);
  });

  it('can’t be taken without a connection', async () => {
    const [, early] = await listMedProviders();
    device.isOnline = false;
    server.control.requests.length = 0;
    expect(await selection().handleProviderItemClick(early as ShiftProvider)).toBe(false);
    expect(host.showNoInternet).toHaveBeenCalledOnce();
    expect(server.control.requests).toEqual([]);
  });
});

describe('a service provider', () => {
  it('is refused if locked by a colleague, but not if locked by the user', async () => {
    await open();
    const locks = (await listServices()).map((shift) => shift.scheduleStatus?.Currently_Checked_Out);
    expect(locks).toEqual([undefined, true, false]);
    expect(await takeService('HOUSE')).toBe(false);
    expect(host.showServiceLock).toHaveBeenCalledExactlyOnceWith('HOUSE', {
      time: '03/05/26 10:30 AM',
      holder: 'Hale, Lee',
    });
    expect(await getKeyValue('selectedServiceProvider')).toBeNull();

    expect(await takeService('OWN')).toBe(true);
    const own = server.control.rows('Schedule_Status').find((row) => row.Provider === 'OWN');
    expect(await stored('selectedScheduleId')).toBe(own?.Unique_ID);
    expect(await stored('selectedServiceProvider')).toMatchObject({ Code: 'OWN', scheduleDate: '2026-03-05' });
    expect(await stored('Provider_Selection_Config')).toEqual({
      medProviderSelected: false,
      serviceProviderSelected: true,
    });
    expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({
      Provider: 'OWN',
      Schedule_Date: '2026-03-05',
    });
  });

  it('takes the new day’s schedule if that day has begun since the providers were listed', async () => {
    await open();
    const [care] = await listServices();
    vi.setSystemTime(Date.now() + 24 * 60 * 60_000);
    expect(await selection().handleServiceProviderItemClick(care as ServiceShift)).toBe(true);
    expect(await stored('selectedServiceProvider')).toMatchObject({ Code: 'CARE', scheduleDate: '2026-03-06' });
    expect(server.control.rows('HandHeld_Session').at(-1)).toMatchObject({ Schedule_Date: '2026-03-06' });
  });

  it('without a schedule clears the stored one, so it can’t be released by mistake', async () => {
    await open();
    await setKeyValues({ selectedScheduleId: 99 });
    expect(await takeService('CARE')).toBe(true);
    expect(await getKeyValue('selectedScheduleId')).toBeNull();
  });

  it('is not taken when the server can’t say who holds it', async () => {
    await open();
    const [, house] = await listServices();
    server.control.fail({ kind: 'ListScheduleStatuses', status: 503 });
    expect(await selection().handleServiceProviderItemClick(house as ServiceShift)).toBe(false);
    expect(device.alerts).toEqual([SERVER_ERROR]);
    expect(await getKeyValue('Provider_Selection_Config')).toBeNull();
  });

  it.each<Fault>([
    { status: 503 },
    { answer: { data: { updateHandHeldSession: { status: 'error' } } } },
    { answer: { data: {} } },
  ])('is not taken if the server does not confirm it: %o', async (fault) => {
    await open();
    const [care] = await listServices();
    server.control.fail({ kind: 'updateHandHeldSession', ...fault });
    expect(await selection().handleServiceProviderItemClick(care as ServiceShift)).toBe(false);
    expect(device.alerts).toEqual([SERVER_ERROR]);
    expect(await getKeyValue('Provider_Selection_Config')).toBeNull();
  });

  it('is available to everybody if schedules are shared', async () => {
    await open({ TVX_Service_ShareSchedule: true });
    const { Unique_ID } = server.control.world.store.put('Schedule_Status', {
      Provider: 'HOUSE',
      Provider_Date: 'HOUSE.2026-03-05',
      Currently_Checked_Out: true,
      Downloaded_By_ID: 'E2',
    });
    expect((await listServices()).filter((shift) => shift.scheduleStatus)).toEqual([]);
    expect(await takeService('HOUSE')).toBe(true);
    expect(await stored('selectedScheduleId')).toBe(Unique_ID);
  });
});

const NOT_LOADED = 'Downloading did not complete due to the server connection issue.';
it.each([
  ['ListMedProviders', NOT_LOADED, listMedProviders, ['early'], getMedicationProviders],
  ['listServiceProviders', NOT_LOADED, listServices, ['CARE'], getServiceShifts],
  ['listCompanies', 'Error occurred while fetching list of companies', listServices, ['CARE'], getServiceShifts],
])(
  'reports that %s failed to load the providers of a module, and retries',
  async (kind, failure, list, names, choose) => {
    await open();
    await deleteEntireDatabase();
    await setKeyValues({ sessionData: null });
    server.control.fail({ kind, status: 503 });
    expect(await choose(data, time)).toEqual({ providers: [], failure });
    expect((await list()).map(({ Name }) => Name)).toEqual(expect.arrayContaining(names));
  },
);
