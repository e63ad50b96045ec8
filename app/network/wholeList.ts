/** A list as the server answers it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

type Answered<Row> = AnsweredList<Row> | null | undefined;

/**
 * The rows of a list, none for a null in its place. Nothing when the answer lacks the list or holds a part of it: what
 * is missing would pass for not being there.
 */
export function wholeList<Row>(list: Answered<Row>): Row[] | undefined {
  if (list === undefined) return undefined;
  const rows = [...(list?.results ?? [])];
  return (list?.totalCount ?? 0) > rows.length ? undefined : rows;
}

/** What has changed since a stamp. Without one that is everything there ever was, of which a part has to do. */
export function changesSince<Row>(epoch: number, list: Answered<Row>): Row[] | undefined {
  return wholeList(epoch > 0 ? list : list && { results: list.results ?? [] });
}
