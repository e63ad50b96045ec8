import { isSameCode } from '../shell/commonUtils';
import { isWaiting } from './changeFlags';
import type { MedCountLogRow } from './types/medicationTypes';

/**
 * Calculates how much is left of a prescription. Several devices and the office count at the same time, so each count
 * changes the balance by its own quantity, wherever it is in the log (`countedOn`). Only an "Initial Value" from the
 * office sets a new balance.
 *
 * The entries also form a chain of balances: each entry leads from `Previous_Remaining` to `Qty_Remaining`, where the
 * next one starts. Don't sort by `When` instead, because an entry gets a new timestamp when its dose is recorded again.
 * The chain shows which balances to adjust after an entry was corrected (`following`). If two devices upload within the
 * same few seconds, the server has two current entries, and the quantities of both are subtracted (`balanceAt`).
 *
 * For example, 1 tablet and then 2 were taken from a packet of 10. If the first dose is corrected to 3 tablets, both
 * entries change:
 *
 * |             | before the correction | after it         |
 * | ----------- | --------------------- | ---------------- |
 * | first dose  | 1 taken, 10 to 9      | 3 taken, 10 to 7 |
 * | second dose | 2 taken, 9 to 7       | 2 taken, 7 to 5  |
 *
 * If two devices each take 1 tablet from 10 before they sync, both entries lead from 10 to 9. When the second device
 * syncs, the later entry is changed: it then leads from 9 to 8.
 *
 * After changing this file, run `sync/devices.test.ts` several times with 140 STEPS and a different SEED each time. It
 * has found errors that all other tests missed.
 */
type CountLog = readonly MedCountLogRow[];

/**
 * How far back the chain is searched, in minutes. Searching further would find the same balances again, from before a
 * refill.
 */
const DAY = 24 * 60;

/** Action of the office's entries that set a new balance, regardless of the previous one. */
const INITIAL_VALUE = 'Initial Value';

/** Rounds to four decimals, the highest precision of quantities. Avoids floating-point errors: 1.1 - 1 gives 0.1. */
export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 10_000) / 10_000;
}

const changeOf = (entry: MedCountLogRow): number => entry.Qty_Remaining - entry.Previous_Remaining;

/**
 * Applies a change to the entry and marks it for upload. `Sync_Fail` is only kept if the entry was already waiting.
 * Otherwise it has been uploaded successfully since the server refused it.
 */
const changed = (entry: MedCountLogRow, change: Partial<MedCountLogRow>): MedCountLogRow => ({
  ...entry,
  ...change,
  Is_Changed: true,
  Is_Synced: false,
  Sync_Fail: isWaiting(entry) && entry.Sync_Fail,
});

/** Doses that are recorded together have the same timestamp. The last of them has the lowest balance. */
const isLater = (entry: MedCountLogRow, than: MedCountLogRow): boolean =>
  entry.When === than.When ? entry.Qty_Remaining <= than.Qty_Remaining : entry.When > than.When;

const latest = (entries: CountLog): MedCountLogRow | undefined =>
  entries.reduce<MedCountLogRow | undefined>(
    (last, entry) => (last && !isLater(entry, last) ? last : entry),
    undefined,
  );

/**
 * Returns the entries that come after this one in the chain, up to `end`. Empty if the chain doesn't connect the two.
 */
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

/** Returns the given entry and all entries leading to it that took something from the supply, up to a day back. */
function takenUpTo(log: CountLog, end: MedCountLogRow): MedCountLogRow[] {
  const taken = [end];
  const isBefore = (before: MedCountLogRow, { Previous_Remaining: start }: MedCountLogRow): boolean =>
    before.Rx_Number === end.Rx_Number &&
    before.Qty_Remaining === start &&
    before.Previous_Remaining > start &&
    before.When > end.When - DAY;
  // The array grows while it is iterated.
  for (const entry of taken) {
    taken.push(...log.filter((before) => isBefore(before, entry) && !taken.includes(before)));
  }
  return taken;
}

/**
 * Returns the balance at the end of a prescription's chain. If two devices counted from the same balance, there are two
 * current entries, and the quantities of both are subtracted.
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
 * Returns the entry that the next count of a prescription starts from. If two devices counted at the same time, there
 * may be two current entries. If neither leads to the other, the later one is used until the next count closes both.
 */
function endOf(log: CountLog, Rx_Number: string): MedCountLogRow | undefined {
  return log
    .filter((entry) => entry.Most_Current && entry.Rx_Number === Rx_Number)
    .reduce<MedCountLogRow | undefined>((end, entry) => {
      if (!end || following(log, end, entry).length > 0) return entry;
      return following(log, entry, end).length > 0 || !isLater(entry, end) ? end : entry;
    }, undefined);
}

/** Returns the current entry of each prescription, with the balance that its next count starts from. */
export function currentEntries(log: CountLog): MedCountLogRow[] {
  const numbers = new Set(log.filter((entry) => entry.Most_Current).map((entry) => entry.Rx_Number));
  return [...numbers].flatMap((Rx_Number) => {
    const end = endOf(log, Rx_Number);
    return end ? [{ ...end, Qty_Remaining: balanceAt(log, end) }] : [];
  });
}

/** Adds `by` to the balances of the given entries. Their quantities and signatures don't change. */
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

/** Shifts the entry's balances so that it starts from the given balance. Its quantity doesn't change. */
function startedAt(entry: MedCountLogRow, balance: number | undefined): MedCountLogRow {
  if (balance === undefined || balance === entry.Previous_Remaining) return entry;
  return { ...entry, Previous_Remaining: balance, Qty_Remaining: roundQuantity(balance + changeOf(entry)) };
}

const closed = (entry: MedCountLogRow): MedCountLogRow =>
  entry.Most_Current ? changed(entry, { Most_Current: false }) : entry;

/** Makes the entry the current one of its prescription, ending with the given balance. */
function endingAt(entry: MedCountLogRow, balance: number): MedCountLogRow {
  if (entry.Most_Current && entry.Qty_Remaining === balance) return entry;
  const Previous_Remaining = roundQuantity(balance - changeOf(entry));
  return changed(entry, { Previous_Remaining, Qty_Remaining: balance, Most_Current: true });
}

/** Calculates the new balance of a prescription after its log has changed from `before` to `after`. */
function balanceAfter(left: number, before: CountLog, after: CountLog): number {
  const known = new Map(before.map(({ UUID, When }) => [UUID, When]));
  // A poured dose left the supply when it was poured. If it has been recorded again since, use its earlier timestamp.
  const changesSince = (entries: CountLog, since: number): number =>
    entries.reduce((sum, entry) => ((known.get(entry.UUID) ?? entry.When) > since ? sum + changeOf(entry) : sum), 0);
  const starts = after.filter(({ Action }) => isSameCode(Action, INITIAL_VALUE));
  const start = latest(starts.filter(({ UUID }) => !known.has(UUID)));
  if (start) return roundQuantity(start.Qty_Remaining + changesSince(after, start.When || Infinity));
  // If there is only one initial value, count all entries: none is older, even if its dose was backdated.
  const since = (starts.length > 1 && latest(starts)?.When) || -Infinity;
  return roundQuantity(left + changesSince(after, since) - changesSince(before, since));
}

/**
 * Recalculates a supply's log after entries were added, changed or removed. Each of them changes the previous balance
 * by the difference that it makes, wherever it is in the log, unless the office has set a new balance since. The last
 * entry of a prescription gets the new balance and becomes its only current one.
 *
 * Returns unchanged entries by reference, so that callers can find the changed ones.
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
 * Adds an entry to a supply's log, or replaces it. A new entry closes the previous one of its prescription and, if it
 * is the current one, starts from that balance. If an existing entry is corrected, the difference is applied to all
 * balances after it.
 *
 * Returns unchanged entries by reference, so that callers can find the changed ones.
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

/** Removes an entry from a supply's log and adds its quantity back to the balances after it. */
export function withoutEntry(log: CountLog, UUID: string): MedCountLogRow[] {
  const removed = log.find((entry) => entry.UUID === UUID);
  if (!removed) return [...log];
  const later = following(log, removed, endOf(log, removed.Rx_Number));
  const after = raised(log, later, roundQuantity(-changeOf(removed))).filter((entry) => entry !== removed);
  return countedOn(log, after);
}
