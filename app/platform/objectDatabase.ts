import type { DeviceFile, Statement } from './deviceFile';
import { type FieldDeclaration, type RecordType, type RowInput, type RowOf, toDateText } from './recordType';
import { type FilterArgument, rowFilter } from './rowFilter';

type Key = string | number;
/** A row as it lies in memory: never changed in place, its lists as the ids of the listed rows. */
type StoredRow = Readonly<Record<string, unknown>>;
type GivenRow = Readonly<Record<string, unknown>>;

export interface Query<Type extends RecordType = RecordType> {
  where?: string | undefined;
  args?: readonly FilterArgument[];
  /** Ascending; false before true, texts as texts. */
  sort?: readonly (keyof Type['fields'] & string)[];
}

const ROWS_A_STATEMENT = 250;
/** A body lists the values only, in the order of the fields that `layout` keeps for the type. */
const SCHEMA = [
  'CREATE TABLE IF NOT EXISTS row (id INTEGER PRIMARY KEY, type TEXT NOT NULL, body TEXT NOT NULL)',
  'CREATE TABLE IF NOT EXISTS layout (type TEXT PRIMARY KEY, fields TEXT NOT NULL)',
];

function listedType(declared: FieldDeclaration): RecordType | undefined {
  return typeof declared === 'object' && 'listOf' in declared ? declared.listOf : undefined;
}

function defaultOf(declared: FieldDeclaration): unknown {
  if (typeof declared === 'object') return 'textDefault' in declared ? declared.textDefault : [];
  if (declared === 'bool') return false;
  if (declared === 'text') return '';
  return declared === 'text?' || declared === 'date?' ? null : 0;
}

/** A row as errors name it, for the log: by its key alone. */
function nameOf({ name, primaryKey }: RecordType, row: GivenRow): string {
  return primaryKey === undefined ? name : `${name} ${String(row[primaryKey])}`;
}

class Table {
  readonly rows = new Map<number, StoredRow>();
  readonly idOfKey = new Map<Key, number>();
  readonly names: readonly string[];
  readonly declarations: readonly FieldDeclaration[];
  readonly required: readonly string[];
  readonly lists: readonly (readonly [string, RecordType])[];
  readonly defaults: StoredRow;
  private readonly indexes = new Map<string, Map<unknown, number[]>>();

  constructor(readonly type: RecordType) {
    const fields = Object.entries(type.fields);
    this.names = Object.keys(type.fields);
    this.declarations = Object.values(type.fields);
    this.required = this.names.filter((name) => type.fields[name] === 'float!');
    this.lists = fields.flatMap(([name, declared]) => {
      const listed = listedType(declared);
      return listed ? [[name, listed] as const] : [];
    });
    // Parsed from text, the record keeps the engine's fast form however many fields it has.
    this.defaults = JSON.parse(
      JSON.stringify(Object.fromEntries(fields.map(([name, declared]) => [name, defaultOf(declared)]))),
    ) as StoredRow;
  }

  put(id: number, row: StoredRow | undefined): void {
    const { primaryKey } = this.type;
    const before = this.rows.get(id);
    if (row) this.rows.set(id, row);
    else this.rows.delete(id);
    if (primaryKey !== undefined) {
      if (before && before[primaryKey] !== row?.[primaryKey]) this.idOfKey.delete(before[primaryKey] as Key);
      if (row) this.idOfKey.set(row[primaryKey] as Key, id);
    }
    this.indexes.clear();
  }

  /** After a rolled back deletion the rows stand at the end: put them back into stored order. */
  restoreOrder(): void {
    const entries = [...this.rows].sort(([left], [right]) => left - right);
    this.rows.clear();
    for (const [id, row] of entries) this.rows.set(id, row);
  }

  /** The ids of the matching rows in stored order. */
  find(query: Query, mayIndex: boolean): number[] {
    const { where, args = [] } = query;
    if (where === undefined) return [...this.rows.keys()];
    const filter = rowFilter(this.type, where, args);
    const { equality } = filter;
    const index = equality && (mayIndex ? this.indexOn(equality.field) : this.indexes.get(equality.field));
    const found: number[] = [];
    if (equality && index) {
      for (const value of new Set(equality.values)) {
        for (const id of index.get(value) ?? []) {
          if (filter.matches(this.row(id))) found.push(id);
        }
      }
      return equality.values.length > 1 ? found.sort((left, right) => left - right) : found;
    }
    for (const [id, row] of this.rows) {
      if (filter.matches(row)) found.push(id);
    }
    return found;
  }

  row(id: number): StoredRow {
    const row = this.rows.get(id);
    if (!row) throw new Error(`${this.type.name} has lost a row`);
    return row;
  }

  /** A field that the values lack takes its default; one that is no longer declared goes. */
  withValues(fields: readonly string[], values: readonly unknown[]): StoredRow {
    const row: Record<string, unknown> = { ...this.defaults };
    fields.forEach((field, position) => {
      if (field in row) row[field] = values[position];
    });
    return row;
  }

  /** Lives until the next write to the table. */
  private indexOn(field: string): Map<unknown, number[]> {
    let index = this.indexes.get(field);
    if (!index) {
      index = new Map();
      for (const [id, row] of this.rows) {
        const ids = index.get(row[field]);
        if (ids) ids.push(id);
        else index.set(row[field], [id]);
      }
      this.indexes.set(field, index);
    }
    return index;
  }
}

class Tables {
  private readonly byName = new Map<string, Table>();

  constructor(types: readonly RecordType[]) {
    for (const type of types) this.byName.set(type.name, new Table(type));
  }

  all(): IterableIterator<Table> {
    return this.byName.values();
  }

  named(name: string): Table | undefined {
    return this.byName.get(name);
  }

  of(type: RecordType): Table {
    const table = this.byName.get(type.name);
    if (!table) throw new Error(`no record type ${type.name}`);
    return table;
  }

  copy(table: Table, row: StoredRow): Record<string, unknown> {
    const copy = { ...row };
    for (const [field, listed] of table.lists) {
      const members = this.of(listed);
      copy[field] = (row[field] as number[]).map((id) => this.copy(members, members.row(id)));
    }
    return copy;
  }

  read(type: RecordType, query: Query, mayIndex: boolean): Record<string, unknown>[] {
    const table = this.of(type);
    const rows = table.find(query, mayIndex).map((id) => table.row(id));
    const { sort } = query;
    if (sort) {
      const unknown = sort.find((field) => !Object.hasOwn(type.fields, field));
      if (unknown !== undefined) throw new TypeError(`${type.name} has no field ${unknown}`);
      rows.sort((left, right) => compareRows(left, right, sort));
    }
    return rows.map((row) => this.copy(table, row));
  }
}

function compareRows(left: StoredRow, right: StoredRow, fields: readonly string[]): number {
  for (const field of fields) {
    const [a, b] = [left[field] as Key, right[field] as Key];
    if (a < b) return -1;
    if (a > b) return 1;
  }
  return 0;
}

/** The work of one write: it sees its own changes, and all of them are kept or none. */
export class WriteTransaction {
  private readonly before = new Map<number, { table: Table; row: StoredRow | undefined }>();

  constructor(
    private readonly tables: Tables,
    private readonly nextId: () => number,
  ) {}

  read<Type extends RecordType>(type: Type, query: Query<Type> = {}): RowOf<Type>[] {
    return this.tables.read(type, query as Query, false) as RowOf<Type>[];
  }

  get<Type extends RecordType>(type: Type, key: Key): RowOf<Type> | undefined {
    const table = this.tables.of(type);
    const id = table.idOfKey.get(key);
    return id === undefined ? undefined : (this.tables.copy(table, table.row(id)) as RowOf<Type>);
  }

  has(type: RecordType, key: Key): boolean {
    return this.tables.of(type).idOfKey.has(key);
  }

  /** Adds a new row; a stored key makes the transaction fail. */
  create<Type extends RecordType>(type: Type, row: RowInput<Type>): void {
    this.insert(this.tables.of(type), row);
  }

  /** Changes the given fields of the row with that key, or adds the row; a type without key only ever adds. */
  merge<Type extends RecordType>(type: Type, row: RowInput<Type>): void {
    this.mergeInto(this.tables.of(type), row);
  }

  /** Stores the member as a new row and lists it last; its owner must be stored. */
  append<Owner extends RecordType>(
    owner: Owner,
    key: Key,
    list: keyof Owner['fields'] & string,
    member: GivenRow,
  ): void {
    this.addToList(owner, key, list, (members) => this.insert(members, member));
  }

  /** Lists a stored row last, unless the owner lists it already. */
  link<Owner extends RecordType>(owner: Owner, key: Key, list: keyof Owner['fields'] & string, member: Key): void {
    this.addToList(owner, key, list, (members) => {
      const id = members.idOfKey.get(member);
      if (id === undefined) throw new Error(`${members.type.name} lacks the row to link`);
      return id;
    });
  }

  /** Deletes the matching rows, every row without a condition, and drops them from the lists that hold them. */
  delete<Type extends RecordType>(type: Type, query: Pick<Query<Type>, 'where' | 'args'> = {}): void {
    const table = this.tables.of(type);
    const deleted = new Set(table.find(query, false));
    if (deleted.size === 0) return;
    for (const id of deleted) this.put(table, id, undefined);
    for (const owners of this.tables.all()) {
      for (const [field, listed] of owners.lists) {
        if (listed.name === type.name) this.dropFromLists(owners, field, deleted);
      }
    }
  }

  rollBack(): void {
    const touched = new Set<Table>();
    for (const [id, { table, row }] of this.before) {
      table.put(id, row);
      if (row) touched.add(table);
    }
    for (const table of touched) table.restoreOrder();
  }

  /** The SQL that brings the file up to the tables; built while it is written, to keep one copy of the texts. */
  *statements(): Generator<Statement> {
    const written: (string | number)[] = [];
    const deleted: number[] = [];
    for (const [id, { table, row }] of this.before) {
      const now = table.rows.get(id);
      if (now) written.push(id, table.type.name, JSON.stringify(Object.values(now)));
      else if (row) deleted.push(id);
      if (written.length === 3 * ROWS_A_STATEMENT) yield insertStatement(written.splice(0));
    }
    if (written.length > 0) yield insertStatement(written);
    for (let start = 0; start < deleted.length; start += ROWS_A_STATEMENT) {
      const ids = deleted.slice(start, start + ROWS_A_STATEMENT);
      yield [`DELETE FROM row WHERE id IN (${ids.map(() => '?').join()})`, ids];
    }
  }

  private put(table: Table, id: number, row: StoredRow | undefined): void {
    if (!this.before.has(id)) this.before.set(id, { table, row: table.rows.get(id) });
    table.put(id, row);
  }

  private insert(table: Table, given: GivenRow): number {
    const { primaryKey, name } = table.type;
    if (primaryKey !== undefined) {
      const key = given[primaryKey];
      if (key === undefined || key === null) throw new TypeError(`${name} needs its ${primaryKey}`);
      if (table.idOfKey.has(key as Key)) throw new Error(`the database already holds ${nameOf(table.type, given)}`);
    }
    const missing = table.required.find((field) => given[field] === undefined);
    if (missing !== undefined) throw new TypeError(`${nameOf(table.type, given)} needs its ${missing}`);
    const id = this.nextId();
    this.put(table, id, this.filled(table, table.defaults, given));
    return id;
  }

  private mergeInto(table: Table, given: GivenRow): number {
    const { primaryKey } = table.type;
    const id = primaryKey === undefined ? undefined : table.idOfKey.get(given[primaryKey] as Key);
    if (id === undefined) return this.insert(table, given);
    this.put(table, id, this.filled(table, table.row(id), given));
    return id;
  }

  private filled(table: Table, start: StoredRow, given: GivenRow): StoredRow {
    const row: Record<string, unknown> = { ...start };
    const { names, declarations } = table;
    let field = '';
    try {
      // Counted by hand: a download brings millions of fields through here.
      for (let position = 0; position < names.length; position += 1) {
        field = names[position] as string;
        const value = given[field];
        if (value !== undefined) {
          row[field] = this.stored(table, field, declarations[position] as FieldDeclaration, value);
        }
      }
    } catch (error) {
      throw new TypeError(`${nameOf(table.type, given)}, ${field}: ${(error as Error).message}`, { cause: error });
    }
    return row;
  }

  private stored(table: Table, field: string, declared: FieldDeclaration, value: unknown): unknown {
    if (value === null && declared !== 'float!') return table.defaults[field];
    switch (declared) {
      case 'text':
      case 'text?':
        if (typeof value === 'string') return value;
        break;
      case 'bool':
        if (typeof value === 'boolean') return value;
        break;
      case 'int':
        // Counts of minutes and seconds are often worked out with a fraction; the whole part is what counts.
        if (typeof value === 'number' && Number.isFinite(value)) return Math.trunc(value);
        break;
      case 'double':
      case 'float':
      case 'float!':
        if (typeof value === 'number' && Number.isFinite(value)) return value;
        break;
      case 'date?':
        return toDateText(value);
      default: {
        const listed = listedType(declared);
        if (!listed && typeof value === 'string') return value;
        if (listed && Array.isArray(value)) {
          const members = this.tables.of(listed);
          return [...new Set(value.map((member: GivenRow) => this.mergeInto(members, member)))];
        }
      }
    }
    throw new TypeError(`got a ${value === null ? 'null' : typeof value}`);
  }

  private addToList(owner: RecordType, key: Key, list: string, memberId: (members: Table) => number): void {
    const owners = this.tables.of(owner);
    const id = owners.idOfKey.get(key);
    const listed = owner.fields[list] && listedType(owner.fields[list]);
    if (id === undefined || !listed) throw new Error(`${owner.name} has no such row with a list ${list}`);
    const member = memberId(this.tables.of(listed));
    const row = owners.row(id);
    const members = row[list] as number[];
    if (!members.includes(member)) this.put(owners, id, { ...row, [list]: [...members, member] });
  }

  private dropFromLists(owners: Table, field: string, deleted: ReadonlySet<number>): void {
    for (const [id, row] of owners.rows) {
      const members = row[field] as number[];
      const kept = members.filter((member) => !deleted.has(member));
      if (kept.length < members.length) this.put(owners, id, { ...row, [field]: kept });
    }
  }
}

function insertStatement(values: readonly (string | number)[]): Statement {
  const places = Array.from({ length: values.length / 3 }, () => '(?,?,?)').join();
  return [`INSERT OR REPLACE INTO row (id, type, body) VALUES ${places}`, values];
}

interface StoredBody {
  id: number;
  type: string;
  body: string;
}

/** Types whose fields have changed since the file was written: their rows are laid out anew. */
function* relaidStatements(tables: Tables, layouts: ReadonlyMap<string, string>): Generator<Statement> {
  for (const { type, defaults, rows } of tables.all()) {
    const fields = Object.keys(defaults).join(' ');
    if (layouts.get(type.name) === fields) continue;
    yield ['INSERT OR REPLACE INTO layout (type, fields) VALUES (?, ?)', [type.name, fields]];
    for (const [id, row] of rows) {
      yield ['UPDATE row SET body = ? WHERE id = ?', [JSON.stringify(Object.values(row)), id]];
    }
  }
}

/**
 * Rows live in memory while the app runs; a write is in the file before it answers. Calls take their turn, so that
 * a read never shows what could still be rolled back.
 */
export class ObjectDatabase {
  private last: Promise<unknown> = Promise.resolve();

  private constructor(
    private readonly file: DeviceFile,
    private readonly tables: Tables,
    private lastId: number,
  ) {}

  static async open(file: DeviceFile, types: readonly RecordType[], schemaVersion: number): Promise<ObjectDatabase> {
    await file.commit([...SCHEMA, `PRAGMA user_version = ${schemaVersion}`].map((sql) => [sql, []]));
    const tables = new Tables(types);
    const layouts = new Map<string, string>();
    for (const { type, fields } of await file.query<{ type: string; fields: string }>('SELECT * FROM layout')) {
      layouts.set(type, fields);
    }
    const stored = await file.query<StoredBody>('SELECT id, type, body FROM row ORDER BY id');
    for (const { id, type, body } of stored) {
      const table = tables.named(type);
      const fields = layouts.get(type)?.split(' ') ?? [];
      table?.put(id, table.withValues(fields, JSON.parse(body) as unknown[]));
    }
    await file.commit(relaidStatements(tables, layouts));
    return new ObjectDatabase(file, tables, stored.at(-1)?.id ?? 0);
  }

  read<Type extends RecordType>(type: Type, query: Query<Type> = {}): Promise<RowOf<Type>[]> {
    return this.inTurn(() => this.tables.read(type, query as Query, true) as RowOf<Type>[]);
  }

  count<Type extends RecordType>(type: Type, query: Pick<Query<Type>, 'where' | 'args'> = {}): Promise<number> {
    return this.inTurn(() => this.tables.of(type).find(query, true).length);
  }

  write<Result>(work: (transaction: WriteTransaction) => Result): Promise<Result> {
    return this.inTurn(async () => {
      const transaction = new WriteTransaction(this.tables, () => ++this.lastId);
      try {
        const result = work(transaction);
        await this.file.commit(transaction.statements());
        return result;
      } catch (error) {
        transaction.rollBack();
        throw error;
      }
    });
  }

  private inTurn<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    const turn = this.last.then(work);
    this.last = turn.catch(() => undefined);
    return turn;
  }
}
