import { now } from '../platform/clock';
import { uses24HourClock } from '../platform/deviceFacts';
import { fieldsOf, formatDate, INVALID_DATE, MINUTE, readDate } from './dateFormat';
import { printLog } from './logger';
import { processValues } from './processValues';

type DateTime = Date | string;

const TIME_12 = 'hh:mm A';
const TIME_24 = 'HHmm';

/** Returns the pattern for a time of day in 12-hour or military format. */
export function timePattern(isMilitary: boolean | undefined): string {
  return isMilitary === true ? TIME_24 : TIME_12;
}

export function formatDateTime(dateTime: DateTime = now(), pattern = 'YYYY-MM-DD HH:mm'): string {
  return formatDate(readDate(dateTime), pattern);
}

export function YYMMDDDateTimeFormat(dateTime?: DateTime): string {
  return formatDateTime(dateTime, 'YYYY-MM-DD HH:mm:ss');
}

export function getCurrentDT(): string {
  return formatDate(now(), 'MM/DD/YYYY HH:mm:ss');
}

/** Returns the device's current time, such as "03:07 PM". */
export function getDeviceTime(): string {
  return formatDate(now(), TIME_12);
}

/** Whether the device is set to 24-hour time. */
export function getCurrentHourFormat(): Promise<boolean> {
  return Promise.resolve(uses24HourClock());
}

function padLeadingZero(number: number): string {
  return String(number).padStart(2, '0');
}

export function getDiffMinute(left: DateTime, right: DateTime): number {
  return Math.abs(readDate(left).getTime() - readDate(right).getTime()) / MINUTE;
}

/** Returns the age in full years. */
export function getDifferenceInYears(birthDate: DateTime): number {
  const [born, today] = [fieldsOf(readDate(birthDate)), fieldsOf(now())];
  const isBirthdayAhead = today.month < born.month || (today.month === born.month && today.day < born.day);
  return Math.max(today.year - born.year - (isBirthdayAhead ? 1 : 0), 0);
}

interface HoursAndMinutes {
  sHours: string;
  sMinutes: string;
}

export function getHoursMinsFrom24(text: string): HoursAndMinutes | undefined {
  return text === '' ? undefined : { sHours: text.slice(0, 2), sMinutes: text.slice(2, 4) };
}

/** Parses a typed time such as "8:05 PM", "8.05 pm" or "0930" into two-digit hours and minutes in 24-hour format. */
export function getHourAndMinute_24(text: string): HoursAndMinutes | undefined {
  const time = timeOfDay(text.replace(/^(\d{1,2})\D(\d\d)/, '$1:$2'));
  if (!time) return getHoursMinsFrom24(text);
  return { sHours: padLeadingZero(time.hour), sMinutes: padLeadingZero(time.minute) };
}

/** Parses a time such as "8 PM", "8:30 pm", "20:30:00" or "8". Returns undefined for a name such as "Lunch". */
function timeOfDay(text: string): { hour: number; minute: number } | undefined {
  const found = /^\s*(\d{1,2})(?::(\d{1,2})(?:\D\d{1,2})?)?\s*([AaPp][Mm])?\s*$/.exec(text);
  if (!found) return undefined;
  const marker = found[3]?.toUpperCase();
  let hour = Number(found[1]);
  if (marker === 'PM' && hour < 12) hour += 12;
  if (marker === 'AM' && hour === 12) hour = 0;
  const minute = Number(found[2] ?? 0);
  return hour <= 23 && minute <= 59 ? { hour, minute } : undefined;
}

function todayAt({ hour, minute }: { hour: number; minute: number }): Date {
  const date = now();
  date.setHours(hour, minute, 0, 0);
  return date;
}

export interface ServiceTime {
  /** Timestamp of that time today (ms since the epoch). */
  serviceTime: number;
  serviceDateTimeString: string;
  serviceTimeString: string;
}

export function getServiceTimeObjectFromString(text: string): ServiceTime | null {
  const time = timeOfDay(text);
  if (!time) return null;
  const date = todayAt(time);
  return { serviceTime: date.getTime(), serviceDateTimeString: date.toString(), serviceTimeString: text };
}

/** Formats a service's time in the community's format. Returns an empty text for a name such as "Lunch". */
export function getFormattedServiceTimeFromString(text: string): string {
  const hasMarker = /AM|PM|\d\s*[AaPp][Mm]\s*$/.test(text);
  if (!hasMarker && !text.includes(':')) return '';
  const time = timeOfDay(text);
  if (!time) {
    printLog('getFormattedServiceTimeFromString', 'unreadable time');
    return text;
  }
  return formatDate(todayAt(time), timePattern(processValues.Time_Use_Military_Format));
}

interface DateAndTime {
  date: string;
  time: string;
}

/** Matches date texts that end in "Z" but contain the community's local time. */
const WALL_CLOCK_TEXT = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d:\d\d)\.\d{1,3}Z$/;

function splitWallClock(text: string, datePattern: string, clockPattern: string): DateAndTime | undefined {
  const found = WALL_CLOCK_TEXT.exec(text);
  if (!found) return undefined;
  const date = readDate(`${found[1] ?? ''} ${found[2] ?? ''}`, 'utc');
  return { date: formatDate(date, datePattern, 'utc'), time: formatDate(date, clockPattern, 'utc') };
}

export function getDateTimeFromISO(
  text: string | null | undefined,
  datePattern = 'MM/DD/YYYY',
  isMilitary = false,
  clockPattern = timePattern(isMilitary),
): DateAndTime {
  if (!text) return { date: '', time: '' };
  return splitWallClock(text, datePattern, clockPattern) ?? { date: formatDateTime(text, datePattern), time: '' };
}

export function convertISODateToDtTm(
  text: string | null | undefined,
  isMilitary: boolean,
  datePattern = 'MM/DD/YYYY',
  clockPattern = timePattern(isMilitary),
): DateAndTime {
  if (!text) return { date: '', time: '' };
  return (
    splitWallClock(text, datePattern, clockPattern) ?? {
      date: formatDateTime(text, datePattern),
      time: formatDateTime(text, clockPattern),
    }
  );
}

export interface PassTime {
  passTime: string;
  passDate: string;
  pass_time_desc: string;
}

/** Formats when a dose is due, as shown in its row: an exact time, or the name of a time range. */
export function getDateTimeInCommunityFormat(
  isMilitary: boolean,
  passTimeText: string | null | undefined,
  start: string | null | undefined,
  end: string | null | undefined,
): PassTime {
  const named = passTimeText ?? '';
  const begin = getDateTimeFromISO(start, 'YYYY-MM-DD', isMilitary);
  const passDate = start ? begin.date : formatDate(now(), 'YYYY-MM-DD');
  if (!start || start !== end) return { passTime: named, passDate, pass_time_desc: named };
  const passTime = begin.time === '' || begin.time === INVALID_DATE ? named : begin.time;
  if (isMilitary && /\d/.test(named)) return { passTime, passDate, pass_time_desc: passTime };
  const time12 = isMilitary ? getDateTimeFromISO(start, 'YYYY-MM-DD', false).time : begin.time;
  return { passTime: time12 === '' || time12 === INVALID_DATE ? named : time12, passDate, pass_time_desc: named };
}

const LEADING_ZERO = /^0+/;

/** Removes the leading zero from a 12-hour time. */
export function removeLeadingZeros(text: string): string {
  return text.replace(LEADING_ZERO, '');
}
