import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Fault } from '../../server/control';
import { type RunningServer, startServer } from '../../server/server';
import type { Row, Table } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { insertInDBLinkingMedCountLog } from '../database/countLogInsertion';
import { deleteEntireDatabase, deleteRecord } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import { confirmSchedule } from '../database/scheduleTable';
import { confirmScheduleVitals } from '../database/vitalsTable';
import { createHandHeldSession } from '../emar/session/handheldSession';
import { updateLocalDbAttempt } from '../emar/writers/attemptedWriter';
import { givenAction } from '../emar/writers/givenWriter';
import { notGivenAction } from '../emar/writers/notGivenWriter';
import { updateListOnPour } from '../emar/writers/pouredWriter';
import { removePrnRecord } from '../emar/writers/prnRemoval';
import { refillAction } from '../emar/writers/refillWriter';
import type { MedPassItem, RecordFormHost, RecordFormState } from '../emar/types';
import {
  getDeletedRecords,
  getH4LChangeRecCnt,
  getMedCountLogDataToUpload,
  getMedDelChangeRecCnt,
  getResMedChangeRecCnt,
} from '../emar/session/uploadSelection';
import { COUNT_LOG_FIELDS } from '../network/documents/downloadFields';
import { login } from '../network/restLogin';
import { deviceFile } from '../platform/installation';
import { CONFIG } from '../shell/constants';
import { formatDate } from '../shell/dateFormat';
import { processValues } from '../shell/processValues';
import { getKeyValue, setKeyValue } from '../shell/settingsStore';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { stubBrowser } from '../testing/setup';
import { createProvSchLogData, createUnlockProviderLogData } from './scheduleLogRows';
import { uploadEMARServicesDataToServer, uploadEMARUnlockLogDataToServer } from './uploadSenders';

const PROVIDER = { Med_Provider_ID: 1 };
const DOSE = '1'.padStart(32, '0');
const ORDER = 1001;
const UPLOAD = '/emarSyncUploadAPI';
const SERVICES = '/vynSchedulePutAPI';
const REMOVED = { MedDelivery: 'Med_Delivery', Med_Count_Log: 'Med_Count_Log', Vitals: 'Res_Vitals' } as const;

let server: RunningServer;
beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
afterAll(() => {
  vi.unstubAllGlobals();
});
beforeEach(async () => {
  vi.stubEnv('TZ', 'Asia/Tokyo');
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
  await deleteEntireDatabase();
  await insertInDB('Res_Medications', {
    Res_Med_ID: ORDER,
    Record_Pulse: true,
    Specific_Quantity: 1,
    Last_Received_Qty: 1,
  });
  await insertInDB('MedDelivery', { UUID: DOSE, Res_Med_ID: ORDER, Res_Number: 101, Facility: 'MAIN' });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await server.stop();
});

const onServer = (table: Table, fields: Row): Row[] =>
  server.control.rows(table).filter((row) => Object.entries(fields).every(([name, value]) => row[name] === value));
const upload = (medProviderSelected = true, serviceProviderSelected = false, storeEpoch = false) =>
  uploadEMARServicesDataToServer(PROVIDER, [], storeEpoch, { medProviderSelected, serviceProviderSelected });
const dose = async () => (await getDataDB('MedDelivery', { where: 'UUID = $0', args: [DOSE] })).data[0];

/** Returns the numbers of waiting doses, orders, counts, notes and deletions. */
async function waiting(): Promise<number[]> {
  const selected = [
    await getMedDelChangeRecCnt(),
    await getResMedChangeRecCnt(),
    await getMedCountLogDataToUpload(),
    await getH4LChangeRecCnt(),
    await getDeletedRecords(),
  ];
  return selected.map(({ data }) => data.length);
}

const medication = { Res_Med_ID: ORDER, Record_Pulse: true };
const common = { Res_Med_ID: ORDER, Res_Number: 101, Facility: 'MAIN', Not_Given_Reason: '' };
const SCHEDULED = {
  ...common,
  Unique_Id: 'S',
  UUID: DOSE,
  Is_Scheduled: true,
  Medication_Detail: medication,
  Special_Conditions: { Pulse: { value: '72' } },
} as MedPassItem;
const AS_NEEDED = {
  ...common,
  Unique_Id: 'P',
  Is_Prn: true,
  Medication: 'Acetaminophen',
  Medication_Detail: { Res_Med_ID: ORDER, Indicated_For: 'Pain' },
} as MedPassItem;
const COUNT = {
  NarcoticCountSetup: true,
  Rx_Number: 'R1',
  Adjust_Qty: -1,
  Qty_Remaining: 9,
  Previous_Remaining: 10,
  Qty_Dispensed: 0,
  Actual_Remaining: 0,
  Entered_Remaining: 0,
};
const NOTE = {
  Res_Number: 101,
  Employee_ID: 'E1',
  Facility: 'MAIN',
  Service_Date: '07/03/2026',
  H4L_Note: 'Slept badly',
};

const FORM = { medPassNote: '', notes: new Map(), medSpecificFormVal: {} } as unknown as RecordFormState;

function hostOf(...selectedMedicationList: MedPassItem[]): RecordFormHost {
  return {
    selectedMedicationList,
    communityDT: '07/03/2026 02:05:50 PM',
    isTimeChanged: true,
    changedDateTime: '07/03/2026 01:30 PM',
    communityPermissions: { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: true },
    selectedCommunity: { id: 'MAIN', name: 'Main' },
    selectedProvider: { Med_Provider_ID: 4 },
    loginEmployeeDetails: { Initials_Display: 'DR', ID: 'E1' },
    updateMedicationList: vi.fn(),
  };
}

/** Records one dose of each kind, a count, a refill and a note, and removes three earlier records. */
async function recordPass(): Promise<void> {
  const host = hostOf(SCHEDULED, AS_NEEDED);
  await givenAction(FORM, host, { S: [COUNT] });
  await refillAction(host, SCHEDULED, 'Needs Refill');
  await insertInDB('Heedwell', { UUID: 'N1', ...NOTE });
  for (const [Table_Name, table] of Object.entries(REMOVED)) {
    server.control.world.store.put(table, table === 'Res_Vitals' ? { Res_Vitals_UUID: 'GONE' } : { UUID: 'GONE' });
    await insertInDB('RecycleBin', { UUID: Table_Name, Table_Name, Record: '{"UUID":"GONE"}' });
  }
}

const MISSED = { ...SCHEDULED, Is_Scheduled: false, Is_Missed_Held: true };
it.each<[string, MedPassItem, typeof notGivenAction]>([
  ['given', SCHEDULED, (form, host) => givenAction(form, host, {})],
  ['given late', MISSED, (form, host) => givenAction(form, host, {})],
  ['refused', SCHEDULED, notGivenAction],
  ['refused late', MISSED, notGivenAction],
  ['attempted', SCHEDULED, updateLocalDbAttempt],
])('a dose that was %s is uploaded with its readings', async (_name, row, record) => {
  server.control.world.store.put('Med_Delivery', { UUID: DOSE, Given: false, Res_Vitals_UUID: '' });
  await record({ ...FORM, selectedNotGivenReasonName: 'Refused' }, hostOf(row));
  await upload();
  const [sent] = onServer('Med_Delivery', { UUID: DOSE });
  expect(sent?.Res_Vitals_UUID).toMatch(/^[0-9A-F]{32}$/);
  expect(onServer('Res_Vitals', { Res_Vitals_UUID: sent?.Res_Vitals_UUID })).toMatchObject([{ Pulse: '72' }]);
});

const ACTIONS = { attempted: updateLocalDbAttempt, refused: notGivenAction, given: givenAction };
type Outcome = keyof typeof ACTIONS;

async function recordAt(minute: number, outcome: Outcome, pulse: string): Promise<void> {
  const time = new Date(2026, 6, 3, 13, minute);
  vi.useFakeTimers({ now: time, toFake: ['Date'] });
  const communityDT = formatDate(time, 'MM/DD/YYYY hh:mm:ss A');
  const row = { ...SCHEDULED, ...(await dose()), Special_Conditions: { Pulse: { value: pulse } } } as MedPassItem;
  await ACTIONS[outcome](FORM, { ...hostOf(row), communityDT, changedDateTime: communityDT });
}

const BOTH = ['13:30:00 90', '13:50:00 70'];
it.each<[first: Outcome, minutes: number, then: Outcome, chart: string[], isAnswerLost?: boolean]>([
  ['attempted', 20, 'attempted', BOTH],
  ['attempted', 20, 'refused', BOTH, true],
  ['refused', 20, 'refused', BOTH],
  ['refused', 10, 'refused', ['13:40:00 70']],
  ['refused', -20, 'refused', ['13:10:00 70']],
  ['refused', 10, 'given', ['13:30:00 90', '13:40:00 70']],
])(
  'keeps the right readings: pulse 90 when the dose was %s and uploaded, pulse 70 when it was recorded %i minutes later as %s',
  async (first, minutes, then, chart, isAnswerLost) => {
    server.control.world.store.put('Med_Delivery', { UUID: DOSE, Given: false, Res_Vitals_UUID: '' });
    await recordAt(30, first, '90');
    if (isAnswerLost) server.control.fail({ kind: UPLOAD, lost: true });
    await upload();
    await recordAt(30 + minutes, then, '70');
    expect(await upload()).toEqual({ isEMARSuccess: true });
    const taken = onServer('Res_Vitals', { Create_By: 'E1' }).map(({ Time, Pulse }) => [Time, Pulse].join(' '));
    expect(taken.sort()).toEqual(chart);
  },
);

it.each([false, true])(
  'a dose that was recorded as given by mistake and uploaded is open after two corrections (response lost: %s)',
  async (lost) => {
    server.control.world.store.put('Med_Delivery', { UUID: DOSE, Res_Med_ID: ORDER, Res_Number: 101, Given: false });
    await recordAt(30, 'given', '70');
    server.control.fail({ kind: UPLOAD, lost });
    await upload();
    await recordAt(35, 'refused', '70');
    await recordAt(40, 'attempted', '70');
    expect(await upload()).toEqual({ isEMARSuccess: true });
    expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ Given: false, Attempts_Count: 1 }]);
  },
);

it("a second attempt doesn't overwrite a colleague's reading from a few minutes earlier", async () => {
  const { store } = server.control.world;
  const attempted = { Is_Attempted: true, Attempts_Count: 1, Attempts_Log: '2026-07-03 14:00:00\tE2\r' };
  store.put('Res_Vitals', { Res_Vitals_UUID: 'HERS', Pulse: '90' });
  store.put('Med_Delivery', { UUID: DOSE, Given: false, Res_Vitals_UUID: 'HERS' });
  await insertInDB('MedDelivery', { UUID: DOSE, ...attempted, Res_Vitals_UUID: 'HERS', Record: '{"P":"90"}' }, true);
  vi.useFakeTimers({ now: new Date(2026, 6, 3, 14, 5), toFake: ['Date'] });
  await updateLocalDbAttempt(FORM, hostOf({ ...(await dose()), ...SCHEDULED }));
  await upload();
  expect(['72', '90'].map((Pulse) => onServer('Res_Vitals', { Pulse }).length)).toEqual([1, 1]);
});

it("an attempt doesn't replace a colleague's newer pour", async () => {
  await insertInDB('MedDelivery', { UUID: DOSE, Poured_When: 8, Poured_Employee_ID: 'E1' }, true);
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  const pour = { Poured_When: 9, Poured_Employee_ID: 'E2' };
  server.control.world.store.put('Med_Delivery', { UUID: DOSE, Given: false, ...pour });
  await upload();
  expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ Attempts_Count: 1, ...pour }]);
});

it("pouring a dose for another attempt doesn't undo the office's correction of its reading", async () => {
  const { store } = server.control.world;
  store.put('Med_Delivery', { UUID: DOSE, Given: false, Res_Vitals_UUID: '' });
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  await upload();
  store.put('Res_Vitals', { ...onServer('Res_Vitals', { Create_By: 'E1' })[0], Pulse: '73' });
  await updateListOnPour(hostOf({ ...SCHEDULED, ...(await dose()) }));
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(onServer('Res_Vitals', { Create_By: 'E1' })).toMatchObject([{ Pulse: '73' }]);
});

it.each([
  ['a count', undefined],
  ['a count, even when the server sends numbers as text,', String],
])(
  "%s doesn't undo colleagues’ later corrections and removals, and continues from their balance",
  async (_name, written) => {
    const { store } = server.control.world;
    const colleagues = (UUID: string, from: number, Adjust_Qty: number) => {
      const balance = { Adjust_Qty, Previous_Remaining: from, Qty_Remaining: from + Adjust_Qty };
      const { NarcoticCountSetup: _isSetUp, ...count } = COUNT;
      return { ...count, ...balance, UUID, Res_Med_ID: ORDER, Med_Delivery_UUID: `${UUID} dose`, Most_Current: true };
    };
    for (const entry of [colleagues('ERROR', 10, -1), colleagues('CORRECTED', 9, -1)]) {
      store.put('Med_Count_Log', entry);
      await insertInDBLinkingMedCountLog([entry]);
    }
    await setKeyValue('Epoch_Time', store.stamp());
    await givenAction(FORM, hostOf(SCHEDULED), { S: [{ ...COUNT, Previous_Remaining: 8, Qty_Remaining: 7 }] });
    store.remove('Med_Count_Log', 'ERROR');
    const corrected = { ...colleagues('CORRECTED', 10, -2), Res_Med_ID: null, Entered_Remaining: null };
    store.put('Med_Count_Log', corrected);
    if (written) {
      const texts = Object.entries(corrected).map(([name, value]) => [name, value === null ? 'n/a' : written(value)]);
      const listMedCountLogsSync = { totalCount: 1, results: [Object.fromEntries(texts)] };
      server.control.fail({ kind: 'ListMedCountLogsSync', answer: { data: { listMedCountLogsSync } } });
    }

    expect(await upload()).toEqual({ isEMARSuccess: true });
    const counts = onServer('Med_Count_Log', { Rx_Number: 'R1' });
    expect(counts.map((row) => [row.Previous_Remaining, row.Qty_Remaining, row.Most_Current])).toEqual([
      [10, 8, false],
      [8, 7, true],
    ]);
  },
);

it.each<[string, Row, () => Promise<unknown>]>([
  ['was sent without its order', { Res_Med_ID: null }, () => Promise.resolve()],
  [
    'belongs to an order that was deleted on this device',
    {},
    () => deleteRecord({ Res_Med_ID: ORDER }, 'Res_Medications', 'Res_Med_ID'),
  ],
])("an attempt doesn't overwrite a colleague’s “given” that %s", async (_name, fields, before) => {
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  await before();
  const given = { Given: true, Given_or_Recorded_Person_ID: 'E2' };
  server.control.world.store.put('Med_Delivery', {
    UUID: DOSE,
    Res_Med_ID: ORDER,
    Res_Number: 101,
    ...given,
    ...fields,
  });
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ ...given, Attempts_Count: 1 }]);
  expect(onServer('Res_Vitals', { Pulse: '72' })).toHaveLength(1);
  expect(await dose()).toMatchObject({ Given: true, Res_Med_ID: ORDER });
});

it.each<[string, () => unknown]>([
  [
    'the server can’t say what colleagues have recorded',
    () => server.control.fail({ kind: 'ListMedDeliveries', status: 503 }),
  ],
  [
    'what colleagues have recorded can’t be stored',
    async () => vi.spyOn(await localDatabase(), 'write').mockRejectedValueOnce(new Error('disk full')),
  ],
])('an attempt waits while %s, so that it doesn’t overwrite a “given”', async (_name, fail) => {
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  const given = { UUID: DOSE, Res_Med_ID: ORDER, Res_Number: 101, Given: true, Attempts_Count: 0 };
  server.control.world.store.put('Med_Delivery', given);
  await fail();
  expect(await upload()).toEqual({ isEMARSuccess: false });
  expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([given]);
});

it('a dose that a colleague has changed keeps the time range of its own community', async () => {
  const morning = (Unique_ID: number, Facility: string, begin: string, end: string) => ({
    ...{ Unique_ID, Facility, Name: 'Morning' },
    ...{ Time_Range_Begin_Alpha: begin, Time_Range_End_Alpha: end },
  });
  await insertInDB('Med_Time_Code', [
    morning(1, 'HILL', '05:00 AM', '07:00 AM'),
    morning(2, 'MAIN', '08:00 AM', '10:00 AM'),
  ]);
  await setKeyValue('CommunityData', JSON.stringify({ selectedCommunity: { id: 'MAIN' } }));
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  server.control.world.store.put('Med_Delivery', {
    ...{ UUID: DOSE, Res_Med_ID: ORDER, Res_Number: 101, Note: 'by a colleague' },
    ...{ Pass_Time_Desc: 'Morning', Scheduled_Date: '07/03/2026', Scheduled_Time: '09:00 AM' },
  });
  expect(await upload()).toEqual({ isEMARSuccess: true });
  await setKeyValue('CommunityData', null);
  expect(await dose()).toMatchObject({ SchStartDT: '2026-07-03T08:00:00.0Z', SchEndDT: '2026-07-03T10:00:00.0Z' });
});

it('the pulse of an attempt is uploaded in addition to the one from a colleague who has given the dose since', async () => {
  await updateLocalDbAttempt(FORM, hostOf(SCHEDULED));
  const { store } = server.control.world;
  const given = { Given: true, Given_or_Recorded_Person_ID: 'E2', Res_Vitals_UUID: 'HERS' };
  store.put('Res_Vitals', { Res_Vitals_UUID: 'HERS', Pulse: '90' });
  store.put('Med_Delivery', { UUID: DOSE, Res_Med_ID: ORDER, Res_Number: 101, ...given });
  await upload();
  expect(['72', '90'].map((Pulse) => onServer('Res_Vitals', { Pulse }).length)).toEqual([1, 1]);
});

it('recordings can be corrected and removed after the response to an upload was lost', async () => {
  await givenAction(FORM, hostOf(SCHEDULED, AS_NEEDED), { S: [COUNT] });
  server.control.fail({ kind: UPLOAD, lost: true });
  expect(await upload()).toEqual({ isEMARSuccess: false });

  const [count] = (await getMedCountLogDataToUpload()).data;
  const corrected = { ...COUNT, UUID: count?.UUID, Adjust_Qty: -2, Qty_Remaining: 8 };
  await givenAction(FORM, hostOf(SCHEDULED), { S: [corrected] });
  const [asNeeded] = (await getDataDB('MedDelivery', { where: 'PRN = true' })).data;
  expect(await removePrnRecord(hostOf(), asNeeded ?? {})).toBe(true);
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(onServer('Med_Count_Log', { Rx_Number: 'R1' })).toMatchObject([{ Adjust_Qty: -2, Qty_Remaining: 8 }]);
  expect(onServer('Med_Delivery', { UUID: asNeeded?.UUID })).toEqual([]);
});

it.each<[string, Fault | undefined]>([
  ['without an error', undefined],
  ['after a lost response', { lost: true }],
  ['after a server error', { status: 503 }],
  ["after a response that isn't JSON", { broken: true }],
  ['after a response without rows', { answer: { message: 'success' } }],
])('uploads each record of a medication pass exactly once: %s', async (_name, fault) => {
  await recordPass();
  expect(await waiting()).toEqual([2, 1, 1, 1, 3]);
  const before = { doses: onServer('Med_Delivery', {}).length, vitals: onServer('Res_Vitals', {}).length };
  await setKeyValue('Epoch_Time', '7');
  if (fault) {
    server.control.fail({ kind: UPLOAD, ...fault });
    expect(await upload(true, false, true)).toEqual({ isEMARSuccess: false });
    expect([await waiting(), await getKeyValue('Epoch_Time')]).toEqual([[2, 1, 1, 1, 0], '7']);
  }
  expect(await upload(true, false, true)).toEqual({ isEMARSuccess: true });
  expect(await waiting()).toEqual([0, 0, 0, 0, 0]);
  expect(Number(await getKeyValue('Epoch_Time'))).toBeGreaterThan(7);

  // One as-needed dose was added and another dose was deleted. The same applies to the vital signs.
  expect(onServer('Med_Delivery', {})).toHaveLength(before.doses);
  expect(onServer('Res_Vitals', {})).toHaveLength(before.vitals);
  for (const table of Object.values(REMOVED)) {
    expect(onServer(table, table === 'Res_Vitals' ? { Res_Vitals_UUID: 'GONE' } : { UUID: 'GONE' })).toEqual([]);
  }
  const time = { Given: true, Given_or_Recorded_Date: '07/03/2026', Given_or_Recorded_Time: '01:30 PM' };
  expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ ...time, Med_Provider_ID: 1 }]);
  expect(onServer('Med_Delivery', { Medication: 'Acetaminophen' })).toMatchObject([
    { ...time, PRN: true, Create_Date: '2026-07-03', Create_Time: '13:30:00', PRN_Reason_Given: 'Pain' },
  ]);
  expect(onServer('Res_Vitals', { Pulse: '72' })).toMatchObject([
    { Res_Vitals_UUID: (await dose())?.Res_Vitals_UUID, Date: '07/03/26', Time: '13:30:00', Create_By: 'E1' },
  ]);
  expect(onServer('Med_Count_Log', { Med_Delivery_UUID: DOSE })).toMatchObject([
    { Adjust_Qty: -1, Most_Current: true },
  ]);
  expect(onServer('Res_Medications', { Res_Med_ID: ORDER })).toMatchObject([{ Needs_Refill: true }]);
  expect(onServer('Heedwell', { H4L_Note: NOTE.H4L_Note })).toHaveLength(1);
});

it.each([undefined, 'flags as texts'] as const)(
  'marks rows that the server refuses, and uploads them again: %s',
  async (form) => {
    await recordPass();
    server.control.form = form;
    const [count] = (await getMedCountLogDataToUpload()).data;
    server.control.refuse([DOSE, String(ORDER), count?.UUID ?? '', 'GONE']);
    expect(await upload()).toEqual({ isEMARSuccess: true });
    expect(await waiting()).toEqual([1, 1, 1, 0, 1]);
    expect([await dose(), ...(await getDeletedRecords()).data]).toMatchObject([
      { Sync_Fail: true },
      { Sync_Fail: true },
    ]);
    expect(await upload()).toEqual({ isEMARSuccess: true });
    expect(await waiting()).toEqual([0, 0, 0, 0, 0]);
  },
);

it("fails if the server's response doesn't include every row", async () => {
  await recordPass();
  const answer = { message: 'success', data: { Med_Delivery: [{ PK: DOSE, saved: true }] } };
  server.control.fail({ kind: UPLOAD, answer });
  server.control.fail({ kind: 'DeleteMedDelivery', answer: { data: {} } });
  expect(await upload()).toEqual({ isEMARSuccess: false });
  expect(await waiting()).toEqual([1, 1, 1, 0, 1]);
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(await waiting()).toEqual([0, 0, 0, 0, 0]);
});

it('postpones the removal of a count while colleagues’ counts can’t be downloaded', async () => {
  await recordPass();
  server.control.fail({ kind: 'ListMedCountLogsSync', status: 503 });
  expect(await upload()).toEqual({ isEMARSuccess: false });
  expect([await waiting(), onServer('Med_Count_Log', { UUID: 'GONE' }).length]).toEqual([[0, 0, 1, 0, 1], 1]);
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect([await waiting(), onServer('Med_Count_Log', { UUID: 'GONE' }).length]).toEqual([[0, 0, 0, 0, 0], 0]);
});

it('downloads every field of a count that it uploads', async () => {
  await givenAction(FORM, hostOf(SCHEDULED), { S: [COUNT] });
  await upload();
  const sent = Object.keys(onServer('Med_Count_Log', { Rx_Number: 'R1' })[0] ?? {});
  const downloaded = new Set(COUNT_LOG_FIELDS.split(/\s+/));
  expect(sent).toContain('Qty_Remaining');
  expect(sent.filter((field) => !downloaded.has(field))).toEqual([]);
});

it("a corrected count isn't reverted if the server refuses it while colleagues’ counts can’t be downloaded", async () => {
  await givenAction(FORM, hostOf(SCHEDULED), { S: [COUNT] });
  await upload();
  const { UUID = '' } = (await getDataDB('Med_Count_Log', { where: 'Rx_Number = $0', args: ['R1'] })).data[0] ?? {};
  const corrected = { ...COUNT, UUID, Adjust_Qty: -2, Qty_Remaining: 8 };
  await givenAction(FORM, hostOf(SCHEDULED), { S: [corrected] });
  server.control.fail({ kind: 'ListMedCountLogsSync', status: 503 });
  server.control.refuse([UUID]);
  expect(await upload()).toEqual({ isEMARSuccess: false });
  expect((await getMedCountLogDataToUpload()).data).toMatchObject([{ UUID, Sync_Fail: true }]);
  server.control.world.refused.clear();
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(onServer('Med_Count_Log', { UUID })).toMatchObject([{ Adjust_Qty: -2, Qty_Remaining: 8 }]);
});

describe('a record that changes during an upload', () => {
  it('remains waiting if the server is already processing the upload', async () => {
    await recordPass();
    server.control.fail({ kind: UPLOAD, delay: 100 });
    const running = upload();
    await vi.waitFor(() => {
      expect(server.control.requests.some(({ kind }) => kind === UPLOAD)).toBe(true);
    });
    const again = { Is_Changed: true, Is_Synced: false };
    await insertInDB('MedDelivery', { UUID: DOSE, Note: 'second thought', ...again }, true);
    await insertInDB('Res_Medications', { Res_Med_ID: ORDER, Needs_Refill: false }, true);
    await insertInDB('Heedwell', { UUID: 'N2', ...NOTE, H4L_Note: 'Better now' });
    expect(await running).toEqual({ isEMARSuccess: true });
    expect(await waiting()).toEqual([1, 1, 0, 1, 0]);
    await upload();
    // The demo's colleague has given the dose as well, so another line follows.
    const Note = expect.stringMatching(/^second thought\n/) as string;
    expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ Note }]);
    expect(onServer('Res_Medications', { Res_Med_ID: ORDER })).toMatchObject([{ Needs_Refill: false }]);
  });

  /** Runs `then` right after the first read of a table. If `then` fails, the read fails as well. */
  async function onRead(table: string, then: () => Promise<unknown>): Promise<void> {
    const database = await localDatabase();
    const read = database.read.bind(database);
    let isDone = false;
    vi.spyOn(database, 'read').mockImplementation(async (type, query) => {
      const rows = await read(type, query);
      if (type.name === table && !isDone) {
        isDone = true;
        await then();
      }
      return rows;
    });
  }

  it('waits for the next upload if it is a dose that was given after asking the server what colleagues have given', async () => {
    const given = { Given: true, Given_or_Recorded_DT: '2026-07-03T14:05:00.000Z' };
    const colleagues = { Given: true, Given_or_Recorded_Person_ID: 'E3' };
    server.control.world.store.put('Med_Delivery', { ...onServer('Med_Delivery', { UUID: DOSE })[0], ...colleagues });
    await onRead('MedDelivery', () => insertInDB('MedDelivery', { UUID: DOSE, ...given, Is_Changed: true }, true));
    await upload();
    expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([colleagues]);
    await upload();
    expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([
      { Given: true, Note: expect.stringContaining('Given') as string },
    ]);
  });

  it('is also deleted on the server if it is removed after it was read', async () => {
    const given = { Given: true, Given_or_Recorded_DT: '2026-07-03T14:05:00.000Z', Is_Changed: true };
    await insertInDB('MedDelivery', { UUID: 'NEW', Res_Med_ID: ORDER, PRN: true, ...given });
    // The upload reads the orders right after the doses.
    await onRead('Res_Medications', () => removePrnRecord(hostOf(), { UUID: 'NEW', Res_Med_ID: ORDER }));
    await upload();
    expect(onServer('Med_Delivery', { UUID: 'NEW' })).toHaveLength(1);
    await upload();
    expect(onServer('Med_Delivery', { UUID: 'NEW' })).toEqual([]);
  });

  it("isn't restored on the server if it is the result of an as-needed dose that a colleague has removed", async () => {
    const { store } = server.control.world;
    store.put('Med_Delivery', { UUID: 'ERROR', Res_Med_ID: ORDER, PRN: true, Given: true });
    store.remove('Med_Delivery', 'ERROR');
    const result = { PRN_Results: 'Effective', Is_Changed: true };
    await insertInDB('MedDelivery', { UUID: 'ERROR', Res_Med_ID: ORDER, PRN: true, Given: true, ...result });
    expect(await upload()).toEqual({ isEMARSuccess: true });
    expect([onServer('Med_Delivery', { UUID: 'ERROR' }), await waiting()]).toEqual([[], [0, 0, 0, 0, 0]]);
  });

  it("is uploaded with its readings if it is a given dose, even if its order can't be read", async () => {
    await givenAction(FORM, hostOf(SCHEDULED));
    const database = await localDatabase();
    const read = database.read.bind(database);
    vi.spyOn(database, 'read').mockImplementation((type, query) =>
      type.name === 'Res_Medications' ? Promise.reject(new Error('disk I/O error')) : read(type, query),
    );
    expect(await upload()).toEqual({ isEMARSuccess: false });
    expect(onServer('Med_Delivery', { UUID: DOSE })).toMatchObject([{ Given: true }]);
    expect(onServer('Res_Vitals', { Pulse: '72' })).toHaveLength(1);
  });

  it.each(['MedDelivery', 'Res_Medications', 'Med_Count_Log', 'Heedwell', 'RecycleBin'])(
    "isn't lost if %s can't be read and the upload fails",
    async (table) => {
      await recordPass();
      await onRead(table, () => Promise.reject(new Error('disk I/O error')));
      expect(await upload()).toEqual({ isEMARSuccess: false });
      expect(await upload()).toEqual({ isEMARSuccess: true });
      expect(await waiting()).toEqual([0, 0, 0, 0, 0]);
      expect(onServer('Res_Vitals', { Pulse: '72' })).toHaveLength(1);
    },
  );
});

describe('services', () => {
  const confirm = async (UUID: string, Note = ''): Promise<void> => {
    await confirmSchedule({ UUID, Res_Number: 101, Service_Type: 'BATH', Completed: true, Note });
  };
  const unsent = async () =>
    (await getDataDB('Schedule', { where: 'Is_Synced = false' })).data.map((entry) => entry.UUID);
  beforeEach(async () => {
    await insertInDB('Session_Login', { Facility_Code: 'MAIN' });
    await confirm('S1');
    await confirmScheduleVitals({ Res_Vitals_UUID: 'V1', Res_Number: 101, Weight: '61 kg' });
  });

  it('are uploaded even if the medication pass upload fails; one confirmed in the meantime remains waiting', async () => {
    server.control.fail({ kind: UPLOAD, status: 503 });
    server.control.fail({ kind: SERVICES, delay: 100 });
    const running = upload(true, true);
    await vi.waitFor(() => {
      expect(server.control.requests.some(({ kind }) => kind === SERVICES)).toBe(true);
    });
    await confirm('S2');
    expect(await running).toEqual({ isEMARSuccess: false, isServicesSuccess: true });
    expect(await unsent()).toEqual(['S2']);
    expect(onServer('Res_Vitals', { Res_Vitals_UUID: 'V1' })).toMatchObject([{ Weight: 61, Source: 'S' }]);
  });

  it.each<[string, Fault]>([
    ['a refusal', { answer: { message: 'Refused on demand' } }],
    ['a lost response', { lost: true }],
  ])('remain waiting after %s, and are stored exactly once by the next upload', async (_name, fault) => {
    server.control.fail({ kind: SERVICES, ...fault });
    expect(await upload(false, true)).toEqual({ isServicesSuccess: false });
    expect(await unsent()).toEqual(['S1']);
    expect(await upload(false, true)).toEqual({ isServicesSuccess: true });
    expect([await unsent(), onServer('Schedule', { UUID: 'S1' }).length]).toEqual([[], 1]);
  });

  it('are uploaded with a new session if the server no longer knows the old one, and wait if none can be created', async () => {
    const isUnknown: Fault = { kind: SERVICES, answer: { message: 'Session ID not found' } };
    server.control.fail(isUnknown);
    server.control.fail({ kind: 'createHandHeldSession', status: 503, times: 2 });
    expect(await upload(false, true)).toEqual({ isServicesSuccess: false });
    expect(await unsent()).toEqual(['S1']);
    server.control.fail(isUnknown);
    expect(await upload(false, true)).toEqual({ isServicesSuccess: true });
    expect([await unsent(), onServer('Schedule', { UUID: 'S1' }).length]).toEqual([[], 1]);
  });

  it('are uploaded even if the storage is full, and a message is shown', async () => {
    await createHandHeldSession();
    vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    expect(await upload(false, true)).toEqual({ isServicesSuccess: false });
    expect(onServer('Schedule', { UUID: 'S1' })).toHaveLength(1);
    expect(alert.mock.calls).toEqual([['Error', STORAGE_FULL, 'OK', expect.anything()]]);
    expect(processValues.isStorageFull).toBe(true);
    vi.restoreAllMocks();
    expect([await upload(false, true), processValues.isStorageFull]).toEqual([{ isServicesSuccess: true }, false]);
  });

  it("don't count as uploaded if their vital signs can't be uploaded", async () => {
    await deleteRecord({ Facility_Code: 'MAIN' }, 'Session_Login', 'Facility_Code');
    expect(await upload(false, true)).toEqual({ isServicesSuccess: false });
  });
});

it('only uploads the log entry when a schedule is unlocked', async () => {
  await recordPass();
  const row = createUnlockProviderLogData(12, 34, {}, { id: 'E1', name: 'Reyes, Dana' });
  expect(await uploadEMARUnlockLogDataToServer([row])).toEqual({ isEMARSuccess: true });
  expect(await waiting()).toEqual([2, 1, 1, 1, 3]);
  expect(onServer('Med_Provider_Sched_Log', { Med_Prov_Sched_ID: 12 })).toMatchObject([
    { Description: 'Mobile session discarded by: E1: Reyes, Dana', Employee_ID: 'E1', Mobile_Session_ID: 34 },
  ]);
  expect(server.control.requests.at(-1)?.body).not.toHaveProperty('medDeliveryUploadData');
});

it.each([
  ['17', { Med_Prov_Sched_ID: 17 }],
  ['null', {}],
])('logs why a medication pass was closed while doses were still open (schedule %s)', async (schedule, expected) => {
  await setKeyValue('medProviderSchedule', schedule);
  await setKeyValue('ResidentMedCnt', null);
  const row = await createProvSchLogData('Fire drill', {});
  const { UUID, Date_Time, Employee_ID, Mobile_Session_ID, ...logged } = row;
  expect(logged).toStrictEqual({
    ...expected,
    Description: 'Closed with Residents have due or missed meds that need recording: 0',
    More_Tag: 'Reason',
    More_Data: 'Fire drill',
    Create_App: 'VYN EMAR',
  });
});
