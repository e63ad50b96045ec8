import { now } from '../platform/clock';
import type { FieldChoice, WriteTransaction } from '../platform/objectDatabase';
import type { FilterArgument } from '../platform/rowFilter';
import { printLog } from '../shell/logger';
import { recordTypeNamed, type TableInput, type TableName, type TableRow } from './databaseOption';
import { localDatabase } from './localDatabase';
import { type ResidentList, ResidentSchema } from './types/residentTypes';

/** A filter for the rows of a table, such as `Res_Number = $0` with its arguments. */
export interface Condition {
  where?: string;
  args?: readonly FilterArgument[];
  /** Fields to read, keyed by table. Other fields are omitted. */
  fields?: FieldChoice;
}

/** Timing of one operation on the local database. */
export interface TimedOperation {
  name: string;
  type: 'Query' | 'Mutation';
  succeeded: boolean;
  /** Start timestamp in ms since the epoch. `duration` is in ms as well. */
  start: number;
  duration: number;
}

let reportOperation: ((operation: TimedOperation) => void) | undefined;

/** Sets the callback that is notified of every timed operation. Used by the query log. */
export function onOperationTimed(listener: (operation: TimedOperation) => void): void {
  reportOperation = listener;
}

async function timed<Result>(
  name: string,
  type: TimedOperation['type'],
  work: () => Promise<Result>,
  failureText: string,
  failed: Result,
): Promise<Result> {
  const start = now().getTime();
  let succeeded = false;
  try {
    const result = await work();
    succeeded = true;
    return result;
  } catch (error) {
    // Rows contain health data, so log only the tables and the error message.
    printLog(`${failureText}; error = ${error instanceof Error ? error.message : 'unknown failure'}`);
    return failed;
  } finally {
    reportOperation?.({ name, type, succeeded, start, duration: now().getTime() - start });
  }
}

/** Runs a write in a transaction. Returns false if it failed, in which case nothing is stored. */
export function writeDB(
  name: string,
  failureText: string,
  work: (transaction: WriteTransaction) => void,
): Promise<boolean> {
  return timed(
    name,
    'Mutation',
    async () => {
      await (await localDatabase()).write(work);
      return true;
    },
    failureText,
    false,
  );
}

/** Returns copies of the matching rows, in insertion order. If the read fails, `data` is empty. */
export function getDataDB<Name extends TableName>(
  table: Name,
  condition: Condition = {},
): Promise<{ success: boolean; data: TableRow<Name>[] }> {
  return timed<{ success: boolean; data: TableRow<Name>[] }>(
    table,
    'Query',
    async () => {
      const data = await (await localDatabase()).read(recordTypeNamed(table), condition);
      return { success: true, data: data as unknown as TableRow<Name>[] };
    },
    `getDB ===> schema = ${table}; filterVariables = ${condition.where ?? 'none'}`,
    { success: false, data: [] },
  );
}

/**
 * Returns the matching rows. Throws if the read fails, so that callers don't mistake the failure for an empty table.
 */
export async function readRows<Name extends TableName>(
  table: Name,
  condition: Condition = {},
): Promise<TableRow<Name>[]> {
  const { success, data } = await getDataDB(table, condition);
  if (!success) throw new Error(`${table} can't be read`);
  return data;
}

export function getRecordDBCount(table: TableName, condition: Condition = {}): Promise<number> {
  return timed(
    `${table} RecordDBCount`,
    'Query',
    async () => (await localDatabase()).count(recordTypeNamed(table), condition),
    `getDB ===> schema = ${table}`,
    0,
  );
}

export function asList<Item>(items: Item | readonly Item[]): readonly Item[] {
  return Array.isArray(items) ? (items as readonly Item[]) : [items as Item];
}

/**
 * Stores rows in one transaction. With `update`, merges the given fields into existing rows. Without it, the call fails
 * if a key already exists.
 */
export function insertInDB<Name extends TableName>(
  table: Name,
  rows: TableInput<Name> | readonly TableInput<Name>[],
  update = false,
): Promise<boolean> {
  return writeDB(table, `insertInDB ===> schema = ${table}`, (transaction) => {
    storeRows(transaction, table, asList(rows), update);
  });
}

export function storeRows<Name extends TableName>(
  transaction: WriteTransaction,
  table: Name,
  rows: readonly TableInput<Name>[],
  update: boolean,
): void {
  const type = recordTypeNamed(table);
  for (const row of rows) {
    if (update) transaction.merge(type, row as object);
    else transaction.create(type, row as object);
  }
}

/**
 * Stores a new row and adds it to its resident's list. If the resident isn't stored yet, creates one with only the
 * number.
 */
export function appendToResident(transaction: WriteTransaction, list: ResidentList, row: object): void {
  const { Res_Number } = row as { Res_Number?: number };
  if (Res_Number === undefined) throw new TypeError(`${list} needs its Res_Number`);
  if (!transaction.has(ResidentSchema, Res_Number)) transaction.create(ResidentSchema, { Res_Number });
  transaction.append(ResidentSchema, Res_Number, list, row as Readonly<Record<string, unknown>>);
}

export function insertInDBLinking<List extends ResidentList>(
  rows: TableInput<List> | readonly TableInput<List>[],
  list: List,
): Promise<boolean> {
  return writeDB('Resident DB Linking', `insertInDBLinking ===> schema = ${list}`, (transaction) => {
    for (const row of asList(rows)) appendToResident(transaction, list, row);
  });
}
