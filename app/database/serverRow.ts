import type { FieldDeclaration, RecordType } from '../platform/recordType';
import { listedType } from '../platform/storedTable';
import { readFlag } from '../shell/commonUtils';
import { printLog } from '../shell/logger';
import { wallText } from '../shell/wallClock';

const NOTHING = Symbol('unreadable');

/** Matches numbers with thousands separators, such as "1,000.5". */
const THOUSANDS = /^\s*-?\d{1,3}(,\d{3})+(\.\d+)?\s*$/;

function asNumber(value: unknown): unknown {
  if (typeof value !== 'string') return NOTHING;
  if (value.trim() === '') return null;
  const number = Number(THOUSANDS.test(value) ? value.replaceAll(',', '') : value);
  return Number.isFinite(number) ? number : NOTHING;
}

/** Whether a text consists only of blanks. The server sends these for empty fixed-length fields. */
const isBlank = (value: unknown): boolean => typeof value === 'string' && value.startsWith(' ') && value.trim() === '';

function asText(value: unknown): string {
  if (isBlank(value)) return '';
  return typeof value === 'string' ? value : JSON.stringify(value);
}

/** The server's value for an empty date. */
const NO_DATE = '00/00/0000';

function asDate(value: unknown): unknown {
  if (value instanceof Date) return value;
  const text = asText(value);
  return wallText(text) ?? (/[1-9]/.test(text) ? NOTHING : null);
}

function asDeclared(declared: FieldDeclaration, value: unknown): unknown {
  switch (declared) {
    case 'int':
    case 'double':
    case 'float':
    case 'float!':
      return asNumber(value);
    case 'bool':
      return readFlag(value as string | number) ?? NOTHING;
    case 'date?':
      return asDate(value);
    default: {
      const listed = listedType(declared);
      if (!listed) return asText(value);
      return Array.isArray(value) ? value.map((member: object) => serverRow(listed, member)) : NOTHING;
    }
  }
}

/**
 * Returns the `typeof` of values that can be stored without conversion. This fast path covers nearly all of the
 * millions of values in a download.
 */
function kindOf(declared: FieldDeclaration): string | undefined {
  if (declared === 'bool') return 'boolean';
  if (declared === 'date?' || listedType(declared)) return undefined;
  return declared === 'text' || declared === 'text?' || typeof declared === 'object' ? 'string' : 'number';
}

interface Fields {
  readonly names: readonly string[];
  readonly kinds: readonly (string | undefined)[];
}

const fieldsOfType = new Map<RecordType, Fields>();

function fieldsOf(type: RecordType): Fields {
  let fields = fieldsOfType.get(type);
  if (!fields) {
    fields = { names: Object.keys(type.fields), kinds: Object.values(type.fields).map(kindOf) };
    fieldsOfType.set(type, fields);
  }
  return fields;
}

const isKept = (value: unknown, kind: string | undefined): boolean =>
  typeof value === kind && value !== NO_DATE && !isBlank(value);

const reported = new Set<string>();

/** Logs an unreadable field only once, because thousands of rows may have the same problem. */
function tellUnreadable(type: RecordType, name: string, value: unknown): void {
  const field = `${type.name}, ${name}`;
  if (!reported.has(field)) printLog('serverRow', `${field}: got a ${typeof value} that can't be read`);
  reported.add(field);
}

/**
 * Converts the declared fields of a downloaded row to their types. The server may send numbers, flags and dates as
 * text, and text as numbers. Empty dates and unreadable values become null.
 *
 * Undeclared fields are left as they are. So are the fields in `skipped`, which the caller converts itself.
 */
export function serverRow<Row extends object>(
  type: RecordType,
  row: Row,
  skipped: readonly (keyof Row & string)[] = [],
): Row {
  const given = row as Readonly<Record<string, unknown>>;
  const { names, kinds } = fieldsOf(type);
  let changed: Record<string, unknown> | undefined;
  for (let position = 0; position < names.length; position += 1) {
    const name = names[position] as string;
    const value = given[name];
    if (value === undefined || value === null || isKept(value, kinds[position])) continue;
    if ((skipped as readonly string[]).includes(name)) continue;
    const read = value === NO_DATE ? null : asDeclared(type.fields[name] as FieldDeclaration, value);
    if (read === NOTHING) tellUnreadable(type, name, value);
    changed ??= {};
    changed[name] = read === NOTHING ? null : read;
  }
  return changed ? { ...row, ...changed } : row;
}

export function serverRows<Row extends object>(type: RecordType, rows: readonly Row[] | null | undefined): Row[] {
  return (rows ?? []).map((row) => serverRow(type, row));
}

/** Parses a record that the server may send as an object or as JSON text. Returns undefined if there is none. */
export function serverRecord<Value extends object>(value: Value | string | null | undefined): Value | undefined {
  if (typeof value !== 'string') return value ?? undefined;
  try {
    const read: unknown = JSON.parse(value);
    return typeof read === 'object' && read !== null ? (read as Value) : undefined;
  } catch {
    return undefined;
  }
}
