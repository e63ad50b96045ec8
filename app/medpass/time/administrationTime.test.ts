import { expect, it } from 'vitest';

import type { ShiftProvider } from '../../emar/types';
import {
  canBeSaved,
  chosenTime,
  earlierTime,
  laterTime,
  mayBeEarlier,
  mayBeLater,
  startTimeChoice,
  typeTime,
} from './administrationTime';

const open = (time: string, start = '07:00 AM', isMilitary = false) =>
  startTimeChoice(
    `03/05/2026 ${time}`,
    '03/05/2026 10:07:30 AM',
    { Shift_Start: start, Schedule: { Start_Date: '03/05/2026' } } as ShiftProvider,
    { Med_Passing_Mnts_Before: 30 },
    isMilitary,
  );

it.each([
  [chosenTime(laterTime(open('10:03:00 AM'))), '03/05/2026 10:07'],
  [chosenTime(laterTime(open('09:58:00 AM'))), '03/05/2026 10:03'],
  [chosenTime(earlierTime(open('06:33:00 AM'))), '03/05/2026 06:30'],
])('the arrows stop at the present and before the shift: %s', (time, expected) => {
  expect(time).toBe(expected);
});

it('the arrows end where the shift and the present do, also on the day before', () => {
  expect([mayBeLater(open('10:07:00 AM')), mayBeEarlier(open('06:30:00 AM'))]).toEqual([false, false]);
  const night = open('12:05:00 AM', '12:15 AM');
  expect(chosenTime([1, 2, 3, 4].reduce(earlierTime, night))).toBe('03/04/2026 23:45');
});

it.each([
  ['9:30 AM', false, true],
  ['0930', true, true],
  ['2400', true, false],
  ['10:30 AM', false, false],
  ['06:00 AM', false, false],
  ['soon', false, false],
])('"%s" can be saved: %s %s', (text, isMilitary, expected) => {
  expect(canBeSaved(typeTime(open('10:00:00 AM', '07:00 AM', isMilitary), text))).toBe(expected);
});
