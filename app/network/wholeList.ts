import { printLog } from '../shell/logger';

/** A list as the server sends it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

type Answered<Row> = AnsweredList<Row> | null | undefined;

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
 * Returns the rows that have changed since a change stamp. Accepts an incomplete list if the stamp is 0, because that
 * requests all rows there ever were.
 */
export function changesSince<Row>(name: string, epoch: number, list: Answered<Row>): Row[] | undefined {
  return wholeList(name, epoch > 0 ? list : list && { results: list.results ?? [] });
}
