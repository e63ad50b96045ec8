import type { FieldDeclaration, RecordType } from './recordType';
import { type FilterArgument, rowFilter, type StoredRow } from './rowFilter';

export type Key = string | number;

/** Row as stored in the file: a JSON array of its values, in the order of the layout that is stored for its type. */
export interface StoredText {
  id: number;
  body: string;
}

export function listedType(declared: FieldDeclaration | undefined): RecordType | undefined {
  return typeof declared === 'object' && 'listOf' in declared ? declared.listOf : undefined;
}

/**
 * Returns the `typeof` of values that a field of this type stores unchanged. Undefined if every value needs a check.
 */
function keptKind(declared: FieldDeclaration): string | undefined {
  if (declared === 'bool') return 'boolean';
  const isText = declared === 'text' || declared === 'text?' || (typeof declared === 'object' && !listedType(declared));
  return isText ? 'string' : undefined;
}

function defaultOf(declared: FieldDeclaration): unknown {
  if (typeof declared === 'object') return 'textDefault' in declared ? declared.textDefault : [];
  if (declared === 'bool') return false;
  if (declared === 'text') return '';
  return declared === 'text?' || declared === 'date?' ? null : 0;
}

/** Rows in stored order. They can be looked up by key or by any field, which gets an index on first use. */
class Contents {
  readonly rows = new Map<number, StoredRow>();
  readonly idOfKey = new Map<Key, number>();
  /**
   * Cache of rows that have been read, as objects with field names. Copying such an object is faster than creating it.
   */
  readonly named = new Map<number, Readonly<Record<string, unknown>>>();
  private readonly indexes = new Map<number, Map<unknown, Set<number>>>();

  constructor(private readonly keyPosition: number) {}

  put(id: number, row: StoredRow | undefined): void {
    const before = this.rows.get(id);
    this.named.delete(id);
    if (row) this.rows.set(id, row);
    else this.rows.delete(id);
    const [oldKey, key] = [before?.[this.keyPosition], row?.[this.keyPosition]] as [Key | undefined, Key | undefined];
    if (oldKey !== key) {
      if (oldKey !== undefined) this.idOfKey.delete(oldKey);
      if (key !== undefined) this.idOfKey.set(key, id);
    }
    for (const [position, index] of this.indexes) {
      if (before && row && before[position] === row[position]) continue;
      if (before) index.get(before[position])?.delete(id);
      if (row) addTo(index, row[position], id);
    }
  }

  /** Restores the stored order. Needed after a rollback, which appends deleted rows at the end. */
  restoreOrder(): void {
    const entries = [...this.rows].sort(([left], [right]) => left - right);
    this.rows.clear();
    for (const [id, row] of entries) this.rows.set(id, row);
  }

  /** Returns the ids of the rows that have any of the values, in stored order. */
  idsWith(position: number, values: readonly unknown[]): number[] {
    const wanted = [...new Set(values)];
    const ids =
      position === this.keyPosition
        ? wanted.map((value) => this.idOfKey.get(value as Key)).filter((id) => id !== undefined)
        : wanted.flatMap((value) => [...(this.indexOn(position).get(value) ?? [])]);
    const isOrdered = ids.every((id, place) => place === 0 || (ids[place - 1] as number) < id);
    return isOrdered ? ids : ids.sort((left, right) => left - right);
  }

  private indexOn(position: number): Map<unknown, Set<number>> {
    let index = this.indexes.get(position);
    if (!index) {
      index = new Map();
      for (const [id, row] of this.rows) addTo(index, row[position], id);
      this.indexes.set(position, index);
    }
    return index;
  }
}

function addTo(index: Map<unknown, Set<number>>, value: unknown, id: number): void {
  const ids = index.get(value);
  if (ids) ids.add(id);
  else index.set(value, new Set([id]));
}

/** All rows of one type. They are parsed on first use, because the app needs few tables at startup. */
export class Table {
  readonly names: readonly string[];
  readonly declarations: readonly FieldDeclaration[];
  readonly keyPosition: number;
  readonly storedAsGiven: readonly (string | undefined)[];
  /** Fields that a new row must include. */
  readonly required: readonly string[];
  readonly lists: readonly { name: string; position: number; type: RecordType }[];
  readonly defaults: StoredRow;
  /** Field names, separated by spaces, as stored in the file. */
  readonly layout: string;
  private readonly defaultRow: Readonly<Record<string, unknown>>;
  /** Cached field positions for the lists of fields that callers request repeatedly. */
  private readonly positionsOf = new WeakMap<readonly string[], readonly number[]>();
  private held: Contents | readonly StoredText[] = [];
  private layoutInFile = '';

  constructor(readonly type: RecordType) {
    this.names = Object.keys(type.fields);
    this.declarations = Object.values(type.fields);
    this.keyPosition = type.primaryKey === undefined ? -1 : this.names.indexOf(type.primaryKey);
    this.storedAsGiven = this.declarations.map(keptKind);
    this.required = this.names.filter((name) => type.fields[name] === 'float!');
    this.lists = this.names.flatMap((name, position) => {
      const listed = listedType(type.fields[name]);
      return listed ? [{ name, position, type: listed }] : [];
    });
    this.defaults = this.declarations.map(defaultOf);
    this.layout = this.names.join(' ');
    // Created by parsing JSON, because such an object stays fast in the engine, however many fields it has.
    const entries = this.names.map((name, position) => [name, this.defaults[position]]);
    this.defaultRow = JSON.parse(JSON.stringify(Object.fromEntries(entries))) as Record<string, unknown>;
  }

  get rows(): ReadonlyMap<number, StoredRow> {
    return this.contents().rows;
  }

  /** Whether the rows in the file still use the layout of an older declaration. */
  get isLayoutOld(): boolean {
    return this.layoutInFile !== this.layout;
  }

  get isEmpty(): boolean {
    return (this.held instanceof Contents ? this.held.rows.size : this.held.length) === 0;
  }

  load(layout: string, texts: readonly StoredText[]): void {
    this.layoutInFile = layout;
    this.held = texts;
  }

  setWritten(): void {
    this.layoutInFile = this.layout;
  }

  /** Empties the table, and returns a function that restores its rows. */
  empty(): () => void {
    const { held } = this;
    this.held = new Contents(this.keyPosition);
    return () => {
      this.held = held;
    };
  }

  put(id: number, row: StoredRow | undefined): void {
    this.contents().put(id, row);
  }

  restoreOrder(): void {
    this.contents().restoreOrder();
  }

  idOf(key: Key): number | undefined {
    return this.contents().idOfKey.get(key);
  }

  row(id: number): StoredRow {
    const row = this.rows.get(id);
    if (!row) throw new Error(`${this.type.name} has lost a row`);
    return row;
  }

  /** Returns the ids of the matching rows in stored order. */
  find(where: string | undefined, args: readonly FilterArgument[] = []): number[] {
    const { rows } = this;
    if (where === undefined) return [...rows.keys()];
    const { matches, equality } = rowFilter(this.type, where, args);
    if (equality) {
      const candidates = this.contents().idsWith(equality.position, equality.values);
      return candidates.filter((id) => matches(this.row(id)));
    }
    const found: number[] = [];
    for (const [id, row] of rows) {
      if (matches(row)) found.push(id);
    }
    return found;
  }

  /** Returns a copy of the row as an object with field names. Its lists still contain ids. */
  copy(id: number): Record<string, unknown> {
    const { named } = this.contents();
    let row = named.get(id);
    if (!row) {
      row = this.named(this.row(id));
      named.set(id, row);
    }
    return { ...row };
  }

  /** Like `copy`, but with only the given fields. */
  some(id: number, fields: readonly string[]): Record<string, unknown> {
    const row = this.row(id);
    let positions = this.positionsOf.get(fields);
    if (!positions) {
      positions = fields.map((field) => this.names.indexOf(field));
      if (positions.includes(-1)) throw new TypeError(`${this.type.name} lacks one of ${fields.join()}`);
      this.positionsOf.set(fields, positions);
    }
    const copy: Record<string, unknown> = {};
    for (let place = 0; place < fields.length; place += 1) {
      copy[fields[place] as string] = row[positions[place] as number];
    }
    return copy;
  }

  private named(row: StoredRow): Record<string, unknown> {
    const { names, defaults } = this;
    const named = { ...this.defaultRow };
    for (let position = 0; position < names.length; position += 1) {
      const value = row[position];
      if (value !== defaults[position]) named[names[position] as string] = value;
    }
    return named;
  }

  /**
   * Returns the parsed rows. Throws if any of them is unreadable. Otherwise callers would mistake the rest for the
   * whole table.
   */
  private contents(): Contents {
    if (this.held instanceof Contents) return this.held;
    const contents = new Contents(this.keyPosition);
    const fields = this.layoutInFile.split(' ');
    const places = this.isLayoutOld ? this.names.map((name) => fields.indexOf(name)) : undefined;
    for (const { id, body } of this.held) {
      const values = this.parsed(body, fields.length);
      // New fields get their default. Fields that are no longer declared are dropped.
      const row = places?.map((place, position) => (place < 0 ? this.defaults[position] : values[place]));
      contents.put(id, row ?? values);
    }
    this.held = contents;
    return contents;
  }

  private parsed(body: string, length: number): StoredRow {
    let values: unknown;
    try {
      values = JSON.parse(body);
    } catch {
      // Don't rethrow: the parser's message contains the row's text, which would end up in the log.
    }
    if (!Array.isArray(values) || values.length !== length) {
      throw new Error(`${this.type.name} holds a row that can't be read`);
    }
    return values;
  }
}
