import { printLog } from '../shell/logger';

/** A list as the server answers it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

type Answered<Row> = AnsweredList<Row> | null | undefined;

let tellPartial: ((shortfall: string) => void) | undefined;
const partial = new Set<string>();

/** The user must hear which list came in part, whatever a screen makes of it: once for each list. */
export function onListPartial(listener: (shortfall: string) => void): void {
  tellPartial = listener;
}

/**
 * The rows of a list, none for a null in its place. Nothing when the answer lacks the list or holds a part of it: what
 * is missing would pass for not being there.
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
  if (!partial.has(name)) tellPartial?.(shortfall);
  partial.add(name);
  return undefined;
}

/** What has changed since a stamp. Without one that is everything there ever was, of which a part has to do. */
export function changesSince<Row>(name: string, epoch: number, list: Answered<Row>): Row[] | undefined {
  return wholeList(name, epoch > 0 ? list : list && { results: list.results ?? [] });
}
