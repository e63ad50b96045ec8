import { beforeEach, describe, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../database/accessLayer';
import type { TableInput } from '../database/databaseOption';
import { deleteEntireDatabase } from '../database/deletes';
import type { CommunityData, MedPassItem, RowChange } from '../emar/types';
import { sha256Text } from '../platform/sha256';
import { RecordFlow } from './recordFlow';
import { chooseCountIs } from './rules/countForm';
import { changeCount, EMPTY_FORM, typeItem, typeQuantityGiven, typeSpecific, withSelection } from './rules/formValues';
import { checkSignature } from './rules/secondSignature';
import type { FieldFocus, FormRules, FormValues, RecordDialog, RecordFormProps, RecordView } from './types';

const SETTINGS = {
  NarcoticCount_Enable: true,
  NarcoticCount_CalcQtyRemain: true,
  EMAR_RequireReasonForMissedMed: true,
};
const RULES: FormRules = {
  settings: SETTINGS,
  isPrePour: false,
  employees: [
    {
      ID: 'E2',
      Login_Name: 'sam',
      First_Name: 'Sam',
      Last_Name: 'Hill',
      Title: '',
      Password_SHA256_1: sha256Text('two'),
    },
  ] as unknown as FormRules['employees'],
  currentUser: { userName: 'dana', ID: 'E1' },
  communityDT: '07/03/2026 02:05:50 PM',
};
const CHOICES = {
  'Med Not Given Reason': { Items: 'Refused\rOther<PromptUser>' },
  'Medication Late Entry Reason': { Items: 'Busy\rForgot' },
  'PRN Med Results': { Items: 'Effective\rNot Effective' },
};

const dose = (Unique_Id: string, UUID: string, medication: object, more: MedPassItem): MedPassItem => ({
  Unique_Id,
  UUID,
  Res_Med_ID: Number(UUID.slice(1)),
  Res_Number: 101,
  Not_Given_Reason: '',
  Medication_Detail: { Res_Med_ID: Number(UUID.slice(1)), ...medication },
  ...more,
});
const PULSE = dose('A', 'D1', { Record_Pulse: true }, { Is_Scheduled: true });
const MISSED = dose('M', 'D2', {}, { Is_Missed_Held: true, Is_Missed: true });
const CURRENT = { UUID: 'C', Rx_Number: 'R1', Qty_Remaining: 28, Previous_Remaining: 28, Most_Current: true };
const COUNTED = dose(
  'C',
  'D3',
  {
    NarcoticCount_Include: true,
    Specific_Or_Adjustable_Qty: 'Specific',
    Specific_Quantity: 1,
    Med_Count_Log: [CURRENT],
  },
  { Is_Scheduled: true },
);
const AS_NEEDED = dose(
  'P',
  'D4',
  { Record_Pain_Scale: true },
  { Is_Prn: true, PRN: true, Given: true, WaitingResults: true },
);

/** Creates a flow with a minimal form and screen around it. `shown` holds their current state. */
function open(...selected: MedPassItem[]) {
  const shown = {
    values: withSelection(EMPTY_FORM, selected, RULES),
    dialog: undefined as RecordDialog | undefined,
    focus: undefined as FieldFocus | undefined,
    view: { collapsibleRecordItem: true, showRecordItemForm: false } as RecordView,
    rows: selected,
    isSelected: true,
  };
  const props = () =>
    ({
      selected,
      ...shown.view,
      notes: new Map(),
      communityData: {
        selectedCommunitySetting: SETTINGS,
        selectedCommunity: { id: 'MAIN', name: '' },
      } as CommunityData,
      selectedProvider: { Med_Provider_ID: 4 },
      loginEmployeeDetails: { ID: 'E1', Initials_Display: 'DC' },
      choiceList: CHOICES,
      communityDT: RULES.communityDT,
      isTimeChanged: false,
      changedDateTime: '',
      screen: {
        updateMedicationList: (change: RowChange) => {
          shown.rows = shown.rows.flatMap((row) => change(row) ?? []);
        },
        resetSelectedMedicationList: () => {
          shown.isSelected = false;
        },
        showHideLoader: vi.fn(),
        changeRecordView: (change: Partial<RecordView>) => {
          shown.view = { ...shown.view, ...change };
        },
      },
    }) as unknown as RecordFormProps;
  const change = (work: (values: FormValues) => FormValues) => {
    shown.values = work(shown.values);
  };
  const flow = new RecordFlow({
    props,
    values: () => shown.values,
    changeValues: change,
    dialog: () => shown.dialog,
    show: (dialog) => {
      shown.dialog = dialog;
    },
    focus: (field) => {
      shown.focus = field;
    },
  });
  return { flow, shown, change, press: flow.press };
}

const stored = async (UUID: string) => (await getDataDB('MedDelivery', { where: 'UUID = $0', args: [UUID] })).data[0];
const settled = () =>
  vi.waitFor(async () => expect((await getDataDB('MedDelivery', { where: 'Is_Changed = true' })).data).not.toEqual([]));

beforeEach(async () => {
  vi.restoreAllMocks();
  await deleteEntireDatabase();
  const rows = [PULSE, MISSED, COUNTED, AS_NEEDED];
  await insertInDB(
    'MedDelivery',
    rows.map(({ UUID = '', Res_Med_ID = 0 }) => ({ UUID, Res_Med_ID, Res_Number: 101 })),
  );
  await insertInDB(
    'Res_Medications',
    rows.map(({ Res_Med_ID = 0 }) => ({
      Res_Med_ID,
      Specific_Quantity: 1,
      Last_Received_Qty: 1,
    })) as TableInput<'Res_Medications'>[],
  );
});

it('a missing reading blocks the action: the first press opens the form, the second shows a message', async () => {
  const { shown, press, change, flow } = open(PULSE);
  await press('Given');
  expect([shown.dialog, shown.focus?.field, shown.view.collapsibleRecordItem]).toEqual([undefined, 'Pulse', false]);
  await press('Given');
  expect(shown.dialog).toMatchObject({ kind: 'problem', problem: { kind: 'item' } });
  flow.closeProblem();
  change((values) => typeItem(values, [PULSE], 'Pulse', '72'));
  expect(await press('Given')).toBe(true);
  expect(await stored('D1')).toMatchObject({ Given: true, Record: '{"P":"72"}' });
  expect([shown.isSelected, shown.rows[0]?.Given]).toEqual([false, true]);
});

it.each([
  ['fails', () => Promise.resolve(false)],
  ['throws an error', () => Promise.reject(new Error('a row can not be built'))],
])('a write that %s is reported, and the next press records the dose once', async (_how, write) => {
  const { shown, press, change, flow } = open(PULSE);
  change((values) => typeItem(values, [PULSE], 'Pulse', '72'));
  const store = vi.spyOn(await import('../database/accessLayer'), 'writeDB').mockImplementationOnce(write);
  expect(await press('Given')).toBe(false);
  expect([shown.dialog?.kind, shown.isSelected, shown.values.rows.A?.items.Pulse]).toEqual(['notStored', true, '72']);
  store.mockRestore();
  flow.closeDialog();
  const [first, second] = await Promise.all([press('Given'), press('Given')]);
  expect([first, second]).toEqual([true, false]);
});

it('asks about each value of an out-of-range blood pressure once both are entered', async () => {
  const ranges = { FromNum: [90, 60], ToNum: [140, 90], To: ['140', '90'], SysDia: ['Systolic', 'Diastolic'] };
  const RecordItems_MoreInfo = JSON.stringify({ 'Blood Pressure (B/P)': ranges });
  const row = dose('A', 'D1', { Record_Blood_Pressure: true, RecordItems_MoreInfo }, { Is_Scheduled: true });
  const { flow, shown, change, press } = open(row);
  const leave = (key: 'Blood_Pressure_Systolic' | 'Blood_Pressure_Diastolic', text: string) => {
    change((values) => typeItem(values, [row], key, text));
    flow.leaveField(row, key);
    return shown.dialog;
  };
  expect(leave('Blood_Pressure_Systolic', '150')).toBeUndefined();
  expect(leave('Blood_Pressure_Diastolic', '95')).toMatchObject({ problem: { field: 'Blood_Pressure_Systolic' } });
  await flow.acceptProblem();
  expect(shown.dialog).toMatchObject({ problem: { field: 'Blood_Pressure_Diastolic' } });
  await flow.acceptProblem();
  expect(shown.dialog).toBeUndefined();
  change((values) => typeQuantityGiven(values, 'A', '0'));
  expect(await press('Given')).toBe(true);
  expect(JSON.parse((await stored('D1'))?.MoreData_ob ?? '')).toEqual({
    SpecCondResult: {
      'Blood Pressure (B/P)': expect.objectContaining({ VitalValue: '150/95', QtyGiven: '0' }) as unknown,
    },
  });
});

it('asks about an unexpected quantity when an action is pressed, and then continues that action', async () => {
  const pulse = { FromNum: [60], ToNum: [100], Action: ['Give Medication'], Quantity: ['1'] };
  const RecordItems_MoreInfo = JSON.stringify({ 'Pulse (P)': pulse });
  const row = dose('A', 'D1', { Record_Pulse: true, RecordItems_MoreInfo }, { Is_Scheduled: true });
  const { flow, shown, change, press } = open(row);
  change((values) => typeQuantityGiven(typeItem(values, [row], 'Pulse', '72'), 'A', '2'));
  flow.leaveField(row, 'Quantity_Given');
  expect(shown.dialog).toMatchObject({ problem: { kind: 'mismatch' } });
  flow.closeProblem();
  flow.reachForAction();
  flow.leaveField(row, 'Quantity_Given');
  await press('Given');
  expect([shown.dialog?.kind, (await stored('D1'))?.Given]).toEqual(['problem', false]);
  await flow.acceptProblem();
  expect(await stored('D1')).toMatchObject({ Given: true, Record: '{"P":"72"}' });
});

it('a late dose is not recorded until a reason is selected', async () => {
  const { flow, shown, press } = open(MISSED);
  await press('Given');
  expect(shown.dialog).toMatchObject({ kind: 'lateReason', items: ['Busy', 'Forgot'], chosen: '' });
  expect((await stored('D2'))?.Given).toBe(false);
  flow.chooseItem('Busy');
  flow.chooseItem('Forgot');
  flow.chooseItem('Forgot');
  await settled();
  expect(await stored('D2')).toMatchObject({ Given: true, Missed_Late_Entry_Reason: 'Forgot' });
});

it('the reason "Other" needs an explanation', async () => {
  const { flow, press } = open(PULSE);
  await press('NotGiven');
  flow.chooseItem('Other<PromptUser>');
  await flow.saveChoice();
  flow.typeWords('wandered ');
  flow.chooseItem('Other<PromptUser>');
  await flow.saveChoice();
  expect(await stored('D1')).toMatchObject({ Is_Not_Given: true, Not_Given_Reason: 'Other: wandered' });
});

describe('a counted dose that was refused', () => {
  const refuse = async () => {
    const form = open(COUNTED);
    form.change((values) => changeCount(values, 'C', (count) => chooseCountIs(count, 'Correct')));
    await form.press('NotGiven');
    form.flow.chooseItem('Refused');
    await form.flow.saveChoice();
    expect(form.shown.dialog).toMatchObject({ kind: 'askWaste' });
    return form;
  };
  const entries = async () =>
    (await getDataDB('Med_Count_Log')).data.map(({ Action, Qty_Remaining }) => [Action, Qty_Remaining]);

  it('stays signed out if it is not wasted', async () => {
    const { flow } = await refuse();
    await flow.storeWithoutWaste();
    expect(await entries()).toEqual([['Not Given', 27]]);
  });

  it('is wasted only with a valid signature from a witness', async () => {
    const { flow, shown } = await refuse();
    flow.wasteNow();
    flow.signWaste(checkSignature('sam', 'one', RULES));
    await flow.saveWaste();
    expect(shown.dialog?.kind).toBe('wasteSignature');
    flow.signWaste(checkSignature('sam', 'two', RULES));
    await flow.saveWaste();
    expect(await entries()).toEqual([['Wasted', 27]]);
    expect((await stored('D3'))?.SecondSig_Employee_ID).toBe('E2');
  });
});

it('asks what is left if the stored balance of a poured dose is unreadable', async () => {
  const Medication_Detail = { ...COUNTED.Medication_Detail, Med_Count_Log: [] };
  const count = { NC_PrescriptionNum_var: 'R1', NC_QtyGiven_var: 1, NC_QtyRemain_var: 'NaN', CountIs_var: 'Correct' };
  const row = { ...COUNTED, Medication_Detail, Is_Poured: true, MoreData_ob: { NarcCountData: count } };
  const { press, shown } = open(row);
  await press('Given');
  expect(shown.focus?.field).toBe('Qty_Remaining_0');
});

it('the result of an as-needed dose requires a pain score if the order records pain', async () => {
  const { flow, shown } = open(AS_NEEDED);
  flow.showPrnMedResultModal(AS_NEEDED);
  flow.chooseItem('Effective');
  await flow.saveChoice();
  expect((await stored('D4'))?.PRN_Results).toBe('');
  flow.typePainScale('0');
  await flow.saveChoice();
  expect([(await stored('D4'))?.PRN_Results, shown.dialog]).toEqual(['Effective', undefined]);
});

it('ignores a second press while storing', async () => {
  const { flow, press } = open({ ...AS_NEEDED, Medication_Detail: {} });
  const store = vi.spyOn(await import('../database/accessLayer'), 'writeDB');
  const storedBy = async (work: () => Promise<unknown>) => {
    store.mockClear();
    await Promise.all([work(), work()]);
    return store.mock.calls.length;
  };
  const given = await storedBy(() => press('Given'));
  flow.showPrnMedResultModal(AS_NEEDED);
  flow.chooseItem('Effective');
  flow.typePainScale('0');
  expect([given, await storedBy(flow.saveChoice)]).toEqual([1, 1]);
});

it('reports a failure to store a result after each attempt, but only once for a double press', async () => {
  const { flow, shown } = open({ ...AS_NEEDED, Medication_Detail: {} });
  const shownFailures: unknown[] = [];
  const note = (): unknown => shownFailures.push(shown.dialog && 'isFailed' in shown.dialog && shown.dialog.isFailed);
  const store = vi.spyOn(await import('../database/accessLayer'), 'writeDB').mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve));
    note();
    throw new Error('disk full');
  });
  flow.showPrnMedResultModal(AS_NEEDED);
  flow.chooseItem('Effective');
  flow.typePainScale('0');
  for (let tries = 0; tries < 2; tries += 1) {
    await Promise.all([flow.saveChoice(), flow.saveChoice()]);
    note();
  }
  store.mockRestore();
  expect(shownFailures).toEqual([false, true, false, true]);
});

it('clearing the readings cancels an action that is waiting for a reason', async () => {
  const { flow, shown, press } = open(MISSED);
  await press('Given');
  flow.letActionGo();
  expect(shown.dialog).toBeUndefined();
  // The result of an earlier dose doesn't depend on the readings, so its dialog stays open.
  flow.showPrnMedResultModal(AS_NEEDED);
  flow.letActionGo();
  expect(shown.dialog?.kind).toBe('prnResult');
});

it('records a site with its dose', async () => {
  const site = dose('A', 'D1', { Record_Site: true }, { Is_Scheduled: true });
  const { press, change } = open(site);
  change((values) => typeSpecific(values, 'A', 'Site', '7'));
  await press('Given');
  expect((await stored('D1'))?.Record).toBe('{"Site":"7"}');
});
