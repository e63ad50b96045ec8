import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { insertInDBLinkingMedCountLog } from '../../database/countLogInsertion';
import { deleteEntireDatabase, deleteRecord } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { type MedDeliveryRow, MedDeliverySchema } from '../../database/types/medicationTypes';
import { vitalsOf } from '../../sync/deliveryUpload';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import { getNarcoticCountRows } from '../counts/countRows';
import { updateLocalDbAttempt } from './attemptedWriter';
import { pickColumns } from './deliveryResult';
import { givenAction } from './givenWriter';
import { readMoreData } from './moreData';
import { notGivenAction } from './notGivenWriter';
import { updateListOnPour } from './pouredWriter';
import { removePrnRecord } from './prnRemoval';
import { updateLocalDbSaveResult } from './prnResultWriter';
import { refillAction } from './refillWriter';
import type { CountRow, MedicationDetail, MedPassItem, RecordFormHost, RecordFormState, VitalEntry } from '../types';
import { whenOf } from '../../shell/wallClock';

const USER = { Initials_Display: 'DC', ID: 'E1' };
const WITNESS = {
  SecondSig_Employee_ID: 'E2',
  SecondSig_When: 1,
  VerifiedBy_UserName_var: 'sam',
  VerifiedBy_UserID_var: 'E2',
};
const STATE: RecordFormState = {
  medPassNote: '',
  notes: new Map(),
  medSpecificFormVal: {},
  selectedNotGivenReasonName: 'Refused',
  selectedHeldNotGivenReasonName: 'Back from lunch',
  selectedMissedNotGivenReasonName: 'Late',
};

function item(Unique_Id: string, Res_Med_ID: number, medication: object, more: MedPassItem): MedPassItem {
  const Medication_Detail = { Res_Med_ID, Medication: `M${Res_Med_ID}`, ...medication } as MedicationDetail;
  return {
    Unique_Id,
    UUID: `D${Res_Med_ID}`,
    Res_Med_ID,
    Res_Number: 101,
    Medication_Detail,
    Not_Given_Reason: '',
    ...more,
  };
}
const pulse = (value: string): VitalEntry => ({
  value,
  isInvalidData: false,
  message: '',
  isSpecialCond: false,
  specialCondValues: {
    Action: '',
    Notification: '',
    Quantity_To_Give: '',
    FromNum: 0,
    ToNum: 0,
    Quantity_Given: '',
    isInvalidData: false,
    message: '',
  },
});

const SCHEDULED = item(
  'S',
  1,
  { Record_Pulse: true },
  { Is_Scheduled: true, Special_Conditions: { Pulse: pulse('72') } },
);
const HELD = item('H', 2, {}, { Is_Missed_Held: true, Is_Held: true, Not_Given_Reason: 'Away', Note: 'old' });
const AS_NEEDED = item(
  'P',
  3,
  { Indicated_For: 'Pain', NonMedication_Intervention: '[{"Number":1,"Name":"Rest"}]' },
  {
    Is_Prn: true,
    Medication: 'Acetaminophen',
    PRN: true,
    SecondSig_Employee_ID: 'E9',
    SecondSig_When: 5,
    MoreData_ob: '{"NarcCountData":{}}',
    PRN_Recorded_By: 'somebody',
    PRN_Results: 'Effective',
    Res_Vitals_UUID: 'ABC',
  },
);
const ALL = [SCHEDULED, AS_NEEDED, HELD];

/** Creates a fake screen whose rows the writers update. */
function hostOf(selected: readonly MedPassItem[], more: Partial<RecordFormHost> = {}, listed = ALL) {
  const screen = { rows: listed, updates: 0 };
  const host: RecordFormHost = {
    selectedMedicationList: selected,
    communityDT: '07/03/2026 02:05:50 PM',
    isTimeChanged: true,
    changedDateTime: '07/03/2026 01:30 PM',
    communityPermissions: { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: true },
    selectedCommunity: { id: 'MAIN', name: 'Main' },
    selectedProvider: { Med_Provider_ID: 4 },
    loginEmployeeDetails: USER,
    updateMedicationList: (change) => {
      screen.rows = screen.rows.flatMap((row) => change(row) ?? []);
      screen.updates += 1;
    },
    ...more,
  };
  const shown = (row: MedPassItem) => screen.rows.find(({ Unique_Id }) => Unique_Id === row.Unique_Id);
  return { host, screen, shown };
}

const stored = async (UUID: string) => (await getDataDB('MedDelivery', { where: 'UUID = $0', args: [UUID] })).data[0];
const order = async (Res_Med_ID: number) =>
  (await getDataDB('Res_Medications', { where: 'Res_Med_ID = $0', args: [Res_Med_ID] })).data[0];

beforeEach(async () => {
  await deleteEntireDatabase();
  await insertInDB('MedDelivery', [
    { UUID: 'D1', Res_Number: 101, Res_Med_ID: 1, Attempts_Count: 3 },
    { UUID: 'D2', Res_Number: 101, Res_Med_ID: 2 },
  ]);
  await insertInDB(
    'Res_Medications',
    [1, 2, 3].map((Res_Med_ID) => ({
      Res_Med_ID,
      Medication: `M${Res_Med_ID}`,
      Specific_Quantity: 1,
      Last_Received_Qty: 1,
      Is_Synced: true,
    })),
  );
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe.each(['America/New_York', 'Asia/Tokyo', 'UTC'])('on a device in %s', (zone) => {
  beforeEach(() => {
    vi.stubEnv('TZ', zone);
  });
  afterEach(() => {
    vi.unstubAllEnvs();
  });

  it('Given stores every selected dose, and creates a new row for an as-needed medication', async () => {
    const { host, screen, shown } = hostOf([SCHEDULED, AS_NEEDED, HELD]);
    await givenAction({ ...STATE, medPassNote: 'with juice', notes: new Map([['S', 'calm']]) }, host);
    const when = whenOf('07/03/2026 01:30 PM');
    expect(await stored('D1')).toMatchObject({
      Given: true,
      Is_Changed: true,
      Is_Synced: false,
      Given_or_Recorded_DT: '2026-07-03T13:30:00.000Z',
      Given_or_Recorded_Date: '2026-07-03T13:30:00.000Z',
      Given_or_Recorded_Time: '13:30:00',
      Given_or_Recorded_When: when,
      LastMod_Stamp: when,
      Record: '{"P":"72"}',
      Note: 'calm\nwith juice',
      Med_Provider_ID: 4,
      Attempts_Count: 3,
    });
    expect((await stored('D1'))?.Res_Vitals_UUID).toMatch(/^[0-9A-F]{32}$/);
    expect(await stored('D2')).toMatchObject({
      Given: true,
      Not_Given_Reason: '',
      Missed_Held_Update_Reason: 'Back from lunch',
      Note: 'old\nwith juice',
    });
    expect(await order(1)).toMatchObject({ prevInfo: '07/03 01:30 PM DC', prevRecordItem: '{"P":"72"}' });

    const { data } = await getDataDB('Resident', { where: 'Res_Number = 101' });
    const doses = data[0]?.MedDelivery ?? [];
    expect(doses).toMatchObject([
      {
        PRN: true,
        Created_From_App: true,
        WaitingResults: true,
        PRN_Reason_Given: 'Pain',
        NonMed_Intervention_Numbers: '1',
        PRN_Recorded_By: '',
        PRN_Results: '',
        SecondSig_Employee_ID: '',
        SecondSig_When: 0,
        MoreData_ob: '',
        Res_Vitals_UUID: '0'.repeat(32),
      },
    ]);
    const passed = { Most_Recent_Pass_DateTime: '2026-07-03 13:30:00' };
    expect([await order(3), shown(AS_NEEDED)?.Medication_Detail]).toMatchObject([passed, passed]);
    expect(screen.updates).toBe(1);
    expect(shown(AS_NEEDED)?.UUID).toBe(doses[0]?.UUID);
    expect(shown(HELD)).toMatchObject({ Given: true, isRecentReflection: true });
  });
});

it('corrects the vitals record of a given dose, because it may have been uploaded', async () => {
  const { host, shown } = hostOf([SCHEDULED]);
  await givenAction(STATE, host);
  const Res_Vitals_UUID = (await stored('D1'))?.Res_Vitals_UUID;
  const corrected: MedPassItem = { ...shown(SCHEDULED), Special_Conditions: { Pulse: pulse('66') } };
  await givenAction(STATE, { ...host, selectedMedicationList: [corrected] });
  expect(await stored('D1')).toMatchObject({ Record: '{"P":"66"}', Res_Vitals_UUID });
});

it.each([
  ['given', givenAction],
  ['refused again', notGivenAction],
])('a missed dose that was just held is %s with the reason for held doses', async (_name, record) => {
  const { Is_Held, ...missed } = HELD;
  await record(STATE, hostOf([missed]).host);
  expect(await stored('D2')).toMatchObject({ Missed_Held_Update_Reason: 'Back from lunch' });
});

it('recording a dose that the server has deleted in the meantime stores it again with all fields', async () => {
  await deleteRecord([{ Res_Med_ID: 1 }], 'MedDelivery', 'Res_Med_ID');
  await deleteRecord([{ Res_Med_ID: 1 }], 'Res_Medications', 'Res_Med_ID');
  const { host, shown } = hostOf([SCHEDULED]);
  expect(await givenAction(STATE, host)).toBe(true);
  expect(await stored('D1')).toMatchObject({ Given: true, Is_Changed: true, Res_Number: 101, Res_Med_ID: 1 });
  expect(shown(SCHEDULED)?.Given).toBe(true);
});

it("giving a dose succeeds even if the number of open doses can't be updated", async () => {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.RESIDENT_MED_CNT, JSON.stringify([{ Res_Number: 101, schCnt: 1 }]));
  const { host, shown } = hostOf([SCHEDULED]);
  const keep = vi.spyOn(await import('../../shell/settingsStore'), 'setKeyValue');
  keep.mockRejectedValueOnce(new Error('disk full'));
  expect(await givenAction(STATE, host)).toBe(true);
  expect(keep).toHaveBeenCalledOnce();
  expect([(await stored('D1'))?.Given, shown(SCHEDULED)?.Given]).toEqual([true, true]);
});

it('a row keeps other changes that were made while its recording was being stored', async () => {
  const { host, shown } = hostOf([SCHEDULED]);
  const recording = givenAction(STATE, host);
  await refillAction(host, SCHEDULED, 'Needs Refill');
  await recording;
  expect(shown(SCHEDULED)).toMatchObject({
    Given: true,
    Needs_Refill: true,
    Medication_Detail: { Needs_Refill: true },
  });
});

it('Not Given stores the reason, the administration time and the time of the recording', async () => {
  const { host, shown } = hostOf([SCHEDULED]);
  await notGivenAction(STATE, host);
  expect(await stored('D1')).toMatchObject({
    Is_Not_Given: true,
    Not_Given_Reason: 'Refused',
    Given_or_Recorded_Time: '13:30:00',
    Given_or_Recorded_When: whenOf('07/03/2026 02:05 PM'),
    Given_or_Recorded_When_Display: '2026-07-03 14:05:50',
  });
  expect((await order(1))?.prevInfo).toBe('07/03 01:30 PM DC NOT GIVEN Refused');
  expect(shown(SCHEDULED)?.Is_Not_Given).toBe(true);
});

describe('a controlled drug', () => {
  const counted = (UUID: string, Adjust_Qty: number) => ({
    UUID,
    NarcoticCountSetup: true,
    Rx_Number: UUID,
    Adjust_Qty,
    Qty_Remaining: 9,
    Previous_Remaining: 10,
    Qty_Dispensed: 0,
    Actual_Remaining: 0,
    Entered_Remaining: 0,
    Count_Is: 'Correct',
  });
  const signed = { ...SCHEDULED, validSecondSignature: WITNESS };

  it.each([
    ['Given', givenAction],
    ['Attempted', updateLocalDbAttempt],
  ])('"%s" is stored with its count and its second signature', async (Action, record) => {
    await record(STATE, hostOf([signed]).host, { S: [counted('R1', -1), counted('R2', 0)] });
    const dose = await stored('D1');
    expect(dose?.SecondSig_Employee_ID).toBe('E2');
    expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({
      NarcCountData: { RxCount: 2, NC_QtyGiven_var: 1, VerifiedBy_UserName_var: 'sam' },
      SpecCondResult: {},
    });
    expect((await order(1))?.Med_Count_Log).toMatchObject([
      { Rx_Number: 'R1', Action, Most_Current: true, Med_Delivery_UUID: 'D1', Time: '02:05 PM' },
    ]);
  });

  it.each([
    [-1, 1, 'E2', [['Wasted', '{"Wasted_2ndSig":{"VerifiedBy_UserName_var":"sam","VerifiedBy_UserID_var":"E2"}}']]],
    [0, 0, '', []],
  ])(
    'not given with a counted quantity of %i is stored with Wasted_cb %i and the second signature "%s"',
    async (quantity, Wasted_cb, employee, entries) => {
      const waste = { isCounted: true, witness: { narcotic: WITNESS } };
      const own = { ...WITNESS, SecondSig_Employee_ID: 'E7' };
      const { host } = hostOf([{ ...SCHEDULED, validSecondSignature: own }]);
      await notGivenAction(STATE, host, { S: [counted('R1', quantity)] }, waste);
      const dose = await stored('D1');
      expect(dose?.SecondSig_Employee_ID).toBe(employee);
      const { NarcCountData, Wasted_2ndSig } = readMoreData(dose?.MoreData_ob);
      expect([NarcCountData?.Wasted_cb, Wasted_2ndSig?.VerifiedBy_UserID_var ?? '']).toEqual([Wasted_cb, employee]);
      expect((await order(1))?.Med_Count_Log.map((entry) => [entry.Action, entry.MoreData_ob])).toEqual(entries);
    },
  );

  const unsigned = { SecondSig_Employee_ID: '', SecondSig_When: 0 };

  it('has no second signature until the second person has signed', async () => {
    const earlier = { ...SCHEDULED, SecondSig_Employee_ID: 'E5', validSecondSignature: unsigned };
    await givenAction(STATE, hostOf([earlier]).host, { S: [counted('R1', -1)] });
    expect(await stored('D1')).toMatchObject({ Given: true, SecondSig_Employee_ID: '', SecondSig_When: 0 });
    expect((await stored('D1'))?.MoreData_ob).not.toMatch(/VerifiedBy/);
  });

  it('is not wasted without the signature of a witness', async () => {
    for (const witness of [{}, { narcotic: unsigned }]) {
      const { host } = hostOf([signed]);
      await notGivenAction(STATE, host, { S: [counted('R1', -1)] }, { isCounted: true, witness });
      const dose = await stored('D1');
      expect(dose).toMatchObject({ Is_Not_Given: true, SecondSig_Employee_ID: 'E2' });
      expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({ NarcCountData: { Wasted_cb: 0 } });
      expect((await order(1))?.Med_Count_Log.at(-1)?.Action).toBe('Not Given');
    }
  });

  it('given after a waste keeps the witness for the waste only', async () => {
    const Wasted_2ndSig = { VerifiedBy_UserID_var: 'E2' };
    const wasted = { ...SCHEDULED, SecondSig_Employee_ID: 'E2', MoreData_ob: JSON.stringify({ Wasted_2ndSig }) };
    const { host } = hostOf([wasted]);
    await givenAction(STATE, host, { S: [counted('R2', -1)] });
    const dose = await stored('D1');
    expect(dose).toMatchObject({ Given: true, SecondSig_Employee_ID: '', SecondSig_When: 0 });
    expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({ NarcCountData: { Wasted_cb: 0 }, Wasted_2ndSig });
  });

  it("isn't stored if its count can't be stored, and isn't shown as recorded", async () => {
    const { host, screen } = hostOf([signed, AS_NEEDED]);
    const broken = { ...counted('R1', -1), Qty_Dispensed: 'many' as unknown as number };
    expect(await givenAction(STATE, host, { S: [broken] })).toBe(false);
    expect(await stored('D1')).toMatchObject({ Given: false, Is_Changed: false });
    expect(await (await localDatabase()).count({ name: 'MedDelivery', primaryKey: 'UUID', fields: {} })).toBe(2);
    expect(screen.updates).toBe(0);
  });
});

describe('doses from one supply', () => {
  const current = { UUID: 'C', Rx_Number: 'R1', Qty_Remaining: 10, Previous_Remaining: 10, Most_Current: true };
  const Med_Count_Log = [current] as MedicationDetail['Med_Count_Log'];
  const withLog = (row: MedPassItem, supply: object): MedPassItem => ({
    ...row,
    Medication_Detail: { ...row.Medication_Detail, Med_Count_Log, ...supply },
  });
  const head = { Res_Med_ID: 1, NarcoticCount_Link_Meds: true, NarcoticCount_Include: true };
  const due = withLog(SCHEDULED, head);
  const asNeeded = withLog(AS_NEEDED, { NarcoticCount_Link_Meds: true, NarcoticCount_Linked_ResMedID: 1 });
  const missed = withLog({ ...HELD, Res_Med_ID: 1 }, head);
  const listed = [due, asNeeded, missed];
  const taken = (Adjust_Qty = -1): CountRow => ({
    NarcoticCountSetup: true,
    Rx_Number: 'R1',
    Adjust_Qty,
    Qty_Remaining: 10 + Adjust_Qty,
    Previous_Remaining: 10,
    Qty_Dispensed: 0,
    Actual_Remaining: 0,
    Entered_Remaining: 0,
    Count_Is: 'Correct',
  });
  /** Returns the balance that the next dose of each listed medication starts from. */
  const balances = ({ screen }: ReturnType<typeof hostOf>) =>
    screen.rows.map((row) =>
      row.Medication_Detail?.Med_Count_Log?.filter((entry) => entry.Most_Current).map((entry) => entry.Qty_Remaining),
    );

  it.each<[string, (host: RecordFormHost) => Promise<boolean>, object]>([
    ['refused', (host) => notGivenAction(STATE, host, { S: [taken()] }), { Action: 'Not Given', Date: '07/03/2026' }],
    ['poured', (host) => updateListOnPour(host, { S: [taken()] }), { Action: 'Poured', Date: '07/04/2026' }],
    [
      'attempted',
      (host) => updateLocalDbAttempt(STATE, host, { S: [taken()] }),
      { Action: 'Attempted', Date: '07/03/2026', Time: '02:05 PM' },
    ],
  ])('start from the balance after the previous dose was %s', async (_action, record, logged) => {
    const pass = hostOf([{ ...due, Scheduled_Date: '2026-07-04' }], {}, listed);
    await record(pass.host);
    expect(balances(pass)).toEqual([[9], [9], [9]]);
    const entry = { Source: 'MD', Community_Code: 'MAIN', When: whenOf('07/03/2026 02:05 PM'), ...logged };
    expect((await getDataDB('Med_Count_Log')).data).toMatchObject([entry]);
  });

  it.each([
    [-2, 8],
    [0, 10],
  ])('use the new balance when a count is corrected to %s', async (quantity, left) => {
    const alone = { NarcoticCount_Link_Meds: false };
    const ofOneOrder = [withLog(due, alone), asNeeded, withLog(missed, alone)];
    const first = hostOf(ofOneOrder.slice(0, 1), {}, ofOneOrder);
    await givenAction(STATE, first.host, { S: [taken()] });
    const UUID = (await getDataDB('Med_Count_Log')).data[0]?.UUID ?? '';
    const again = hostOf(first.screen.rows.slice(0, 1), {}, first.screen.rows);
    await givenAction(STATE, again.host, { S: [{ ...taken(quantity), UUID, Qty_RemainingActual: 10 }] });
    expect(balances(again)).toEqual([[left], [10], [left]]);
    expect((await getDataDB('Med_Count_Log')).data).toMatchObject([{ Adjust_Qty: quantity, Qty_Remaining: left }]);
    // `Qty_RemainingActual` belongs to the count form of a single dose, not to the log.
    const next = again.shown(missed)?.Medication_Detail;
    expect(next?.Med_Count_Log?.filter((entry) => 'Qty_RemainingActual' in entry)).toEqual([]);
  });

  it('are signed out only once when an attempted dose is poured', async () => {
    const first = hostOf([due], {}, listed);
    await updateLocalDbAttempt(STATE, first.host, { S: [taken()] });
    const attempted = first.shown(due) as MedPassItem;
    const [row] = getNarcoticCountRows(first.host.communityPermissions, attempted).filteredMedCountLog;
    const again = hostOf([attempted], {}, first.screen.rows);
    await updateListOnPour(again.host, { S: [{ ...row, ...taken(), UUID: row?.UUID ?? '' }] });
    expect((await getDataDB('Med_Count_Log')).data).toMatchObject([{ Action: 'Poured', Adjust_Qty: -1 }]);
  });
});

const byUser = { Given_or_Recorded_Person_ID: 'E1', Scanned: true };
it.each<[string, (host: RecordFormHost) => Promise<boolean>, MedPassItem]>([
  [
    'given',
    (host) => givenAction(STATE, host),
    { ...byUser, Given: true, Is_Not_Given: false, Is_Attempted: false, Is_Poured: false, Med_Provider_ID: 4 },
  ],
  ['poured', updateListOnPour, { Is_Poured: true, Poured_Employee_ID: 'E1', Poured_Initial: 'DC' }],
  [
    'refused',
    (host) => notGivenAction(STATE, host),
    { ...byUser, Given: false, Is_Not_Given: true, Is_Poured: false, Med_Provider_ID: 4 },
  ],
  [
    'attempted',
    (host) => updateLocalDbAttempt(STATE, host),
    {
      ...{ ...byUser, Attempts_Last_Employee_ID: 'E1' },
      ...{ Given: false, Is_Not_Given: false, Is_Attempted: true, Is_Poured: false },
    },
  ],
])("a dose that is %s replaces a colleague's record, under the name on the screen", async (_name, record, expected) => {
  const earlier = {
    ...{ Given: true, Is_Not_Given: true, Is_Attempted: true, Is_Poured: true, Is_Synced: true },
    ...{ Given_or_Recorded_Person_ID: 'E5', EmployeeInitial: 'LO', Med_Provider_ID: 9 },
  };
  await insertInDB('MedDelivery', { UUID: 'D1', ...earlier }, true);
  const renamed = { ...SCHEDULED.Medication_Detail, Medication: 'Metoprolol 50 mg' };
  const row = {
    ...SCHEDULED,
    ...earlier,
    Medication: 'Metoprolol 25 mg',
    Medication_Detail: renamed,
    Is_Scanned: true,
  };
  await record(hostOf([{ ...row, validSecondSignature: WITNESS }]).host);
  expect(await stored('D1')).toMatchObject({
    ...{ Medication: 'Metoprolol 50 mg', EmployeeInitial: 'DC', SecondSig_Employee_ID: 'E2' },
    ...{ Is_Changed: true, Is_Synced: false },
    ...expected,
  });
});

const NOTED: RecordFormState = { ...STATE, medPassNote: 'with juice' };
/** Fields that some actions don't store. No list needs them later. */
const NOT_ALWAYS_STORED = ['Given_or_Recorded_By', 'Is_Attempted', 'Med_Pass_Note', 'Scanned'];
const STORED_FIELDS = Object.keys(MedDeliverySchema.fields).filter((field) => !NOT_ALWAYS_STORED.includes(field));
it.each<[string, (host: RecordFormHost) => Promise<boolean>, MedPassItem]>([
  ['a due dose is given', (host) => givenAction(NOTED, host), SCHEDULED],
  ['a due dose is refused', (host) => notGivenAction(NOTED, host), SCHEDULED],
  ['a due dose is attempted', (host) => updateLocalDbAttempt(NOTED, host), SCHEDULED],
  ['a held dose is given', (host) => givenAction(NOTED, host), HELD],
  ['a held dose is refused again', (host) => notGivenAction(NOTED, host), HELD],
  ['a held dose is poured', updateListOnPour, HELD],
  ['an as-needed dose is given', (host) => givenAction(NOTED, host), AS_NEEDED],
])('after %s, the database contains what the list shows', async (_what, record, row) => {
  const Medication_Detail = { ...row.Medication_Detail, Record_Pulse: true } as MedicationDetail;
  const typed = { Medication_Detail, Special_Conditions: { Pulse: pulse('72') }, validSecondSignature: WITNESS };
  // Start with all flags set, then with none. Otherwise, a flag that isn't stored could happen to be right.
  for (const isSet of [true, false]) {
    const earlier = {
      ...{ Given: isSet, Is_Not_Given: isSet, Is_Poured: isSet, Is_Synced: true, Med_Provider_ID: 9 },
      ...{ Given_or_Recorded_Person_ID: 'E5', EmployeeInitial: 'LO', Not_Given_Reason: 'Away', Note: 'old' },
    };
    await insertInDB('MedDelivery', { UUID: row.UUID ?? '', ...earlier }, true);
    const { host, shown } = hostOf([{ ...row, ...earlier, ...typed }]);
    expect(await record(host)).toBe(true);
    const listed = shown(row) ?? {};
    expect(await stored(listed.UUID ?? '')).toMatchObject(pickColumns([listed], STORED_FIELDS)[0] ?? {});
  }
});

it.each<[string, (host: RecordFormHost) => Promise<boolean>]>([
  ['poured', updateListOnPour],
  ['refused', (host) => notGivenAction(STATE, host)],
  ['attempted', (host) => updateLocalDbAttempt(STATE, host)],
  ['given with a result', (host) => updateLocalDbSaveResult(host, AS_NEEDED, { result: 'Effective', painScale: '' })],
  ['removed', (host) => removePrnRecord(host, AS_NEEDED)],
])('a dose is not shown as %s if that could not be stored', async (_name, record) => {
  const database = await localDatabase();
  const write = database.write.bind(database);
  vi.spyOn(database, 'write').mockImplementation((work) =>
    write((transaction) => {
      work(transaction);
      throw new Error('disk full');
    }),
  );
  const { host, screen } = hostOf([SCHEDULED]);
  expect(await record(host)).toBe(false);
  expect(screen.updates).toBe(0);
});

it('Poured stores only the selected doses, with the time shown on the screen, and keeps who refused them', async () => {
  const { host, shown } = hostOf([SCHEDULED, { ...HELD, EmployeeInitial: 'LO' }]);
  await updateListOnPour(host);
  const Poured_When = whenOf('07/03/2026 02:05 PM');
  expect(await stored('D1')).toMatchObject({
    Is_Poured: true,
    Poured_When,
    Poured_When_Display: '07/03/2026 02:05 PM',
  });
  expect(await stored('D2')).toMatchObject({ Is_Poured: true, Given: false, EmployeeInitial: 'LO' });
  expect([SCHEDULED, HELD, AS_NEEDED].map((row) => shown(row)?.Is_Poured)).toEqual([true, true, undefined]);
});

it.each<[string, isRecentReflection: boolean, notes: [string, string][], stored: string]>([
  ['is kept if the dose is given without a new note', false, [], 'asleep\ncall the nurse'],
  ['is kept after a new note if the list no longer shows it', false, [['S', 'calm']], 'calm\nasleep\ncall the nurse'],
  ['only changes in its first line while the list shows it', true, [['S', 'calm']], 'calm\ncall the nurse'],
])('the note of an attempt %s', async (_name, isRecentReflection, notes, Note) => {
  const attempted = { ...SCHEDULED, Is_Attempted: true, Note: 'asleep\ncall the nurse', isRecentReflection };
  await givenAction({ ...STATE, notes: new Map(notes) }, hostOf([attempted]).host);
  expect(await stored('D1')).toMatchObject({ Given: true, Note });
});

it('a corrected pass note replaces the old one, but not the note of an attempt', async () => {
  const attempted = { ...SCHEDULED, Is_Attempted: true, Note: 'asleep' };
  const { host, shown } = hostOf([attempted]);
  await givenAction({ ...STATE, medPassNote: 'with juice' }, host);
  await notGivenAction({ ...STATE, medPassNote: 'spat out' }, hostOf([shown(SCHEDULED) ?? {}]).host);
  expect(await stored('D1')).toMatchObject({ Is_Not_Given: true, Note: 'asleep\nspat out' });
});

it.each([
  ['the pass before it', false, '07/02 08:00 AM LO'],
  ['the missed dose that was given with it', true, '07/03 01:30 PM DC'],
])(
  'a given dose is shown as the previous pass; after a correction to an attempt, the previous pass is %s',
  async (_name, isWithMissed, left) => {
    const prevInfo = '07/02 08:00 AM LO';
    const dose = { ...SCHEDULED, Medication_Detail: { ...SCHEDULED.Medication_Detail, prevInfo } };
    const next = { ...dose, Unique_Id: 'N', UUID: 'D9' };
    const missed = { ...dose, Unique_Id: 'M', UUID: 'D8', Is_Missed_Held: true };
    const { host, shown } = hostOf(isWithMissed ? [dose, missed] : [dose], {}, [dose, next, missed]);
    const previous = async () => [(await order(1))?.prevInfo, shown(next)?.Medication_Detail?.prevInfo];
    await givenAction(STATE, host);
    expect(await previous()).toEqual(['07/03 01:30 PM DC', '07/03 01:30 PM DC']);
    await updateLocalDbAttempt(STATE, { ...host, selectedMedicationList: [shown(dose) ?? {}] });
    expect(await previous()).toEqual([left, left]);
  },
);

it('Attempted appends to the earlier attempts, and keeps the stored note', async () => {
  const before = {
    ...{ ...SCHEDULED, Attempts_Count: 3, Attempts_Log: 'earlier\r', Note: 'asleep' },
    ...{ Is_Not_Given: true, Not_Given_Reason: 'Refused' },
  };
  const { host, shown } = hostOf([before]);
  await updateLocalDbAttempt({ ...STATE, medPassNote: 'later' }, host);
  expect(await stored('D1')).toMatchObject({
    Is_Attempted: true,
    Is_Not_Given: false,
    Not_Given_Reason: '',
    Attempts_Count: 4,
    Attempts_Log: 'earlier\r2026-07-03 14:05:50\tE1\r',
    Attempts_Last_When: whenOf('07/03/2026 02:05 PM'),
    Attempts_Last_When_Display: '07/03/2026 02:05:50 PM',
    Note: 'asleep\nlater',
    Record: '{"P":"72"}',
    Is_Changed: true,
  });
  expect(shown(SCHEDULED)).toMatchObject({ Is_Attempted: true, isRecentReflection: true });
});

describe('a reading taken at an attempt', () => {
  afterEach(() => {
    vi.useRealTimers();
  });
  const asked = { Record_Pulse: true, Record_Temperature: true };
  const due = item('S', 1, asked, { Is_Scheduled: true, Special_Conditions: { Pulse: pulse('72') } });
  const later = { isTimeChanged: true, changedDateTime: '07/03/2026 10:00 PM', communityDT: '07/03/2026 10:00:20 PM' };
  const refuse = async (typed: MedPassItem['Special_Conditions'], change: MedPassItem = {}) => {
    vi.useFakeTimers({ now: new Date(2026, 6, 3, 19, 5), toFake: ['Date'] });
    const first = hostOf([due], {}, [due]);
    await updateLocalDbAttempt(STATE, first.host);
    const [attempted = {}] = first.screen.rows;
    const again = hostOf([{ ...attempted, ...change, Special_Conditions: typed ?? {} }], later, first.screen.rows);
    expect(await notGivenAction(STATE, again.host)).toBe(true);
    const dose = await stored('D1');
    const sets = vitalsOf(dose as MedDeliveryRow, asked);
    return {
      Record: dose?.Record,
      sent: sets.map(({ Time, Pulse, Temperature }: Record<string, unknown>) => [Time, Pulse, Temperature]),
      isLinked: new Set(sets.map((set) => set.Res_Vitals_UUID)).size === sets.length,
    };
  };

  it.each<[string, MedPassItem['Special_Conditions'], string, unknown[]]>([
    ['nothing', {}, '{"P":"72"}', [['19:05:00', '72', '']]],
    [
      'the temperature',
      { Temperature: pulse('98.6') },
      '{"T":"98.6","P":"72"}',
      [
        ['22:00:00', '', '98.6'],
        ['19:05:00', '72', ''],
      ],
    ],
    ['both', { Pulse: pulse('50'), Temperature: pulse('99') }, '{"P":"50","T":"99"}', [['22:00:00', '50', '99']]],
  ])(
    'keeps its time when the dose is refused later, unless it is taken again (taken again: %s)',
    async (_what, typed, Record, sent) => {
      expect(await refuse(typed)).toEqual({ Record, sent, isLinked: true });
    },
  );

  it.each<[string, object, time: string]>([
    ['keeps its time if the form was prefilled with it', {}, '19:05:00'],
    ['gets a new time if the same value is typed again', { typedAt: { P: '07/03/2026 09:59 PM' } }, '22:00:00'],
  ])('%s, both for another attempt and for a refusal', async (_name, typed, time) => {
    for (const record of [updateLocalDbAttempt, notGivenAction]) {
      vi.useFakeTimers({ now: new Date(2026, 6, 3, 19, 5), toFake: ['Date'] });
      const first = hostOf([due], {}, [due]);
      await updateLocalDbAttempt(STATE, first.host);
      vi.setSystemTime(new Date(2026, 6, 3, 22));
      await record({ ...STATE, ...typed }, hostOf(first.screen.rows, later, first.screen.rows).host);
      const sets = vitalsOf((await stored('D1')) as MedDeliveryRow, asked);
      expect(sets.map(({ Time, Pulse }: Record<string, unknown>) => [Time, Pulse])).toEqual([[time, '72']]);
    }
  });

  it('counts 0 units as given if a dose is refused after 4 units were typed', async () => {
    const decision = { Action: 'Give Medication', Quantity_To_Give: '4', Quantity_Given: '4' };
    const [reading, orders] = [pulse('72'), { ...asked, RecordItems_MoreInfo: '{"Pulse (P)":{}}' }];
    const Pulse = { ...reading, isSpecialCond: true, specialCondValues: { ...reading.specialCondValues, ...decision } };
    const typed = {
      Special_Conditions: { Pulse, Temperature: pulse('98') },
      special_RecordItems: Pulse.specialCondValues,
    };
    const dose = item('S', 1, orders, typed);
    const attempt = hostOf([dose], {}, [dose]);
    await updateLocalDbAttempt(STATE, attempt.host);
    const resultOf = async () => JSON.parse((await stored('D1'))?.MoreData_ob ?? '') as object;
    const kept = { VitalValue: '72', QtyToGive: '4' };
    const resultWith = (more: object) => ({ SpecCondResult: { 'Pulse (P)': { ...kept, ...more } } });
    expect(await resultOf()).toMatchObject(resultWith({ QtyGiven: '4', QtyNotMatch: false }));
    const untyped = { Special_Conditions: {}, special_RecordItems: undefined };
    await notGivenAction(STATE, hostOf([{ ...attempt.screen.rows[0], ...untyped }], later, attempt.screen.rows).host);
    expect(await resultOf()).toMatchObject(resultWith({ QtyGiven: '0', QtyNotMatch: true }));
    // A new pulse decides again, even if the earlier temperature is kept.
    const again = { ...typed, Special_Conditions: { Pulse: { ...Pulse, value: '50' } } };
    await notGivenAction(STATE, hostOf([{ ...attempt.screen.rows[0], ...again }], later, attempt.screen.rows).host);
    expect(await resultOf()).toMatchObject(resultWith({ VitalValue: '50' }));
  });

  it.each<[string, MedPassItem]>([
    ['an upload from this device', { Is_Synced: true }],
    ['a colleague has uploaded a newer one', { Is_Synced: true, Record: '{"P":"50"}' }],
  ])('is not uploaded again after %s', async (_who, change) => {
    expect(await refuse({}, change)).toMatchObject({ Record: change.Record ?? '{"P":"72"}', sent: [] });
  });

  it.each<[string, object, string[]]>([
    ['when the dose is poured for the next attempt', {}, ['72']],
    ['unless a colleague has taken a newer one in the meantime', { Is_Synced: true, Record: '{"P":"50"}' }, []],
  ])('is uploaded %s', async (_when, change, sent) => {
    const { host, screen } = hostOf([due], {}, [due]);
    await updateLocalDbAttempt(STATE, host);
    await insertInDB('MedDelivery', { UUID: 'D1', ...change }, true);
    await updateListOnPour(hostOf([{ ...screen.rows[0], ...change }]).host);
    const sets = vitalsOf((await stored('D1')) as MedDeliveryRow, asked);
    expect(sets.map(({ Pulse }: Record<string, unknown>) => Pulse)).toEqual(sent);
  });
});

it('after its result is entered, an as-needed dose is shown as the previous pass, with the time it was given', async () => {
  const given = { EmployeeInitial: 'DC', Given_or_Recorded_DT: '2026-07-03T09:00:00.000Z', Is_Synced: true };
  const dose = { ...AS_NEEDED, UUID: 'D2', WaitingResults: true, ...given };
  const { host, shown } = hostOf([], {}, [dose]);
  expect(await updateLocalDbSaveResult(host, dose, { result: 'Effective', painScale: '2' })).toBe(true);
  expect(await stored('D2')).toMatchObject({
    PRN_Results: 'Effective',
    PRN_Result_Date: '07/03/2026',
    PRN_Result_Time: '2:05PM',
    PRN_Person_Recording_Result: 'E1',
    WaitingResults: false,
    Is_Changed: true,
    Is_Synced: false,
  });
  expect(await order(3)).toMatchObject({ prevInfo: '07/03 09:00 AM DC', Most_Recent_Pass2_MedDel_UUID: 'D2' });
  expect(shown(dose)).toMatchObject({
    PRN_Results: 'Effective',
    WaitingResults: false,
    PRN_Result_When_Display: host.communityDT,
    PainResult: '2',
    Medication_Detail: { prevInfo: '07/03 09:00 AM DC' },
  });
});

it('an as-needed dose inherits neither the result nor the note of the previous one', async () => {
  const give = async (row: MedPassItem) => {
    const { host, shown } = hostOf([row], {}, [row]);
    await givenAction(STATE, host);
    const dose = shown(row) ?? {};
    return { dose, row: await stored(dose.UUID ?? '') };
  };
  const first = await give({ ...AS_NEEDED, PRN_Results: '' });
  const { host } = hostOf([]);
  await updateLocalDbSaveResult(host, first.dose, { result: 'Effective', painScale: '2' });
  const second = await give({ ...first.dose, ...(await stored(first.dose.UUID ?? '')), Note: 'asked twice' });
  expect({ ...second.row, UUID: '' }).toEqual({ ...first.row, UUID: '' });
});

it('a refill request is shown only after it is stored', async () => {
  const { host, screen, shown } = hostOf([]);
  expect(await refillAction(host, SCHEDULED, 'Needs Refill')).toBe(true);
  expect(await order(1)).toMatchObject({ Needs_Refill: true, Is_Res_Med_Changed: true, Is_Synced: false });
  expect(shown(SCHEDULED)).toMatchObject({ Needs_Refill: true, Medication_Detail: { Needs_Refill: true } });
  expect(await refillAction(host, SCHEDULED, 'None')).toBe(true);
  expect([(await order(1))?.Needs_Refill, shown(SCHEDULED)?.Needs_Refill]).toEqual([false, false]);
  const unknown = { ...SCHEDULED, Medication_Detail: {} as MedicationDetail };
  expect(await refillAction(host, unknown, 'None')).toBe(false);
  expect(screen.updates).toBe(2);
});

describe('an as-needed dose that was recorded by mistake', () => {
  const entry = (UUID: string, When: number, Med_Delivery_UUID: string, Qty_Remaining: number) => ({
    ...{ UUID, When, Med_Delivery_UUID, Qty_Remaining, Res_Med_ID: 3, Rx_Number: 'R1', Adjust_Qty: -1 },
    ...{ Previous_Remaining: Qty_Remaining + 1, Qty_Dispensed: 0, Actual_Remaining: 0, Entered_Remaining: 0 },
    ...{ Is_Changed: false, Is_Synced: true, Most_Current: UUID === 'C2' },
  });
  const log = [entry('C1', 10, 'P1', 9), entry('C0', 10, 'P0', 10), entry('C2', 20, 'P2', 8)];
  const dose = (UUID: string, Given_or_Recorded_DT: string) => ({
    ...{ UUID, Given_or_Recorded_DT, Res_Med_ID: 3, Res_Number: 101, PRN: true, Given: true, EmployeeInitial: 'DC' },
    ...{ Record_Items: '{"P":{"Value":"72"}}', Res_Vitals_UUID: `V${UUID}` },
  });
  const listed = {
    ...AS_NEEDED,
    ...dose('P2', '2026-07-03T12:00:00.000Z'),
    Medication_Detail: { ...AS_NEEDED.Medication_Detail, Med_Count_Log: log },
  } as MedPassItem;
  const recent = { ...dose('P2', ''), Medication_Label: 'recent' } as MedPassItem;
  beforeEach(async () => {
    const times = { P1: '08', P0: '06', P2: '12' };
    await insertInDB(
      'MedDelivery',
      Object.entries(times).map(([UUID, hour]) => dose(UUID, `2026-07-03T${hour}:00:00.000Z`)),
    );
    // The office has corrected this dose: it wasn't given after all.
    await insertInDB('MedDelivery', { ...dose('P3', '2026-07-03T10:00:00.000Z'), Given: false });
    await insertInDBLinkingMedCountLog(log);
  });

  const WAITING = { Is_Changed: true, Is_Synced: false };
  it.each([
    ['recorded after the last upload attempt', '11:59:59 AM', WAITING, []],
    [
      'recorded before the last upload attempt',
      '12:00:00 PM',
      WAITING,
      ['MedDelivery P2', 'Med_Count_Log C2', 'Vitals VP2'],
    ],
    ['uploaded in the meantime', '11:59:59 AM', {}, ['MedDelivery P2', 'Med_Count_Log C2', 'Vitals VP2']],
    [
      'uploaded without readings',
      '11:59:59 AM',
      { Res_Vitals_UUID: '0'.repeat(32) },
      ['MedDelivery P2', 'Med_Count_Log C2'],
    ],
  ])(
    'is deleted with its counts, and also on the server if it may be there: %s',
    async (_when, lastTry, flags, deleted) => {
      await setKeyValue(ASYNC_STORAGE_CONSTANTS.LAST_UPLOAD_TRY, `07/03/2026 ${lastTry}`);
      await insertInDB('MedDelivery', { UUID: 'P2', ...flags }, true);
      const { host, screen, shown } = hostOf([], {}, [listed, recent]);
      expect(await removePrnRecord(host, listed)).toBe(true);
      const keyOf = (record: string): string => (JSON.parse(record) as MedDeliveryRow).UUID;
      const { data: recycled } = await getDataDB('RecycleBin');
      expect(recycled.map((row) => `${row.Table_Name} ${keyOf(row.Record)}`)).toEqual(deleted);
      expect([await stored('P2'), (await stored('P1'))?.Given]).toEqual([undefined, true]);
      expect((await order(3))?.Med_Count_Log).toMatchObject([
        { UUID: 'C1', Most_Current: true, Is_Changed: true },
        { UUID: 'C0', Most_Current: false },
      ]);
      expect(await order(3)).toMatchObject({
        Most_Recent_Pass_DateTime: '2026-07-03 08:00:00',
        Most_Recent_Pass2_MedDel_UUID: 'P1',
        prevInfo: '07/03 08:00 AM DC',
      });
      expect(screen.rows).toHaveLength(1);
      expect(shown(listed)).toMatchObject({
        UUID: 'P1',
        Medication_Detail: {
          Med_Count_Log: [
            { UUID: 'C1', Most_Current: true },
            { UUID: 'C0', Most_Current: false },
          ],
        },
      });
    },
  );
});
