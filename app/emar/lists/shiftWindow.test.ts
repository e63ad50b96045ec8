import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getDates, getProviderDateTime, getShiftRecords } from './shiftWindow';
import type { PrePour } from '../types';
import { diffMinutes, getDateScheduleDateTime, pouredTimeFromWhen, readWall, whenOf } from '../../shell/wallClock';

const BUFFERS = { Med_Passing_Mnts_Before: 30, Med_Passing_Mnts_After: '60' };
const shift = (Shift_Start: string, Shift_End: string) => ({ Shift_Start, Shift_End });
const provider = (Med_Provider_ID: number, start: string, end: string) => ({
  Med_Provider_ID,
  Name: `P${Med_Provider_ID}`,
  ...shift(start, end),
});
const MED_PASS: PrePour = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };

describe('the window of a shift', () => {
  it.each([
    ['7:00 AM', '3:00 PM', '02:00 PM', '20 06:30', '20 15:00'],
    ['7:00 AM', '3:00 PM', '03:00 PM', '20 06:30', '20 16:00'],
    ['10:00 PM', '6:00 AM', '05:00 AM', '19 21:30', '20 06:00'],
    ['10:00 PM', '6:00 AM', '06:30 AM', '19 21:30', '20 07:00'],
    ['10:00 PM', '6:00 AM', '07:00 AM', '19 21:30', '20 07:00'],
    ['10:00 PM', '6:00 AM', '07:01 AM', '20 21:30', '21 07:00'],
    ['10:00 PM', '6:00 AM', '11:00 PM', '20 21:30', '21 07:00'],
    ['7:00 AM', '7:00 AM', '06:00 AM', '19 07:00', '20 07:00'],
    ['7:00 AM', '7:00 AM', '07:00 AM', '20 07:00', '21 07:00'],
    ['7:00 AM', '6:30 AM', '06:00 AM', '19 07:00', '20 06:30'],
    ['7:00 AM', '6:00 AM', '06:29 AM', '19 06:30', '20 07:00'],
    ['7:00 AM', '6:00 AM', '06:30 AM', '20 06:30', '21 07:00'],
    ['7:00 AM', '6:00 AM', '10:00 AM', '20 06:30', '21 07:00'],
    ['12:00 AM', '8:00 AM', '09:00 PM', '20 23:30', '21 09:00'],
    ['00:00', '8:00 AM', '09:00 PM', '19 23:30', '20 09:00'],
    ['12:00 AM', '8:00 AM', '09:00:40 AM', '19 23:30', '20 09:00'],
    ['3:00 PM', '11:30 PM', '11:59 PM', '20 14:30', '21 00:30'],
    ['3:00 PM', '11:30 PM', '12:30:40 AM', '19 14:30', '20 00:30'],
    ['3:00 PM', '11:30 PM', '12:31 AM', '20 14:30', '20 23:30'],
  ])('%s to %s at %s', (start, end, time, from, to) => {
    const window = getProviderDateTime(shift(start, end), `12/20/2026 ${time}`, 30, 60);
    expect([window.shiftStartDate, window.shiftEndDate]).toEqual([`2026-12-${from}`, `2026-12-${to}`]);
  });

  it.each([
    ['03:30 PM', [1, 2]],
    ['04:01 PM', [2]],
    ['11:00 PM', [2, 3]],
    ['05:00 AM', [3]],
  ])('at %s the current providers are %j', (time, ids) => {
    const providers = [
      provider(1, '7:00 AM', '3:00 PM'),
      provider(2, '3:00 PM', '11:00 PM'),
      provider(3, '10:00 PM', '6:00 AM'),
    ];
    const current = getShiftRecords(providers, `12/20/2026 ${time}`, BUFFERS, []);
    expect(current.map((entry) => entry.Med_Provider_ID)).toEqual(ids);
  });

  it('leaves out providers whose shift times are invalid', () => {
    const providers = [provider(1, '7:00 AM', ''), provider(2, 'noon', '3:00 PM')];
    expect(getShiftRecords(providers, '12/20/2026 10:00 AM', BUFFERS, [])).toEqual([]);
  });

  it.each([
    ['begins soon after midnight', '12:10 AM', '8:30 AM', '12/20/2026 11:45 PM'],
    ['began last night', '10:00 PM', '6:00 AM', '12/21/2026 05:00 AM'],
  ])('includes a shift that %s, with the lock of its schedule', (_name, start, end, time) => {
    const schedule = {
      Provider_ID: '4',
      Start_Date: '12/20/2026',
      Checked_Out: false,
      PrePour_Checked_Out: true,
    };
    const [current] = getShiftRecords([provider(4, start, end)], time, BUFFERS, [schedule]);
    expect(current).toMatchObject({ Locked: true, Schedule: schedule });
  });
});

describe('wall-clock times', () => {
  it('differ by whole minutes, with half minutes rounded up', () => {
    const start = readWall('2026-12-20 10:00:00');
    const after = (seconds: number): Date => new Date(start.getTime() + seconds * 1000);
    expect([90, -90, 89, -89].map((seconds) => diffMinutes(start, after(seconds)))).toEqual([2, 1, 1, 1]);
  });

  it.each([
    ['12:30 AM', 0, 30],
    ['12:30', 0, 30],
    ['12:30 PM', 12, 30],
    ['12:30:00', 12, 30],
    ['1230', 12, 30],
    ['7:05 PM', 19, 5],
  ])('can be parsed from the text %s', (text, hour, minute) => {
    const placed = getDateScheduleDateTime(readWall('2026-12-20'), text);
    expect([placed?.getUTCHours(), placed?.getUTCMinutes()]).toEqual([hour, minute]);
  });

  it('stay the same in winter for a dose poured in summer', () => {
    expect(pouredTimeFromWhen(whenOf('07/03/2026 08:00 AM'), false)).toEqual({
      pouredDate: '07/03/2026',
      pouredTime: '08:00 AM',
    });
  });
});

describe('the days of a download', () => {
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'] });
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  it.each([
    ['05:00', '20'],
    ['13:00', '21'],
    ['23:00', '21'],
  ])('of a night shift at %s end on the %sth', (time, day) => {
    vi.setSystemTime(new Date(`2026-12-20T${time}:00`));
    expect(getDates({}, shift('10:00 PM', '6:00 AM'), MED_PASS).shiftEndDate).toBe(`2026-12-${day}`);
    const prePour = { ...MED_PASS, isPrePourSelected: true, pouringDate: '12/24/2026' };
    expect(getDates({}, shift('10:00 PM', '6:00 AM'), prePour).shiftEndDate).toBe('2026-12-24');
  });

  it.each([
    ['where it is still yesterday', 'Pacific/Honolulu', '2026-12-20T06:00:00Z', '12/20/2026 01:00:00 AM'],
    ['where it is already tomorrow', 'Asia/Tokyo', '2026-12-20T20:00:00Z', '12/20/2026 03:00:00 PM'],
  ])("end on the community's current day on a device %s", (_name, zone, instant, communityDT) => {
    vi.stubEnv('TZ', zone);
    vi.setSystemTime(new Date(instant));
    const community = { communityDT, selectedAt: Date.now(), timeZone: 'E' };
    expect(getDates(community, shift('12:00 AM', '8:00 AM'), MED_PASS).shiftEndDate).toBe('2026-12-20');
  });
});
