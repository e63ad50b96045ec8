import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase, deleteRecord } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { updateLocalDbAttempt } from './attemptedWriter';
import { givenAction } from './givenWriter';
import { readMoreData } from './moreData';
import { notGivenAction } from './notGivenWriter';
import { updateListOnPour } from './pouredWriter';
import { editSelectedPrnMed, updateLocalDbSaveResult, updatePrnListing } from './prnResultWriter';
import { refillAction } from './refillWriter';
import type {
  CountRow,
  MedicationDetail,
  MedicationLists,
  MedPassItem,
  RecordFormHost,
  RecordFormState,
  VitalEntry,
} from '../types';
import { whenOf } from '../wallClock';

const USER = { Initials_Display: 'DC', ID: 'E1' };
const WITNESS = {
  SecondSig_Employee_ID: 'E2',
  SecondSig_When: 1,
  VerifiedBy_UserName_var: 'sam',
  VerifiedBy_UserID_var: 'E2',
};
const STATE: RecordFormState = {
  recordItemValues: {},
  medPassNote: '',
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
  { Indicated_For: 'Pain' },
  {
    Is_Prn: true,
    Medication: 'Acetaminophen',
    PRN: true,
    SecondSig_Employee_ID: 'E9',
    SecondSig_When: 5,
    MoreData_ob: '{"NarcCountData":{}}',
    PRN_Recorded_By: 'somebody',
    Res_Vitals_UUID: 'ABC',
  },
);
const ALL = [SCHEDULED, AS_NEEDED, HELD];

function hostOf(selected: readonly MedPassItem[], more: Partial<RecordFormHost> = {}) {
  const handed: MedicationLists[] = [];
  const counts: number[] = [];
  const ofKind = (kind: 'Is_Scheduled' | 'Is_Prn' | 'Is_Missed_Held') => ALL.filter((row) => row[kind]);
  const checked = (rows: MedPassItem[]) => rows.map((row) => ({ ...row, Is_Checked: selected.includes(row) }));
  const host: RecordFormHost = {
    allMedListArray: checked(ALL),
    scheduledMedsArray: ofKind('Is_Scheduled'),
    PRNList: ofKind('Is_Prn'),
    missedHeldList: checked(ofKind('Is_Missed_Held')),
    selectedMedicationList: selected,
    selectedMedicationCount: {
      selectedScheduleCount: selected.filter((row) => row.Is_Scheduled).length,
      selectedPrnCount: selected.filter((row) => row.Is_Prn).length,
    },
    clockTime: '07/03/2026 02:05:50 PM',
    commDateTime: '07/03/2026 02:05:50 PM',
    isTimeChanged: true,
    changedDateTime: '07/03/2026 01:30 PM',
    communityPermissions: { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: true },
    selectedCommunity: { id: 'MAIN', name: 'Main' },
    selectedProvider: { Med_Provider_ID: 4 },
    loginEmployeeDetails: USER,
    PRNWaitingResultsCount: 1,
    updateMedicationList: (lists) => handed.push(lists as MedicationLists),
    resetSelectedMedicationList: vi.fn(),
    setPrnResultCnt: (count) => counts.push(count),
    showHideLoader: vi.fn(),
    ...more,
  };
  return { host, handed, counts };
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

  it('Given stores every selected dose, and a new one for a medication as needed', async () => {
    const { host, handed, counts } = hostOf([SCHEDULED, AS_NEEDED, HELD]);
    await givenAction({ ...STATE, medPassNote: 'with juice' }, host, [
      { Res_Med_ID: '1', value: 'first' },
      { Res_Med_ID: 1, value: 'calm' },
    ]);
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
      Note: 'with juice',
    });
    expect((await order(1))?.prevInfo).toBe('07/03 01:30 PM DC');

    const { data } = await getDataDB('Resident', { where: 'Res_Number = 101' });
    const doses = data[0]?.MedDelivery ?? [];
    expect(doses).toMatchObject([
      {
        PRN: true,
        Created_From_App: true,
        WaitingResults: true,
        PRN_Reason_Given: 'Pain',
        PRN_Recorded_By: '',
        SecondSig_Employee_ID: '',
        SecondSig_When: 0,
        MoreData_ob: '',
        Res_Vitals_UUID: '0'.repeat(32),
      },
    ]);
    expect(counts).toEqual([2]);
    expect(handed).toHaveLength(1);
    expect(handed[0]?.PRNList?.[0]?.UUID).toBe(doses[0]?.UUID);
  });
});

it('a missed dose that was held a moment ago is given with the reason for held doses', async () => {
  const { Is_Held, ...missed } = HELD;
  await givenAction(STATE, hostOf([HELD], { missedHeldList: [missed] }).host, []);
  expect(await stored('D2')).toMatchObject({ Missed_Held_Update_Reason: 'Back from lunch' });
});

it('a dose that the server deleted meanwhile is stored whole when it is recorded', async () => {
  await deleteRecord([{ Res_Med_ID: 1 }], 'MedDelivery', 'Res_Med_ID');
  await deleteRecord([{ Res_Med_ID: 1 }], 'Res_Medications', 'Res_Med_ID');
  const { host, handed } = hostOf([SCHEDULED]);
  await givenAction(STATE, host, []);
  expect(await stored('D1')).toMatchObject({ Given: true, Is_Changed: true, Res_Number: 101, Res_Med_ID: 1 });
  expect(handed).toHaveLength(1);
});

it('Not Given keeps the reason, the passed time and the recording time apart', async () => {
  const { host, handed } = hostOf([SCHEDULED]);
  await notGivenAction(STATE, host, []);
  expect(await stored('D1')).toMatchObject({
    Is_Not_Given: true,
    Not_Given_Reason: 'Refused',
    Given_or_Recorded_Time: '13:30:00',
    Given_or_Recorded_When: whenOf('07/03/2026 02:05 PM'),
    Given_or_Recorded_When_Display: '2026-07-03 14:05:50',
  });
  expect((await order(1))?.prevInfo).toBe('07/03 01:30 PM DC NOT GIVEN Refused');
  expect(Object.keys(handed[0] ?? {})).toEqual(['scheduledMedsArray']);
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

  it('is stored with its count and its second signature', async () => {
    await givenAction(STATE, hostOf([signed]).host, [], { S: [counted('R1', -1), counted('R2', 0)] });
    const dose = await stored('D1');
    expect(dose?.SecondSig_Employee_ID).toBe('E2');
    expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({
      NarcCountData: { RxCount: 2, NC_QtyGiven_var: 1, VerifiedBy_UserName_var: 'sam' },
      SpecCondResult: {},
    });
    expect((await order(1))?.Med_Count_Log).toMatchObject([
      { Rx_Number: 'R1', Action: 'Given', Most_Current: true, Med_Delivery_UUID: 'D1', Time: '02:05 PM' },
    ]);
  });

  it.each([
    [-1, 1, 'E2', ['Wasted']],
    [0, 0, '', []],
  ])('wasted with a quantity of %i has its witness', async (quantity, Wasted_cb, employee, actions) => {
    const waste = { isCounted: true, witness: { narcotic: WITNESS } };
    const own = { ...WITNESS, SecondSig_Employee_ID: 'E7' };
    const { host } = hostOf([{ ...SCHEDULED, validSecondSignature: own }]);
    await notGivenAction(STATE, host, [], { S: [counted('R1', quantity)] }, waste);
    const dose = await stored('D1');
    expect(dose?.SecondSig_Employee_ID).toBe(employee);
    expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({ NarcCountData: { Wasted_cb } });
    expect((await order(1))?.Med_Count_Log.map((entry) => entry.Action)).toEqual(actions);
  });

  const half = { ...WITNESS, isValidUserName: true, isValidPassword: false };

  it('has no second signature while its password has not matched', async () => {
    const earlier = { ...SCHEDULED, SecondSig_Employee_ID: 'E5', validSecondSignature: half };
    await givenAction(STATE, hostOf([earlier]).host, [], { S: [counted('R1', -1)] });
    expect(await stored('D1')).toMatchObject({ Given: true, SecondSig_Employee_ID: '', SecondSig_When: 0 });
    expect((await stored('D1'))?.MoreData_ob).not.toMatch(/VerifiedBy|isValid/);
  });

  it('is not wasted without the signature of a witness', async () => {
    for (const witness of [{}, { narcotic: half }]) {
      const { host } = hostOf([{ ...SCHEDULED, validSecondSignature: { ...half, isValidPassword: true } }]);
      await notGivenAction(STATE, host, [], { S: [counted('R1', -1)] }, { isCounted: true, witness });
      const dose = await stored('D1');
      expect(dose).toMatchObject({ Is_Not_Given: true, SecondSig_Employee_ID: 'E2' });
      expect(JSON.parse(dose?.MoreData_ob ?? '')).toMatchObject({ NarcCountData: { Wasted_cb: 0 } });
      expect((await order(1))?.Med_Count_Log.at(-1)?.Action).toBe('Not Given');
    }
  });

  it('given after it was wasted has not the witness of the waste', async () => {
    const wasted = { ...SCHEDULED, SecondSig_Employee_ID: 'E2', MoreData_ob: '{"Wasted_2ndSig":{}}' };
    const { host } = hostOf([wasted], { scheduledMedsArray: [wasted] });
    await givenAction(STATE, host, [], { S: [counted('R2', -1)] });
    expect(await stored('D1')).toMatchObject({ Given: true, SecondSig_Employee_ID: '', SecondSig_When: 0 });
  });

  it('is not stored without its count: nothing is, and the screen shows nothing as done', async () => {
    const { host, handed } = hostOf([signed, AS_NEEDED]);
    const broken = { ...counted('R1', -1), Qty_Dispensed: 'many' as unknown as number };
    await givenAction(STATE, host, [], { S: [broken] });
    expect(await stored('D1')).toMatchObject({ Given: false, Is_Changed: false });
    expect(await (await localDatabase()).count({ name: 'MedDelivery', primaryKey: 'UUID', fields: {} })).toBe(2);
    expect(handed).toEqual([]);
    expect(host.showHideLoader).toHaveBeenLastCalledWith(false);
  });
});

describe('doses from one supply', () => {
  const current = { UUID: 'C', Rx_Number: 'R1', Qty_Remaining: 10, Previous_Remaining: 10, Most_Current: true };
  const Med_Count_Log = [current] as MedicationDetail['Med_Count_Log'];
  const withLog = (row: MedPassItem, supply: object): MedPassItem => ({
    ...row,
    Medication_Detail: { ...row.Medication_Detail, Med_Count_Log, ...supply },
  });
  const head = { Res_Med_ID: 1, NarcoticCount_Link_Meds: true };
  const due = withLog(SCHEDULED, head);
  const asNeeded = withLog(AS_NEEDED, { NarcoticCount_Link_Meds: true, NarcoticCount_Linked_ResMedID: 1 });
  const missed = withLog({ ...HELD, Res_Med_ID: 1 }, head);
  const lists = { scheduledMedsArray: [due], PRNList: [asNeeded], missedHeldList: [missed] };
  const allMedListArray = [due, asNeeded, missed];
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
  /** What the next dose of each listed medication starts from. */
  const balances = (handed: readonly MedicationLists[]) =>
    Object.fromEntries(
      Object.entries(Object.assign({ ...lists }, ...handed) as MedicationLists).map(([name, rows]) => [
        name,
        rows[0]?.Medication_Detail?.Med_Count_Log?.filter((entry) => entry.Most_Current).map(
          (entry) => entry.Qty_Remaining,
        ),
      ]),
    );

  it.each([true, false])(
    'that are given together are counted one after the other (computed: %s)',
    async (isComputed) => {
      const communityPermissions = { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: isComputed };
      const { host, handed } = hostOf([due, asNeeded], { ...lists, communityPermissions });
      const typed = isComputed ? {} : { Entered_Remaining: 9 };
      await givenAction(STATE, host, [], { S: [{ ...taken(), ...typed }], P: [{ ...taken(), ...typed }] });
      const { data } = await getDataDB('Med_Count_Log');
      expect(data.map((entry) => [entry.Previous_Remaining, entry.Qty_Remaining, entry.Most_Current])).toEqual([
        [10, 9, false],
        [9, 8, true],
      ]);
      expect(readMoreData(handed[0]?.PRNList?.[0]?.MoreData_ob).NarcCountData?.NC_QtyRemain_var).toBe('8');
      expect(balances(handed)).toEqual({ scheduledMedsArray: [8], PRNList: [8], missedHeldList: [8] });
    },
  );

  it('start from what the dose before has left, whatever was recorded of it', async () => {
    const after = { scheduledMedsArray: [9], PRNList: [9], missedHeldList: [9] };
    const notGiven = hostOf([due], { ...lists, allMedListArray });
    await notGivenAction(STATE, notGiven.host, [], { S: [taken()] });
    expect(balances(notGiven.handed)).toEqual(after);

    const poured = hostOf([due], { ...lists, allMedListArray });
    await updateListOnPour(poured.host, { S: [taken()] });
    expect(balances(poured.handed)).toEqual(after);

    const attempted = hostOf([due], lists);
    const counts = { selectedScheduleCount: 1, selectedPrnCount: 0, selectedMissedHeldCount: 0 };
    const entry = { ...taken(), UUID: 'A', Res_Med_ID: 1, Group_Res_Med_ID: 1, Most_Current: true };
    await updateLocalDbAttempt([due], attempted.host, counts, [entry]);
    expect(balances(attempted.handed)).toEqual(after);
  });

  it('follow a count that is corrected', async () => {
    const alone = { NarcoticCount_Link_Meds: false };
    const ofOneOrder = {
      ...lists,
      scheduledMedsArray: [withLog(due, alone)],
      missedHeldList: [withLog(missed, alone)],
    };
    const first = hostOf(ofOneOrder.scheduledMedsArray, ofOneOrder);
    await givenAction(STATE, first.host, [], { S: [taken()] });
    const after = Object.assign({ ...ofOneOrder }, ...first.handed) as typeof lists;
    const UUID = (await getDataDB('Med_Count_Log')).data[0]?.UUID ?? '';
    const again = hostOf(after.scheduledMedsArray, after);
    await givenAction(STATE, again.host, [], {
      S: [{ ...taken(-2), UUID, last_Action: 'Given', moreData: true }],
    });
    expect(balances([after, ...again.handed])).toEqual({ scheduledMedsArray: [8], PRNList: [10], missedHeldList: [8] });
    // What the form knew of one dose must not pass for an earlier count of the next.
    const next = (Object.assign({}, ...again.handed) as MedicationLists).missedHeldList?.[0]?.Medication_Detail;
    expect(next?.Med_Count_Log?.filter((entry) => 'moreData' in entry || 'last_Action' in entry)).toEqual([]);
  });
});

it('Poured stores only the selected doses, by the screen clock', async () => {
  const { host, handed } = hostOf([SCHEDULED, HELD]);
  await updateListOnPour(host, {}, true);
  const Poured_When = whenOf('07/03/2026 02:05 PM');
  expect(await stored('D1')).toMatchObject({
    Is_Poured: true,
    Poured_When,
    Poured_When_Display: '07/03/2026 02:05 PM',
  });
  expect(await stored('D2')).toMatchObject({ Is_Poured: true, Given: false });
  expect(Object.keys(handed[0] ?? {}).sort()).toEqual(['missedHeldList', 'scheduledMedsArray']);
  expect(host.showHideLoader).not.toHaveBeenCalledWith(false);
});

it('Attempted shows on the screen only once it is stored', async () => {
  const prepared = { ...SCHEDULED, Attempts_Count: 4, Is_Changed: true, Is_Synced: false };
  const { host, handed } = hostOf([SCHEDULED]);
  const counts = { selectedScheduleCount: 1, selectedPrnCount: 0, selectedMissedHeldCount: 0 };
  await updateLocalDbAttempt([{ ...prepared, UUID: undefined }], host, counts);
  expect([handed.length, host.scheduledMedsArray[0]?.Is_Attempted]).toEqual([0, undefined]);
  await updateLocalDbAttempt([prepared], host, counts);
  expect(await stored('D1')).toMatchObject({ Is_Attempted: true, Attempts_Count: 4 });
  expect(handed[0]?.scheduledMedsArray?.[0]).toMatchObject({ Is_Attempted: true, isRecentReflection: true });
});

it('the result of a dose as needed shows as the previous pass at the time of the dose', async () => {
  const dose = { ...AS_NEEDED, UUID: 'D2', EmployeeInitial: 'DC', Given_or_Recorded_DT: '2026-07-03T09:00:00.000Z' };
  const changed = editSelectedPrnMed(dose, false, '07/03/2026 02:05:09 PM', USER, 'Effective', { value: '2' });
  expect(await updateLocalDbSaveResult([changed], false)).toBe(true);
  expect(await stored('D2')).toMatchObject({
    PRN_Results: 'Effective',
    PRN_Result_Date: '07/03/2026',
    PRN_Result_Time: '2:05PM',
    WaitingResults: false,
    Is_Changed: true,
  });
  expect(await order(3)).toMatchObject({ prevInfo: '07/03 09:00 AM DC', Most_Recent_Pass2_MedDel_UUID: 'D2' });
  expect(updatePrnListing([dose], dose, true, 'Effective')[0]?.Medication_Detail?.prevInfo).toBe('07/03 0900 DC');
});

it('a refill is shown once it is stored', async () => {
  const { host, handed } = hostOf([]);
  const onChanged = vi.fn();
  const refill = { ...host, selectedMedications: [1] };
  expect(await refillAction(refill, SCHEDULED, 'Needs Refill', onChanged)).toEqual({ schDbRes: true, prnDbRes: false });
  expect(await order(1)).toMatchObject({ Needs_Refill: true, Is_Res_Med_Changed: true, Is_Synced: false });
  expect([onChanged.mock.calls.length, handed.length]).toEqual([1, 1]);
  const unknown = { ...SCHEDULED, Medication_Detail: {} as MedicationDetail };
  const failing = { ...refill, scheduledMedsArray: [unknown] };
  expect(await refillAction(failing, unknown, 'None', onChanged)).toEqual({ schDbRes: false, prnDbRes: false });
  expect(handed).toHaveLength(1);
});
