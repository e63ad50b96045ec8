import { expect, it } from 'vitest';

import { dueTime } from '../../emar/lists/rowTexts';
import { givenText, previousPass, resultText } from './listTexts';

const MORNING = '2026-03-05T08:05:00.000Z';
const NOON = '2026-03-05T12:00:00.000Z';

it.each([
  ['a time', '08:05 AM', MORNING, '8:05 AM', '0805'],
  ['a named time', 'Breakfast', MORNING, 'Breakfast', 'Breakfast'],
  ['a range', 'With a meal', NOON, 'With a meal', 'With a meal'],
])('a dose is due at %s', (_name, Pass_Time_Desc, SchEndDT, expected, military) => {
  const row = { SchStartDT: MORNING, SchEndDT, Medication_Detail: { Pass_Time_Desc } };
  expect([dueTime(row, false), dueTime(row, true)]).toEqual([expected, military]);
});

it('an as-needed dose shows when it was given, and its result', () => {
  const row = {
    Given_or_Recorded_DT: MORNING,
    EmployeeInitial: 'LO',
    PRN_Results: 'Effective',
    PRN_Result_When_Display: '3/5/2026 09:05 AM',
    PRN_Recorded_By: '{"Initials_Display":"DN"}',
  };
  expect([givenText(row, false), givenText(row, true)]).toEqual(['3/5/26 8:05 AM LO', '3/5/26 0805 LO']);
  expect([resultText(row, false), resultText(row, true)]).toEqual(['3/5/26 09:05 AM DN', '3/5/26 0905 DN']);
  // Format of a result that was recorded on this device.
  expect(resultText({ ...row, PRN_Result_When_Display: '03/05/2026 09:05:30 AM' }, true)).toBe('3/5/26 0905 DN');
  expect(resultText({ ...row, PRN_Result_When_Display: '' }, false)).toBe('');
});

it('a medication without a previous pass shows none', () => {
  expect([{ prevInfo: 'null' }, {}, { prevInfo: '03/04 8:00 AM LO' }].map(previousPass)).toEqual([
    '',
    '',
    '03/04 8:00 AM LO',
  ]);
});
