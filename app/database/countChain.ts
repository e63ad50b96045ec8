import { isSameCode } from '../shell/commonUtils';
import { isWaiting } from './changeFlags';
import type { MedCountLogRow } from './types/medicationTypes';

/**
 * What is left of a prescription. Each count makes its own difference to it, wherever it stands in the log: several tablets
 * and the office count side by side (`countedOn`). Only an "Initial Value" of the office says anew what is there.
 *
 * The entries are a chain of balances, too: each leads from `Previous_Remaining` to `Qty_Remaining`, and the next begins
 * there. `When` doesn't tell their order, since an entry gets a new one when its dose is acted on again. By the chain a
 * correction finds the balances that come after it (`following`), and two uploads of the same seconds, after which the
 * server has two current entries, are added up (`balanceAt`).
 *
 * Changes here have passed every single course and been wrong in random days: play several of `sync/devices.test.ts`, each
 * with its own SEED and 140 STEPS.
 */
type CountLog = readonly MedCountLogRow[];

/** Balances repeat after a refill, weeks later; entries of one day are told apart by their balances. */
const DAY = 24 * 60;

/** The office's entry that says what is there: it starts from nothing, whatever was left before. */
const INITIAL_VALUE = 'Initial Value';

/** Quantities have up to four decimals; 1.1 - 1 is 0.1 here. */
export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 10_000) / 10_000;
}

const changeOf = (entry: MedCountLogRow): number => entry.Qty_Remaining - entry.Previous_Remaining;

/** The entry with a change that waits for the upload. What the server refused of it earlier has been sent since. */
const changed = (entry: MedCountLogRow, change: Partial<MedCountLogRow>): MedCountLogRow => ({
  ...entry,
  ...change,
  Is_Changed: true,
  Is_Synced: false,
  Sync_Fail: isWaiting(entry) && entry.Sync_Fail,
});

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
      ? changed(entry, {
          Previous_Remaining: roundQuantity(entry.Previous_Remaining + by),
          Qty_Remaining: roundQuantity(entry.Qty_Remaining + by),
        })
      : entry,
  );
}

/** The entry as it stands in the chain, whatever balance was there when its quantity was typed. */
function startedAt(entry: MedCountLogRow, balance: number | undefined): MedCountLogRow {
  if (balance === undefined || balance === entry.Previous_Remaining) return entry;
  return { ...entry, Previous_Remaining: balance, Qty_Remaining: roundQuantity(balance + changeOf(entry)) };
}

const closed = (entry: MedCountLogRow): MedCountLogRow =>
  entry.Most_Current ? changed(entry, { Most_Current: false }) : entry;

/** The entry as its prescription's last, with what is left after it. */
function endingAt(entry: MedCountLogRow, balance: number): MedCountLogRow {
  if (entry.Most_Current && entry.Qty_Remaining === balance) return entry;
  const Previous_Remaining = roundQuantity(balance - changeOf(entry));
  return changed(entry, { Previous_Remaining, Qty_Remaining: balance, Most_Current: true });
}

/** What is left of a prescription after its log has changed. */
function balanceAfter(left: number, before: CountLog, after: CountLog): number {
  const known = new Map(before.map(({ UUID, When }) => [UUID, When]));
  // What was poured earlier was taken out then, whenever it is given.
  const changesSince = (entries: CountLog, since: number): number =>
    entries.reduce((sum, entry) => ((known.get(entry.UUID) ?? entry.When) > since ? sum + changeOf(entry) : sum), 0);
  const starts = after.filter(({ Action }) => isSameCode(Action, INITIAL_VALUE));
  const start = latest(starts.filter(({ UUID }) => !known.has(UUID)));
  if (start) return roundQuantity(start.Qty_Remaining + changesSince(after, start.When || Infinity));
  // Nothing is older than the first of them, whatever time was set for a dose.
  const since = (starts.length > 1 && latest(starts)?.When) || -Infinity;
  return roundQuantity(left + changesSince(after, since) - changesSince(before, since));
}

/**
 * A supply's log after entries have come, changed or gone. Each makes its own difference to what was left before, wherever
 * it stands, unless the office has said since what is there; the last one ends there, and is its prescription's only
 * current one. Unchanged entries are the same objects as in the log after.
 */
export function countedOn(before: CountLog, after: CountLog): MedCountLogRow[] {
  return currentEntries(before).reduce<MedCountLogRow[]>(
    (log, { Rx_Number, Qty_Remaining }) => {
      const ofPrescription = (entries: CountLog): MedCountLogRow[] =>
        entries.filter((entry) => entry.Rx_Number === Rx_Number);
      const balance = balanceAfter(Qty_Remaining, ofPrescription(before), ofPrescription(after));
      const entries = ofPrescription(log);
      const last =
        endOf(log, Rx_Number) ?? latest(entries.filter((entry) => entry.Qty_Remaining === balance)) ?? latest(entries);
      return log.map((entry) => {
        if (entry === last) return endingAt(entry, balance);
        return entry.Rx_Number === Rx_Number ? closed(entry) : entry;
      });
    },
    [...after],
  );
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
    const others = log.map((other) => (other.Rx_Number === entry.Rx_Number ? closed(other) : other));
    return [...others, startedAt(entry, entry.Most_Current && end ? balanceAt(log, end) : undefined)];
  }
  const later = following(log, known, end);
  const isInChain = known.Most_Current || later.length > 0;
  const corrected = {
    ...startedAt(entry, isInChain ? known.Previous_Remaining : undefined),
    Most_Current: known.Most_Current,
  };
  const by = roundQuantity(corrected.Qty_Remaining - known.Qty_Remaining);
  const after = raised(log, later, by).map((other) => (other === known ? corrected : other));
  return countedOn(log, after);
}

/** A supply's log without an entry: what it took is there again. */
export function withoutEntry(log: CountLog, UUID: string): MedCountLogRow[] {
  const removed = log.find((entry) => entry.UUID === UUID);
  if (!removed) return [...log];
  const later = following(log, removed, endOf(log, removed.Rx_Number));
  const after = raised(log, later, roundQuantity(-changeOf(removed))).filter((entry) => entry !== removed);
  return countedOn(log, after);
}
