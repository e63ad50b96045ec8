import type { FieldDeclaration, RecordType } from './recordType';
import { type FilterArgument, rowFilter, type StoredRow } from './rowFilter';

export type Key = string | number;

/** A row as the file has it: its values as a JSON list, in the order of the layout that the file keeps for the type. */
export interface StoredText {
  id: number;
  body: string;
}

export function listedType(declared: FieldDeclaration | undefined): RecordType | undefined {
  return typeof declared === 'object' && 'listOf' in declared ? declared.listOf : undefined;
}

/** The kind of value that such a field keeps just as it is given, where there is one. */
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

/** Rows in stored order, found by their key and by the values of the fields that were asked for. */
class Contents {
  readonly rows = new Map<number, StoredRow>();
  readonly idOfKey = new Map<Key, number>();
  /** The rows that have been read, under the names of their fields: naming these takes longer than copying the row. */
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

  /** After a rolled back deletion the rows stand at the end: put them back into stored order. */
  restoreOrder(): void {
    const entries = [...this.rows].sort(([left], [right]) => left - right);
    this.rows.clear();
    for (const [id, row] of entries) this.rows.set(id, row);
  }

  /** The ids of the rows with any of the values, in stored order. */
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

/** The rows of one type. Their texts are laid out when the table is first asked for: a start needs few of them. */
export class Table {
  readonly names: readonly string[];
  readonly declarations: readonly FieldDeclaration[];
  readonly keyPosition: number;
  readonly storedAsGiven: readonly (string | undefined)[];
  /** What a new row must bring. */
  readonly required: readonly string[];
  readonly lists: readonly { name: string; position: number; type: RecordType }[];
  readonly defaults: StoredRow;
  /** As the file keeps it. */
  readonly layout: string;
  private readonly defaultRow: Readonly<Record<string, unknown>>;
  /** Of the fields that a caller asks for again and again. */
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
    // Parsed from text, the record keeps the engine's fast form however many fields it has.
    const entries = this.names.map((name, position) => [name, this.defaults[position]]);
    this.defaultRow = JSON.parse(JSON.stringify(Object.fromEntries(entries))) as Record<string, unknown>;
  }

  get rows(): ReadonlyMap<number, StoredRow> {
    return this.contents().rows;
  }

  /** Whether the file still has the rows as an older declaration laid them out. */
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

  /** Leaves the table without rows, and answers how to bring them back. */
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

  /** The ids of the matching rows in stored order. */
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

  /** A copy of the row under the names of its fields; its lists are still ids. */
  copy(id: number): Record<string, unknown> {
    const { named } = this.contents();
    let row = named.get(id);
    if (!row) {
      row = this.named(this.row(id));
      named.set(id, row);
    }
    return { ...row };
  }

  /** The same with only these fields. */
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

  /** A row that can't be read fails this call and every later one: the others alone would pass for all. */
  private contents(): Contents {
    if (this.held instanceof Contents) return this.held;
    const contents = new Contents(this.keyPosition);
    const fields = this.layoutInFile.split(' ');
    const places = this.isLayoutOld ? this.names.map((name) => fields.indexOf(name)) : undefined;
    for (const { id, body } of this.held) {
      const values = this.parsed(body, fields.length);
      // A field that the row lacks takes its default; one that is no longer declared goes.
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
      // The parser's message would bring the row's text into the log.
    }
    if (!Array.isArray(values) || values.length !== length) {
      throw new Error(`${this.type.name} holds a row that can't be read`);
    }
    return values;
  }
}
