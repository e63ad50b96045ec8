import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import {
  followCommunityClock,
  getCurrentTimeAsCommunityTimeZone,
  getMinOffsetWithDaylight,
  getUTCMinOffset,
} from './communityClock';
import { formatDate, parseDate, readDate } from './dateFormat';
import {
  convertISODateToDtTm,
  getDateTimeFromISO,
  getDateTimeInCommunityFormat,
  getFormattedServiceTimeFromString,
  getHourAndMinute_24,
  removeLeadingZeros,
} from './dateTexts';
import { getCurrentDateTime, getCurrentDTinOrgTimeZone, getTodaysDate, getTodaysDateTime } from './dateUtils';
import { processValues } from './processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from './settingsStore';
import { readWall } from './wallClock';

const ZONES = ['America/New_York', 'Asia/Tokyo', 'UTC'];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  processValues.Time_Use_Military_Format = undefined;
});

describe.each(ZONES)('on a device in %s', (zone) => {
  beforeEach(() => {
    process.env.TZ = zone;
  });

  it.each([
    ['in the morning', 'E', '2024-03-05T14:00:00.400Z', '2024-03-05 09:00:00', '03/05/2024 09:20:00 AM'],
    ['across midnight', 'E', '2024-03-06T04:50:00Z', '2024-03-05 23:50:00', '03/06/2024 12:10:00 AM'],
    [
      'across the hour that is skipped in spring',
      'E',
      '2024-03-10T06:50:00Z',
      '2024-03-10 01:50:00',
      '03/10/2024 03:10:00 AM',
    ],
    ['in the hour that repeats in fall', 'E', '2024-11-03T06:45:00Z', '2024-11-03 01:45:00', '11/03/2024 02:05:00 AM'],
    [
      'in a zone without daylight-saving time',
      'AZ',
      '2024-03-10T06:50:00Z',
      '2024-03-09 23:50:00',
      '03/10/2024 12:10:00 AM',
    ],
  ])("continues the community's time %s", (_name, timeZone, chosen, communityDT, shown) => {
    vi.setSystemTime(new Date(chosen));
    const DateTimeOnSelection = formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss');
    vi.setSystemTime(new Date(Date.now() + 20 * 60_000));
    expect(getCurrentTimeAsCommunityTimeZone({ timeZone, communityDT, DateTimeOnSelection })).toBe(shown);
  });

  it.each([
    ['2024-07-01T13:00:00Z', 0],
    ['2024-07-01T18:00:00Z', 0],
    ['2024-07-01T13:00:00-05:00', 0],
    ['2024-07-01T14:00:00-04:00', 0],
    ['2024-07-01T18:00:00+00:00', 0],
    ['2024-07-01T13:00:00Z', 61],
    ['2024-07-01T13:00:00Z', -61],
    ['2024-07-01T18:00:00Z', 61],
    ['2024-07-01T18:00:00Z', -61],
  ])(
    'reads %s as the time of a community in Chicago, on a device whose clock is %s minutes ahead',
    (communityDT, ahead) => {
      const selectedAt = Date.parse('2024-07-01T18:00:00Z') + ahead * 60_000;
      vi.setSystemTime(selectedAt + 20 * 60_000);
      const community = { timeZone: 'C', communityDT, selectedAt };
      expect(getCurrentTimeAsCommunityTimeZone(community)).toBe('07/01/2024 01:20:00 PM');
    },
  );

  it.each([
    ['C', '2024-07-01T18:00:41Z', '2024-07-01 13:00:00'],
    ['C', '2024-01-15T18:00:41Z', '2024-01-15 12:00:00'],
    ['AZ', '2024-07-01T18:00:00Z', '2024-07-01 11:00:00'],
    ['HST', '2024-07-01T05:00:00Z', '2024-06-30 19:00:00'],
  ])("returns an organization's local time: zone %s at %s", async (code, instant, orgTime) => {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ORGANIZATION_TIMEZONE, code);
    vi.setSystemTime(new Date(instant));
    expect(await getCurrentDTinOrgTimeZone()).toEqual({ orgTime, orgTimezone: code });
  });

  it.each(['2024-01-15T12:00:00Z', '2024-07-15T12:00:00Z'])(
    'calculates "When" minutes from the wall clock at %s',
    (instant) => {
      vi.setSystemTime(new Date(instant));
      expect(getUTCMinOffset('1990-01-01 00:00:59')).toBe(0);
      expect(getUTCMinOffset('01/02/1990 12:00 AM')).toBe(1440);
      expect(getUTCMinOffset('2024-07-03 14:05')).toBe(18_147_725);
    },
  );

  it.each([
    ['Eastern Daylight Time', 0],
    ['EDT', 60],
  ])('adds an hour to "When" minutes only if the zone has a short daylight-saving label: %s', (label, added) => {
    vi.setSystemTime(new Date('2024-07-15T12:00:00Z'));
    vi.spyOn(Date.prototype, 'toString').mockReturnValue(`Mon Jul 15 2024 08:00:00 GMT-0400 (${label})`);
    const wallClock = '2024-07-15 08:00:00';
    expect(getMinOffsetWithDaylight(wallClock) - getUTCMinOffset(wallClock)).toBe(added);
  });

  it("formats times in the selected community's zone, or in the device's if none is selected", async () => {
    vi.setSystemTime(new Date('2024-03-05T17:00:00Z'));
    const times = async (): Promise<string[]> => [
      await getTodaysDateTime(),
      await getTodaysDate(),
      await getCurrentDateTime(),
    ];
    const DateTimeOnSelection = formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss');
    const selectedCommunity = { communityDT: '2024-03-04 21:05:00', DateTimeOnSelection };
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify({ selectedCommunity }));
    expect(await times()).toEqual(['2024-03-04 21:05:00', '2024-03-04', '2024-3-4$ 9:05 PM']);
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, null);
    expect((await times())[0]).toBe(formatDate(new Date(), 'YYYY-MM-DD HH:mm:ss'));
  });

  it.each([
    ['2024-03-05T14:30:00.0Z', { date: '03/05/2024', time: '02:30 PM' }],
    ['2024-03-05T00:30:00.12Z', { date: '03/05/2024', time: '12:30 AM' }],
    ['2024-03-10T02:30:00.000Z', { date: '03/10/2024', time: '02:30 AM' }],
    ['', { date: '', time: '' }],
  ])('shows the time in %j without converting its zone', (text, shown) => {
    expect(getDateTimeFromISO(text)).toEqual(shown);
    expect(convertISODateToDtTm(text, false)).toEqual(shown);
  });

  it('formats the pass time of a dose', () => {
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
  [
    'in the hour that repeats in fall',
    'New_York',
    '2026-11-01T06:15Z',
    '2026-11-01 01:15',
    '06:15',
    '11/01/2026 01:15:00 AM',
  ],
  [
    'after the community was selected in that hour',
    'New_York',
    '2026-11-01T06:30Z',
    '2026-11-01 01:30',
    '14:00',
    '11/01/2026 08:00:00 AM',
  ],
  [
    'on a device that has moved to another zone',
    'Chicago',
    '2026-12-01T14:00Z',
    '2026-12-01 08:00',
    '15:10',
    '12/01/2026 09:10:00 AM',
  ],
])("shows the community's time %s", (_name, zone, chosen, communityDT, hour, shown) => {
  process.env.TZ = 'America/Los_Angeles';
  const DateTimeOnSelection = formatDate(new Date(chosen), 'MM/DD/YYYY HH:mm:ss');
  const community = { timeZone: 'C', communityDT, DateTimeOnSelection, selectedAt: Date.parse(chosen) };
  process.env.TZ = `America/${zone}`;
  vi.setSystemTime(new Date(`${chosen.slice(0, 10)}T${hour}:00.400Z`));
  expect(getCurrentTimeAsCommunityTimeZone(community)).toBe(shown);
});

it.each<[string, jump: number, underWay: number, shown: string, serverTimes?: readonly [string, string]]>([
  ['is correct, even if the server responds late', 0, 4, '03/05/2026 07:59:00 PM'],
  ['was set forward', 180, 0, '03/05/2026 07:55:00 PM'],
  ['was set back by a day', -1440, 0, '03/05/2026 07:55:00 PM'],
  [
    "was set forward, if the server's time is in UTC",
    360,
    0,
    '03/05/2026 07:55:00 PM',
    ['2026-03-06T01:45:00Z', '2026-03-06T01:55:00Z'],
  ],
  [
    'was set back, if the server\'s time has a trailing "Z"',
    -180,
    0,
    '03/05/2026 07:55:00 PM',
    ['2026-03-05T19:45:00Z', '2026-03-05T19:55:00Z'],
  ],
])("shows the community's time on a device whose clock %s", (_name, jump, underWay, shown, serverTimes) => {
  const [communityDT, laterDT] = serverTimes ?? ['2026-03-05 19:45:00', '2026-03-05 19:55:00'];
  const chosen = Date.parse('2026-03-06T01:45:00Z');
  const community = { timeZone: 'C', communityDT, selectedAt: chosen };
  vi.setSystemTime(chosen + (10 + jump) * 60_000);
  const askedAt = getCurrentTimeAsCommunityTimeZone(community);
  vi.setSystemTime(Date.now() + underWay * 60_000);
  followCommunityClock(community, askedAt, laterDT);
  expect(getCurrentTimeAsCommunityTimeZone(community)).toBe(shown);
  // A community that is selected after the jump uses the device's new time.
  const next = { ...community, communityDT: '2026-03-05 20:00:00', selectedAt: Date.now() };
  expect(getCurrentTimeAsCommunityTimeZone(next)).toBe('03/05/2026 08:00:00 PM');
});

it('calculates the same "When" minutes in a zone that had a different offset in 1970', async () => {
  process.env.TZ = 'Europe/London';
  vi.resetModules();
  const started = await import('./communityClock');
  expect(started.getUTCMinOffset('1990-01-02 00:00')).toBe(1440);
});

it.each([
  ['8:05 PM', '2005'],
  ['12:30 am', '0030'],
  ['10.30 PM', '2230'],
  ['10:30:15 Pm', '2230'],
  ['0930', '0930'],
])('parses the typed time %s as %s', (text, time) => {
  const { sHours = '', sMinutes = '' } = getHourAndMinute_24(text) ?? {};
  expect(sHours + sMinutes).toBe(time);
});

it.each([
  ['12 AM', '12:00 AM', '0000'],
  ['7:05 pm', '07:05 PM', '1905'],
  ['7 Pm', '07:00 PM', '1900'],
  ['08:00:00', '08:00 AM', '0800'],
  ['20:30', '08:30 PM', '2030'],
  ['0800', '', ''],
  ['Lunch', '', ''],
  ['99 PM', '99 PM', '99 PM'],
])('formats the service time %s', (text, shown, military) => {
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
  ['03/05/2414:30:00', 'MM/DD/YYHH:mm:ss', '2024-03-05 14:30'],
])('parses %s with the pattern %s', (text, pattern, read) => {
  expect(formatDate(parseDate(text, pattern), 'yyyy-MM-dd HH:mm')).toBe(read);
});

it('formats short dates', () => {
  expect(formatDate(new Date(2024, 2, 5, 14, 30), 'M/D/YY hh:mm A')).toBe('3/5/24 02:30 PM');
});

it('respects the zone of a text, if it has one', () => {
  expect(readDate('2024-03-05T14:30:00+05:30').toISOString()).toBe('2024-03-05T09:00:00.000Z');
  expect(readDate('2024-03-05 14:30', 'utc').toISOString()).toBe('2024-03-05T14:30:00.000Z');
});

it.each([
  '03/05/2024 00:00:00 02:30 PM',
  '03/05/2024 12:00:00 AM 14:30',
  '2024-03-05T00:00:00.000Z 02:30 PM',
  '2024-03-05 02:30:00 PM',
  '03/05/2024 1430',
  '2024-03-05T14:30:00-06:00',
])('parses %s as 2:30 PM', (text) => {
  expect(readWall(text).toISOString()).toBe('2024-03-05T14:30:00.000Z');
});

it.each([
  ['07:30 AM', '7:30 AM'],
  ['10:05 PM', '10:05 PM'],
  ['000', ''],
])('removes the leading zero: %s becomes "%s"', (text, shown) => {
  expect(removeLeadingZeros(text)).toBe(shown);
});
