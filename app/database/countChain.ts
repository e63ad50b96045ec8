import type { MedCountLogRow } from './types/medicationTypes';

/**
 * The entries of a prescription are a chain of balances: each leads from `Previous_Remaining` to `Qty_Remaining`, and the
 * next begins there. `When` doesn't tell their order: an entry gets a new one when its dose is acted on again.
 */
type CountLog = readonly MedCountLogRow[];

/** Balances repeat after a refill, weeks later; entries of one day are told apart by their balances. */
const DAY = 24 * 60;

const WAITS = { Is_Changed: true, Is_Synced: false } as const;

/** Quantities have up to four decimals; 1.1 - 1 is 0.1 here. */
export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 10_000) / 10_000;
}

/** Doses given at one press share their minute: the last of them has left the least. */
const isLater = (entry: MedCountLogRow, than: MedCountLogRow): boolean =>
  entry.When === than.When ? entry.Qty_Remaining <= than.Qty_Remaining : entry.When > than.When;

const latest = (entries: CountLog): MedCountLogRow | undefined =>
  entries.reduce<MedCountLogRow | undefined>(
    (last, entry) => (last && !isLater(entry, last) ? last : entry),
    undefined,
  );

/** The entries from the one that begins where this one has ended to the given end of the chain; none off the chain. */
function following(log: CountLog, entry: MedCountLogRow, end: MedCountLogRow | undefined): MedCountLogRow[] {
  const found: MedCountLogRow[] = [];
  const isNext = (before: MedCountLogRow, start: number): boolean =>
    before.Rx_Number === entry.Rx_Number && before.Qty_Remaining === start && !found.includes(before);
  let at = end;
  while (at && at.UUID !== entry.UUID && at.When > entry.When - DAY) {
    const start = at.Previous_Remaining;
    found.push(at);
    if (start === entry.Qty_Remaining) return found;
    at = latest(log.filter((before) => isNext(before, start)));
  }
  return [];
}

/** An entry with all that took from its supply before it, as far as a day goes. */
function takenUpTo(log: CountLog, end: MedCountLogRow): MedCountLogRow[] {
  const taken = [end];
  const isBefore = (before: MedCountLogRow, { Previous_Remaining: start }: MedCountLogRow): boolean =>
    before.Rx_Number === end.Rx_Number &&
    before.Qty_Remaining === start &&
    before.Previous_Remaining > start &&
    before.When > end.When - DAY;
  // Grows while it is gone through.
  for (const entry of taken) {
    taken.push(...log.filter((before) => isBefore(before, entry) && !taken.includes(before)));
  }
  return taken;
}

/**
 * The balance at the end of a prescription's chain. Where two devices have counted on side by side from one balance, each
 * has left a current entry: what both have taken is gone.
 */
function balanceAt(log: CountLog, end: MedCountLogRow): number {
  const current = log.filter((entry) => entry.Most_Current && entry.Rx_Number === end.Rx_Number);
  if (current.length < 2) return end.Qty_Remaining;
  const startOf = (taken: CountLog): number => Math.max(...taken.map((entry) => entry.Previous_Remaining));
  const start = startOf(takenUpTo(log, end));
  const sideBySide = current.map((entry) => takenUpTo(log, entry)).filter((taken) => startOf(taken) === start);
  return roundQuantity(
    [...new Set(sideBySide.flat())].reduce(
      (left, { Previous_Remaining, Qty_Remaining }) => left + Qty_Remaining - Previous_Remaining,
      start,
    ),
  );
}

/**
 * The entry from which a prescription counts on. Two devices can each have left a current one: where neither leads on to
 * the other, the later holds, until the next count closes both.
 */
function endOf(log: CountLog, Rx_Number: string): MedCountLogRow | undefined {
  return log
    .filter((entry) => entry.Most_Current && entry.Rx_Number === Rx_Number)
    .reduce<MedCountLogRow | undefined>((end, entry) => {
      if (!end || following(log, end, entry).length > 0) return entry;
      return following(log, entry, end).length > 0 || !isLater(entry, end) ? end : entry;
    }, undefined);
}

/** The entry from which each prescription counts on, with what is left. */
export function currentEntries(log: CountLog): MedCountLogRow[] {
  const numbers = new Set(log.filter((entry) => entry.Most_Current).map((entry) => entry.Rx_Number));
  return [...numbers].flatMap((Rx_Number) => {
    const end = endOf(log, Rx_Number);
    return end ? [{ ...end, Qty_Remaining: balanceAt(log, end) }] : [];
  });
}

/** Raises the balances of some entries. What was counted and signed with them stays. */
function raised(log: CountLog, entries: CountLog, by: number): MedCountLogRow[] {
  return log.map((entry) =>
    by !== 0 && entries.includes(entry)
      ? {
          ...entry,
          Previous_Remaining: roundQuantity(entry.Previous_Remaining + by),
          Qty_Remaining: roundQuantity(entry.Qty_Remaining + by),
          ...WAITS,
        }
      : entry,
  );
}

/** The entry as it stands in the chain, whatever balance was there when its quantity was typed. */
function startedAt(entry: MedCountLogRow, balance: number | undefined): MedCountLogRow {
  if (balance === undefined || balance === entry.Previous_Remaining) return entry;
  const Qty_Remaining = roundQuantity(balance + entry.Qty_Remaining - entry.Previous_Remaining);
  return { ...entry, Previous_Remaining: balance, Qty_Remaining };
}

/**
 * A supply's log with one more entry, or with one of its entries changed. A new one closes its prescription's last, and
 * goes on from it where it becomes the current one itself; the difference of a changed one goes into all that follow.
 * Unchanged entries are the same objects as before.
 */
export function withEntry(log: CountLog, entry: MedCountLogRow): MedCountLogRow[] {
  const known = log.find(({ UUID }) => UUID === entry.UUID);
  const end = endOf(log, (known ?? entry).Rx_Number);
  if (!known) {
    const closed = log.map((other) =>
      other.Most_Current && other.Rx_Number === entry.Rx_Number ? { ...other, Most_Current: false, ...WAITS } : other,
    );
    return [...closed, startedAt(entry, entry.Most_Current && end ? balanceAt(log, end) : undefined)];
  }
  const later = following(log, known, end);
  const isInChain = known.Most_Current || later.length > 0;
  const changed = {
    ...startedAt(entry, isInChain ? known.Previous_Remaining : undefined),
    Most_Current: known.Most_Current,
  };
  const by = roundQuantity(changed.Qty_Remaining - known.Qty_Remaining);
  return raised(log, later, by).map((other) => (other === known ? changed : other));
}

/** A supply's log without an entry: what it took is there again, and its prescription counts on from the one before. */
export function withoutEntry(log: CountLog, UUID: string): MedCountLogRow[] {
  const removed = log.find((entry) => entry.UUID === UUID);
  if (!removed) return [...log];
  const { Rx_Number, Previous_Remaining, Qty_Remaining } = removed;
  const later = following(log, removed, endOf(log, Rx_Number));
  const left = raised(log, later, roundQuantity(Previous_Remaining - Qty_Remaining)).filter(
    (entry) => entry !== removed,
  );
  if (!removed.Most_Current) return left;
  const others = left.filter((entry) => entry.Rx_Number === Rx_Number);
  // Another device may have left a current entry as well, which says nothing of the one before this.
  const closed = others.filter((entry) => !entry.Most_Current);
  const before =
    latest(closed.filter((entry) => entry.Qty_Remaining === Previous_Remaining)) ??
    (closed.length === others.length ? latest(closed) : undefined);
  return left.map((entry) => (entry === before ? { ...entry, Most_Current: true, ...WAITS } : entry));
}
