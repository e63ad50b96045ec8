import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../../server/server';
import type { Row } from '../../../server/store';
import { resolveLocalhosts } from '../../../server/testing';
import { getDataDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import {
  getCompany,
  getListEmployeeCompanies,
  updateHandHeldSession,
  updateMedProviderSchedule,
} from '../../network/graphqlCalls';
import { login } from '../../network/restLogin';
import { CONFIG } from '../../shell/constants';
import { processValues } from '../../shell/processValues';
import { cleanKeyValueStore, getKeyValue, removeItemKeyValueStore, setKeyValues } from '../../shell/settingsStore';
import {
  createHandHeldSession,
  createHandHeldSessionLogoutData,
  getAutoLogoutTime,
  type LogoutSignal,
  shouldLogout,
  unlockSessionData,
} from './handheldSession';
import {
  getLockInfo,
  getProviderLockingDetail,
  getProviderSchObj,
  getScheduleStatus,
  updateProviderSch,
  updateProviderSchOnAutoLogout,
  updateServiceScheduledStatus,
} from './providerLock';
import {
  saveSessionDataFromCompanyObject,
  saveSessionDataFromEmployeeObject,
  updateAsyncStorage,
  updateEmployeeSessionTable,
} from './sessionRecords';
import type { CommunityEntry, CommunitySettings } from '../types';
import { getDeletedRecordData, getDeletedRecordDataServices } from './uploadSelection';

/** 10:00 in Arizona, which has no daylight saving time. */
const NOW = Date.parse('2024-03-15T17:00:00Z');
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

let server: RunningServer;
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  const items = new Map([['uniqueDeviceId', 'tablet 1']]);
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => items.get(name) ?? null,
    setItem: (name: string, value: string) => items.set(name, value),
  });
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  return server.stop();
});
beforeEach(async () => {
  await cleanKeyValueStore();
  await login({ company: 'maple', userName: 'dana', password: 'maple2026' });
  await setKeyValues({ Organization_TimeZone: 'AZ' });
  server.control.clearFaults();
  server.control.requests.length = 0;
});

const lastSession = (): Row | undefined => server.control.rows('HandHeld_Session').at(-1);
const deviceText = (instant: number): string => {
  const local = new Date(instant - new Date(instant).getTimezoneOffset() * MINUTE);
  return local.toISOString().slice(0, 19).replace('T', ' ');
};

describe('the records of the session', () => {
  it('contain what the server sends about the employee and the community', async () => {
    const employee = await getListEmployeeCompanies('MAIN', 'E1');
    const [company] = (await getCompany<CommunitySettings>('MAIN')).data;
    const part = saveSessionDataFromEmployeeObject(employee.data?.listCompanies?.results?.[0], '17', 'KEY');
    const stored: unknown = { ...part, ...(await saveSessionDataFromCompanyObject(company ?? {})) };
    expect(stored).toMatchObject({
      Session_ID: '17',
      Session_Key: 'KEY',
      Facility_TimeZone: company?.TimeZone,
      MinsOffSet: company?.MinsOffSet,
      Heedwell_Enable: company?.Heedwell_Enable,
    });
    expect(await getKeyValue('weightSettings')).toBe(company?.Weight_Measure_Units);
  });

  it('use the last of several employee rows, and leave out missing fields', () => {
    const results = [{ Access_EMar: true, Assessments: true }, { Access_EMar: false }];
    const company = { TimeZone: 'C', Employee_Companies_List: { results } };
    expect(saveSessionDataFromEmployeeObject(company, '17', 'KEY')).toStrictEqual({
      Session_ID: '17',
      Session_Key: 'KEY',
      Facility_TimeZone: 'C',
      Access_EMar: false,
    });
    expect(processValues.facilityTimeZone).toBe('C');
    const nobody = saveSessionDataFromEmployeeObject({ Employee_Companies_List: { results: [] } }, '17', 'KEY');
    expect(nobody).toStrictEqual({ Session_ID: '17', Session_Key: 'KEY' });
  });

  it.each([true, 'true', false, 'false'])('turn the 24-hour clock on or off (%j)', async (flag) => {
    const part = await saveSessionDataFromCompanyObject({ Time_Use_Military_Format: flag });
    expect(part).toStrictEqual({ Time_Use_Military_Format: flag });
    expect(processValues.Time_Use_Military_Format).toBe(String(flag) === 'true');
  });

  it('store empty units if the community has set none', async () => {
    await saveSessionDataFromCompanyObject({ Weight_Measure_Units: null });
    expect([await getKeyValue('weightSettings'), await getKeyValue('heightSetting')]).toEqual(['', '']);
  });

  it('store the community and the open session, with and without a provider', async () => {
    await deleteEntireDatabase();
    const community: CommunityEntry = { id: 'MAIN', name: 'Maple Court', canChangeMedTime: true };
    const settings = { MinsOffSet: '300', TimeZone: 'C', TimeWithDST: '2024-03-15 12:00:00' };
    const moment = { DateTimeOnSelection: '03/15/2024 17:00:00', selectedAt: 1_710_522_000_000 };
    await updateAsyncStorage(settings, community, moment, { sessionID: '17' });
    expect(community).toMatchObject({ timeZoneOffset: 300, timeZone: 'C', communityDT: settings.TimeWithDST });
    expect(JSON.parse((await getKeyValue('CommunityData')) ?? '')).toEqual({
      selectedCommunity: community,
      selectedCommunitySetting: settings,
      prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
      session: { sessionID: '17' },
    });

    await setKeyValues({ wSessionID: 'W', uiSessionID: 'U', ENCRYPTED_PASSWORD: 'verifier', sessionData: 'null' });
    const provider = { Med_Provider_ID: 4, Name: 'Hall A', Shift_Start: '7:00 AM', Shift_End: '3:00 PM' };
    expect(await updateEmployeeSessionTable(community, 'C', provider)).toBe(true);
    await setKeyValues({ sessionData: '{"Facility_TimeZone":"M"}' });
    expect(await updateEmployeeSessionTable(community, 'C')).toBe(true);
    const { data } = await getDataDB('Session_Login');
    const shared = {
      Facility_Code: 'MAIN',
      Can_Change_Med_Time: true,
      MedPass_Or_PrePour: 'Pre Pour',
      CommunityDT: settings.TimeWithDST,
      CommunitySelectionDT: '03/15/2024 17:00:00',
      Session_ID: 'W_U',
      Login_EmployeeID: 'E1',
      Login_Username: 'dana',
      Timezone_Offset: 300,
      Password: 'verifier',
      Login_HashedSecret: 'verifier',
    };
    expect(data).toMatchObject([
      { ...shared, Provider_Code: '4', Provider_End: '3:00 PM', Facility_TimeZone: '' },
      { ...shared, Provider_Code: '', Provider_End: '', Facility_TimeZone: 'M' },
    ]);
  });
});

describe('a handheld session', () => {
  it('is opened with the community, provider and date, and closed at the end', async () => {
    await setKeyValues({
      CommunityCode: 'MAIN',
      selectedServiceProviderCode: 'AM',
      scheduleDate: '2024-03-15',
      Login_Date_Time: deviceText(NOW - 90 * MINUTE),
    });
    expect(await createHandHeldSession()).toBe(true);
    expect(lastSession()).toMatchObject({
      User_ID: 'E1',
      Session_Key: expect.stringMatching(/^[\dA-F]{32}$/) as string,
      Login_Date_Time: '2024-03-15 10:00:00AZ',
      PDA_Build_Num: Number(CONFIG.BUILD_NUMBER.split('.').pop()),
      PDA_Unit_ID: 'tablet 1',
      Client_Machine_Owner: 'Android',
      Facility: 'MAIN',
      Provider: 'AM',
      Schedule_Date: '2024-03-15',
      Still_Logged_In: true,
    });
    const variables = await createHandHeldSessionLogoutData();
    expect(variables?.id).toBe(String(lastSession()?.Session_ID));
    await updateHandHeldSession(variables ?? {});
    expect(lastSession()).toMatchObject({
      Still_Logged_In: false,
      Login_Minutes: 90,
      Logout_Date_Time: '2024-03-15 10:00:00AZ',
      Logout_Received: true,
    });
    await removeItemKeyValueStore('session_id');
    expect(await createHandHeldSessionLogoutData()).toBeNull();
  });

  it.each([
    ['two days and a minute ago', deviceText(NOW - 2 * DAY - MINUTE), true],
    ['exactly two days ago', deviceText(NOW - 2 * DAY), false],
    ['at an unknown time', 'null', true],
  ])(
    'that the server has logged off is detected only if the login was over two days ago or at an unknown time: %s',
    async (_name, Login_Date_Time, isAsked) => {
      await createHandHeldSession();
      await setKeyValues({ Login_Date_Time });
      const signal = vi.fn<LogoutSignal>();
      expect(await shouldLogout(signal)).toBe(false);
      server.control.askForLogout();
      expect(await shouldLogout(signal)).toBe(isAsked);
      const session: unknown = expect.objectContaining({ success: true });
      expect(signal.mock.calls).toEqual(isAsked ? [[true, session, true]] : []);
    },
  );

  it('ends only if the server confirms it', async () => {
    const signal = vi.fn<LogoutSignal>();
    vi.stubGlobal('navigator', { onLine: false });
    expect(await shouldLogout(signal)).toBe('No Internet');
    expect(server.control.requests).toEqual([]);
    vi.stubGlobal('navigator', { onLine: true });
    server.control.fail({ kind: '/validateSession', broken: true });
    expect(await shouldLogout(signal)).toBe('No Internet');
    expect(signal).not.toHaveBeenCalled();
    server.control.endSessions();
    expect(await shouldLogout(signal)).toBe(true);
    expect(signal.mock.calls).toEqual([[true, '', false]]);
  });

  it.each([
    ['2024-03-15 07:59:00AZ', ' (2 Hours ago)'],
    ['2024-03-15 08:59:00AZ', ' (1 Hour ago)'],
    ['2024-03-15 09:00:00AZ', ' (60 Minutes ago)'],
    ['2024-03-15 09:59:00C', ' (1 Minute ago)'],
    ['2024-03-15 10:00:00', ''],
    ['this morning', ''],
    [undefined, ''],
  ])('logged off at %s was logged off%s', async (Logout_Date_Time, text) => {
    expect(await getAutoLogoutTime({ success: true, data: { Logout_Date_Time } })).toBe(text);
  });

  it('adds its details to the dump of unsent recordings, but no secrets', async () => {
    const CompanyData = { Code: 'MAIN', Name: 'Maple Court', City: 'Elgin' };
    const selectedCommunity = { CompanyData, communityDT: '2024-03-15 12:00:00', DateTimeOnSelection: '' };
    await setKeyValues({
      session_id: '17',
      session_key: 'SECRET',
      ENCRYPTED_PASSWORD: 'SECRET',
      Login_Date_Time: '2024-03-15 08:30:00',
      CommunityData: JSON.stringify({ selectedCommunity }),
      selectedProvider: JSON.stringify({ Med_Provider_ID: 4, Name: 'Hall A' }),
      medProviderSchedule: 12,
    });
    const [dump] = await unlockSessionData([{ medDeliveryUploadData: ['dose'] }]);
    expect(dump).toEqual({
      LogDetails: {
        Community_DateTime: '03/15/2024 12:00:00 PM',
        Device_DateTime: expect.stringMatching(/^03\/1\d\/2024 \d\d:\d\d:00 [AP]M$/) as string,
      },
      Client_Info: { Source: 'VYN App', App_Version: CONFIG.BUILD_NUMBER },
      LoggedIn_User_Details: { UserName: 'dana', UserId: 'E1', LoggedIn_DateTime: '2024-03-15 08:30:00AZ' },
      Community_Details: { Code: 'MAIN', Name: 'Maple Court' },
      Provider_Details: {
        Med_Provider_ID: 4,
        Med_Provider_Name: 'Hall A',
        Services_Provider_ID: '',
        Services_Provider_Name: '',
      },
      Session_Details: { Schedule_Status_ID: '', HandHeld_Session_ID: '17', Med_Provider_Schedule_ID: '12' },
      Communications: { Services: [], EMAR: [{ medDeliveryUploadData: ['dose'] }] },
    });
  });
});

describe("a medication provider's schedule", () => {
  const schedule = () => server.control.rows('Med_Provider_Schedule').find((row) => row.Med_Prov_Sched_ID === 12);

  beforeEach(async () => {
    server.control.world.store.put('Med_Provider_Schedule', { Med_Prov_Sched_ID: 12, Provider_ID: 4 });
    const holder = { scheduleId: 12, employeeId: 'E1', sessionId: 345 };
    expect(await updateMedProviderSchedule(getProviderSchObj(holder, true) ?? {})).toMatchObject({ success: true });
    expect(schedule()).toMatchObject({
      Checked_Out: true,
      Checked_Out_By_Emp_ID: 'E1',
      Login_External_ID: 'VYN.345',
      MoreData_ob: { _Mobile_Session_ID: 345 },
    });
    await setKeyValues({ medProviderSchedule: 12, session_id: 345, CommunityData: '{}' });
  });

  it('is released', async () => {
    await updateProviderSch();
    expect(schedule()).toMatchObject({ Checked_Out: false, Login_External_ID: 'VYN.345' });
  });

  it('is released at a forced logout if the session is still valid, and reports a failure', async () => {
    expect(await updateProviderSchOnAutoLogout(false)).toBe(true);
    for (const fault of [{ status: 500 }, { answer: { data: { updateMedProviderSchedule: { status: 'error' } } } }]) {
      server.control.fail({ kind: 'UpdateMedProviderSchedule', ...fault });
      expect(await updateProviderSchOnAutoLogout(true)).toBe(false);
    }
    expect(schedule()).toMatchObject({ Checked_Out: true });
    expect(await updateProviderSchOnAutoLogout(true)).toBe(true);
    expect(schedule()).toMatchObject({ Checked_Out: false });
    await removeItemKeyValueStore('medProviderSchedule');
    expect(await updateProviderSchOnAutoLogout(true)).toBe(true);
  });

  it('names its holder', () => {
    const holders = {
      Checked_Out_By: { First_Name: 'Lee', Last_Name: 'Okafor' },
      PrePour_Checked_Out_By: { First_Name: 'Sam', Last_Name: 'Whitfield' },
    };
    expect(getProviderLockingDetail({ Checked_Out: true, ...holders })).toEqual({ fName: 'Lee', lName: 'Okafor' });
    expect(getProviderLockingDetail({ Checked_Out: false, ...holders }).fName).toBe('Sam');
    expect(getProviderLockingDetail({ Checked_Out: true })).toEqual({ fName: '', lName: '' });
  });
});

describe("a service provider's schedule", () => {
  const held = { Currently_Checked_Out: true, Downloaded_Session_ID: 345, Downloaded_By_ID: 'E1' };
  const status = (id: number) => server.control.rows('Schedule_Status').find((row) => row.Unique_ID === id);

  beforeEach(async () => {
    for (const [Unique_ID, date] of ['2024-03-14', '2024-03-15'].entries()) {
      const row = { ...held, Unique_ID: 70 + Unique_ID, Provider: 'P1', Provider_Date: `P1.${date}` };
      server.control.world.store.put('Schedule_Status', row);
    }
    const stale = { selectedScheduleId: 70 };
    await setKeyValues({ ...stale, selectedServiceProviderCode: 'P1', scheduleDate: '2024-03-15' });
  });

  it.each([
    ['closing a download', undefined, {}, { Downloaded_Session_ID: 0, Downloaded_By_ID: '' }],
    ['a logout', { isFromLogout: true }, {}, { Downloaded_Session_ID: 345, Downloaded_By_ID: 'E1' }],
    ['a shared schedule', undefined, { TVX_Service_ShareSchedule: true }, held],
  ])('is released only for the selected day, after %s', async (_name, options, sessionData, left) => {
    await setKeyValues({ sessionData: JSON.stringify(sessionData) });
    expect(await updateServiceScheduledStatus(options)).toMatchObject({ success: true });
    expect(status(71)).toMatchObject({ Currently_Checked_Out: false, ...left });
    expect(status(70)).toMatchObject(held);
  });

  it('reports a failure to release it', async () => {
    const refusal = { kind: 'UpdateScheduleStatus', answer: { data: { updateScheduleStatus: { status: 'error' } } } };
    const faults = [
      { kind: 'ListScheduleStatuses', status: 500 },
      { kind: 'UpdateScheduleStatus', status: 500 },
      refusal,
    ];
    for (const fault of faults) {
      server.control.fail(fault);
      expect(await updateServiceScheduledStatus()).toMatchObject({ success: false });
      expect(status(71)).toMatchObject(held);
    }
    // Shared schedules are never locked, so a refusal doesn't matter.
    await setKeyValues({ sessionData: '{"TVX_Service_ShareSchedule":true}' });
    server.control.fail(refusal);
    expect(await updateServiceScheduledStatus()).toMatchObject({ success: true });
  });

  it('stays locked if a colleague has checked it out in the meantime', async () => {
    server.control.world.store.put('Schedule_Status', { ...status(71), Downloaded_By_ID: 'E2' });
    expect(await updateServiceScheduledStatus()).toMatchObject({ success: true });
    expect(status(71)).toMatchObject({ Currently_Checked_Out: true, Downloaded_By_ID: 'E2' });
  });

  it('is looked up by provider and day', async () => {
    expect(await getScheduleStatus('P1', '2024-03-14')).toMatchObject({ Unique_ID: 70, Downloaded_By_ID: 'E1' });
    expect(await getScheduleStatus('P1', '2024-03-16')).toBeNull();
    server.control.fail({ kind: 'ListScheduleStatuses', status: 500 });
    expect(await getScheduleStatus('P1', '2024-03-14')).toBeNull();
  });

  it.each([
    ['03/04/24\t13:05:00\tx\tLee Okafor', true, '03/04/24 1305', 'Okafor, Lee'],
    ['03/04/24\t13:05:00\tx\tLee Okafor', false, '03/04/24 01:05 PM', 'Okafor, Lee'],
    ['03-04-24\t13:05:00\tx\tLee', true, '04/03/24 1305', 'Lee'],
    ['15/04/24\t00:05:00\tx\tAna Maria Cruz', false, '04/15/24 12:05 AM', 'Maria, Ana'],
    [
      '04-15-24\t07:05:00\tx\tLee Okafor\r03/04/24\t13:05:00\tx\tSam Whitfield\r',
      true,
      '03/04/24 1305',
      'Whitfield, Sam',
    ],
    ['yesterday', true, 'yesterday', ''],
    ['\r', true, '', ''],
    [null, true, '', ''],
  ])('names the holder of its lock: %j', (log, isMilitary, lockDT, lockBy) => {
    expect(getLockInfo(log, isMilitary)).toEqual({ lockDT, lockBy });
  });
});

it('downloads the keys of rows deleted since the epoch, separately for each module', async () => {
  const { store } = server.control.world;
  const epoch = store.stamp();
  store.put('Res_COVID_Tracker', { ID: 'C1' });
  store.remove('Res_COVID_Tracker', 'C1');
  store.put('Res_Med_Professionals', { Unique_ID: 'P1' });
  store.remove('Res_Med_Professionals', 'P1');
  const keys = [await getDeletedRecordData(epoch), await getDeletedRecordDataServices(epoch)].map((deleted) =>
    deleted?.map(({ Key_Value }) => Key_Value),
  );
  expect(keys).toEqual([['C1'], ['P1']]);
});
