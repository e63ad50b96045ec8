/**
 * Type of a field. A plain type has a default (0, false or an empty text). "?" marks a nullable field. "!" marks a
 * field without a default, which every new row must include.
 */
export type FieldDeclaration =
  | 'int'
  | 'double'
  | 'float'
  | 'float!'
  | 'bool'
  | 'text'
  | 'text?'
  | 'date?'
  | { readonly textDefault: string }
  | { readonly listOf: RecordType };

export interface RecordType {
  readonly name: string;
  readonly primaryKey?: string;
  readonly fields: Readonly<Record<string, FieldDeclaration>>;
}

type ValueOf<Declared> = Declared extends 'int' | 'double' | 'float' | 'float!'
  ? number
  : Declared extends 'bool'
    ? boolean
    : Declared extends 'text' | { readonly textDefault: string }
      ? string
      : Declared extends 'text?' | 'date?'
        ? string | null
        : Declared extends { readonly listOf: infer Listed extends RecordType }
          ? RowOf<Listed>[]
          : never;

type InputOf<Declared> = Declared extends { readonly listOf: infer Listed extends RecordType }
  ? readonly RowInput<Listed>[] | null
  : Declared extends 'date?'
    ? Date | string | null
    : ValueOf<Declared> | null;

/** Row as returned by a read: a plain copy with all declared fields. */
export type RowOf<Type extends RecordType> = {
  -readonly [Name in keyof Type['fields']]: ValueOf<Type['fields'][Name]>;
};

/** Row as passed to a write, with any subset of its fields. Undeclared fields are ignored. */
export type RowInput<Type extends RecordType> = {
  readonly [Name in keyof Type['fields']]?: InputOf<Type['fields'][Name]> | undefined;
};

/** Declares a record type. Its primary key must be one of its fields. */
export function recordType<const Type extends RecordType & { readonly primaryKey?: keyof Type['fields'] }>(
  type: Type,
): Type {
  return type;
}

const DATE_FORM = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?))?(Z|[+-]\d\d:\d\d)?$/;

/**
 * Converts a date to the text that is stored: the community's local time as if it were UTC, regardless of the device's
 * zone.
 */
export function toDateText(value: unknown): string {
  const found = typeof value === 'string' ? DATE_FORM.exec(value.trim()) : null;
  const [, day = '', time = '00:00', zone = 'Z'] = found ?? [];
  const date = value instanceof Date ? value : new Date(found ? `${day}T${time}${zone}` : Number.NaN);
  if (Number.isNaN(date.getTime())) {
    throw new TypeError('not a date');
  }
  return date.toISOString();
}
