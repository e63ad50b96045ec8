import { expect, it } from 'vitest';

import { filterServiceProviderListByShiftTime, getShiftText } from './providerLists';

const provider = (Shift_Begin_Time: string, Shift_End_Time: string, Name = 'Care') => ({
  Code: Name,
  Name,
  Shift_Begin_Time,
  Shift_End_Time,
  Units: '',
});

const YESTERDAY = '2026-03-04';
const TODAY = '2026-03-05';

it.each([
  ['07:00 AM', '03:00 PM', '05:59:59 AM', undefined],
  ['07:00 AM', '03:00 PM', '06:00:00 AM', TODAY],
  ['07:00 AM', '03:00 PM', '04:00:00 PM', TODAY],
  ['07:00 AM', '03:00 PM', '04:00:01 PM', undefined],
  ['10:00 PM', '06:00 AM', '03:00:00 AM', YESTERDAY],
  ['10:00 PM', '06:00 AM', '07:00:00 AM', YESTERDAY],
  ['10:00 PM', '06:00 AM', '08:00:00 AM', undefined],
  ['10:00 PM', '06:00 AM', '09:30:00 PM', TODAY],
  ['12:00 AM', '12:00 AM', '12:10:00 AM', TODAY],
  ['12:00 AM', '12:00 AM', '11:50:00 PM', TODAY],
  ['07:00 AM', '07:00 AM', '05:00:00 AM', YESTERDAY],
  ['07:00 AM', '07:00 AM', '05:00:00 PM', TODAY],
  ['', '03:00 PM', '10:00:00 AM', undefined],
])('a service shift from "%s" to "%s" is listed at %s with the date %s', (begin, end, time, day) => {
  const [listed] = filterServiceProviderListByShiftTime([provider(begin, end)], `03/05/2026 ${time}`);
  expect(listed?.scheduleDate).toBe(day);
});

it('sorts service providers by name, case-insensitively', () => {
  const names = ['beta', 'Gamma', 'Alpha'].map((name) => provider('07:00 AM', '03:00 PM', name));
  const listed = filterServiceProviderListByShiftTime(names, '03/05/2026 10:00:00 AM');
  expect(listed.map(({ Name }) => Name)).toEqual(['Alpha', 'beta', 'Gamma']);
});

it('formats a shift in the community’s 12- or 24-hour format', () => {
  const shift = { Shift_Start: '07:00 AM', Shift_End: '10:30 PM' };
  expect([getShiftText(shift, false), getShiftText(shift, true)]).toEqual(['7:00 AM to 10:30 PM ', '0700 to 2230 ']);
});
