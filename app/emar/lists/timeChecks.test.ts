import { expect, it, vi } from 'vitest';

import type { MedPassItem } from '../types';
import { whenOf } from '../../shell/wallClock';
import { prnFrequencyValidation, validateTime } from './timeChecks';

const NOW = '07/03/2026 02:05:50 PM';
const time = { communityDT: NOW, isTimeChanged: false, changedDateTime: '' };
const missed = (more: MedPassItem): MedPassItem => ({ Is_Missed_Held: true, ...more });

it.each<[string, MedPassItem, string | undefined]>([
  ['no warning for a scheduled dose', { Is_Scheduled: true }, undefined],
  ['at its latest minute', missed({ Scheduled_Latest_When: whenOf(NOW) }), 'late'],
  ['before its latest minute', missed({ Scheduled_Latest_When: whenOf(NOW) + 1 }), 'early'],
  ['poured before the administration time', missed({ Is_Poured: true, Poured_When: whenOf(NOW) }), 'late'],
  [
    'poured after the administration time',
    missed({ Is_Poured: true, Poured_When: whenOf(NOW) + 1 }),
    'Administration Time',
  ],
])('warns if a missed dose is recorded outside its time window: %s', (_name, row, expected) => {
  const { isShow, message } = validateTime([row], time, false);
  expect(isShow).toBe(expected !== undefined);
  expect(message).toContain(expected ?? '');
  expect(validateTime([row], time, true).isShow).toBe(false);
});

const last = (Most_Recent_Pass_DateTime: string, PRN_Frequency: number, more: MedPassItem = {}): MedPassItem => ({
  Medication_Detail: { Most_Recent_Pass_DateTime, PRN_Frequency },
  ...more,
});

it.each<[string, MedPassItem, string]>([
  ['never given', last('', 240), ''],
  ['long enough ago', last('2026-07-03 10:05:00', 240), ''],
  ['given later by the clock, without an interval', last('2026-07-03 14:50:00', 0), ''],
  ['90 minutes ago', last('2026-07-03 12:35:40', 240), '2 hours and 29 minutes.'],
  ['an hour to go', last('2026-07-03 13:06:00', 120), '1 hour and 0 minute.'],
  [
    'given by a colleague in the meantime',
    last('2026-07-03 08:00:00', 60, { Given: true, Given_or_Recorded_DT: '2026-07-03T13:50:00.000Z' }),
    '44 minutes.',
  ],
])('an as-needed medication is available only after its interval: %s', (_name, row, expected) => {
  const { isShow, message } = prnFrequencyValidation(row, NOW, {});
  expect(isShow).toBe(expected !== '');
  expect(message.replace('This medication is not available. It will be available in ', '')).toBe(expected);
});

/** On March 8, clocks skip from 2 AM to 3 AM. On November 1, the hour from 1 AM to 2 AM repeats. */
it.each([
  ['03/07/2026 11:00 PM', '03/08/2026 03:59 AM', '1 minute.'],
  ['03/07/2026 11:00 PM', '03/08/2026 04:00 AM', ''],
  ['03/08/2026 01:30 AM', '03/08/2026 06:00 AM', '30 minute'],
  ['10/31/2026 11:00 PM', '11/01/2026 02:00 AM', ''],
  ['11/01/2026 01:30 AM', '11/01/2026 05:29 AM', '1 minute.'],
  ['11/01/2026 01:10 AM', '11/01/2026 01:50 AM', '3 hours and 20 minutes.'],
  ['11/01/2026 01:50 AM', '11/01/2026 01:10 AM', '3 hours and 40 minutes.'],
  ['11/01/2026 01:10 AM', '11/01/2026 12:50 AM', '5 hours and 20 minutes.'],
])('4 hours after %s it is available at %s: "%s"', (given, now, expected) => {
  for (const zone of ['Asia/Tokyo', 'America/New_York']) {
    vi.stubEnv('TZ', zone);
    const { message } = prnFrequencyValidation(last(given, 240), now, { timeZone: 'E' });
    expect(message).toContain(expected);
    expect(message === '').toBe(expected === '');
  }
  vi.unstubAllEnvs();
});
