import { afterEach, describe, expect, it, vi } from 'vitest';

import { withEarlierReadings } from './earlierReadings';
import {
  createRecordItemData,
  getBpSpecialCondVal,
  isAnyRecordItemOrSecondSignature,
  knownConditions,
} from './recordItemData';
import { getActiveRecordItem, getButtonName, getInterventionNo, getMissedHeldReasonArray } from './recordItems';
import { dateTimeWithFormat, getSchStatus } from '../lists/rowTexts';
import { whenOf } from '../../shell/wallClock';
import type { MedicationDetail, MedPassItem, VitalEntry } from '../types';

function vital(value: string, rule: Partial<VitalEntry['specialCondValues']> = {}): VitalEntry {
  const isSpecialCond = Object.keys(rule).length > 0;
  const specialCondValues = {
    Action: '',
    Notification: '',
    Quantity_To_Give: '',
    FromNum: 0,
    ToNum: 0,
    Quantity_Given: '',
    isInvalidData: false,
    message: '',
    ...rule,
  };
  return { value, isInvalidData: false, message: '', isSpecialCond, specialCondValues };
}
const row = (medication: Partial<MedicationDetail>, more: MedPassItem = {}): MedPassItem => ({
  Unique_Id: 'S',
  ...more,
  Medication_Detail: medication,
});
const recorded = (selected: MedPassItem, form = {}) => {
  const flags = getActiveRecordItem(selected.Medication_Detail);
  const { Record, Record_Items, Res_Vitals_UUID, MoreData_ob } = createRecordItemData<MedPassItem>(
    flags,
    {},
    selected,
    form,
  );
  return { Record: JSON.parse(Record ?? '') as object, Record_Items, Res_Vitals_UUID, MoreData_ob };
};

it('a range ends at 0 only if the server sends its end as the text "0", and a condition without ranges is dropped', () => {
  const FromNum = [0, 1, 2, 3, 4];
  const empty = { 'Pulse (P)': null, INR: {}, 'Weight (Wt)': { FromNum: [], To: [], Quantity: [] } };
  const conditions = { 'Pain Scale (Pain)': { FromNum, To: ['0', '10', '', 0, false] }, ...empty };
  const expected = { 'Pain Scale (Pain)': { FromNum, To: [true, true, false, false, false] } };
  expect(knownConditions(conditions)).toEqual(expected);
});

describe('what was recorded with a dose', () => {
  it.each([
    ['keeps its time if the form was prefilled with it', '07:45', '14', '2026-03-05T19:45:00.0Z'],
    ['counts as new if the same value was typed again', '07:55', '14', '2026-03-05T19:55:00.0Z'],
    ['counts as new if another value was typed', '07:55', '12', '2026-03-05T19:55:00.0Z'],
  ])('a reading %s', (_name, typed, Value, time) => {
    const Taken = { Given_or_Recorded_DT: '2026-03-05T19:45:00.0Z', Res_Vitals_UUID: 'V' };
    const Record_Items = JSON.stringify({ R: { Value: '14', Taken } });
    const earlier = { Record: '{"R":"14"}', Record_Items, Given_or_Recorded_DT: Taken.Given_or_Recorded_DT };
    const again = { Record: JSON.stringify({ R: Value }), Record_Items: JSON.stringify({ R: { Value } }) };
    const typedAt = { R: `03/05/2026 ${typed}:00 PM` };
    const selected = row({ Record_Respiration: true }, earlier);
    const { Record_Items: items = '' } = withEarlierReadings(again, selected, '2026-03-05T19:55:00.0Z', typedAt);
    expect(JSON.parse(items)).toMatchObject({ R: { Value, Taken: { Given_or_Recorded_DT: time } } });
  });

  it('is keyed by the short names of the items, or by the names defined in the order', () => {
    const selected = row(
      { Record_Blood_Pressure: true, Record_Pulse: true, Record_Site: true, Record_Other: 'Mood', Record_Other_2: '' },
      { Special_Conditions: { Blood_Pressure_Systolic: vital('120'), Pulse: vital('') } },
    );
    const entry = { isInvalidData: false, message: '', Unique_Id: 'S' };
    const form = { S: { Site: { ...entry, value: 'Left arm', srNo: '3' }, Other: { ...entry, value: 'calm' } } };
    const { Record, Res_Vitals_UUID } = recorded(selected, form);
    expect(Record).toEqual({ 'B/P': '120/', Site: '3', Mood: 'calm' });
    expect(Res_Vitals_UUID).toMatch(/^[0-9A-F]{32}$/);
  });

  it.each([
    [{ Record_Amount: true }, { S: { Amount: { value: '2' } } }, { Amt: '2' }],
    [{ Record_Pulse: true, Record_Blood_Pressure: true }, {}, {}],
  ])('creates no vitals record without a vital sign: %j', (medication, form, values) => {
    expect(recorded(row(medication), form)).toMatchObject({ Record: values, Res_Vitals_UUID: undefined });
  });

  it.each([
    ['{}', {}],
    ['{"Wasted_2ndSig":{},"SpecCondResult":{"INR":{}}}', { Wasted_2ndSig: {} }],
  ])('adds the decision from a reading to the extra data %s', (MoreData_ob, others) => {
    const given = { Action: 'None', Quantity_Given: '1', Quantity_To_Give: '1', Notification: '' };
    const selected = row(
      { RecordItems_MoreInfo: '{"Pulse (P)":{}}' },
      { Special_Conditions: { Pulse: vital('50', given) } },
    );
    expect(createRecordItemData<MedPassItem>([], { MoreData_ob }, selected, {}).MoreData_ob).toEqual({
      ...others,
      SpecCondResult: { 'Pulse (P)': { VitalValue: '50', QtyNotMatch: false } },
    });
  });

  it.each([
    ['2', '1', true],
    ['0.5', '.5', false],
  ])('stores the decision with the first condition: %s to give, %s given', (QtyToGive, QtyGiven, QtyNotMatch) => {
    const quantities = { Quantity_To_Give: QtyToGive, Quantity_Given: QtyGiven };
    const given = { Action: 'Give Medication', ...quantities, Notification: 'None' };
    const selected = row(
      { Record_Pulse: true, Record_Weight: true, RecordItems_MoreInfo: '{"Weight (Wt)":{},"Pulse (P)":{},"?":{}}' },
      { Special_Conditions: { Pulse: vital('50', given), Weight: vital('80', given) }, special_RecordItems: given },
    );
    expect(recorded(selected).MoreData_ob).toEqual({
      SpecCondResult: {
        'Weight (Wt)': {
          VitalValue: '80',
          Action: 'Give Medication',
          Notification: 'None',
          ...{ QtyToGive, QtyGiven, QtyNotMatch },
        },
        'Pulse (P)': { VitalValue: '50' },
      },
    });
  });
});

const GIVE = 'Give Medication';
const DONT = 'Do not give Medication';
it.each([
  [
    [GIVE, '2', 'Notify Nurse'],
    [DONT, '1', 'Notify Doctor'],
    [DONT, '0', 'Notify Doctor'],
  ],
  [
    [DONT, '2', 'Notify Doctor'],
    [GIVE, '1', 'Notify Nurse'],
    [DONT, '0', 'Notify Doctor'],
  ],
  [
    [GIVE, '2', 'Notify Nurse'],
    [GIVE, '1', 'Notify Doctor'],
    [GIVE, '2', 'Notify Nurse, Notify Doctor'],
  ],
  [
    [GIVE, '9', 'None'],
    [GIVE, '10', 'Notify Nurse'],
    [GIVE, '10', 'Notify Nurse'],
  ],
  [
    ['', '', ''],
    [DONT, '1', 'None'],
    [DONT, '1', 'None'],
  ],
  [
    ['', '', ''],
    ['None', '0', ''],
    ['None', '0', ''],
  ],
  [
    [GIVE, '1', 'None'],
    ['None', '0', ''],
    [GIVE, '1', 'None'],
  ],
])('the conditions for systolic %j and diastolic %j are combined to %j', (systolic, diastolic, merged) => {
  const rule = ([Action = '', Quantity_To_Give = '', Notification = '']: string[]): VitalEntry =>
    vital('1', { Action, Quantity_To_Give, Notification });
  const { Action, Quantity_To_Give, Notification } = getBpSpecialCondVal({
    Blood_Pressure_Systolic: rule(systolic),
    Blood_Pressure_Diastolic: rule(diastolic),
  });
  expect([Action, Quantity_To_Give, Notification]).toEqual(merged);
});

describe('a selection', () => {
  it.each([
    [{ selectedPrnCount: 1, selectedScheduleCount: 1 }, true, ['', '', 'Poured']],
    [{ selectedPrnCount: 1, selectedScheduleCount: 1 }, false, ['', '', 'Given']],
    [{ selectedMissedHeldCount: 1, selectedScheduleCount: 1 }, false, ['', 'Not Given', 'Given']],
    [{ selectedScheduleCount: 1 }, false, ['Attempted', 'Not Given', 'Given']],
    [{}, false, ['', '', '']],
  ])('of %j in pre-pour %s offers %j', (counts, isPrePour, names) => {
    expect(Object.values(getButtonName(counts, isPrePour))).toEqual(names);
  });

  it('offers reasons for its missed and for its held doses', () => {
    const lists = {
      'Medication Late Entry Reason': { Items: 'Busy\rForgot' },
      'Previously Held Med Given Reason': { Items: 'Back' },
    };
    const missed = { Is_Missed_Held: true, Not_Given_Reason: '' };
    const held = { Is_Missed_Held: true, Not_Given_Reason: 'Away' };
    const reasons = (rows: MedPassItem[]) => Object.values(getMissedHeldReasonArray(rows, lists));
    expect(reasons([missed])).toEqual([['Busy', 'Forgot'], []]);
    expect(reasons([missed, held])).toEqual([['Busy', 'Forgot'], ['Back']]);
    // The reasons stay the same when a held dose that was just given is corrected.
    expect(reasons([{ ...held, Is_Held: true, Not_Given_Reason: '' }])).toEqual([[], ['Back']]);
    expect(reasons([{ Is_Scheduled: true }])).toEqual([[], []]);
  });

  it('opens the form only for the rows that need it', () => {
    const rows = [
      row({ Indicated_For: 'Pain' }, { Unique_Id: 'reason', Is_Prn: true }),
      row({ Indicated_For: 'Pain' }, { Unique_Id: 'plain' }),
      row({ SecondSig_Validation: true }, { Unique_Id: 'signature' }),
      row({ Record_Pulse: true }, { Unique_Id: 'pulse' }),
    ];
    expect(isAnyRecordItemOrSecondSignature(rows, {}).map((key) => key.Unique_Id)).toEqual([
      'reason',
      'signature',
      'pulse',
    ]);
  });
});

it('lists the numbers of the selected interventions, sorted as text', () => {
  expect(getInterventionNo('9-Walk - slowly\r10-Tea')).toBe('10, 9');
});

const ATTEMPTED = { Is_Attempted: true, Attempts_Log: '2026-12-20 08:10:00\tE1\r' };

it.each<[MedPassItem, boolean, string, string]>([
  [{ Is_Attempted: true, Is_Poured: true, isRecentReflection: true }, false, ' : Poured', 'green'],
  [{ Is_Attempted: true, Is_Poured: true }, false, ' : Attempted', '#0078db'],
  [{ ...ATTEMPTED, Is_Poured: true, Poured_When: whenOf('2026-12-20 08:10:00') }, false, ' : Attempted', '#0078db'],
  [{ ...ATTEMPTED, Is_Poured: true, Poured_When: whenOf('2026-12-20 08:11:00') }, false, ' : Poured', 'green'],
  [{ Is_Poured: true, Not_Given_Reason: 'Away' }, false, ': Held', 'red'],
  [{ Is_Not_Given: true, Not_Given_Reason: 'Away' }, false, '08:30 AM DC: Held: Away ', 'red'],
  [{ Is_Not_Given: true, Not_Given_Reason: 'Away' }, true, 'Held', 'red'],
  [{ Given: true }, false, '08:30 AM DC', 'green'],
  [{}, false, '', '#333'],
])('a scheduled row shows the status of %j', (state, isPrePour, text, color) => {
  const recording = { EmployeeInitial: 'DC', Given_or_Recorded_DT: '2026-12-20T08:30:00.000Z' };
  const { statusVal, statusColor } = getSchStatus({ ...recording, ...state }, false, isPrePour);
  expect(statusVal.endsWith(text.trimStart()) && statusColor === color, `${statusVal} ${statusColor}`).toBe(true);
});

describe('the time of a result', () => {
  afterEach(() => {
    vi.unstubAllEnvs();
  });

  it.each([
    ['3/8/2026 02:30 AM', false, '3/8/26 02:30 AM'],
    ['03/08/2026 02:30:09 PM', true, '3/8/26 1430'],
  ])('%s is shown unchanged on a device whose clock skips that hour', (value, isMilitary, text) => {
    vi.stubEnv('TZ', 'America/New_York');
    expect(dateTimeWithFormat(value, 'M/D/YYYY hh:mm A', isMilitary)).toBe(text);
  });
});
