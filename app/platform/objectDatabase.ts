import type { DeviceFile, Statement } from './deviceFile';
import { type FieldDeclaration, type RecordType, type RowInput, type RowOf, toDateText } from './recordType';
import type { FilterArgument, StoredRow } from './rowFilter';
import { type Key, listedType, type StoredText, Table } from './storedTable';

type GivenRow = Readonly<Record<string, unknown>>;

export interface Query<Type extends RecordType = RecordType> {
  where?: string | undefined;
  args?: readonly FilterArgument[];
  /** Fields to sort by, in ascending order. False comes before true, and the text "10" before "9". */
  sort?: readonly (keyof Type['fields'] & string)[];
  /** Fields to return, keyed by record type. Copying only a few is faster than copying the whole row. */
  fields?: FieldChoice | undefined;
}

export type FieldChoice = Readonly<Record<string, readonly string[]>>;

const ROWS_A_STATEMENT = 250;
/**
 * `body` contains a row's values without field names. `layout` stores the field names of each type once, in the same
 * order.
 */
const SCHEMA = [
  'CREATE TABLE IF NOT EXISTS row (id INTEGER PRIMARY KEY, type TEXT NOT NULL, body TEXT NOT NULL)',
  'CREATE TABLE IF NOT EXISTS layout (type TEXT PRIMARY KEY, fields TEXT NOT NULL)',
];

/** Describes a row for error messages. Contains only its key, because these messages are logged. */
function nameOf({ name, primaryKey }: RecordType, row: GivenRow): string {
  return primaryKey === undefined ? name : `${name} ${String(row[primaryKey])}`;
}

class Tables {
  private readonly byName = new Map<string, Table>();

  constructor(types: readonly RecordType[]) {
    for (const type of types) this.byName.set(type.name, new Table(type));
  }

  all(): IterableIterator<Table> {
    return this.byName.values();
  }

  of(type: RecordType): Table {
    const table = this.byName.get(type.name);
    if (!table) throw new Error(`no record type ${type.name}`);
    return table;
  }

  copy(table: Table, id: number, fields?: FieldChoice): Record<string, unknown> {
    const wanted = fields?.[table.type.name];
    const copy = wanted ? table.some(id, wanted) : table.copy(id);
    for (const { name, position, type } of table.lists) {
      if (wanted && !wanted.includes(name)) continue;
      const members = this.of(type);
      copy[name] = (table.row(id)[position] as number[]).map((member) => this.copy(members, member, fields));
    }
    return copy;
  }

  read(type: RecordType, { where, args, sort = [], fields }: Query): Record<string, unknown>[] {
    const table = this.of(type);
    const ids = table.find(where, args);
    if (sort.length > 0) {
      const positions = sort.map((field) => table.names.indexOf(field));
      if (positions.includes(-1)) throw new TypeError(`${type.name} can't be sorted by ${sort.join()}`);
      const rows = ids.map((id) => ({ id, row: table.row(id) }));
      rows.sort((left, right) => compareRows(left.row, right.row, positions));
      return rows.map(({ id }) => this.copy(table, id, fields));
    }
    return ids.map((id) => this.copy(table, id, fields));
  }
}

function compareRows(left: StoredRow, right: StoredRow, positions: readonly number[]): number {
  for (const position of positions) {
    const a = left[position] as Key;
    const b = right[position] as Key;
    if (a < b) return -1;
    if (a > b) return 1;
  }
  return 0;
}

/** Transaction of a single write. It sees its own changes, and either all or none of them are stored. */
export class WriteTransaction {
  private readonly before = new Map<number, { table: Table; row: StoredRow | undefined }>();
  /** Emptied tables, each with a function that restores its rows. */
  private readonly emptied = new Map<Table, () => void>();

  constructor(
    private readonly tables: Tables,
    private readonly nextId: () => number,
  ) {}

  read<Type extends RecordType>(type: Type, query: Query<Type> = {}): RowOf<Type>[] {
    return this.tables.read(type, query as Query) as RowOf<Type>[];
  }

  get<Type extends RecordType>(type: Type, key: Key): RowOf<Type> | undefined {
    const table = this.tables.of(type);
    const id = table.idOf(key);
    return id === undefined ? undefined : (this.tables.copy(table, id) as RowOf<Type>);
  }

  has(type: RecordType, key: Key): boolean {
    return this.tables.of(type).idOf(key) !== undefined;
  }

  /** Adds a new row. If the key already exists, the transaction fails. */
  create<Type extends RecordType>(type: Type, row: RowInput<Type>): void {
    this.insert(this.tables.of(type), row);
  }

  /**
   * Updates the given fields of the row with the same key, or adds a new row. Without a primary key, always adds one.
   */
  merge<Type extends RecordType>(type: Type, row: RowInput<Type>): void {
    this.mergeInto(this.tables.of(type), row);
  }

  /** Adds a new row and appends it to the owner's list. The owner must already be stored. */
  append<Owner extends RecordType>(
    owner: Owner,
    key: Key,
    list: keyof Owner['fields'] & string,
    member: GivenRow,
  ): void {
    this.addToList(owner, key, list, (members) => this.insert(members, member));
  }

  /** Appends a stored row to the owner's list, unless the list already contains it. */
  link<Owner extends RecordType>(owner: Owner, key: Key, list: keyof Owner['fields'] & string, member: Key): void {
    this.addToList(owner, key, list, (members) => {
      const id = members.idOf(member);
      if (id === undefined) throw new Error(`${members.type.name} lacks the row to link`);
      return id;
    });
  }

  /** Deletes the matching rows, or all rows if there is no condition, and removes them from all lists. */
  delete<Type extends RecordType>(type: Type, { where, args }: Pick<Query<Type>, 'where' | 'args'> = {}): void {
    if (where === undefined) {
      this.empty([type]);
      return;
    }
    const table = this.tables.of(type);
    const deleted = new Set(table.find(where, args));
    if (deleted.size === 0) return;
    for (const id of deleted) this.put(table, id, undefined);
    this.dropFromLists(type, (members) => members.filter((member) => !deleted.has(member)));
  }

  /** Deletes all rows of the given types. Doesn't read them, so it also works if some are unreadable. */
  empty(types: readonly RecordType[]): void {
    const filled = types.map((type) => this.tables.of(type)).filter((table) => !table.isEmpty);
    for (const table of filled) {
      const bringBack = table.empty();
      if (!this.emptied.has(table)) this.emptied.set(table, bringBack);
    }
    for (const { type } of filled) this.dropFromLists(type, () => []);
  }

  get hasEmptied(): boolean {
    return this.emptied.size > 0;
  }

  rollBack(): void {
    for (const bringBack of this.emptied.values()) bringBack();
    const touched = new Set<Table>();
    // Undo in reverse order: a row that replaced a deleted one must release its key before the old row is restored.
    for (const [id, { table, row }] of [...this.before].reverse()) {
      table.put(id, row);
      if (row) touched.add(table);
    }
    for (const table of touched) table.restoreOrder();
  }

  /**
   * Yields the SQL that updates the file. It is generated during the write, so that memory holds only one copy of the
   * texts.
   */
  *statements(): Generator<Statement> {
    if (this.emptied.size > 0) {
      const names = [...this.emptied.keys()].map((table) => table.type.name);
      yield [`DELETE FROM row WHERE type IN (${names.map(() => '?').join()})`, names];
    }
    for (const table of this.touched()) {
      if (table.isLayoutOld) yield* this.layOutAnew(table);
    }
    const written: (string | number)[] = [];
    const deleted: number[] = [];
    for (const [id, { table, row }] of this.before) {
      const now = table.rows.get(id);
      if (now) written.push(id, table.type.name, JSON.stringify(now));
      else if (row && !this.emptied.has(table)) deleted.push(id);
      if (written.length === 3 * ROWS_A_STATEMENT) yield insertStatement(written.splice(0));
    }
    if (written.length > 0) yield insertStatement(written);
    for (let start = 0; start < deleted.length; start += ROWS_A_STATEMENT) {
      const ids = deleted.slice(start, start + ROWS_A_STATEMENT);
      yield [`DELETE FROM row WHERE id IN (${ids.map(() => '?').join()})`, ids];
    }
  }

  /** Must be called after the statements have been committed. */
  setWritten(): void {
    for (const table of this.touched()) table.setWritten();
  }

  private touched(): Set<Table> {
    return new Set([...this.emptied.keys(), ...[...this.before.values()].map(({ table }) => table)]);
  }

  /** Rewrites all rows of a table whose fields have changed since the file was written. */
  private *layOutAnew(table: Table): Generator<Statement> {
    yield ['INSERT OR REPLACE INTO layout (type, fields) VALUES (?, ?)', [table.type.name, table.layout]];
    for (const [id, row] of table.rows) {
      if (!this.before.has(id)) this.before.set(id, { table, row });
    }
  }

  private put(table: Table, id: number, row: StoredRow | undefined): void {
    if (!this.before.has(id)) this.before.set(id, { table, row: table.rows.get(id) });
    table.put(id, row);
  }

  private insert(table: Table, given: GivenRow): number {
    const { type, keyPosition, required } = table;
    if (type.primaryKey !== undefined && (given[type.primaryKey] ?? null) === null) {
      throw new TypeError(`${type.name} needs its ${type.primaryKey}`);
    }
    const missing = required.find((name) => given[name] === undefined);
    if (missing !== undefined) throw new TypeError(`${nameOf(type, given)} needs its ${missing}`);
    const row = this.filled(table, table.defaults, given);
    if (keyPosition >= 0 && table.idOf(row[keyPosition] as Key) !== undefined) {
      throw new Error(`the database already holds ${nameOf(type, given)}`);
    }
    const id = this.nextId();
    this.put(table, id, row);
    return id;
  }

  private mergeInto(table: Table, given: GivenRow): number {
    const { primaryKey } = table.type;
    const id = primaryKey === undefined ? undefined : table.idOf(given[primaryKey] as Key);
    if (id === undefined) return this.insert(table, given);
    this.put(table, id, this.filled(table, table.row(id), given));
    return id;
  }

  private filled(table: Table, start: StoredRow, given: GivenRow): StoredRow {
    const row = [...start];
    const { names, storedAsGiven } = table;
    let position = 0;
    try {
      // A plain loop for speed, because a download passes millions of fields through here.
      for (; position < names.length; position += 1) {
        const value = given[names[position] as string];
        if (typeof value === storedAsGiven[position]) row[position] = value;
        else if (value !== undefined) row[position] = this.stored(table, position, value);
      }
    } catch (error) {
      const problem = `${nameOf(table.type, given)}, ${names[position] ?? ''}: ${(error as Error).message}`;
      throw new TypeError(problem, { cause: error });
    }
    return row;
  }

  private stored(table: Table, position: number, value: unknown): unknown {
    const declared = table.declarations[position] as FieldDeclaration;
    if (value === null && declared !== 'float!') return table.defaults[position];
    switch (declared) {
      case 'int':
        // Truncate fractions, which are common in calculated minutes and seconds.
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
    const id = owners.idOf(key);
    const listed = owners.lists.find(({ name }) => name === list);
    if (id === undefined || !listed) throw new Error(`${owner.name} has no such row with a list ${list}`);
    const member = memberId(this.tables.of(listed.type));
    this.changeList(owners, id, listed.position, (members) =>
      members.includes(member) ? members : [...members, member],
    );
  }

  private dropFromLists(listed: RecordType, keep: (members: readonly number[]) => readonly number[]): void {
    for (const owners of this.tables.all()) {
      for (const { position, type } of owners.lists) {
        if (type.name !== listed.name) continue;
        for (const id of owners.rows.keys()) this.changeList(owners, id, position, keep);
      }
    }
  }

  private changeList(
    owners: Table,
    id: number,
    position: number,
    change: (members: readonly number[]) => readonly number[],
  ): void {
    const row = owners.row(id);
    const members = row[position] as readonly number[];
    const changed = change(members);
    if (changed.length === members.length) return;
    const changedRow = [...row];
    changedRow[position] = changed;
    this.put(owners, id, changedRow);
  }
}

function insertStatement(values: readonly (string | number)[]): Statement {
  const places = Array.from({ length: values.length / 3 }, () => '(?,?,?)').join();
  return [`INSERT OR REPLACE INTO row (id, type, body) VALUES ${places}`, values];
}

/**
 * Database that keeps all rows in memory while the app runs. A write only resolves once it is saved to the file. Calls
 * are queued, so that a read never sees changes that could still be rolled back.
 */
export class ObjectDatabase {
  /** Called whenever a read fails, because most callers then continue as if there were no rows. */
  onReadFailed?: (type: string) => void;
  private last: Promise<unknown> = Promise.resolve();

  private constructor(
    private readonly file: DeviceFile,
    private readonly tables: Tables,
    private lastId: number,
  ) {}

  static async open(file: DeviceFile, types: readonly RecordType[], schemaVersion: number): Promise<ObjectDatabase> {
    const [found] = await file.query<{ user_version: number }>('PRAGMA user_version');
    const version = found?.user_version ?? 0;
    if (version !== schemaVersion) {
      const statements = [...SCHEMA, `PRAGMA user_version = ${schemaVersion}`].map((sql): Statement => [sql, []]);
      await file.commit(statements).catch((error: unknown) => {
        // Ignore the error if the device's storage is full. The new version number isn't saved then, but the data is
        // readable.
        if (version === 0) throw error;
      });
    }
    const tables = new Tables(types);
    const textsOf = new Map<string, StoredText[]>();
    const stored = await file.query<StoredText & { type: string }>('SELECT id, type, body FROM row ORDER BY id');
    for (const text of stored) {
      const texts = textsOf.get(text.type);
      if (texts) texts.push(text);
      else textsOf.set(text.type, [text]);
    }
    const layouts = await file.query<{ type: string; fields: string }>('SELECT type, fields FROM layout');
    const layoutOf = new Map(layouts.map(({ type, fields }) => [type, fields]));
    for (const table of tables.all()) {
      const { name } = table.type;
      table.load(layoutOf.get(name) ?? '', textsOf.get(name) ?? []);
    }
    return new ObjectDatabase(file, tables, stored.at(-1)?.id ?? 0);
  }

  read<Type extends RecordType>(type: Type, query: Query<Type> = {}): Promise<RowOf<Type>[]> {
    return this.find(type, () => this.tables.read(type, query as Query) as RowOf<Type>[]);
  }

  count<Type extends RecordType>(type: Type, query: Pick<Query<Type>, 'where' | 'args'> = {}): Promise<number> {
    return this.find(type, () => this.tables.of(type).find(query.where, query.args).length);
  }

  private find<Result>({ name }: RecordType, work: () => Result): Promise<Result> {
    return this.inTurn(() => {
      try {
        return work();
      } catch (error) {
        this.onReadFailed?.(name);
        throw error;
      }
    });
  }

  write<Result>(work: (transaction: WriteTransaction) => Result): Promise<Result> {
    return this.inTurn(async () => {
      const transaction = new WriteTransaction(this.tables, () => ++this.lastId);
      try {
        const result = work(transaction);
        await this.file.commit(transaction.statements());
        transaction.setWritten();
        if (transaction.hasEmptied) await this.file.forgetDeleted();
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
