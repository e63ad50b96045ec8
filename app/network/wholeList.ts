import { printLog } from '../shell/logger';
import { performGraphQLFetch, performUntimedFetch, rootPropOf, type Variables } from './graphqlClient';
import type { QueryConfig } from './incrementalQueries';

/** A list as the server sends it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

let reportPartial: ((shortfall: string) => void) | undefined;
const partial = new Set<string>();

/** Sets the callback that tells the user which list was incomplete. It is called once per list. */
export function onListPartial(listener: (shortfall: string) => void): void {
  reportPartial = listener;
}

/**
 * Returns the rows of a list, or undefined if the list is missing or incomplete. Otherwise, rows that weren't sent
 * would look deleted. Null counts as an empty list.
 */
export function wholeList<Row>(name: string, list: AnsweredList<Row> | null | undefined): Row[] | undefined {
  if (list === undefined) {
    printLog('wholeList', `${name} is missing`);
    return undefined;
  }
  const rows = [...(list?.results ?? [])];
  const total = list?.totalCount ?? 0;
  if (total <= rows.length) return rows;
  const shortfall = `${name}: ${rows.length} of ${total}`;
  printLog('wholeList', shortfall);
  if (!partial.has(name)) reportPartial?.(shortfall);
  partial.add(name);
  return undefined;
}

/** Rows of a requested list. Empty if the request failed. */
export interface ListResult<Row> {
  success: boolean;
  data: Row[];
  error?: unknown;
}

interface ListOptions {
  /** Accepts an incomplete list. */
  isPartEnough?: boolean;
  /** Logs failures under this tag, and leaves the request out of the query log. */
  tag?: string;
}

/**
 * Requests a list. Fails if the response is incomplete. Use this for every list whose missing rows would look deleted.
 */
export async function requestList<Row = Record<string, unknown>>(
  document: string,
  variables: Variables,
  { isPartEnough = false, tag }: ListOptions = {},
): Promise<ListResult<Row>> {
  type Answer = Record<string, AnsweredList<Row> | null>;
  const answer = tag
    ? await performUntimedFetch<Answer>(tag, document, variables)
    : await performGraphQLFetch<Answer>(document, variables);
  if (!answer.success) return { success: false, data: [], error: answer.error };
  const name = rootPropOf(document);
  const list = answer.data[name];
  // Without a `totalCount`, `wholeList` also accepts an incomplete list.
  const rows = wholeList(name, isPartEnough && list ? { results: list.results } : list);
  return { success: rows !== undefined, data: rows ?? [] };
}

/**
 * Requests the rows that have changed since a change stamp. Returns undefined if that fails. The stamp 0 requests all
 * rows there ever were. They can exceed the `DOWNLOAD_LIMIT`, so an incomplete list is accepted then.
 */
export async function requestChanges<Row, Input extends { epoch: number }>(
  { query, variable }: QueryConfig<Input>,
  input: Input,
  isPartEnough = input.epoch === 0,
): Promise<Row[] | undefined> {
  const { success, data } = await requestList<Row>(query, variable(input), { isPartEnough });
  return success ? data : undefined;
}
