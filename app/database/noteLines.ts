/**
 * Splits a note or an attempts log into lines. Logs use carriage returns and notes use line feeds, but a server may
 * send either.
 */
const linesOf = (text: string | null | undefined): string[] => (text ?? '').split(/[\r\n]/).filter(Boolean);

/** Merges the lines of two texts without duplicates. `added` has the lines that only the second text contains. */
export function joinedLines(
  first: string | null | undefined,
  second: string | null | undefined,
): { lines: string[]; added: string[] } {
  const known = linesOf(first);
  const added = linesOf(second).filter((line) => !known.includes(line));
  return { lines: [...known, ...added], added };
}
