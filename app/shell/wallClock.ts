import { now } from '../platform/clock';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone, isDaylightLabel } from './communityClock';
import { addDays, fieldsOf, formatDate, MINUTE, readDate } from './dateFormat';
import { timePattern } from './dateTexts';

/** Matches a zone offset after a community time. */
const OFFSET = /(:\d\d(?:\.\d+)?)[+-]\d\d:?\d\d$/;

/**
 * Parses a community time into a wall-clock date, whose UTC fields are what the community's clock shows. That way, the
 * device's zone and daylight-saving time make no difference.
 */
export function readWall(text: string | null | undefined): Date {
  return readDate(text?.replace(OFFSET, '$1'), 'utc');
}

export function formatWall(date: Date, pattern: string): string {
  return formatDate(date, pattern, 'utc');
}

export function communityNow(community: ClockCommunity | null | undefined): Date {
  return readWall(getCurrentTimeAsCommunityTimeZone(community));
}

/** Returns the device's current time as a wall-clock date. */
export function deviceNow(): Date {
  return communityNow(null);
}

/**
 * Formats a wall-clock date-time: truncates the ISO text to the given length and appends a "Z", which doesn't mean UTC
 * here.
 */
export function getIOSFormatDateString(isoText: string | null | undefined, length = 21): string | null {
  return isoText ? `${isoText.slice(0, length || 21)}Z` : null;
}

/**
 * Converts a date-time in any format that the server or the app uses to a wall-clock text. Returns null if it is
 * invalid.
 */
export function wallText(dateTime: Date | string | null | undefined): string | null {
  const date = dateTime instanceof Date ? dateTime : readWall(dateTime);
  return Number.isNaN(date.getTime()) ? null : getIOSFormatDateString(date.toISOString());
}

/** Whether two dates are on the same day, regardless of their text formats. */
export function isSameDay(left: string | null | undefined, right: string | null | undefined): boolean {
  return startOfDay(readWall(left)).getTime() === startOfDay(readWall(right)).getTime();
}

/** Returns the epoch of "When" minutes: fields such as `Scheduled_When` count minutes since 1990. */
function getDefaultDate(): Date {
  return new Date(Date.UTC(1990, 0, 1));
}

/** Returns the absolute difference between two dates in whole minutes. */
export function diffMinutes(from: Date, to: Date): number {
  return Math.abs(Math.round((to.getTime() - from.getTime()) / MINUTE));
}

/** Converts a wall-clock date-time to "When" minutes. */
export function whenOf(dateTime: Date | string | null | undefined): number {
  return diffMinutes(getDefaultDate(), dateTime instanceof Date ? dateTime : readWall(dateTime));
}

/** Converts the time of a record to "When" minutes, rounded down to the full minute. */
export function recordedWhen(clockText: string): number {
  return Math.floor((readWall(clockText).getTime() - getDefaultDate().getTime()) / MINUTE);
}

export function dateOfWhen(minutes: number): Date {
  return new Date(getDefaultDate().getTime() + minutes * MINUTE);
}

/**
 * Returns the date with the given time of day: "h:mm A" (case-insensitive), "HH:mm:ss" or "HHmm". Returns null if the
 * text contains no time.
 */
export function getDateScheduleDateTime(date: Date, timeText: string | null | undefined): Date | null {
  const text = timeText?.trim().replace(/^(\d\d)(\d\d)$/, '$1:$2:00') ?? '';
  if (text.length <= 2 || !text.includes(':')) return null;
  const [hourText = '', minuteText = ''] = text.split(':');
  const hour = Number.parseInt(hourText, 10);
  const isAfternoon = /pm$/i.test(text) || /^12:\d\d:\d\d$/.test(text);
  const placed = new Date(date);
  placed.setUTCHours(isAfternoon ? (hour % 12) + 12 : hour === 12 ? 0 : hour, Number.parseInt(minuteText, 10));
  return placed;
}

/** Parses a time of day, such as the start of a shift, into a date on January 1, 1970. */
export function readClock(timeText: string): Date {
  return readWall(timeText.trim() && `1970-01-01 ${timeText}`);
}

/** Converts "h:mm A" to "HH:mm". */
export function militaryFormat(timeText: string): string {
  return formatWall(readClock(timeText), 'HH:mm');
}

/** Returns the device's date and time a number of days ago. */
export function subtractDaysInCurrentDate(days: number): string {
  return formatDate(addDays(now(), -days), 'YYYY-MM-DD HH:mm:ss');
}

/** Formats the time of day in the community's format. */
export function clockText(date: Date, isMilitary: boolean | undefined): string {
  return formatWall(date, timePattern(isMilitary));
}

/** Formats the date and time of a stored `Poured_When`. */
export function pouredTimeFromWhen(minutes: number, isMilitary: boolean): { pouredDate: string; pouredTime: string } {
  const date = dateOfWhen(minutes);
  return { pouredDate: formatWall(date, 'MM/DD/YYYY'), pouredTime: clockText(date, isMilitary) };
}

/**
 * Formats the date and time of a stored `Attempts_Last_When`, which is an hour ahead while the device is in
 * daylight-saving time.
 */
export function getDateTimeFromStamp(minutes = 0, isMilitary = false): { Date: string; Time: string } {
  const { pouredDate, pouredTime } = pouredTimeFromWhen(minutes - (isDaylightLabel() ? 60 : 0), isMilitary);
  return { Date: pouredDate, Time: pouredTime };
}

export function startOfDay(date: Date): Date {
  const { year, month, day } = fieldsOf(date, 'utc');
  return new Date(Date.UTC(year, month - 1, day));
}
