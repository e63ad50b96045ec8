import { now } from '../platform/clock';
import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone, isDaylightLabel } from './communityClock';
import { addDays, fieldsOf, formatDate, MINUTE, readDate } from './dateFormat';
import { timePattern } from './dateTexts';

/** The zone offset after the digits of the community's clock. */
const OFFSET = /(:\d\d(?:\.\d+)?)[+-]\d\d:?\d\d$/;

/**
 * Reads a community's time as a wall-clock date: its UTC fields are the digits that the community's clock shows. The
 * device's zone and its daylight-saving time then make no difference.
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

/** The digits of the device's own clock. */
export function deviceNow(): Date {
  return communityNow(null);
}

/** The text of a wall-clock date-time: an ISO text cut to the given length, with a "Z" that doesn't mean UTC. */
export function getIOSFormatDateString(isoText: string | null | undefined, length = 21): string | null {
  return isoText ? `${isoText.slice(0, length || 21)}Z` : null;
}

/** The wall-clock text of a date-time in any form that the server or the app writes; null when it can't be read. */
export function wallText(dateTime: Date | string | null | undefined): string | null {
  const date = dateTime instanceof Date ? dateTime : readWall(dateTime);
  return Number.isNaN(date.getTime()) ? null : getIOSFormatDateString(date.toISOString());
}

/** Whether two texts name the same day, in whatever forms the server or the app writes them. */
export function isSameDay(left: string | null | undefined, right: string | null | undefined): boolean {
  return startOfDay(readWall(left)).getTime() === startOfDay(readWall(right)).getTime();
}

/** The start of the "When minutes": fields such as `Scheduled_When` count minutes since 1990. */
function getDefaultDate(): Date {
  return new Date(Date.UTC(1990, 0, 1));
}

/** Whole minutes between two dates. */
export function diffMinutes(from: Date, to: Date): number {
  return Math.abs(Math.round((to.getTime() - from.getTime()) / MINUTE));
}

/** The When minutes of a wall-clock date-time. */
export function whenOf(dateTime: Date | string | null | undefined): number {
  return diffMinutes(getDefaultDate(), dateTime instanceof Date ? dateTime : readWall(dateTime));
}

/** The When minutes of a recording, rounded down to the minute in which it was made. */
export function recordedWhen(clockText: string): number {
  return Math.floor((readWall(clockText).getTime() - getDefaultDate().getTime()) / MINUTE);
}

export function dateOfWhen(minutes: number): Date {
  return new Date(getDefaultDate().getTime() + minutes * MINUTE);
}

/**
 * Sets a time of day on a date. The text is "h:mm A" (in any case), "HH:mm:ss" or "HHmm". Returns null for a text
 * without a time.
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

/** Reads a time of day, such as the start of a shift, as a date on January 1, 1970. */
export function readClock(timeText: string): Date {
  return readWall(timeText.trim() && `1970-01-01 ${timeText}`);
}

/** "h:mm A" written as "HH:mm". */
export function militaryFormat(timeText: string): string {
  return formatWall(readClock(timeText), 'HH:mm');
}

/** The device's date and time some days ago. */
export function subtractDaysInCurrentDate(days: number): string {
  return formatDate(addDays(now(), -days), 'YYYY-MM-DD HH:mm:ss');
}

/** The time of day in the community's format. */
export function clockText(date: Date, isMilitary: boolean | undefined): string {
  return formatWall(date, timePattern(isMilitary));
}

/** The date and time of a stored `Poured_When`. */
export function pouredTimeFromWhen(minutes: number, isMilitary: boolean): { pouredDate: string; pouredTime: string } {
  const date = dateOfWhen(minutes);
  return { pouredDate: formatWall(date, 'MM/DD/YYYY'), pouredTime: clockText(date, isMilitary) };
}

/** The date and time of a stored `Attempts_Last_When`, which is an hour ahead in the device's daylight-saving time. */
export function getDateTimeFromStamp(minutes = 0, isMilitary = false): { Date: string; Time: string } {
  const { pouredDate, pouredTime } = pouredTimeFromWhen(minutes - (isDaylightLabel() ? 60 : 0), isMilitary);
  return { Date: pouredDate, Time: pouredTime };
}

/** The same day at midnight. */
export function startOfDay(date: Date): Date {
  const { year, month, day } = fieldsOf(date, 'utc');
  return new Date(Date.UTC(year, month - 1, day));
}
