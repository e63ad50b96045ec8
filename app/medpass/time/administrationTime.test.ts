import { expect, it } from 'vitest';

import type { ShiftProvider } from '../../emar/types';
import {
  atTime,
  canBeSaved,
  chosenTime,
  earlierTime,
  laterTime,
  mayBeEarlier,
  mayBeLater,
  startTimeChoice,
  timeMessage,
  typeTime,
} from './administrationTime';

const open = (time: string, start = '07:00 AM', isMilitary = false, [startDate, now] = ['03/05/2026', '10:07:30 AM']) =>
  startTimeChoice(
    `03/05/2026 ${time}`,
    `03/05/2026 ${now}`,
    { Shift_Start: start, Schedule: { Start_Date: startDate } } as ShiftProvider,
    { Med_Passing_Mnts_Before: 30 },
    isMilitary,
  );

it.each([
  [chosenTime(laterTime(open('10:03:00 AM'))), '03/05/2026 10:07'],
  [chosenTime(laterTime(open('09:58:00 AM'))), '03/05/2026 10:03'],
  [chosenTime(earlierTime(open('06:33:00 AM'))), '03/05/2026 06:30'],
])('the arrows stop at the current time and at the earliest time of the shift: %s', (time, expected) => {
  expect(time).toBe(expected);
});

it('the arrows are disabled at both limits, and go back past midnight', () => {
  expect([mayBeLater(open('10:07:00 AM')), mayBeEarlier(open('06:30:00 AM'))]).toEqual([false, false]);
  const night = open('12:05:00 AM', '12:15 AM');
  expect(chosenTime([1, 2, 3, 4].reduce(earlierTime, night))).toBe('03/04/2026 23:45');
});

it.each([
  ['9:30 AM', false, ''],
  ['9:30 AM ', false, ''],
  ['0930', true, ''],
  ['2400', true, 'Please insert correct time format'],
  ['10:30 AM', false, 'The Passing Time must be within the Provider Shift time.'],
  ['06:00 AM', false, 'The Passing Time must be within the Provider Shift time.'],
  ['soon', false, 'Please insert correct time format'],
])('"%s" can be saved or shows an error (24-hour clock: %s)', (text, isMilitary, expected) => {
  const typed = typeTime(open('10:00:00 AM', '07:00 AM', isMilitary), text);
  expect([canBeSaved(typed), timeMessage(typed)]).toEqual([expected === '', expected]);
});

it.each([
  ['11:40 PM', '03/04/2026 23:40', true],
  ['12:10 AM', '03/05/2026 00:10', true],
  // 9:00 PM is still in the future today, and yesterday it was before the shift.
  ['9:00 PM', '03/05/2026 21:00', false],
])('after midnight, "%s" means the last such time during the shift', (text, time, isSaved) => {
  const night = open('12:20:00 AM', '10:00 PM', false, ['03/04/2026', '12:30:00 AM']);
  const [typed, again] = [typeTime(night, text), typeTime(typeTime(night, '11:55 PM'), text)];
  expect([chosenTime(typed), canBeSaved(typed), canBeSaved(again)]).toEqual([time, isSaved, isSaved]);
});

it('a time that occurred twice during a long shift is accepted only with AM or PM', () => {
  const evening = atTime(open('10:00:00 AM'), '03/05/2026 06:50:00 PM');
  expect(['6:30', '7:00', '9:30', '6:30 PM'].map((text) => canBeSaved(typeTime(evening, text)))).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
