import { describe, expect, it } from 'vitest';

import type { EmployeeRow } from '../../database/types/sessionTypes';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { sha256Text } from '../../platform/sha256';
import type { CountForm, FormRules, FormValues, ItemKey, RecordAction, RowForm } from '../types';
import { checkAction } from './checks';
import {
  chooseCountIs,
  commitCount,
  type CountField,
  countFault,
  countRowsOf,
  isQuantityEditable,
  openCount,
  takeCountsOver,
  totalRemaining,
  typeCount,
} from './countForm';
import {
  acceptMismatch,
  acceptOutOfRange,
  changeCount,
  EMPTY_FORM,
  isTyped,
  signRow,
  siteOf,
  toggleChoice,
  typeItem,
  typeQuantityGiven,
  typeSpecific,
  withoutReadings,
  withSelection,
  withTyped,
  writtenForm,
} from './formValues';
import { doseName } from './recordView';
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
  employees: [
    employee('E1', 'dana', 'one'),
    employee('E2', 'Sam', 'two'),
    { ...employee('E3', 'Lee', ''), Password_SHA256_1: '' },
  ],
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
/** The actions that record readings. */
const ACTIONS = ['Given', 'Attempted', 'NotGiven'] as const;

it.each<[Parameters<typeof faultOf>[0], string[], string[]]>([
  ['Temperature', ['98.6', '101.2', '100', '98.', ''], ['98.65', '9.5', '0', '00', 'abc', '-98', '1e2']],
  ['Weight', ['150', '150.5'], ['5', '150.55', '15000']],
  ['Pain_Scale', ['0', '10'], ['11', 'x', '2.5', '-1']],
  ['Meal_Intake', ['0', '100'], ['101', '50.5']],
  ['INR', ['2.5'], ['2..5', '1234567']],
  ['Amount', ['2 drops'], ['2.5']],
])('%s accepts only valid values', (key, right, wrong) => {
  expect(right.filter((text) => faultOf(key, text, SETTINGS) !== '')).toEqual([]);
  expect(wrong.filter((text) => faultOf(key, text, SETTINGS) === '')).toEqual([]);
});

it('accepts pain values up to 5 if the community has set no scale', () => {
  const valid = ['0', '5', '6'].filter((text) => faultOf('Pain_Scale', text, {}) === '');
  expect(valid).toEqual(['0', '5']);
});

it.each(['99.5', '99,5', '99-5'])('rejects "%s" typed key by key, and never reads it as 995', (text) => {
  const row = dose('A', { Record_Blood_Sugar: true });
  let values = select(row);
  for (const sign of text) {
    values = typeItem(values, [row], 'Blood_Sugar', `${formOf(values, 'A').items.Blood_Sugar ?? ''}${sign}`);
  }
  const blocked = ACTIONS.map((action) => checkAction(action, [row], values, SETTINGS)?.field);
  expect(blocked).toEqual(ACTIONS.map(() => 'Blood_Sugar'));
});

it.each([
  ['141.0', '141'],
  ['141.5', '141.5'],
  ['', ''],
])('stores a weight of "%s" the way the server returns it: "%s"', (text, value) => {
  const row = dose('A', { Record_Weight: true });
  const typed = withTyped(row, formOf(typeItem(select(row), [row], 'Weight', text), 'A'), SETTINGS);
  expect(typed.Special_Conditions?.Weight?.value).toBe(value);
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

describe('a dose that depends on a reading', () => {
  const pulse = {
    FromNum: [0, 60, 101],
    ToNum: [59, 100, 0],
    To: ['59', '100', ''],
    Action: ['Do not give Medication', 'Give Medication', 'Give Medication'],
    Notify: ['Notify Nurse', 'None', 'Notify Doctor'],
    Quantity: ['', '2', '1'],
  };
  const pressure = {
    FromNum: [90, 60, 0],
    ToNum: [140, 90, 89],
    SysDia: ['Systolic', 'Diastolic', 'Systolic'],
    Action: ['Give Medication', 'Give Medication', 'Do not give Medication'],
    Notify: ['None', 'Notify Nurse', 'None'],
    Quantity: ['1', '1', '0'],
  };
  const conditions = (more: object) => ({ RecordItems_MoreInfo: JSON.stringify(more) });
  const byPulse = dose('A', { Record_Pulse: true, ...conditions({ 'Pulse (P)': pulse }) });
  const plain = dose('B', { Record_Pulse: true });

  it.each([
    ['72', 'Give Medication', '2', 'None'],
    ['150', 'Give Medication', '1', 'Notify Doctor'],
    ['40', 'Do not give Medication', '0', 'Notify Nurse'],
    ['', '', '', ''],
  ])('with a pulse of "%s"', (text, Action, Quantity_To_Give, Notification) => {
    const values = typeItem(select(byPulse, plain), [byPulse, plain], 'Pulse', text);
    const result = getSpecialRecItemValues(byPulse, formOf(values, 'A'), SETTINGS);
    expect(result).toMatchObject({ Action, Quantity_To_Give, Notification });
    expect(formOf(values, 'B').items.Pulse).toBe(text);
    expect(getSpecialRecItemValues(plain, formOf(values, 'B'), SETTINGS).Action).toBe('');
    // A dose selected later starts with the same reading.
    const later = withSelection(values, [byPulse, plain, dose('C', { Record_Pulse: true })], RULES);
    expect(formOf(later, 'C').items.Pulse ?? '').toBe(text);
  });

  it('combines all its readings: the smallest quantity and "do not give" win', () => {
    const both = dose('A', {
      Record_Pulse: true,
      Record_Blood_Pressure: true,
      ...conditions({ 'Pulse (P)': pulse, 'Blood Pressure (B/P)': pressure }),
    });
    const type = (values: FormValues, key: Parameters<typeof typeItem>[2], text: string) =>
      typeItem(values, [both], key, text);
    let values = type(type(select(both), 'Blood_Pressure_Systolic', '120'), 'Blood_Pressure_Diastolic', '80');
    const resultAt = (text: string) =>
      getSpecialRecItemValues(both, formOf(type(values, 'Pulse', text), 'A'), SETTINGS);
    const nothing = { Action: 'Do not give Medication', Quantity_To_Give: '0', Notification: 'Notify Nurse' };
    expect(resultAt('72')).toMatchObject({ Quantity_To_Give: '1', Notification: 'Notify Nurse' });
    expect(resultAt('150')).toMatchObject({ Quantity_To_Give: '1', Notification: 'Notify Nurse, Notify Doctor' });
    expect(resultAt('40')).toMatchObject(nothing);
    const low = type(type(values, 'Blood_Pressure_Systolic', '85'), 'Pulse', '72');
    expect(getSpecialRecItemValues(both, formOf(low, 'A'), SETTINGS)).toMatchObject(nothing);
    values = type(values, 'Blood_Pressure_Diastolic', '95');
    expect(isOutOfRange(both, formOf(values, 'A'), 'Blood_Pressure_Diastolic', SETTINGS)).toBe(true);
    values = acceptOutOfRange(values, 'A', 'Blood_Pressure_Diastolic');
    expect(isOutOfRange(both, formOf(values, 'A'), 'Blood_Pressure_Diastolic', SETTINGS)).toBe(false);
    expect(getSpecialRecItemValues(both, formOf(values, 'A'), SETTINGS).Quantity_To_Give).toBe('0');
  });

  it.each<[string, string, [number, number][], string, string | undefined]>([
    ['INR', 'INR', [[1, 4.5]], '2,5', 'quantity'],
    ['INR', 'INR', [[1, 4.5]], '5,2', 'outOfRange'],
    ['INR', 'INR', [[1, 4.5]], '>8', 'outOfRange'],
    [
      'Temperature',
      'Temperature (T)',
      [
        [95, 100],
        [101, 110],
      ],
      '100.5',
      'outOfRange',
    ],
    [
      'Temperature',
      'Temperature (T)',
      [
        [95, 100],
        [101, 110],
      ],
      '101',
      'quantity',
    ],
    [
      'Pulse',
      'Pulse (P)',
      [
        [60, 80],
        [90, 100],
      ],
      '85',
      undefined,
    ],
  ])('checks whether a value of %s is outside its ranges: %s %j, "%s"', (item, name, ranges, text, kind) => {
    const lists = {
      FromNum: ranges.map(([from]) => from),
      ToNum: ranges.map(([, to]) => to),
      Action: ranges.map(() => 'Give Medication'),
      Quantity: ranges.map(() => '1'),
    };
    const row = dose('A', { [`Record_${item}`]: true, ...conditions({ [name]: lists }) });
    const values = typeItem(select(row), [row], item as ItemKey, text);
    const kinds = ACTIONS.map((action) => checkAction(action, [row], values, SETTINGS)?.kind);
    expect(kinds).toEqual(ACTIONS.map(() => kind));
    const accepted = acceptOutOfRange(values, 'A', item as ItemKey);
    if (kind === 'outOfRange') expect(checkAction('Given', [row], accepted, SETTINGS)?.kind).toBe('quantity');
    // The caregiver accepted this value only. The next one is checked again.
    const within = typeItem(accepted, [row], item as ItemKey, String(ranges[0]?.[0]));
    expect(getSpecialRecItemValues(row, formOf(within, 'A'), SETTINGS).Quantity_To_Give).toBe('1');
  });

  it.each([
    ['no end', [0], ['']],
    ['an end that no temperature reaches', [999.9], ['999.9']],
  ])('asks about a temperature typed without its decimal point if the fever range has %s', (_name, ToNum, To) => {
    const fever = { FromNum: [100.4], ToNum, To, Action: ['Give Medication'], Quantity: ['2'] };
    const row = dose('A', { Record_Temperature: true, ...conditions({ 'Temperature (T)': fever }) });
    const typed = ['101.2', '986'].map((text) => typeItem(select(row), [row], 'Temperature', text));
    const kinds = typed.map((values) => checkAction('Given', [row], values, SETTINGS)?.kind);
    expect(kinds).toEqual(['quantity', 'outOfRange']);
  });

  it('asks for a quantity if the value that determines it is outside its ranges', () => {
    const systolic = { ...pressure, FromNum: [90], ToNum: [140], SysDia: ['Systolic'] };
    const row = dose('A', { Record_Blood_Pressure: true, ...conditions({ 'Blood Pressure (B/P)': systolic }) });
    const typed = typeItem(
      typeItem(select(row), [row], 'Blood_Pressure_Systolic', '85'),
      [row],
      'Blood_Pressure_Diastolic',
      '60',
    );
    const accepted = acceptOutOfRange(typed, 'A', 'Blood_Pressure_Systolic');
    const kinds = [typed, accepted].map((values) => checkAction('Given', [row], values, SETTINGS)?.kind);
    expect(kinds).toEqual(['outOfRange', 'quantity']);
  });

  it('applies the upper limits of its ranges, even if the server sends them only as numbers', () => {
    const row = dose('A', { Record_Pulse: true, ...conditions({ 'Pulse (P)': { ...pulse, To: null } }) });
    const read = typeItem(select(row), [row], 'Pulse', '72');
    expect(getSpecialRecItemValues(row, formOf(read, 'A'), SETTINGS).Quantity_To_Give).toBe('2');
  });

  it('asks for a missing reading before it checks the quantity', () => {
    const typed = typeQuantityGiven(select(byPulse), 'A', '2');
    const read = typeItem(typed, [byPulse], 'Pulse', '150');
    expect([typed, read].map((values) => checkAction('Given', [byPulse], values, SETTINGS)?.kind)).toEqual([
      'item',
      'mismatch',
    ]);
  });

  it('asks again if the reading or the quantity changes after the caregiver has accepted it', () => {
    const wrong = typeQuantityGiven(typeItem(select(byPulse), [byPulse], 'Pulse', '72'), 'A', '1');
    const accepted = acceptMismatch(wrong, 'A');
    const later = [typeItem(accepted, [byPulse], 'Pulse', '73'), typeQuantityGiven(accepted, 'A', '20')];
    const steps = [wrong, accepted, ...later];
    for (const action of ACTIONS) {
      const kinds = steps.map((values) => checkAction(action, [byPulse], values, SETTINGS)?.kind);
      expect(kinds).toEqual(['mismatch', undefined, 'mismatch', 'mismatch']);
    }
  });

  it('reports a mismatched quantity, and requires no site if nothing is given', () => {
    const typed = typeItem(select(byPulse), [byPulse], 'Pulse', '72');
    const given = (text: string) => formOf(typeQuantityGiven(typed, 'A', text), 'A');
    expect(['1.5', '1 ', '1/2', '1,5'].map((text) => given(text).Quantity_Given)).toEqual(['1.5', '1 ', '1/2', '1.5']);
    const isOther = (text: string) => getSpecialRecItemValues(byPulse, given(text), SETTINGS).isInvalidData;
    expect(['2.0', '1', '1/2', '.'].map(isOther)).toEqual([false, true, true, false]);
    expect([siteOf(byPulse, given('0'), SETTINGS).value, siteOf(byPulse, given('2'), SETTINGS).value]).toEqual([
      'N/A',
      '',
    ]);
  });
});

it.each([
  [{ Blood_Pressure_Systolic: '150', Blood_Pressure_Diastolic: '95' }, '150/95'],
  [{ Blood_Pressure_Systolic: '150' }, '150/'],
  [{ Blood_Pressure_Systolic: '', Blood_Pressure_Diastolic: '' }, '120/80'],
])('copies both values of a blood pressure together: %j', (typed, text) => {
  const asked = { NarcoticCount_Include: true, Record_Blood_Pressure: true, RecordItems_MoreInfo: '{"INR":{}}' };
  const attempts = { Is_Attempted: true, Attempts_Log: '2026-03-05 09:20:00\tE3\r' };
  const row = dose('A', asked, { ...attempts, Record: '{"B/P":"120/80"}' });
  const { items } = formOf(withSelection({ ...EMPTY_FORM, latestRecValues: typed }, [row], RULES), 'A');
  expect(`${items.Blood_Pressure_Systolic ?? ''}/${items.Blood_Pressure_Diastolic ?? ''}`).toBe(text);
});

it('uses the time of the value typed last for a blood pressure', () => {
  const row = dose('A', { Record_Blood_Pressure: true });
  const type = (values: FormValues, key: ItemKey, text: string, minute: number): FormValues =>
    withSelection(typeItem(values, [row], key, text), [row], {
      ...RULES,
      communityDT: `03/05/2026 09:${minute}:00 AM`,
    });
  const typed = type(type(select(row), 'Blood_Pressure_Systolic', '120', 30), 'Blood_Pressure_Diastolic', '80', 31);
  const again = type(typed, 'Blood_Pressure_Systolic', '120', 40);
  const times = [typed, again].map((values) => writtenForm(values, [row], new Map(), SETTINGS).typedAt?.['B/P']);
  expect(times).toEqual(['03/05/2026 09:31:00 AM', '03/05/2026 09:40:00 AM']);
});

it('does not share sites and reasons between doses', () => {
  const rows = [dose('A', { Record_Site: true }), dose('B', { Record_Site: true })];
  let values = typeSpecific(typeSpecific(select(...rows), 'A', 'Site', '7'), 'A', 'Site', '24');
  const slip = typeSpecific(values, 'A', 'Site', '1.5');
  expect(siteOf(rows[0] as MedPassItem, formOf(slip, 'A'), SETTINGS).value).toBe('');
  values = toggleChoice(
    toggleChoice(toggleChoice(values, 'A', 'Reason', 'Pain'), 'A', 'Reason', 'Fever'),
    'A',
    'Reason',
    'Pain',
  );
  expect(siteOf(rows[0] as MedPassItem, formOf(values, 'A'), SETTINGS).value).toBe('Buttocks Upper Left');
  expect([formOf(values, 'A').specific.Reason, formOf(values, 'B').specific]).toEqual(['Fever', {}]);
});

it.each([
  // The time on the screen is updated once a minute, so it can be behind.
  ['09:29:50 AM', '72'],
  ['09:44:00 AM', '72'],
  ['09:46:00 AM', ''],
])('a dose selected at %s starts with the pulse typed at 09:30 if it is still recent: %j', (time, pulse) => {
  const [first, next] = [dose('A', { Record_Pulse: true }), dose('B', { Record_Pulse: true })];
  const read = withSelection(typeItem(select(first), [first], 'Pulse', '72'), [first], RULES);
  const later = withSelection(read, [first, next], { ...RULES, communityDT: `03/05/2026 ${time}` });
  expect(['A', 'B'].map((id) => formOf(later, id).items.Pulse ?? '')).toEqual(['72', pulse]);
});

it('a long pause clears the readings, but not the site', () => {
  const [first, next] = ['A', 'B'].map((id) => dose(id, { Record_Pulse: true, Record_Site: true })) as [
    MedPassItem,
    MedPassItem,
  ];
  const read = typeItem(select(first), [first], 'Pulse', '72');
  const values = withoutReadings(typeSpecific(read, 'A', 'Site', '7'), [first], RULES);
  const later = withSelection(values, [first, next], RULES);
  expect(['A', 'B'].map((id) => formOf(later, id).items.Pulse ?? '')).toEqual(['', '']);
  expect(formOf(later, 'A').specific.Site).toBe('7');
  expect([isTyped(withoutReadings(read, [first], RULES)), isTyped(later)]).toEqual([false, true]);
});

it('the next dose starts with the pulse of the previous one, but without its note and its reason', () => {
  const row = dose('A', { Record_Pulse: true });
  const refused = { ...select(row), medPassNote: 'spat out', selectedNotGivenReasonName: 'Refused' };
  const next = withSelection(withSelection(typeItem(refused, [row], 'Pulse', '72'), [], RULES), [row], RULES);
  expect(next).toMatchObject({
    rows: { A: { items: { Pulse: '72' } } },
    medPassNote: '',
    selectedNotGivenReasonName: '',
  });
});

it('reports the missing entries of a dose one at a time', () => {
  const row = dose('A', { Record_Site: true, Record_Amount: true, Record_Other: 'Mood', Record_Other_2: 'Gait' });
  const fields = ['Site', 'Amount', 'Other', 'Other_2'] as const;
  let values = select(row);
  const asked = fields.map((field) => {
    const problem = checkAction('Given', [row], values, SETTINGS);
    values = typeSpecific(values, 'A', field, '1');
    return problem?.field;
  });
  expect([...asked, checkAction('Given', [row], values, SETTINGS)]).toEqual([...fields, undefined]);
});

it.each<[string, string, MedPassItem, string | undefined]>([
  ['no indication', '', {}, undefined],
  ['one indication, and no interventions for a psychotropic drug', 'Anxiety', { Psychotropic: true }, undefined],
  ['several indications', 'Pain or Fever', {}, 'Reason'],
  ['several interventions', 'Pain', { NonMedication_Intervention: '[{"Name":"Rest"},{"Name":"Tea"}]' }, 'Intervention'],
])(
  'an as-needed dose with %s requires a selection only if there are several options',
  (_name, Indicated_For, more, field) => {
    const asNeeded = dose('A', { Indicated_For }, { Is_Prn: true, ...more });
    expect(checkAction('Given', [asNeeded], select(asNeeded), SETTINGS)?.field).toBe(field);
  },
);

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

  it('with a fixed quantity asks only whether the remaining quantity is correct', () => {
    const count = open(counted([entry('R1', 28)]));
    expect(count.rows).toMatchObject([{ Adjust_Qty: '2', Qty_Remaining: '26' }]);
    expect([countRowsOf(count, SETTINGS, 'E1'), countFault(count, SETTINGS)?.field]).toEqual([[], 'Count_Is']);
    const right = chooseCountIs(count, 'Correct');
    expect(countFault(right, SETTINGS)).toBeUndefined();
    const [row] = countRowsOf(right, SETTINGS, 'E1');
    expect(row).toMatchObject({ Adjust_Qty: -2, Previous_Remaining: 28, Qty_Remaining: 26, Emp_ID: 'E1' });
    expect(row?.Active_Balance).toBe(false);
    expect(row?.UUID).toBeUndefined();
    const wrong = chooseCountIs(count, 'Incorrect');
    expect(countFault(wrong, SETTINGS)?.field).toBe('Entered_Remaining_0');
    const corrected = typeCount(wrong, 0, 'Entered_Remaining', '12,5');
    expect(countRowsOf(corrected, SETTINGS, 'E1')).toMatchObject([
      { Entered_Remaining: 12.5, totalCorrection: 12.5, Active_Balance: true },
    ]);
    const again = chooseCountIs(chooseCountIs(corrected, 'Correct'), 'Incorrect');
    expect(countFault(again, SETTINGS)?.field).toBe('Entered_Remaining_0');
  });

  it('without a fixed quantity asks for it, even if the count is correct', () => {
    const count = open(counted([entry('R1', 28)], { Specific_Or_Adjustable_Qty: 'Adjustable' }));
    const confirmed = commitCount(chooseCountIs(count, 'Correct'), SETTINGS);
    expect(countFault(confirmed, SETTINGS)?.field).toBe('Adjust_Qty_0');
  });

  it('from several prescriptions calculates the remaining quantities on blur', () => {
    const count = typeCount(open(counted([entry('R1', 5), entry('R2', 10)])), 1, 'Adjust_Qty', '1.1');
    expect(countFault(count, SETTINGS)?.field).toBe('Adjust_Qty_0');
    const left = commitCount(count, SETTINGS);
    expect([left.rows.map((row) => row.Qty_Remaining), totalRemaining(left)]).toEqual([['5', '8.9'], 13.9]);
    const takenBack = commitCount(typeCount(left, 1, 'Adjust_Qty', ''), SETTINGS);
    expect(takenBack.rows.map((row) => row.Qty_Remaining)).toEqual(['5', '10']);
  });

  it.each([
    ['Specific', '2', undefined],
    ['Specific', '3', 'The Total Quantity Given(3) does not match the Specific Quantity(2).'],
    [
      'Adjustable',
      '2',
      'The Adjustable Quantity to Give is not setup on this Medication. The entered Quantity Given is (2).',
    ],
    ['', '0', 'The Adjustable Quantity to Give is not setup on this Medication. The entered Quantity Given is (0).'],
  ])('asks about a quantity that the order does not specify: "%s" 2, %s given', (kind, quantity, question) => {
    const row = counted([entry('R1', 28), entry('R2', 5)], { Specific_Or_Adjustable_Qty: kind });
    const values = changeCount(select(row), 'A', (count) =>
      commitCount(chooseCountIs(typeCount(count, 0, 'Adjust_Qty', quantity), 'Correct'), SETTINGS),
    );
    expect(checkAction('Given', [row], values, SETTINGS)?.message.split('\n')[0]).toBe(question);
  });

  it('has a quantity that can be changed, unless it is fixed or already signed out', () => {
    const adjustable = { Specific_Or_Adjustable_Qty: 'Adjustable' };
    const summary = {
      NC_PrescriptionNum_var: 'R1',
      NC_QtyGiven_var: 1,
      NC_QtyRemain_var: '27',
      CountIs_var: 'Correct',
    };
    const rows = [
      counted([entry('R1', 28)]),
      counted([entry('R1', 28), entry('R2', 5)]),
      counted([entry('R1', 28)], adjustable),
      { ...counted([entry('R1', 27)], adjustable), Is_Poured: true, MoreData_ob: { NarcCountData: summary } },
    ];
    expect(rows.map((row) => isQuantityEditable(row, open(row), false))).toEqual([false, true, true, false]);
  });

  it.each([
    ['8', 'Correct'],
    ['7', 'Incorrect'],
  ])('with %s typed as the remaining quantity is %s', (Qty_Remaining, Count_Is) => {
    const count = typeCount(open(counted([entry('R1', 10)]), typed), 0, 'Qty_Remaining', Qty_Remaining);
    expect(countRowsOf(count, typed, 'E1')).toMatchObject([
      { Count_Is, Qty_Remaining: 8, Entered_Remaining: Number(Qty_Remaining) },
    ]);
  });

  it.each([SETTINGS, typed])('without a known balance asks for the remaining quantity: %j', (settings) => {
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

  describe('that depends on the pulse', () => {
    const pulse = {
      FromNum: [0, 60],
      ToNum: [59, 100],
      Action: ['Do not give Medication', 'Give Medication'],
      Quantity: ['0', '1'],
    };
    const summary = { RxCount: 1, NC_PrescriptionNum_var: 'R1', NC_QtyRemain_var: '27', CountIs_var: 'Correct' };
    const row = (state: MedPassItem, NC_QtyGiven_var: number, Wasted_cb = 0): MedPassItem => ({
      ...counted([entry('R1', 27)], {
        Record_Pulse: true,
        RecordItems_MoreInfo: JSON.stringify({ 'Pulse (P)': pulse }),
      }),
      ...state,
      Record: '{"P":"90"}',
      MoreData_ob: { NarcCountData: { ...summary, NC_QtyGiven_var, Wasted_cb } },
    });
    const attempted = row({ Is_Attempted: true }, 1);
    const typePulse = (values: FormValues, of: MedPassItem, text: string) => typeItem(values, [of], 'Pulse', text);

    const refused = row({ isLastActionheld: true }, 1);
    const wasted = row({ isLastActionheld: true }, 1, 1);
    const at = (time: string): string => `2026-03-05T${time}:00.000Z`;
    const here = (time: string): MedPassItem => {
      const Taken = { Given_or_Recorded_DT: at(time), Res_Vitals_UUID: 'V' };
      return { Record_Items: JSON.stringify({ P: { Value: '90', Taken } }) };
    };
    const log = (...times: string[]): string => times.map((time) => `2026-03-05 ${time}:00\tE3\r`).join('');

    it.each<[string, MedPassItem, MedPassItem, string, string]>([
      ['attempted here, with another pulse typed since', attempted, here('09:20'), '72', '72'],
      ['refused, with another pulse typed since', refused, { Given_or_Recorded_DT: at('09:20') }, '72', '72'],
      ['wasted', wasted, here('09:20'), '72', ''],
      ['attempted here 14 minutes ago', attempted, here('09:16'), '', '90'],
      ['attempted here 15 minutes ago', attempted, here('09:15'), '', ''],
      [
        'attempted again without a new pulse',
        attempted,
        { ...here('07:05'), Given_or_Recorded_DT: at('09:20') },
        '',
        '',
      ],
      ['refused by a colleague 14 minutes ago', refused, { Given_or_Recorded_DT: at('09:16') }, '', '90'],
      [
        'refused again by a colleague, perhaps without a new pulse',
        refused,
        { Given_or_Recorded_DT: at('09:20'), Missed_Held_Update_Reason: 'Asleep' },
        '',
        '',
      ],
      ['attempted by a colleague 14 minutes ago', attempted, { Attempts_Log: log('09:16') }, '', '90'],
      ['attempted twice by colleagues', attempted, { Attempts_Log: log('07:05', '09:20') }, '', ''],
      ['attempted at an unknown time', attempted, {}, '', ''],
    ])('starts with an earlier pulse only if it is still valid: %s', (_state, earlier, recorded, typed, text) => {
      const other = dose('B', { Record_Pulse: true });
      const selected = { ...earlier, ...recorded };
      const values = withSelection(typePulse(select(other), other, typed), [other, selected], RULES);
      expect(formOf(values, 'A').items.Pulse ?? '').toBe(text);
      expect(formOf(typePulse(values, selected, '50'), 'A').items.Pulse).toBe('50');
      const paused = withoutReadings(values, [other, selected], RULES);
      expect(formOf(paused, 'A').items.Pulse ?? '').toBe('');
    });

    it.each<[RecordAction, string | undefined]>([
      ['Given', 'item'],
      ['NotGiven', undefined],
      ['Attempted', undefined],
    ])('requires a new reading to be given, but not to be corrected: "%s"', (action, kind) => {
      for (const earlier of [attempted, refused]) {
        expect(checkAction(action, [earlier], select(earlier), SETTINGS)?.kind).toBe(kind);
      }
    });

    it.each<[RecordAction, string, string | undefined]>([
      ['Given', '90', undefined],
      ['Given', '50', 'countQuantity'],
      ['NotGiven', '50', undefined],
    ])('"%s" for a tablet that is already signed out, with a new pulse of %s', (action, text, kind) => {
      const values = typePulse(select(attempted), attempted, text);
      expect(checkAction(action, [attempted], values, SETTINGS)?.kind).toBe(kind);
    });

    it('asks again if the reading changes after the quantity was accepted', () => {
      const due = row({}, 0);
      const count = (values: FormValues, more: Partial<CountForm>) =>
        changeCount(values, 'A', (form) => ({
          ...commitCount(chooseCountIs(typeCount(form, 0, 'Adjust_Qty', '2'), 'Correct'), SETTINGS),
          ...more,
        }));
      const accepted = count(typePulse(select(due), due, '90'), { acceptedTotal: 2 });
      expect(checkAction('Given', [due], accepted, SETTINGS)).toBeUndefined();
      expect(getSpecialRecItemValues(due, formOf(accepted, 'A'), SETTINGS).Quantity_Given).toBe('2');
      expect(checkAction('Given', [due], typePulse(accepted, due, '50'), SETTINGS)?.kind).toBe('countQuantity');
    });

    it('is counted when it is taken if a reading stopped an earlier attempt', () => {
      const held = row({ Is_Attempted: true }, 0);
      expect(formOf(select(held), 'A').count).toMatchObject({ isReadOnly: false, rows: [{ Adjust_Qty: '' }] });
    });
  });

  it.each([
    ['can be corrected if the caregiver typed it', { Most_Current: false }, false],
    ['stays locked if the log has its balance', { Most_Current: true }, true],
  ])('after it was given: its prescription number %s', (_name, logged, countSetup) => {
    const log = [entry('R1', 0), { ...entry('R9', 29), ...logged }];
    const summary = {
      NC_PrescriptionNum_var: 'R9',
      NC_QtyGiven_var: 1,
      NC_QtyRemain_var: '29',
      CountIs_var: 'Correct',
    };
    const given = { ...counted(log), Given: true, MoreData_ob: { NarcCountData: summary } };
    expect(open(given)).toMatchObject({ isReadOnly: false, countSetup, rows: [{ Rx_Number: 'R9' }] });
  });

  it('can be given if it was poured from a supply without a prescription number, and the office has closed it since', () => {
    const log = [
      { ...entry('', 27), Most_Current: false },
      { ...entry('R9', 5), Most_Current: false },
      entry('R2', 30),
    ];
    const summary = { NC_PrescriptionNum_var: '', NC_QtyGiven_var: 1, NC_QtyRemain_var: '27', CountIs_var: 'Correct' };
    const fromBoth = { RxCount: 2, NC_PrescriptionNum_var2: 'R9', NC_QtyGiven_var2: 1, NC_QtyRemain_var2: '5' };
    for (const NarcCountData of [summary, { ...summary, ...fromBoth }]) {
      const poured = { ...counted(log), Is_Poured: true, MoreData_ob: { NarcCountData } };
      expect(checkAction('Given', [poured], select(poured), SETTINGS)).toBeUndefined();
    }
  });

  it.each<[string, CommunitySettings, object, entered: number]>([
    ['typed', typed, {}, 8],
    ['calculated', SETTINGS, { CountIs_var: 'Incorrect', Corr_ActualRemaining_var: '7' }, 7],
  ])(
    'keeps the signed count, even if its %s balance has been corrected since then',
    (_how, settings, more, entered) => {
      const logged = { ...entry('R1', 8), Previous_Remaining: 9, Med_Delivery_UUID: 'D', Count_Is: 'Incorrect' };
      const summary = {
        NC_PrescriptionNum_var: 'R1',
        NC_QtyGiven_var: 1,
        NC_QtyRemain_var: '8',
        Wasted_cb: 0,
        ...more,
      };
      const poured = { ...counted([logged]), UUID: 'D', Is_Poured: true, MoreData_ob: { NarcCountData: summary } };
      expect(countRowsOf(open(poured, settings), settings, 'E1')).toMatchObject([
        { Previous_Remaining: 9, Qty_Remaining: 8, Entered_Remaining: entered, Count_Is: 'Incorrect' },
      ]);
    },
  );

  it.each([
    [-1, { Given: true, Given_or_Recorded_Person_ID: 'E1' }],
    [-1, { Is_Poured: true, Poured_Employee_ID: 'E1', Given_or_Recorded_Person_ID: 'E2' }],
    // A colleague poured two tablets, and then this caregiver recorded one as refused. The server still reports the dose
    // as poured by the colleague, so only the quantity shows which entry to continue.
    [-2, { Is_Poured: true, Poured_Employee_ID: 'E2', Given_or_Recorded_Person_ID: 'E1', isLastActionheld: true }],
  ])(
    "continues the caregiver's own entry in the log, not a colleague's entry of %i for the same dose: %o",
    (Adjust_Qty, done) => {
      const own = { ...entry('R1', 27), Med_Delivery_UUID: 'D', Adjust_Qty: -1, UUID: 'OWN', Emp_ID: 'E1' };
      const colleagues = { ...own, UUID: 'COLLEAGUE', Emp_ID: 'E2', Adjust_Qty };
      const NarcCountData = { NC_PrescriptionNum_var: 'R1', NC_QtyGiven_var: 1, CountIs_var: 'Correct', Wasted_cb: 0 };
      const corrected = [
        [own, colleagues],
        [colleagues, own],
      ].map((log) =>
        countRowsOf(open({ ...counted(log), UUID: 'D', ...done, MoreData_ob: { NarcCountData } }), SETTINGS, 'E1'),
      );
      expect(corrected).toMatchObject([[{ UUID: 'OWN' }], [{ UUID: 'OWN' }]]);
    },
  );

  describe('from the same supply as another dose', () => {
    const log = [entry('R1', 10)];
    const first = counted(log, { Specific_Quantity: 1 });
    const second = { ...first, Unique_Id: 'B' };
    const both = [first, second];
    /** Returns what the form shows for each dose: the remaining quantity, and whether it is correct. */
    const remaining = (values: FormValues) =>
      Object.values(values.rows).map(({ count }) => [count?.rows[0]?.Qty_Remaining, count?.Count_Is]);
    const answer = (values: FormValues, id: string, rows = both): FormValues =>
      withSelection(
        changeCount(values, id, (count) => chooseCountIs(count, 'Correct')),
        rows,
        RULES,
      );

    it('starts from the balance that the other dose leaves, and must be counted again if that changes', () => {
      const open = select(...both);
      expect(remaining(open)).toEqual([
        ['9', ''],
        ['8', ''],
      ]);
      const done = answer(answer(open, 'A'), 'B');
      expect(remaining(withSelection(done, [second], RULES))).toEqual([['9', '']]);
      const two = changeCount(done, 'A', (count) => typeCount(count, 0, 'Adjust_Qty', '2'));
      expect(remaining(takeCountsOver('Given', both, two, SETTINGS))).toEqual([
        ['8', 'Correct'],
        ['7', ''],
      ]);
      // The balance has changed because another dose from the same packet was removed as an error.
      const changed = both.map((row) => ({ ...row, ...counted([entry('R1', 11)]), Unique_Id: row.Unique_Id }));
      expect(remaining(withSelection(done, changed, RULES)).map(([, Count_Is]) => Count_Is)).toEqual(['', '']);
    });

    it.each([{ Given: true }, { Is_Poured: true }])('keeps its count if it was already recorded: %j', (state) => {
      const logged = { ...entry('R1', 9), Previous_Remaining: 10, Med_Delivery_UUID: 'D' };
      const NarcCountData = { NC_PrescriptionNum_var: 'R1', NC_QtyGiven_var: 1, CountIs_var: 'Correct', Wasted_cb: 0 };
      const due = counted([logged], { Specific_Quantity: 1 });
      const recorded = { ...due, ...state, Unique_Id: 'B', UUID: 'D', MoreData_ob: { NarcCountData } };
      expect(remaining(select(due, recorded))).toEqual([
        ['8', ''],
        ['9', 'Correct'],
      ]);
      expect(remaining(select(recorded, due))).toEqual([
        ['9', 'Correct'],
        ['8', ''],
      ]);
    });

    it('must be signed again if its balance changes after the witness has signed', () => {
      const rows = both.map((row) => ({
        ...row,
        Medication_Detail: { ...row.Medication_Detail, SecondSig_Validation: true },
      }));
      const counted = answer(answer(select(...rows), 'A', rows), 'B', rows);
      const signed = signRow(counted, 'B', checkSignature('sam', 'two', RULES));
      const witness = (values: FormValues) => formOf(values, 'B').validSecondSignature?.state;
      expect(witness(withSelection(signed, rows, RULES))).toBe('valid');
      const two = changeCount(signed, 'A', (count) => typeCount(count, 0, 'Adjust_Qty', '2'));
      expect(witness(withSelection(two, rows, RULES))).toBe('empty');
    });

    it('ignores the other dose if it is refused without a count', () => {
      const values = answer(select(...both), 'B');
      const refused = takeCountsOver('NotGiven', both, values, SETTINGS);
      expect(remaining(refused)[1]).toEqual(['9', '']);
      expect(checkAction('NotGiven', both, refused, SETTINGS)).toMatchObject({ Unique_Id: 'B', field: 'Count_Is' });
      expect(remaining(answer(answer(refused, 'B'), 'A'))[1]).toEqual(['8', '']);
    });

    it('is distinguished from the other dose by its time', () => {
      const due = (Unique_Id: string, time: string, Scheduled_Date = '2026-12-20') => {
        const start = `2026-12-20T${time}:00.000Z`;
        const row = { Unique_Id, Scheduled_Date, SchStartDT: start, SchEndDT: start };
        return { ...row, Medication_Detail: { Medication: 'Morphine' } };
      };
      const [early, late, before] = [due('A', '08:00'), due('B', '12:00'), due('C', '08:00', '2026-12-19')];
      const names = (...rows: MedPassItem[]) => rows.map((row) => doseName(row, rows, SETTINGS));
      expect(names(early)).toEqual(['Morphine']);
      expect(names(early, late)).toEqual(['Morphine 8:00 AM', 'Morphine 12:00 PM']);
      expect(names(early, before)).toEqual(['Morphine 12/20/26 8:00 AM', 'Morphine 12/19/26 8:00 AM']);
    });
  });

  it('accepts only valid quantities', () => {
    const count = open(counted([entry('R1', 10)], { Specific_Or_Adjustable_Qty: '' }));
    const after = ['1', '1.25', '1.234', '1001', '1..', '-2'].map(
      (text) => typeCount(typeCount(count, 0, 'Adjust_Qty', '3'), 0, 'Adjust_Qty', text).rows[0]?.Adjust_Qty,
    );
    expect(after).toEqual(['1', '1.25', '3', '3', '3', '2']);
    expect(typeCount(count, 0, 'Entered_Remaining', '1200.5').rows[0]?.Entered_Remaining).toBe('1200.5');
  });

  it.each<[CountField, string, CommunitySettings]>([
    ['Adjust_Qty', '1/2', SETTINGS],
    ['Entered_Remaining', '38 1/2', SETTINGS],
    ['Entered_Remaining', '3e8', SETTINGS],
    ['Entered_Remaining', '1,250', SETTINGS],
    ['Qty_Remaining', '38 1/2', typed],
  ])('rejects %s "%s" typed key by key, and never reads it as another number', (field, text, settings) => {
    const row = counted([entry('R1', 40)], { Specific_Or_Adjustable_Qty: 'Adjustable' });
    let count = chooseCountIs(typeCount(open(row, settings), 0, 'Adjust_Qty', '1'), 'Incorrect');
    if (field === 'Adjust_Qty') count = typeCount(count, 0, field, '');
    for (const sign of text) count = typeCount(count, 0, field, `${count.rows[0]?.[field] ?? ''}${sign}`);
    expect(countFault(commitCount(count, settings), settings)?.field).toBe(`${field}_0`);
  });
});

it.each<[RecordAction, MedPassItem, (string | undefined)[]]>([
  ['Given', {}, ['count', 'signature', 'countQuantity', 'signature']],
  ['Poured', {}, ['count', 'signature', 'countQuantity', 'signature']],
  ['Attempted', {}, [undefined, 'countQuantity', 'countQuantity', 'signature']],
  ['NotGiven', {}, [undefined, 'countQuantity', 'countQuantity', 'signature']],
  ['NotGiven', { Is_Poured: true }, [undefined, 'countQuantity', 'countQuantity', undefined]],
])('"%s" checks the count, the witness and the quantity of a controlled drug: %j', (action, state, problems) => {
  const order = { SecondSig_Validation: true, NarcoticCount_Include: true, Specific_Or_Adjustable_Qty: 'Adjustable' };
  const log = [{ UUID: 'C', Rx_Number: 'R1', Qty_Remaining: 28, Most_Current: true }];
  const row = dose('A', { ...order, Med_Count_Log: log }, state);
  const untouched = select(row);
  const counted = changeCount(untouched, 'A', (count) =>
    commitCount(chooseCountIs(typeCount(count, 0, 'Adjust_Qty', '2'), 'Correct'), SETTINGS),
  );
  const sign = (values: FormValues) => signRow(values, 'A', checkSignature('sam', 'two', RULES));
  const accepted = changeCount(counted, 'A', (count) => ({ ...count, acceptedTotal: 2 }));
  const steps = [untouched, counted, sign(counted), accepted, sign(accepted)];
  const found = steps.map((values) => checkAction(action, [row], values, SETTINGS)?.kind);
  expect(found).toEqual([...problems, undefined]);
});

it.each([
  ['', '', 'Please enter the Verified By Login Name and Password for this delivery.'],
  ['nobody', 'two', 'No Matching employee found.'],
  ['Dana', 'one', 'The Login Name matches the current user and cannot be used for the 2nd person. Please try again.'],
  ['sam', '', 'Please enter Password for this delivery.'],
  ['sam', 'one', 'Password does not match.'],
  ['lee', 'any', 'Password does not match.'],
  [' SAM ', 'two', ''],
])('the second signature "%s" with "%s"', (login, password, message) => {
  const signature = checkSignature(login, password, RULES);
  expect(signatureFault(signature)).toBe(message);
  expect(JSON.stringify(signature)).not.toMatch(/"(one|two)"/);
  // Only a valid signature contains the employee.
  const { SecondSig_Employee_ID, VerifiedBy_UserID_var, VerifiedBy_NameTitle_var } = signature;
  expect([SecondSig_Employee_ID, VerifiedBy_UserID_var, VerifiedBy_NameTitle_var]).toEqual(
    message === '' ? ['E2', 'E2', 'Hill Sam,RN'] : ['', undefined, undefined],
  );
});

it('a former employee cannot be the witness', () => {
  const employees = RULES.employees.map((row) => ({ ...row, Inactive: row.ID === 'E2' }));
  expect(checkSignature('sam', 'two', { ...RULES, employees }).state).toBe('unknown');
});

it.each([
  { userName: 'DANA', ID: '' },
  { userName: '', ID: 'E1' },
])('nobody can witness their own dose: %j', (currentUser) => {
  expect(checkSignature('dana', 'one', { ...RULES, currentUser }).state).toBe('own');
});

it.each([
  ['dana', 'E1', 'E2'],
  ['sam', 'E2', ''],
])('keeps the witness of a refusal, unless the witness gives the dose: %s gives it', (userName, ID, witness) => {
  const kept = { NarcCountData: { NC_QtyGiven_var: 1, Wasted_cb: 0 } };
  const row = dose(
    'A',
    { SecondSig_Validation: true, NarcoticCount_Include: true },
    { isLastActionheld: true, MoreData_ob: kept, SecondSig_Employee_ID: 'E2' },
  );
  const values = withSelection(EMPTY_FORM, [row], { ...RULES, currentUser: { userName, ID } });
  expect(formOf(values, 'A').validSecondSignature?.SecondSig_Employee_ID).toBe(witness);
});

it('the witness has to sign again after a long pause', () => {
  const row = dose('A', { SecondSig_Validation: true });
  const signed = signRow(select(row), 'A', checkSignature('sam', 'two', RULES));
  expect(checkAction('Given', [row], signed, SETTINGS)).toBeUndefined();
  expect(checkAction('Given', [row], withoutReadings(signed, [row], RULES), SETTINGS)?.kind).toBe('signature');
});

it.each<[string, boolean, (values: FormValues) => FormValues]>([
  [
    'the counted quantity changes',
    true,
    (form) => changeCount(form, 'A', (count) => typeCount(count, 0, 'Adjust_Qty', '3')),
  ],
  [
    'the count is incorrect after all',
    true,
    (form) => changeCount(form, 'A', (count) => chooseCountIs(count, 'Incorrect')),
  ],
  ['the quantity given changes', true, (form) => typeQuantityGiven(form, 'A', '3')],
  ['the amount changes', true, (form) => typeSpecific(form, 'A', 'Amount', '40')],
  [
    'the count is only confirmed again',
    false,
    (form) => changeCount(form, 'A', (count) => chooseCountIs(count, 'Correct')),
  ],
  [
    'the caregiver only leaves a field',
    false,
    (form) => changeCount(form, 'A', (count) => commitCount(count, SETTINGS)),
  ],
])('whether the witness has to sign again if %s: %s', (_what, isAgain, change) => {
  const row = dose('A', {
    ...{ SecondSig_Validation: true, NarcoticCount_Include: true, Specific_Or_Adjustable_Qty: 'Adjustable' },
    Med_Count_Log: [{ UUID: 'C', Rx_Number: 'R1', Qty_Remaining: 28, Most_Current: true }],
  });
  const counted = changeCount(select(row), 'A', (count) =>
    commitCount(typeCount(count, 0, 'Adjust_Qty', '1'), SETTINGS),
  );
  const signed = signRow(counted, 'A', checkSignature('sam', 'two', RULES));
  // Answering "Count Is" after the witness has signed doesn't require a new signature.
  const confirmed = changeCount(signed, 'A', (count) => chooseCountIs(count, 'Correct'));
  expect(formOf(change(confirmed), 'A').validSecondSignature?.state).toBe(isAgain ? 'empty' : 'valid');
});

it.each<[RecordAction, boolean, 'signature' | undefined]>([
  ['Given', false, 'signature'],
  ['Attempted', false, undefined],
  ['NotGiven', false, undefined],
  ['Attempted', true, 'signature'],
  ['NotGiven', true, 'signature'],
])('a second signature without a password blocks "%s" (counted dose: %s): %s', (action, isCounted, kind) => {
  const row = dose('A', {
    SecondSig_Validation: true,
    NarcoticCount_Include: isCounted,
    Med_Count_Log: [{ UUID: 'C' }],
  });
  const values = signRow(select(row), 'A', checkSignature('sam', '', RULES));
  expect(checkAction(action, [row], values, SETTINGS)?.kind).toBe(kind);
});
