import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteRecord } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import { providerListUpdate } from '../emar/downloads/providerDownload';
import { getResidentData } from '../emar/downloads/residentDownload';
import { residentDataFormatter } from '../emar/downloads/residentFormatters';
import { filterPrnList } from '../emar/lists/prnLists';
import type { CommunityData, CommunitySettings, ShiftProvider } from '../emar/types';
import { whenOf } from '../shell/wallClock';
import { login } from '../network/restLogin';
import { getCompany } from '../network/graphqlCalls';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { CONFIG } from '../shell/constants';
import { formatDate } from '../shell/dateFormat';
import { getKeyValue, setKeyValue } from '../shell/settingsStore';
import { mergeMedicationChanges } from './medicationMerge';

const MED_PASS = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };
const EAST_WING = 1;
const LEAVING = 105;
const COMING = 111;
const RETURNING = 110;

let server: RunningServer;
let communityData: CommunityData;
let provider: ShiftProvider;

beforeAll(async () => {
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
  const { data } = await getCompany<CommunitySettings>('MAIN');
  const selectedCommunitySetting = data[0] ?? {};
  communityData = {
    selectedCommunity: {
      id: 'MAIN',
      name: 'Main',
      communityDT: selectedCommunitySetting.TimeWithDST ?? '',
      DateTimeOnSelection: formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss'),
    },
    selectedCommunitySetting,
    prePour: MED_PASS,
    session: { sessionID: '1' },
  };
  server.control.world.store.put('Resident', { Res_Number: RETURNING, Discharge_Date: '03/01/2020' });
  await providerListUpdate('MAIN');
  const providers = await getDataDB('Res_Med_Provider', { where: 'Med_Provider_ID = $0', args: [EAST_WING] });
  provider = { ...(providers.data[0] as ShiftProvider), Schedule: {} };
  const answer = await getResidentData(communityData.selectedCommunity, provider, MED_PASS, selectedCommunitySetting);
  const { data: codes } = await getDataDB('Med_Time_Code');
  await insertInDB(
    'Resident',
    await residentDataFormatter(answer, codes, selectedCommunitySetting, communityData.selectedCommunity),
    true,
  );
});
afterAll(() => server.stop());

const residentNumbers = async () => (await getDataDB('Resident')).data.map((resident) => resident.Res_Number);
const dosesOf = async (Res_Number: number) =>
  (await getDataDB('MedDelivery', { where: 'Res_Number = $0', args: [Res_Number] })).data;

it('downloads the orders and doses of a resident who was discharged during the first download and has returned since', async () => {
  const { store } = server.control.world;
  expect(await residentNumbers()).not.toContain(RETURNING);
  store.put('Resident', { Res_Number: RETURNING, Discharge_Date: null });
  expect(await mergeMedicationChanges(communityData, provider, store.stamp() + 1)).toBe(true);
  expect((await dosesOf(RETURNING)).length).toBeGreaterThan(0);
});

it('merges changes, adds new residents and removes those who left, even after interrupted attempts', async () => {
  const { store } = server.control.world;
  const epoch = store.stamp();
  const [dose, waiting, removed] = (await dosesOf(101)).filter((row) => !row.Given && !row.PRN);
  store.put('Med_Delivery', { UUID: dose?.UUID, Given: true, Note: 'by a colleague' });
  store.put('Med_Delivery', { UUID: waiting?.UUID, Note: 'by a colleague' });
  await insertInDB('MedDelivery', { UUID: waiting?.UUID, Given: true, Is_Changed: true, Is_Synced: false }, true);
  store.put('Med_Delivery', { UUID: removed?.UUID, Note: 'by a colleague' });
  await insertInDB('RecycleBin', { UUID: 'R', Table_Name: 'MedDelivery', Record: JSON.stringify(removed) });
  await deleteRecord({ UUID: removed?.UUID }, 'MedDelivery', 'UUID');
  const assigned = (JSON.parse(provider.ResMedProvider ?? '[]') as number[]).filter((number) => number !== LEAVING);
  store.put('Med_Provider', {
    Med_Provider_ID: EAST_WING,
    Res_Med_Providers: [...assigned, COMING].map((Res_Number) => ({ Res_Number })),
  });

  for (const kind of ['ListResidents', 'ListAllergies']) {
    server.control.fail({ kind, status: 500 });
    expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(false);
  }
  vi.spyOn(await import('../database/epochMerges'), 'insertArrivingResidents').mockResolvedValueOnce(false);
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(false);
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(true);

  expect((await dosesOf(101)).find((row) => row.UUID === dose?.UUID)).toMatchObject({
    Given: true,
    Note: 'by a colleague',
  });
  expect((await dosesOf(101)).find((row) => row.UUID === waiting?.UUID)).toMatchObject({ Given: true });
  expect((await dosesOf(101)).some((row) => row.UUID === removed?.UUID)).toBe(false);
  expect(await residentNumbers()).toEqual(expect.arrayContaining([COMING]));
  expect(await residentNumbers()).not.toContain(LEAVING);
  expect((await dosesOf(COMING)).length).toBeGreaterThan(0);
  expect(await dosesOf(LEAVING)).toEqual([]);
  expect(JSON.parse((await getKeyValue('selectedProvider')) ?? '{}')).toMatchObject({
    ResMedProvider: JSON.stringify([...assigned, COMING]),
  });

  // A change to a resident who has left must not restore the resident.
  store.put('Allergies', { Res_Number: LEAVING, Facility: 'MAIN', Allergy: 'Penicillin' });
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(true);
  expect(await residentNumbers()).not.toContain(LEAVING);

  server.control.requests.length = 0;
  expect(await mergeMedicationChanges(communityData, provider, store.stamp() + 1)).toBe(true);
  expect(server.control.requests.filter((request) => request.kind === 'ListResidents')).toHaveLength(1);
});

it('merges what the office changes, such as an allergy, a leave or the count of a controlled drug', async () => {
  const { store } = server.control.world;
  const changes = {
    Resident: { Res_Number: 101, Diet: 'soft' },
    Allergies: { Unique_ID: 901, Res_Number: 101, Allergy: 'Latex' },
    Res_Contacts: { Unique_ID: 902, Res_Number: 101, First_Name: 'Rose' },
    Res_Diagnosis: { Unique_ID: 903, Res_Number: 101, Diagnosis: 'Asthma' },
    Res_Pharmacy: { Unique_ID: 904, Res_Number: 101, Rank: 2 },
    Res_Leave_of_Absence: { Unique_ID: 905, Res_Number: 101, From_Date: '12/26/2026' },
    Res_COVID_Tracker: { ID: 'C1', Res_Number: 101, Quarantine_Start: '12/24/2026' },
    Med_Count_Log: { UUID: 'COUNT', Res_Med_ID: 1, Rx_Number: 'R1', Adjust_Qty: 30, Qty_Remaining: 30 },
  };
  const tables = Object.keys(changes) as (keyof typeof changes)[];
  const epoch = store.stamp();
  for (const table of tables) store.put(table, { Facility: 'MAIN', ...changes[table] });
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(true);
  for (const table of tables) {
    expect((await getDataDB(table)).data, table).toContainEqual(expect.objectContaining(changes[table]));
  }
});

it.each(['Med_Time_Code', 'Res_Medications'] as const)("returns false if %s can't be read", async (table) => {
  const { store } = server.control.world;
  const [dose] = (await dosesOf(101)).filter((row) => !row.PRN);
  const epoch = store.stamp();
  store.put('Med_Delivery', { UUID: dose?.UUID, Note: 'changed' });
  const database = await localDatabase();
  const read = database.read.bind(database);
  vi.spyOn(database, 'read').mockImplementation((type, query) =>
    type.name === table ? Promise.reject(new Error('disk I/O error')) : read(type, query),
  );
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(false);
  vi.restoreAllMocks();
  expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(true);
});

describe('an as-needed order that the office changes', () => {
  const order = (Res_Med_ID: number) => ({
    ...{ Res_Med_ID, Res_Number: 101, Facility: 'MAIN', Medication: `M${Res_Med_ID}`, PRN_Scheduled: true },
    ...{ Admin_By: 'Regular', End_Date_Future: '01/01/2099' },
  });
  const ended = { End_Date_Future: '01/05/2020', Prescription_End_Date: '01/05/2020' };
  const offered = async (): Promise<string[]> => {
    const { data } = await getDataDB('Resident', { where: 'Res_Number = 101' });
    const now = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
    return filterPrnList(data[0]?.Res_Medications ?? [], now, [], undefined).map((row) => row.Medication ?? '');
  };

  it("isn't offered if it ended long ago or is for nurses only, and can return with its doses", async () => {
    const { store } = server.control.world;
    const sync = () => mergeMedicationChanges(communityData, provider, store.stamp());
    const before = await offered();
    for (const Res_Med_ID of [1, 2]) store.put('Res_Medications', order(Res_Med_ID));
    expect(await sync()).toBe(true);
    expect(await offered()).toEqual([...before, 'M1', 'M2']);

    store.put('Res_Medications', { ...order(1), ...ended });
    store.put('Res_Medications', { ...order(2), Admin_By: 'Nurse' });
    store.put('Res_Medications', { ...order(3), ...ended });
    store.put('Res_Medications', { ...order(4), Admin_By: 'Nurse' });
    const { Scheduled_When, Facility } = (await dosesOf(101)).find((dose) => dose.Scheduled_When > 0) ?? {};
    store.put('Med_Delivery', { UUID: 'NURSE', Res_Med_ID: 4, Res_Number: 101, Scheduled_When, Facility });
    expect(await sync()).toBe(true);
    expect(await offered()).toEqual(before);
    const known = (await getDataDB('Res_Medications', { where: 'Res_Med_ID < 5' })).data;
    expect(known.map((row) => [row.Res_Med_ID, row.Prescription_End_Date])).toEqual([
      [1, ended.Prescription_End_Date],
      [2, ''],
    ]);

    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
    for (const Res_Med_ID of [2, 4]) store.put('Res_Medications', order(Res_Med_ID));
    expect(await sync()).toBe(true);
    vi.useRealTimers();
    expect(await offered()).toEqual([...before, 'M2', 'M4']);
    expect((await dosesOf(101)).map(({ UUID }) => UUID)).toContain('NURSE');
  });
});

const inDays = (days: number): Date => new Date(Date.now() + days * 86_400_000);

it.each<[string, () => CommunityData]>([
  [
    'doses are poured in advance',
    () => ({
      ...communityData,
      prePour: {
        isPrePourSelected: true,
        medPassOrPrePour: 'Pre-Pour',
        prePourTime: '08:00 AM',
        pouringDate: formatDate(inDays(3), 'M/D/YYYY'),
      },
    }),
  ],
  [
    'the device’s clock is days off',
    () => ({
      ...communityData,
      selectedCommunity: {
        ...communityData.selectedCommunity,
        communityDT: formatDate(inDays(9), 'YYYY-MM-DD HH:mm:ss'),
      },
    }),
  ],
])('downloads doses that a colleague has given, even if %s', async (_name, dataThen) => {
  const { store } = server.control.world;
  await setKeyValue('selectedMedProviderDate', getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity));
  const [dose] = (await dosesOf(102)).filter((row) => !row.Given && !row.PRN);
  const epoch = store.stamp();
  store.put('Med_Delivery', { UUID: dose?.UUID, Given: true });
  expect(await mergeMedicationChanges(dataThen(), provider, epoch)).toBe(true);
  expect((await dosesOf(102)).find((row) => row.UUID === dose?.UUID)).toMatchObject({ Given: true });
});

it('of the doses that the office deletes, keeps only planned ones that were given here', async () => {
  const { store } = server.control.world;
  const [given, attempted] = (await dosesOf(109)).filter((row) => !row.Given && !row.PRN);
  const uploaded = { Is_Changed: true, Is_Synced: true };
  await insertInDB('MedDelivery', { UUID: given?.UUID, Given: true, ...uploaded }, true);
  await insertInDB('MedDelivery', { UUID: attempted?.UUID, Is_Attempted: true, ...uploaded }, true);
  const asNeeded = { UUID: 'ERROR', Res_Number: 109, Res_Med_ID: given?.Res_Med_ID, PRN: true, Given: true };
  store.put('Med_Delivery', asNeeded);
  await insertInDB('MedDelivery', { ...asNeeded, ...uploaded });
  const deleted = [given, attempted, asNeeded].map((dose) => dose?.UUID ?? '');
  for (const UUID of deleted) store.remove('Med_Delivery', UUID);
  expect(await mergeMedicationChanges(communityData, provider, store.stamp())).toBe(true);
  const left = (await dosesOf(109)).map(({ UUID }) => UUID);
  expect(deleted.map((UUID) => left.includes(UUID))).toEqual([true, false, false]);
});

it('merges a dose that a colleague has given, even if the server sends it without its order', async () => {
  const { store } = server.control.world;
  const [dose] = (await dosesOf(101)).filter((row) => !row.Given && !row.PRN);
  const { UUID, Res_Med_ID } = dose ?? {};
  store.put('Med_Delivery', { UUID, Given: true, Res_Med_ID: null });
  expect(await mergeMedicationChanges(communityData, provider, store.stamp())).toBe(true);
  expect((await dosesOf(101)).find((row) => row.UUID === UUID)).toMatchObject({ Given: true, Res_Med_ID });
});

it('merges a colleague’s refusal into a dose that is waiting for upload, unless it was already known when the dose was recorded', async () => {
  const { store } = server.control.world;
  const [dose] = (await dosesOf(102)).filter((row) => !row.Given && !row.PRN);
  const { UUID } = dose ?? {};
  const epoch = store.stamp();
  const refuseAt = async (Given_or_Recorded_Time: string, Given_or_Recorded_Person_ID = 'E9') => {
    const refusal = { Not_Given_Reason: 'Refused', Given_or_Recorded_Person_ID, Note: 'asked\ncalled\nasked' };
    store.put('Med_Delivery', { UUID, ...refusal, Given_or_Recorded_Date: '07/03/2026', Given_or_Recorded_Time });
    expect(await mergeMedicationChanges(communityData, provider, epoch)).toBe(true);
    return (await dosesOf(102)).find((row) => row.UUID === UUID);
  };
  await refuseAt('08:00 AM');
  const given = { Given: true, Is_Not_Given: false, Given_or_Recorded_Person_ID: 'E1', Note: 'with tea' };
  await insertInDB('MedDelivery', { UUID, ...given, Is_Changed: true, Is_Synced: false }, true);
  expect(await refuseAt('08:00 AM')).toMatchObject({ ...given, Attempts_Count: 0 });
  expect(await refuseAt('08:10 AM')).toMatchObject({
    ...{ ...given, Note: 'with tea\nRefused 07/03/26 08:10 AM\nasked\ncalled\nasked' },
    ...{ Attempts_Count: 1, Attempts_Log: '2026-07-03 08:10:00\tE9\r' },
  });
  // The caregiver's own refusal, which "given" has corrected, is not an attempt.
  expect(await refuseAt('08:20 AM', 'E1')).toMatchObject({ Given: true, Attempts_Count: 1 });
});

it('downloads the doses of the following days, even if they were planned long ago', async () => {
  const { store } = server.control.world;
  const [dose] = (await dosesOf(102)).filter((row) => !row.PRN);
  const { Res_Number, Res_Med_ID } = dose ?? {};
  const communityDT = formatDate(inDays(3), 'YYYY-MM-DD HH:mm:ss');
  store.put('Med_Delivery', {
    ...{ UUID: 'LATER', Res_Number, Res_Med_ID, Facility: 'MAIN' },
    Scheduled_When: whenOf(communityDT),
  });
  await setKeyValue('dosesKnownUntil', whenOf(communityDT) - 1440);
  const then = { ...communityData, selectedCommunity: { ...communityData.selectedCommunity, communityDT } };
  expect(await mergeMedicationChanges(then, provider, store.stamp() + 1)).toBe(true);
  expect((await dosesOf(102)).map(({ UUID }) => UUID)).toContain('LATER');
});

describe('a server with incomplete responses', () => {
  const providerAs = (Res_Med_Providers: unknown) => ({
    listMedProviders: { totalCount: 1, results: [{ Med_Provider_ID: EAST_WING, Res_Med_Providers }] },
  });

  it.each<[string, string, data: object]>([
    ['only some of the doses', 'ListMedDeliveries', { listMedDeliveries: { totalCount: 2, results: [] } }],
    ['no list at all', 'ListMedDeliveries', {}],
    ['only some of the deletions', 'ListDeleteKeysExchSyncs', { listDeleteKeysExchSyncs: { totalCount: 1 } }],
    ['only some of the provider’s residents', 'ListMedProviders', providerAs({ totalCount: 9, results: [] })],
    ['a provider without its residents', 'ListMedProviders', providerAs(null)],
  ])('is asked again after it has sent %s, and no resident is deleted', async (_name, kind, data) => {
    const before = await residentNumbers();
    server.control.fail({ kind, answer: { data } });
    expect(await mergeMedicationChanges(communityData, provider, server.control.world.store.stamp())).toBe(false);
    expect(await residentNumbers()).toEqual(before);
  });

  it('can send the residents’ numbers as text', async () => {
    const before = await residentNumbers();
    const assigned = JSON.parse(provider.ResMedProvider ?? '[]') as number[];
    const results = assigned.map((number) => ({ Res_Number: String(number) }));
    server.control.fail({ kind: 'ListMedProviders', answer: { data: providerAs({ results }) } });
    expect(await mergeMedicationChanges(communityData, provider, server.control.world.store.stamp())).toBe(true);
    expect(await residentNumbers()).toEqual(before);
  });
});
