import { printLog } from '../shell/logger';

/** A list as the server sends it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

type Answered<Row> = AnsweredList<Row> | null | undefined;

let reportPartial: ((shortfall: string) => void) | undefined;
const partial = new Set<string>();

/** Sets the function that tells the user which list was incomplete. It is called once for each list. */
export function onListPartial(listener: (shortfall: string) => void): void {
  reportPartial = listener;
}

/**
 * Returns the rows of a list; null counts as an empty list. Returns undefined if the list is missing or incomplete:
 * otherwise, rows that weren't sent would seem not to exist.
 */
export function wholeList<Row>(name: string, list: Answered<Row>): Row[] | undefined {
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

/**
 * The rows that have changed since a change stamp. Without a stamp, these would be all rows there ever were, so an
 * incomplete list is accepted.
 */
export function changesSince<Row>(name: string, epoch: number, list: Answered<Row>): Row[] | undefined {
  return wholeList(name, epoch > 0 ? list : list && { results: list.results ?? [] });
}
