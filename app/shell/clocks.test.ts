import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getCurrentTimeAsCommunityTimeZone, getMinOffsetWithDaylight, getUTCMinOffset } from './communityClock';
import { formatDate, parseDate, readDate } from './dateFormat';
import {
  convertISODateToDtTm,
  getDateTimeFromISO,
  getDateTimeInCommunityFormat,
  getFormattedServiceTimeFromString,
} from './dateTexts';
import {
  getCurrentDateTime,
  getCurrentDTinOrgTimeZone,
  getTodayDate,
  getTodaysDateTime,
  getTotalHours,
} from './dateUtils';
import { processValues } from './processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from './settingsStore';

const ZONES = ['America/New_York', 'Asia/Tokyo', 'UTC'];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  processValues.communityTimezoneOffset = undefined;
  processValues.Time_Use_Military_Format = undefined;
});

describe.each(ZONES)('on a device in %s', (zone) => {
  beforeEach(() => {
    process.env.TZ = zone;
  });

  it.each([
    ['09:00 and half an hour', '2024-03-05 09:00:00', 30 * 60 + 15, '03/05/2024 09:30:15 AM'],
    ['over midnight', '2024-03-05 23:50:00', 20 * 60, '03/06/2024 12:10:00 AM'],
    ["through the hour that New York's clocks skip", '2024-03-10 01:50:00', 20 * 60, '03/10/2024 02:10:00 AM'],
  ])('carries the community clock on from %s', (_name, communityDT, seconds, shown) => {
    vi.setSystemTime(new Date('2024-03-05T17:00:00.400Z'));
    const DateTimeOnSelection = formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss');
    vi.setSystemTime(new Date(Date.now() + seconds * 1000));
    expect(getCurrentTimeAsCommunityTimeZone({ communityDT, DateTimeOnSelection })).toBe(shown);
  });

  it('works the community clock out from UTC', () => {
    vi.setSystemTime(new Date('2024-03-05T20:07:00Z'));
    processValues.communityTimezoneOffset = '300';
    expect(getCurrentDateTime()).toBe('2024-3-5$ 3:07 PM');
    vi.setSystemTime(new Date('2024-03-05T04:07:00Z'));
    expect(getTodayDate()).toBe('March 4, 2024');
    processValues.communityTimezoneOffset = '';
    expect(getCurrentDateTime()).toBe('2024-3-5$ 4:07 AM');
  });

  it.each([
    ['C', '2024-07-01T18:00:41Z', '2024-07-01 13:00:00'],
    ['C', '2024-01-15T18:00:41Z', '2024-01-15 12:00:00'],
    ['AZ', '2024-07-01T18:00:00Z', '2024-07-01 11:00:00'],
    ['HST', '2024-07-01T05:00:00Z', '2024-06-30 19:00:00'],
  ])('stamps the time of organisation %s at %s', async (code, instant, orgTime) => {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ORGANIZATION_TIMEZONE, code);
    vi.setSystemTime(new Date(instant));
    expect(await getCurrentDTinOrgTimeZone()).toEqual({ orgTime, orgTimezone: code });
  });

  it('counts When minutes on the wall clock that it reads', () => {
    vi.setSystemTime(new Date('2024-01-15T12:00:00Z'));
    expect(getUTCMinOffset('1990-01-01 00:00:59')).toBe(0);
    expect(getUTCMinOffset('01/02/1990 12:00 AM')).toBe(1440);
    vi.setSystemTime(new Date('2024-07-15T12:00:00Z'));
    // JavaScript spells the zone out, so that its name never has the letters that mark daylight-saving time.
    expect(getMinOffsetWithDaylight('2024-07-15 08:00:00')).toBe(getUTCMinOffset('2024-07-15 08:00:00'));
  });

  it('reads the chosen community for the date and time of a download', async () => {
    vi.setSystemTime(new Date('2024-03-05T17:00:00Z'));
    const DateTimeOnSelection = formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss');
    const selectedCommunity = { communityDT: '2024-03-05 21:15:00', DateTimeOnSelection };
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify({ selectedCommunity }));
    expect(await getTodaysDateTime()).toBe('2024-03-05 21:15:00');
  });

  it.each([
    ['2024-03-05T14:30:00.0Z', { date: '03/05/2024', time: '02:30 PM' }],
    ['2024-03-10T02:30:00.000Z', { date: '03/10/2024', time: '02:30 AM' }],
    ['', { date: '', time: '' }],
  ])('shows the digits of %j as they stand', (text, shown) => {
    expect(getDateTimeFromISO(text)).toEqual(shown);
    expect(convertISODateToDtTm(text, false)).toEqual(shown);
  });

  it('names the pass time of a dose', () => {
    const start = '2024-03-05T08:00:00.000Z';
    expect(getDateTimeInCommunityFormat(true, '0800', start, start)).toEqual({
      passTime: '0800',
      passDate: '2024-03-05',
      pass_time_desc: '0800',
    });
    expect(getDateTimeInCommunityFormat(false, 'Morning', start, '2024-03-05T10:00:00.000Z')).toEqual({
      passTime: 'Morning',
      passDate: '2024-03-05',
      pass_time_desc: 'Morning',
    });
  });
});

it.each([
  ['12 AM', '12:00 AM', '0000'],
  ['7:05 pm', '07:05 PM', '1905'],
  ['20:30', '08:30 PM', '2030'],
  ['0800', '', ''],
  ['Lunch', '', ''],
  ['99 PM', '99 PM', '99 PM'],
])('shows the service time %s', (text, shown, military) => {
  expect(getFormattedServiceTimeFromString(text)).toBe(shown);
  processValues.Time_Use_Military_Format = true;
  expect(getFormattedServiceTimeFromString(text)).toBe(military);
});

it.each([
  ['02/30/2024 10:00 AM', 'MM/DD/YYYY hh:mm A', 'Invalid date'],
  ['2/9/2024 1:05 pm', 'MM/DD/YYYY hh:mm A', '2024-02-09 13:05'],
  ['02/29/2023', 'MM/DD/YYYY', 'Invalid date'],
  ['02/09/2024 13:05 PM', 'MM/DD/YYYY hh:mm A', 'Invalid date'],
  ['0805', 'HHmm', '1970-01-01 08:05'],
])('reads %s by %s', (text, pattern, read) => {
  expect(formatDate(parseDate(text, pattern), 'yyyy-MM-dd HH:mm')).toBe(read);
});

it('reads a text with a zone as the instant that it names', () => {
  expect(readDate('2024-03-05T14:30:00+05:30').toISOString()).toBe('2024-03-05T09:00:00.000Z');
  expect(readDate('2024-03-05 14:30', 'utc').toISOString()).toBe('2024-03-05T14:30:00.000Z');
});

it('rounds half an hour up', () => {
  expect([getTotalHours(5400, 0), getTotalHours(0, 5400)]).toEqual([2, -1]);
});
