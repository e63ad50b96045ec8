/** Time zone for a date's fields: the device's zone, or UTC for wall-clock times without a zone. */
export type Frame = 'device' | 'utc';

/** One minute in ms. */
export const MINUTE = 60_000;

export const INVALID_DATE = 'Invalid date';

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

interface Fields {
  year: number;
  /** 1 to 12. */
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
  millisecond: number;
}

const TOKEN = /YYYY|yyyy|YY|MMMM|MM|M|DD|dd|D|d|HH|H|hh|h|mm|ss|SSS|TT|A/g;

export function fieldsOf(date: Date, frame: Frame = 'device'): Fields {
  if (frame === 'utc') {
    return {
      year: date.getUTCFullYear(),
      month: date.getUTCMonth() + 1,
      day: date.getUTCDate(),
      hour: date.getUTCHours(),
      minute: date.getUTCMinutes(),
      second: date.getUTCSeconds(),
      millisecond: date.getUTCMilliseconds(),
    };
  }
  return {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    hour: date.getHours(),
    minute: date.getMinutes(),
    second: date.getSeconds(),
    millisecond: date.getMilliseconds(),
  };
}

function written(token: string, fields: Fields): string {
  const padded = (value: number, length = 2): string => String(value).padStart(length, '0');
  const hour12 = fields.hour % 12 || 12;
  switch (token) {
    case 'YYYY':
    case 'yyyy':
      return padded(fields.year, 4);
    case 'YY':
      return padded(fields.year % 100);
    case 'MMMM':
      return MONTHS[fields.month - 1] ?? '';
    case 'MM':
      return padded(fields.month);
    case 'M':
      return String(fields.month);
    case 'DD':
    case 'dd':
      return padded(fields.day);
    case 'D':
    case 'd':
      return String(fields.day);
    case 'HH':
      return padded(fields.hour);
    case 'H':
      return String(fields.hour);
    case 'hh':
      return padded(hour12);
    case 'h':
      return String(hour12);
    case 'mm':
      return padded(fields.minute);
    case 'ss':
      return padded(fields.second);
    case 'SSS':
      return padded(fields.millisecond, 3);
    default:
      return fields.hour < 12 ? 'AM' : 'PM';
  }
}

const partsOfPattern = new Map<string, readonly string[]>();

/** Splits a pattern into literal texts and tokens, which alternate. The first part is a text, which may be empty. */
function partsOf(pattern: string): readonly string[] {
  let parts = partsOfPattern.get(pattern);
  if (!parts) {
    parts = pattern.split(new RegExp(`(${TOKEN.source})`));
    partsOfPattern.set(pattern, parts);
  }
  return parts;
}

/**
 * Formats a date with a pattern such as "MM/DD/YYYY hh:mm A". "yyyy", "dd" and "TT" are aliases of "YYYY", "DD" and
 * "A". Returns "Invalid date" for an invalid date.
 */
export function formatDate(date: Date, pattern: string, frame: Frame = 'device'): string {
  if (Number.isNaN(date.getTime())) return INVALID_DATE;
  const fields = fieldsOf(date, frame);
  return partsOf(pattern)
    .map((part, place) => (place % 2 === 1 ? written(part, fields) : part))
    .join('');
}

const TOKEN_PATTERNS: Readonly<Record<string, string>> = {
  YYYY: '(\\d{4})',
  yyyy: '(\\d{4})',
  YY: '(\\d{2})',
  MMMM: '([A-Za-z]+)',
  SSS: '(\\d{1,3})',
  TT: '([AaPp][Mm])',
  A: '([AaPp][Mm])',
};

const readers = new Map<string, { expression: RegExp; tokens: readonly string[] }>();

function readerOf(pattern: string) {
  let reader = readers.get(pattern);
  if (!reader) {
    const tokens = pattern.match(TOKEN) ?? [];
    const source = pattern
      .replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
      .replace(TOKEN, (token) => TOKEN_PATTERNS[token] ?? '(\\d{1,2})')
      .replace(/ +/g, '\\s*');
    reader = { expression: new RegExp(`^\\s*${source}\\s*$`), tokens };
    readers.set(pattern, reader);
  }
  return reader;
}

const FIELD_OF_TOKEN: Readonly<Record<string, keyof Fields>> = {
  Y: 'year',
  y: 'year',
  M: 'month',
  D: 'day',
  d: 'day',
  H: 'hour',
  h: 'hour',
  m: 'minute',
  s: 'second',
  S: 'millisecond',
};

/** Creates a date from its fields. Returns an invalid date for an impossible one, such as April 31. */
function dateOf(given: Partial<Fields>, frame: Frame = 'device'): Date {
  const fields = { year: 1970, month: 1, day: 1, hour: 0, minute: 0, second: 0, millisecond: 0, ...given };
  const { year, month, day, hour, minute, second, millisecond } = fields;
  const isPossible =
    month >= 1 &&
    month <= 12 &&
    day >= 1 &&
    day <= new Date(Date.UTC(2000 + (year % 400), month, 0)).getUTCDate() &&
    hour <= 23 &&
    minute <= 59 &&
    second <= 59;
  if (!isPossible) return new Date(Number.NaN);
  return frame === 'utc'
    ? new Date(Date.UTC(year, month - 1, day, hour, minute, second, millisecond))
    : new Date(year, month - 1, day, hour, minute, second, millisecond);
}

/**
 * Parses a text that matches the whole pattern. Returns an invalid date for any other text. Leading zeros are optional,
 * and AM and PM are case-insensitive. If the pattern has no date, it defaults to January 1, 1970.
 */
export function parseDate(text: string, pattern: string, frame: Frame = 'device'): Date {
  const { expression, tokens } = readerOf(pattern);
  const found = expression.exec(text);
  if (!found) return new Date(Number.NaN);
  const fields: Partial<Fields> = {};
  let marker: string | undefined;
  tokens.forEach((token, position) => {
    const value = found[position + 1] ?? '';
    if (token === 'A' || token === 'TT') marker = value.toUpperCase();
    else if (token === 'MMMM')
      fields.month = MONTHS.findIndex((name) => name.toLowerCase() === value.toLowerCase()) + 1;
    else if (token === 'YY') fields.year = 2000 + Number(value);
    else fields[FIELD_OF_TOKEN[token.charAt(0)] as keyof Fields] = Number(value);
  });
  if (marker !== undefined && fields.hour !== undefined) {
    if (fields.hour < 1 || fields.hour > 12) return new Date(Number.NaN);
    fields.hour = (fields.hour % 12) + (marker === 'PM' ? 12 : 0);
  }
  return dateOf(fields, frame);
}

/** Parses a text with the first pattern that matches. */
export function parseDateBy(text: string, patterns: readonly string[], frame: Frame = 'device'): Date {
  for (const pattern of patterns) {
    const date = parseDate(text, pattern, frame);
    if (!Number.isNaN(date.getTime())) return date;
  }
  return new Date(Number.NaN);
}

const OWN_FORMS = [
  'MM/DD/YYYY hh:mm:ss A',
  'MM/DD/YYYY hh:mm A',
  'MM/DD/YYYY HH:mm:ss',
  'MM/DD/YYYY HH:mm',
  'MM/DD/YYYY',
  'YYYY-MM-DD hh:mm A',
  'YYYY-MM-DD hh:mm:ss A',
];
const ISO_FORM =
  /^(\d{4})-(\d{1,2})-(\d{1,2})(?:[T ](\d{1,2}):(\d\d)(?::(\d\d)(?:\.(\d{1,3})\d*)?)?)?\s*(Z|[+-]\d\d:?\d\d)?$/;

/** Matches a date with a placeholder midnight before the actual time, as in "03/05/2024 00:00:00 02:30 PM". */
const MIDNIGHT = /^(\S+?)[T ](?:00:00(?::00(?:\.0+)?)?|12:00(?::00)? AM)Z?(?= +\d)/;

/** Removes a placeholder midnight, and adds the missing colon to a time such as "1430". */
const withPlainTime = (text: string): string => text.replace(MIDNIGHT, '$1').replace(/ (\d\d)(\d\d)$/, ' $1:$2');

/**
 * Parses a date-time in any format that the server or the app uses. A text without a zone is a wall-clock time in the
 * given frame. A text with a zone is an instant, regardless of the frame.
 */
export function readDate(value: Date | string | number | null | undefined, frame: Frame = 'device'): Date {
  if (value instanceof Date || typeof value === 'number') return new Date(value);
  const text = value?.trim() ?? '';
  const iso = ISO_FORM.exec(text);
  if (!iso) {
    const date = parseDateBy(text, OWN_FORMS, frame);
    const plain = withPlainTime(text);
    return Number.isNaN(date.getTime()) && plain !== text ? readDate(plain, frame) : date;
  }
  const [year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0] = iso
    .slice(1, 7)
    .map((part) => Number(part || 0));
  const fields = { year, month, day, hour, minute, second, millisecond: Number((iso[7] ?? '').padEnd(3, '0')) };
  const zone = iso[8];
  if (zone === undefined) return dateOf(fields, frame);
  const offset =
    zone === 'Z' ? 0 : Number(`${zone.slice(0, 1)}1`) * (Number(zone.slice(1, 3)) * 60 + Number(zone.slice(-2)));
  return new Date(dateOf(fields, 'utc').getTime() - offset * MINUTE);
}

/** Adds calendar days to a date, keeping its time of day. */
export function addDays(date: Date, days: number, frame: Frame = 'device'): Date {
  const moved = new Date(date);
  if (frame === 'utc') moved.setUTCDate(moved.getUTCDate() + days);
  else moved.setDate(moved.getDate() + days);
  return moved;
}
