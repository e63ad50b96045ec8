/** A list as the server answers it. */
export interface AnsweredList<Row> {
  totalCount?: number | null;
  results?: readonly Row[] | null;
}

/**
 * The rows of a list, none for a null in its place. Nothing when the answer lacks the list or holds a part of it: what
 * is missing would pass for not being there.
 */
export function wholeList<Row>(list: AnsweredList<Row> | null | undefined): Row[] | undefined {
  if (list === undefined) return undefined;
  const rows = [...(list?.results ?? [])];
  return Number(list?.totalCount ?? 0) > rows.length ? undefined : rows;
}
