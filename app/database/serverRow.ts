import type { FieldDeclaration, RecordType } from '../platform/recordType';
import { listedType } from '../platform/storedTable';
import { printLog } from '../shell/logger';
import { wallText } from '../shell/wallClock';

const NOTHING = Symbol('unreadable');
const FLAGS: Readonly<Record<string, boolean>> = { true: true, '1': true, false: false, '0': false, '': false };

function asNumber(value: unknown): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : NOTHING;
  if (typeof value !== 'string') return NOTHING;
  if (value.trim() === '') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : NOTHING;
}

function asText(value: unknown): string {
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** Dates that stand for none, such as "00/00/0000", are no fault of the row. */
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
      return FLAGS[String(value).trim().toLowerCase()] ?? NOTHING;
    case 'date?':
      return asDate(value);
    default: {
      const listed = listedType(declared);
      if (!listed) return asText(value);
      return Array.isArray(value) ? value.map((member: object) => serverRow(listed, member)) : NOTHING;
    }
  }
}

/** A value that a field keeps as it stands: of millions in a download nearly all are. */
function isAsDeclared(declared: FieldDeclaration, value: unknown): boolean {
  if (value === undefined || value === null) return true;
  if (declared === 'bool') return typeof value === 'boolean';
  if (declared === 'int' || declared === 'double' || declared === 'float' || declared === 'float!') {
    return Number.isFinite(value);
  }
  return declared !== 'date?' && !listedType(declared) && typeof value === 'string';
}

const fieldsOfType = new Map<RecordType, readonly (readonly [name: string, declared: FieldDeclaration])[]>();

function fieldsOf(type: RecordType): readonly (readonly [name: string, declared: FieldDeclaration])[] {
  let fields = fieldsOfType.get(type);
  if (!fields) {
    fields = Object.entries(type.fields);
    fieldsOfType.set(type, fields);
  }
  return fields;
}

/**
 * A row of the server with every declared field in its type: numbers, flags and dates also come as texts, and texts as
 * numbers. What can't be read is left empty, and costs neither the row nor the others. Fields that aren't declared stay,
 * as do the apart ones, which the caller reads itself.
 */
export function serverRow<Row extends object>(
  type: RecordType,
  row: Row,
  apart: readonly (keyof Row & string)[] = [],
): Row {
  const given = row as Readonly<Record<string, unknown>>;
  const changed: Record<string, unknown> = {};
  let isAsItCame = true;
  for (const [name, declared] of fieldsOf(type)) {
    const value = given[name];
    if (isAsDeclared(declared, value) || (apart as readonly string[]).includes(name)) continue;
    const read = asDeclared(declared, value);
    if (read === NOTHING) printLog('serverRow', `${type.name}, ${name}: got a ${typeof value} that can't be read`);
    changed[name] = read === NOTHING ? null : read;
    isAsItCame = false;
  }
  return isAsItCame ? row : { ...row, ...changed };
}

/** A record of the server, which also comes as its JSON text; nothing when there is none. */
export function serverRecord<Value extends object>(value: Value | string | null | undefined): Value | undefined {
  if (typeof value !== 'string') return value ?? undefined;
  try {
    const read: unknown = JSON.parse(value);
    return typeof read === 'object' && read !== null ? (read as Value) : undefined;
  } catch {
    return undefined;
  }
}
