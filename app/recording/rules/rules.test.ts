import { describe, expect, it } from 'vitest';

import type { EmployeeRow } from '../../database/types/sessionTypes';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { sha256Text } from '../../platform/sha256';
import type { CountForm, FormRules, FormValues, RecordAction, RowForm } from '../types';
import { checkAction } from './checks';
import { chooseCountIs, commitCount, countFault, countRowsOf, openCount, totalRemaining, typeCount } from './countForm';
import {
  acceptOutOfRange,
  changeCount,
  EMPTY_FORM,
  signRow,
  siteOf,
  toggleChoice,
  typeItem,
  typeQuantityGiven,
  typeSpecific,
  withSelection,
} from './formValues';
import { checkSignature, signatureFault } from './secondSignature';
import { getSpecialRecItemValues, isOutOfRange, itemFault } from './specialConditions';
import { faultOf } from './validators';

const SETTINGS: CommunitySettings = {
  NarcoticCount_Enable: true,
  NarcoticCount_CalcQtyRemain: true,
  Weight_Measure_Units: 'lbs',
  EMAR_PainScale: '10',
};
const employee = (ID: string, Login_Name: string, password: string) =>
  ({
    ID,
    Login_Name,
    First_Name: 'Sam',
    Last_Name: 'Hill',
    Title: 'RN',
    Password_SHA256_1: sha256Text(password),
  }) as EmployeeRow;
const RULES: FormRules = {
  settings: SETTINGS,
  isPrePour: false,
  employees: [employee('E1', 'dana', 'one'), employee('E2', 'Sam', 'two')],
  currentUser: { userName: 'DANA', ID: 'E1' },
  communityDT: '03/05/2026 09:30:10 AM',
};

const dose = (Unique_Id: string, medication: object, more: MedPassItem = {}): MedPassItem => ({
  Unique_Id,
  Medication_Detail: medication,
  ...more,
});
const select = (...rows: MedPassItem[]): FormValues => withSelection(EMPTY_FORM, rows, RULES);
const formOf = (values: FormValues, id: string) => values.rows[id] as RowForm;

it.each<[Parameters<typeof faultOf>[0], string[], string[]]>([
  ['Temperature', ['98.6', '101.2', '100', '98.', ''], ['98.65', '9.5', '0', '00', 'abc', '-98', '1e2']],
  ['Weight', ['150', '150.5'], ['5', '150.55', '15000']],
  ['Pain_Scale', ['0', '10'], ['11', 'x', '2.5', '-1']],
  ['Meal_Intake', ['0', '100'], ['101', '50.5']],
  ['INR', ['2.5'], ['2..5', '1234567']],
  ['Amount', ['2 drops'], ['2.5']],
])('%s takes only what can be right', (key, right, wrong) => {
  expect(right.filter((text) => faultOf(key, text, SETTINGS) !== '')).toEqual([]);
  expect(wrong.filter((text) => faultOf(key, text, SETTINGS) === '')).toEqual([]);
});

it.each([
  ['120', '70', true],
  ['', '', true],
  ['70', '120', false],
  ['120', '120', false],
  ['120', '', false],
  ['1200', '80', false],
])('a blood pressure of %s over %s', (Blood_Pressure_Systolic, Blood_Pressure_Diastolic, isRight) => {
  const form = { items: { Blood_Pressure_Systolic, Blood_Pressure_Diastolic } };
  expect(itemFault(form, 'Blood_Pressure_Diastolic', SETTINGS) === '').toBe(isRight);
});

describe('a dose that a reading decides', () => {
  const pulse = {
    FromNum: [0, 60, 101],
    ToNum: [59, 100, 0],
    To: ['59', '100', ''],
    Action: ['Do not give Medication', 'Give Medication', 'Give Medication'],
    Notify: ['Notify Nurse', 'None', 'Notify Doctor'],
    Quantity: ['0', '2', '1'],
  };
  const pressure = {
    FromNum: [90, 60],
    ToNum: [140, 90],
    SysDia: ['Systolic', 'Diastolic'],
    Action: ['Give Medication', 'Give Medication'],
    Notify: ['None', 'Notify Nurse'],
    Quantity: ['1', '1'],
  };
  const conditions = (more: object) => ({ RecordItems_MoreInfo: JSON.stringify(more) });
  const byPulse = dose('A', { Record_Pulse: true, ...conditions({ 'Pulse (P)': pulse }) });
  const plain = dose('B', { Record_Pulse: true });

  it.each([
    ['72', 'Give Medication', '2', 'None'],
    ['150', 'Give Medication', '1', 'Notify Doctor'],
    ['40', 'Do not give Medication', '0', 'Notify Nurse'],
    ['', '', '', ''],
  ])('by a pulse of "%s"', (text, Action, Quantity_To_Give, Notification) => {
    const values = typeItem(select(byPulse, plain), [byPulse, plain], 'Pulse', text, SETTINGS);
    const result = getSpecialRecItemValues(byPulse, formOf(values, 'A'), SETTINGS);
    expect(result).toMatchObject({ Action, Quantity_To_Give, Notification });
    expect(formOf(values, 'B').items.Pulse).toBe(text);
    expect(getSpecialRecItemValues(plain, formOf(values, 'B'), SETTINGS).Action).toBe('');
    // A dose that is selected now starts with the same reading.
    const later = withSelection(values, [byPulse, plain, dose('C', { Record_Pulse: true })], RULES);
    expect(formOf(later, 'C').items.Pulse ?? '').toBe(text);
  });

  it('by all its readings, the smallest quantity and "do not give" first', () => {
    const both = dose('A', {
      Record_Pulse: true,
      Record_Blood_Pressure: true,
      ...conditions({ 'Pulse (P)': pulse, 'Blood Pressure (B/P)': pressure }),
    });
    const type = (values: FormValues, key: Parameters<typeof typeItem>[2], text: string) =>
      typeItem(values, [both], key, text, SETTINGS);
    let values = type(type(select(both), 'Blood_Pressure_Systolic', '120'), 'Blood_Pressure_Diastolic', '80');
    const resultAt = (text: string) =>
      getSpecialRecItemValues(both, formOf(type(values, 'Pulse', text), 'A'), SETTINGS);
    expect(resultAt('72')).toMatchObject({ Action: 'Give Medication', Quantity_To_Give: '1' });
    expect(resultAt('40')).toMatchObject({ Action: 'Do not give Medication', Quantity_To_Give: '0' });
    values = type(values, 'Blood_Pressure_Diastolic', '95');
    expect(isOutOfRange(both, formOf(values, 'A'), 'Blood_Pressure_Diastolic', SETTINGS)).toBe(true);
    values = acceptOutOfRange(values, 'A', 'Blood_Pressure_Diastolic');
    expect(isOutOfRange(both, formOf(values, 'A'), 'Blood_Pressure_Diastolic', SETTINGS)).toBe(false);
    expect(getSpecialRecItemValues(both, formOf(values, 'A'), SETTINGS).Quantity_To_Give).toBe('0');
  });

  it('asks for the reading before it compares the quantity', () => {
    const typed = typeQuantityGiven(select(byPulse), 'A', '2');
    const read = typeItem(typed, [byPulse], 'Pulse', '150', SETTINGS);
    expect([typed, read].map((values) => checkAction('Given', [byPulse], values, SETTINGS)?.kind)).toEqual([
      'item',
      'mismatch',
    ]);
  });

  it('tells a quantity that differs, and has no site where nothing is given', () => {
    const typed = typeItem(select(byPulse), [byPulse], 'Pulse', '72', SETTINGS);
    const given = (text: string) => formOf(typeQuantityGiven(typed, 'A', text), 'A');
    expect(['1.5', '1.5.', '1,5'].map((text) => given(text).Quantity_Given)).toEqual(['1.5', '', '']);
    const isOther = (text: string) => getSpecialRecItemValues(byPulse, given(text), SETTINGS).isInvalidData;
    expect(['2.0', '1', '.'].map(isOther)).toEqual([false, true, false]);
    expect([siteOf(byPulse, given('0'), SETTINGS).value, siteOf(byPulse, given('2'), SETTINGS).value]).toEqual([
      'N/A',
      '',
    ]);
  });
});

it('sites and reasons stay with their dose', () => {
  const rows = [dose('A', { Record_Site: true }), dose('B', { Record_Site: true })];
  let values = typeSpecific(typeSpecific(select(...rows), 'A', 'Site', '7'), 'A', 'Site', '24');
  values = toggleChoice(
    toggleChoice(toggleChoice(values, 'A', 'Reason', 'Pain'), 'A', 'Reason', 'Fever'),
    'A',
    'Reason',
    'Pain',
  );
  expect(siteOf(rows[0] as MedPassItem, formOf(values, 'A'), SETTINGS).value).toBe('Buttocks Upper Left');
  expect([formOf(values, 'A').specific.Reason, formOf(values, 'B').specific]).toEqual(['Fever', {}]);
});

it.each<[string, string, MedPassItem, string | undefined]>([
  ['no indication', '', {}, undefined],
  ['one indication, and no interventions for a psychotropic drug', 'Anxiety', { Psychotropic: true }, undefined],
  ['several indications', 'Pain or Fever', {}, 'Reason'],
  ['several interventions', 'Pain', { NonMedication_Intervention: '[{"Name":"Rest"},{"Name":"Tea"}]' }, 'Intervention'],
])('a dose as needed with %s asks only for what can be chosen', (_name, Indicated_For, more, field) => {
  const asNeeded = dose('A', { Indicated_For }, { Is_Prn: true, ...more });
  expect(checkAction('Given', [asNeeded], select(asNeeded), SETTINGS)?.field).toBe(field);
});

describe('a counted dose', () => {
  const entry = (Rx_Number: string, Qty_Remaining: number) => ({
    UUID: Rx_Number,
    Rx_Number,
    Qty_Remaining,
    Most_Current: true,
  });
  const counted = (log: object[], more: object = {}) =>
    dose('A', {
      NarcoticCount_Include: true,
      Med_Count_Log: log,
      Specific_Or_Adjustable_Qty: 'Specific',
      Specific_Quantity: 2,
      ...more,
    });
  const open = (row: MedPassItem, settings = SETTINGS) => openCount(row, settings, false) as CountForm;
  const typed = { ...SETTINGS, NarcoticCount_CalcQtyRemain: false };

  it('of one specific quantity needs only the answer whether the rest is right', () => {
    const count = open(counted([entry('R1', 28)]));
    expect(count.rows).toMatchObject([{ Adjust_Qty: '2', Qty_Remaining: '26' }]);
    expect([countRowsOf(count, SETTINGS, 'E1'), countFault(count, SETTINGS)?.field]).toEqual([[], 'Count_Is']);
    const right = chooseCountIs(count, 'Correct');
    expect(countFault(right, SETTINGS)).toBeUndefined();
    const [row] = countRowsOf(right, SETTINGS, 'E1');
    expect(row).toMatchObject({ Adjust_Qty: -2, Previous_Remaining: 28, Qty_Remaining: 26, Emp_ID: 'E1' });
    expect(row?.UUID).toBeUndefined();
    const wrong = chooseCountIs(count, 'Incorrect');
    expect(countFault(wrong, SETTINGS)?.field).toBe('Entered_Remaining_0');
    const corrected = typeCount(wrong, 0, 'Entered_Remaining', '12.5');
    expect(countRowsOf(corrected, SETTINGS, 'E1')).toMatchObject([{ Entered_Remaining: 12.5, totalCorrection: 12.5 }]);
  });

  it('of several prescriptions takes the quantities over when a field is left', () => {
    const count = typeCount(open(counted([entry('R1', 5), entry('R2', 10)])), 1, 'Adjust_Qty', '1.1');
    expect(countFault(count, SETTINGS)?.field).toBe('Adjust_Qty_0');
    const left = commitCount(count, SETTINGS);
    expect([left.rows.map((row) => row.Qty_Remaining), totalRemaining(left)]).toEqual([['5', '8.9'], 13.9]);
    const takenBack = commitCount(typeCount(left, 1, 'Adjust_Qty', ''), SETTINGS);
    expect(takenBack.rows.map((row) => row.Qty_Remaining)).toEqual(['5', '10']);
  });

  it.each([
    ['8', 'Correct'],
    ['7', 'Incorrect'],
  ])('of which %s are typed as the rest is %s', (Qty_Remaining, Count_Is) => {
    const count = typeCount(open(counted([entry('R1', 10)]), typed), 0, 'Qty_Remaining', Qty_Remaining);
    expect(countRowsOf(count, typed, 'E1')).toMatchObject([
      { Count_Is, Qty_Remaining: 8, Entered_Remaining: Number(Qty_Remaining) },
    ]);
  });

  it.each([SETTINGS, typed])('without any balance asks what is there: computed balances %j', (settings) => {
    const never = dose('A', { Drug_Schedule: '4', Specific_Or_Adjustable_Qty: 'Specific', Specific_Quantity: 1 });
    const counting = { ...settings, EMAR_Treat_Sched_As_ContrSub: '2,4' };
    const count = commitCount(typeCount(open(never, counting), 0, 'Rx_Number', 'R9'), counting);
    expect(count.rows).toMatchObject([{ Adjust_Qty: '1', Qty_Remaining: '' }]);
    expect(countFault(count, counting)?.field).toBe('Qty_Remaining_0');
    const counted = commitCount(typeCount(count, 0, 'Qty_Remaining', '29'), counting);
    expect(countFault(counted, counting)).toBeUndefined();
    expect(countRowsOf(counted, counting, 'E1')).toMatchObject([
      { Rx_Number: 'R9', Previous_Remaining: 30, Qty_Remaining: 29, Entered_Remaining: 29, Count_Is: 'Correct' },
    ]);
  });

  it.each([
    ['{}', '72', 'S'],
    ['{"P":"90","BM":"M"}', '90', 'M'],
  ])('that was attempted with the readings %s can be given with %s and %s', (Record, Pulse, Bowel_Movement) => {
    const pulse = { FromNum: [0], ToNum: [100], To: ['100'], Action: ['Give Medication'], Quantity: ['2'] };
    const attempted = {
      ...counted([entry('R1', 28)], {
        Record_Pulse: true,
        Record_Bowel_Movement: true,
        RecordItems_MoreInfo: JSON.stringify({ 'Pulse (P)': pulse }),
      }),
      Is_Attempted: true,
      Record,
    };
    const pulsed = typeItem(select(attempted), [attempted], 'Pulse', '72', SETTINGS);
    const read = typeItem(pulsed, [attempted], 'Bowel_Movement', 'S', SETTINGS);
    expect(formOf(read, 'A').items).toEqual({ Pulse, Bowel_Movement });
    const values = changeCount(read, 'A', (count) => chooseCountIs(typeCount(count, 0, 'Adjust_Qty', '2'), 'Correct'));
    const done = changeCount(values, 'A', (count) => commitCount(count, SETTINGS));
    expect(checkAction('Given', [attempted], done, SETTINGS)).toBeUndefined();
  });

  it('takes no text that is no quantity', () => {
    const count = open(counted([entry('R1', 10)], { Specific_Or_Adjustable_Qty: '' }));
    const after = ['1', '1.25', '1.234', '1001', '1..', 'a'].map(
      (text) => typeCount(typeCount(count, 0, 'Adjust_Qty', '3'), 0, 'Adjust_Qty', text).rows[0]?.Adjust_Qty,
    );
    expect(after).toEqual(['1', '1.25', '3', '3', '3', '3']);
  });
});

it.each([
  ['', '', 'Please enter the Verified By Login Name and Password for this delivery.'],
  ['nobody', 'two', 'No Matching employee found.'],
  ['Dana', 'one', 'The Login Name matches the current user and cannot be used for the 2nd person. Please try again.'],
  ['sam', '', 'Please enter Password for this delivery.'],
  ['sam', 'one', 'Password does not match.'],
  [' SAM ', 'two', ''],
])('the second signature "%s" with "%s"', (login, password, message) => {
  const signature = checkSignature(login, password, RULES);
  expect(signatureFault(signature)).toBe(message);
  expect(JSON.stringify(signature)).not.toMatch(/"(one|two)"/);
  if (message === '') {
    expect(signature).toMatchObject({ SecondSig_Employee_ID: 'E2', VerifiedBy_NameTitle_var: 'Hill Sam,RN' });
  }
});

it.each<[RecordAction, boolean, 'signature' | undefined]>([
  ['Given', false, 'signature'],
  ['Attempted', false, undefined],
  ['NotGiven', false, undefined],
  ['Attempted', true, 'signature'],
  ['NotGiven', true, 'signature'],
])('a second signature without its password stops "%s" of a dose (counted: %s): %s', (action, isCounted, kind) => {
  const row = dose('A', {
    SecondSig_Validation: true,
    NarcoticCount_Include: isCounted,
    Med_Count_Log: [{ UUID: 'C' }],
  });
  const values = signRow(select(row), 'A', checkSignature('sam', '', RULES));
  expect(checkAction(action, [row], values, SETTINGS)?.kind).toBe(kind);
});
