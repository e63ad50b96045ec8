import type { ObjectDatabase } from '../platform/objectDatabase';
import type { RecordType, RowInput } from '../platform/recordType';
import { printLog } from '../shell/logger';
import { localDatabase } from './localDatabase';

export interface Failure {
  success: false;
  error?: unknown;
  data?: unknown;
}
export type WriteAnswer = { success: true } | Failure;
export type ListAnswer<Row> = { success: true; data: Row[]; totalCount: number } | Failure;
export type SingleAnswer<Row> = { success: true; data: Row } | Failure;

export function listOf<Row>(data: Row[]): ListAnswer<Row> {
  return { success: true, data, totalCount: data.length };
}

const alphabet = new Intl.Collator('en');

/** Compares names alphabetically, ignoring case and accents. */
export function compareNames(left: string, right: string): number {
  return alphabet.compare(left, right);
}

/** Runs a read or write on the local database. If it throws, logs the error and returns the result of `failed`. */
export async function withDatabase<Result>(
  tag: string,
  work: (database: ObjectDatabase) => Promise<Result>,
  failed: (error: unknown) => Result,
): Promise<Result> {
  try {
    return await work(await localDatabase());
  } catch (error) {
    printLog(tag, `ERROR = ${error instanceof Error ? error.message : 'unknown failure'}`);
    return failed(error);
  }
}

export const failure = (error: unknown): Failure => ({ success: false, error });

/**
 * Error handler for `withDatabase` that throws the error again, so that callers don't mistake a failed read for an
 * empty table.
 */
export function passOn(error: unknown): never {
  throw error;
}

/** Merges rows into their table in one transaction. */
export function storeAll<Type extends RecordType>(
  tag: string,
  type: Type,
  rows: readonly RowInput<Type>[],
): Promise<WriteAnswer> {
  return withDatabase<WriteAnswer>(
    tag,
    async (database) => {
      await database.write((transaction) => {
        for (const row of rows) transaction.merge(type, row);
      });
      return { success: true };
    },
    failure,
  );
}
