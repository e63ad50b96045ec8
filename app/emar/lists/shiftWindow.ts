import type { ClockCommunity } from '../../shell/communityClock';
import { addDays, INVALID_DATE, MINUTE } from '../../shell/dateFormat';
import {
  type CommunitySettings,
  type MedProvider,
  type PrePour,
  type ProviderSchedule,
  settingNumber,
  type ShiftProvider,
} from '../types';
import { communityNow, formatWall, isSameDay, readClock, readWall, startOfDay } from '../../shell/wallClock';
import { readSchedules } from '../session/providerLock';

const WINDOW_TEXT = 'YYYY-MM-DD HH:mm';
const DAY_TEXT = 'YYYY-MM-DD';
const MIDNIGHT = '12:00 AM';

/** The period in which a provider's doses may be passed. Its texts sort chronologically. */
export interface ShiftWindow {
  shiftStartDate: string;
  shiftEndDate: string;
  /** Start of the shift itself, without the extra minutes before it. */
  shiftActualStart: string;
  /** End of the shift itself, without the extra minutes after it. */
  shiftActualEnd: string;
  /** Whether the shift lasts 24 hours, or almost. Such a shift gets no extra minutes. */
  isActualDT: boolean;
}

export type Shift = Pick<MedProvider, 'Shift_Start' | 'Shift_End'>;

/** Returns how many minutes before and after the shift its doses may be passed. */
export function passingBuffers(settings: CommunitySettings | null | undefined): { before: number; after: number } {
  return {
    before: settingNumber(settings?.Med_Passing_Mnts_Before),
    after: settingNumber(settings?.Med_Passing_Mnts_After),
  };
}

/** Combines a day with a time of day. */
export function placeOn(day: Date, timeText: string): Date {
  return new Date(startOfDay(day).getTime() + readClock(timeText).getTime());
}

const moved = (date: Date, minutes: number): Date => new Date(date.getTime() + minutes * MINUTE);

/**
 * Returns the provider's shift around a reference time, including the extra minutes in which its doses may be passed.
 */
export function getProviderDateTime(
  provider: Shift,
  referenceTime: Date | string,
  minutesBefore: number,
  minutesAfter: number,
): ShiftWindow {
  const exactTime = referenceTime instanceof Date ? referenceTime : readWall(referenceTime);
  const reference = new Date(Math.floor(exactTime.getTime() / MINUTE) * MINUTE);
  const shiftStart = placeOn(reference, provider.Shift_Start);
  const shiftEnd = placeOn(reference, provider.Shift_End);
  const lastNightsEnd = moved(addDays(shiftEnd, -1, 'utc'), minutesAfter);

  const isActualDT = moved(shiftStart, -minutesBefore) <= shiftEnd && shiftEnd <= shiftStart;
  let start = isActualDT ? shiftStart : moved(shiftStart, -minutesBefore);
  let end = !isActualDT && reference >= shiftEnd ? moved(shiftEnd, minutesAfter) : shiftEnd;

  if (start >= shiftEnd) {
    // An overnight shift. Last night's is current until its end, unless tonight's has already begun.
    if (reference <= end && reference < start) start = addDays(start, -1, 'utc');
    else end = addDays(end, 1, 'utc');
  } else if (provider.Shift_Start === MIDNIGHT && end < reference) {
    start = addDays(start, 1, 'utc');
    end = addDays(end, 1, 'utc');
  } else if (reference < start && reference <= lastNightsEnd) {
    // The extra minutes after an evening shift can run past midnight. Its open doses still belong to that shift.
    start = addDays(start, -1, 'utc');
    end = lastNightsEnd;
  }
  const actualStart = isActualDT ? start : moved(start, minutesBefore);
  const isOvernight = shiftEnd <= shiftStart;
  const actualEnd = new Date(
    addDays(actualStart, isOvernight ? 1 : 0, 'utc').getTime() + shiftEnd.getTime() - shiftStart.getTime(),
  );
  return {
    shiftStartDate: formatWall(start, WINDOW_TEXT),
    shiftEndDate: formatWall(end, WINDOW_TEXT),
    shiftActualStart: formatWall(actualStart, WINDOW_TEXT),
    shiftActualEnd: formatWall(actualEnd, WINDOW_TEXT),
    isActualDT,
  };
}

function isWithin(reference: string, { shiftStartDate, shiftEndDate }: ShiftWindow): boolean {
  const isReadable = shiftStartDate !== INVALID_DATE && shiftEndDate !== INVALID_DATE;
  return isReadable && shiftStartDate <= reference && reference <= shiftEndDate;
}

/** Returns the provider's schedule for a day. Always picks the first one, so that all devices use the same schedule. */
export function scheduleOfDay(
  schedules: readonly ProviderSchedule[],
  { Med_Provider_ID }: Pick<MedProvider, 'Med_Provider_ID'>,
  day: string,
): ProviderSchedule | undefined {
  return schedules.find(
    ({ Provider_ID, Start_Date }) => Number(Provider_ID) === Med_Provider_ID && isSameDay(Start_Date, day),
  );
}

/**
 * Returns the providers whose shift is current at the reference time. Adds the schedule for the day to each, and
 * whether it is locked.
 */
export function getShiftRecords<Provider extends MedProvider>(
  providers: readonly Provider[],
  referenceTime: string,
  settings: CommunitySettings | null | undefined,
  schedules: readonly ProviderSchedule[],
): (Provider & ShiftProvider)[] {
  const { before, after } = passingBuffers(settings);
  const today = readWall(referenceTime);
  const key = formatWall(today, WINDOW_TEXT);
  return providers.flatMap((provider) => {
    const window = getProviderDateTime(provider, today, before, after);
    // If tomorrow's shift starts soon after midnight, its first doses may already be passed tonight.
    const nextWindow = getProviderDateTime(provider, addDays(today, 1, 'utc'), before, after);
    if (!isWithin(key, window) && !isWithin(key, nextWindow)) return [];
    const schedule = scheduleOfDay(schedules, provider, window.shiftActualStart);
    return {
      ...provider,
      Locked: schedule !== undefined && (schedule.Checked_Out || schedule.PrePour_Checked_Out),
      Schedule: schedule ?? {},
    };
  });
}

/** Downloads the providers' schedules for yesterday, today and tomorrow, by the community's date. */
export function getProviderSchedule(providerIds: readonly (string | number)[], community: ClockCommunity) {
  const today = communityNow(community);
  const day = (days: number): string => formatWall(addDays(today, days, 'utc'), DAY_TEXT);
  return readSchedules(providerIds, day(-1), day(1));
}

/** Returns the first and last day for which the provider's doses are downloaded. */
export function getDates(
  community: ClockCommunity,
  provider: Shift,
  prePour: PrePour,
): { shiftStartDate: string; shiftEndDate: string } {
  const reference = communityNow(community);
  let start = placeOn(reference, provider.Shift_Start);
  let end = placeOn(reference, provider.Shift_End);
  if (start >= end) {
    if (reference <= end) start = addDays(start, -1, 'utc');
    else end = addDays(end, 1, 'utc');
  }
  if (prePour.isPrePourSelected) end = readWall(prePour.pouringDate);
  return { shiftStartDate: formatWall(start, DAY_TEXT), shiftEndDate: formatWall(end, DAY_TEXT) };
}
