import { now } from '../platform/clock';
import type { FieldChoice, WriteTransaction } from '../platform/objectDatabase';
import type { FilterArgument } from '../platform/rowFilter';
import { printLog } from '../shell/logger';
import { WAITING } from './changeFlags';
import { recordTypeNamed, type TableInput, type TableName, type TableRow } from './databaseOption';
import { localDatabase } from './localDatabase';
import { ResidentSchema } from './types/residentTypes';

/** Which rows of a table: a condition such as `Res_Number = $0`, and its arguments. */
export interface Condition {
  where?: string;
  args?: readonly FilterArgument[];
  /** By table: its rows then have only these fields. */
  fields?: FieldChoice;
}

/** One operation on the local database, timed. */
export interface TimedOperation {
  name: string;
  type: 'Query' | 'Mutation';
  succeeded: boolean;
  /** In milliseconds. */
  start: number;
  duration: number;
}

let reportOperation: ((operation: TimedOperation) => void) | undefined;

/** The query log listens here. */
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
    // Rows hold health data: only the tables and what went wrong are told.
    printLog(`${failureText}; error = ${error instanceof Error ? error.message : 'unknown failure'}`);
    return failed;
  } finally {
    reportOperation?.({ name, type, succeeded, start, duration: now().getTime() - start });
  }
}

/** One write, whole or not at all; false when it failed. */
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

/** Plain copies of the matching rows in stored order; a failed read has none. */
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

/** The matching rows. A failed read throws: nobody may take it for an empty table and go on. */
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
 * Stores rows, all or none. In update mode a row whose key is stored changes only the given fields; otherwise a stored
 * key makes the call fail.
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

/** The lists of a resident. */
export type ResidentList =
  | 'Allergies'
  | 'Res_Contacts'
  | 'Res_Medications'
  | 'Res_Diagnosis'
  | 'Res_Leave_of_Absence'
  | 'MedDelivery'
  | 'Res_Pharmacy'
  | 'Res_COVID_Tracker';

/** Stores a new row and lists it last under its resident, who is made with only a number when not stored. */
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

/** The deletions that the server hasn't received. */
export async function getRemainingUnsyncData(): Promise<{
  Deleted_PRN: { deletedRecData: TableRow<'RecycleBin'>[] };
}> {
  const { data } = await getDataDB('RecycleBin', { where: WAITING.RecycleBin });
  return { Deleted_PRN: { deletedRecData: data } };
}
