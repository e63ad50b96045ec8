import { type GraphQLAnswer, getGraphQLClient, type Variables } from '../network/graphqlClient';
import { type AnsweredList, wholeList } from '../network/wholeList';
import type { ObjectDatabase } from '../platform/objectDatabase';
import type { RecordType, RowInput } from '../platform/recordType';
import { logJson, printLog } from '../shell/logger';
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

/** Compares names alphabetically, regardless of capitals and accents. */
export function compareNames(left: string, right: string): number {
  return alphabet.compare(left, right);
}

/** Runs a read or write on the local database. An error is logged, and `failed` turns it into the result. */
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

/** For reads that must throw, so that a failure isn't taken for an empty table. */
export function passOn(error: unknown): never {
  throw error;
}

/** Merges rows into their table by their keys, all or none. */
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

export type Requested<Row> = { rows: Row[] } | { errors: GraphQLAnswer<unknown>['errors'] } | { failure: unknown };

/** Downloads one list. Returns all its rows, the errors in the server's answer, or why there was no full answer. */
export async function requestList<Row>(
  tag: string,
  document: string,
  variables: Variables,
  rootProp: string,
): Promise<Requested<Row>> {
  try {
    const answer = await getGraphQLClient().request<Record<string, AnsweredList<Row> | null>>(document, variables);
    if (answer.errors?.length) {
      logJson(tag, answer.errors);
      return { errors: answer.errors };
    }
    const rows = wholeList(rootProp, answer.data?.[rootProp]);
    if (!rows) throw new Error('The server has sent only a part of the list');
    return { rows };
  } catch (error) {
    printLog(tag, error instanceof Error ? error.message : 'no answer');
    return { failure: error };
  }
}
