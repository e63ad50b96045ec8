import type { WriteTransaction } from '../platform/objectDatabase';
import type { RowInput } from '../platform/recordType';
import { isSameCode, parseJSON } from '../shell/commonUtils';
import { writeDB } from './accessLayer';
import { isWaiting, WAITING } from './changeFlags';
import { countedOn, withEntry, withoutEntry } from './countChain';
import { CountGroups, linkNewEntry } from './countLinks';
import { type MedCountLogRow, MedCountLogSchema, MedDeliverySchema, RecycleBin } from './types/medicationTypes';

/** A count entry as recorded during the medication pass. */
export type RecordedCount = RowInput<typeof MedCountLogSchema> & {
  /** Whether the order has a count set up. A new entry then becomes the current one of its prescription. */
  readonly NarcoticCountSetup?: boolean;
};

/** Returns the count entries of an order and of all orders that share its supply. */
function logOf(
  transaction: WriteTransaction,
  { Res_Med_ID, Group_Res_Med_ID: group }: RecordedCount,
): MedCountLogRow[] {
  const own = transaction.read(MedCountLogSchema, { where: 'Res_Med_ID = $0', args: [Res_Med_ID ?? 0] });
  if (!group) return own;
  // Each of these two lookups uses an index. A single query with "OR" would scan the counts of all orders.
  const shared = transaction.read(MedCountLogSchema, { where: 'Group_Res_Med_ID = $0', args: [group] });
  return [...own, ...shared.filter((entry) => entry.Res_Med_ID !== Res_Med_ID)];
}

function mergeChanged(transaction: WriteTransaction, before: readonly MedCountLogRow[], after: MedCountLogRow[]): void {
  for (const entry of after) if (!before.includes(entry)) transaction.merge(MedCountLogSchema, entry);
}

export function storeCounts(transaction: WriteTransaction, entries: readonly RecordedCount[]): void {
  if (entries.length === 0) return;
  // Create this only once, because it reads all orders.
  const groups = new CountGroups(transaction);
  for (const { NarcoticCountSetup, ...entry } of entries) {
    const log = logOf(transaction, entry);
    const stored = transaction.get(MedCountLogSchema, entry.UUID ?? '');
    const Most_Current = NarcoticCountSetup === true || entry.Most_Current === true;
    if (!stored) linkNewEntry(transaction, { ...entry, Most_Current }, groups.ordersOf(transaction, entry));
    mergeChanged(transaction, log, withEntry(log, { ...stored, ...entry, Most_Current } as MedCountLogRow));
  }
}

function removeCount(transaction: WriteTransaction, entry: MedCountLogRow): void {
  const log = logOf(transaction, entry);
  mergeChanged(transaction, log, withoutEntry(log, entry.UUID));
  transaction.delete(MedCountLogSchema, { where: 'UUID = $0', args: [entry.UUID] });
}

/** Removes the counts of a dose and returns them. */
export function removeCounts(transaction: WriteTransaction, Med_Delivery_UUID: string): MedCountLogRow[] {
  const ofDose = { where: 'Med_Delivery_UUID = $0', args: [Med_Delivery_UUID] };
  const removed = transaction.read(MedCountLogSchema, ofDose);
  for (const entry of removed) removeCount(transaction, entry);
  return removed;
}

/** Stores the counts of a recording and adds them to the log of every order that shares the supply. */
export function insertInDBLinkingMedCountLog(entries: readonly RecordedCount[]): Promise<boolean> {
  return writeDB('Res_Medications DBLinkingMedCountLog', 'insertInDB ===> schema = Med_Count_Log', (transaction) => {
    storeCounts(transaction, entries);
  });
}

/**
 * Returns the rows that were deleted on this device, but not on the server yet. Merges skip them, so that a download
 * doesn't restore them.
 */
export function removedHere(
  transaction: WriteTransaction,
  table: 'MedDelivery' | 'Med_Count_Log',
): Partial<MedCountLogRow>[] {
  const where = `${WAITING.RecycleBin} AND Table_Name = $0`;
  const removed = transaction.read(RecycleBin, { where, args: [table] });
  return removed.map(({ Record }) => parseJSON<Partial<MedCountLogRow> | null>(Record) ?? {});
}

/** Snapshot of the counts that are waiting for upload, taken before a download changes their supplies. */
interface WaitingCounts {
  /** Whether the entry was recorded on this device or refused by the server. Downloads must not overwrite it. */
  isOwn: (entry: Partial<MedCountLogRow>) => boolean;
  /** Log entries keyed by supply. Only includes prescriptions with a count or a removal that is waiting for upload. */
  logs: ReadonlyMap<number | undefined, readonly MedCountLogRow[]>;
}

const logOfSupply = (transaction: WriteTransaction, supply: number | undefined): MedCountLogRow[] =>
  logOf(transaction, { Res_Med_ID: supply, Group_Res_Med_ID: supply });

/**
 * Collects what is waiting for upload in the supplies of the given counts.
 *
 * A colleague's count can also be waiting, because the next count on this device closed it. Such a count isn't `isOwn`:
 * the download may overwrite it. Otherwise the upload would undo the colleague's later corrections. `user` is the ID of this
 * device's user. It tells the two counts apart if a colleague has counted the same dose as well.
 */
export function waitingCounts(
  transaction: WriteTransaction,
  given: readonly Pick<RecordedCount, 'Res_Med_ID' | 'Group_Res_Med_ID'>[],
  user?: string | null,
): WaitingCounts {
  const waiting = [
    ...transaction.read(MedCountLogSchema, { where: WAITING.Med_Count_Log }),
    ...removedHere(transaction, 'Med_Count_Log'),
  ];
  const doses = waiting.length > 0 ? transaction.read(MedDeliverySchema, { where: WAITING.MedDelivery }) : [];
  const recordedHere = new Set<unknown>(doses.map(({ UUID }) => UUID));
  const numbers = new Set(waiting.map(({ Rx_Number }) => Rx_Number));
  // A download can contain thousands of counts, so only read the logs that it affects.
  const touched = new Set(given.flatMap((entry) => [entry.Res_Med_ID, entry.Group_Res_Med_ID]));
  const supplies = new Set(waiting.map((entry) => entry.Group_Res_Med_ID || entry.Res_Med_ID));
  const isOfWaiting = ({ Rx_Number }: MedCountLogRow): boolean => numbers.has(Rx_Number);
  const logs = new Map<number | undefined, MedCountLogRow[]>();
  for (const supply of supplies) {
    if (touched.has(supply)) logs.set(supply, logOfSupply(transaction, supply).filter(isOfWaiting));
  }
  const isRecordedHere = ({ Med_Delivery_UUID, Emp_ID }: Partial<MedCountLogRow>): boolean =>
    recordedHere.has(Med_Delivery_UUID) && (!user || !Emp_ID || isSameCode(Emp_ID, user));
  return {
    isOwn: (entry) => isWaiting(entry) && (entry.Sync_Fail === true || isRecordedHere(entry)),
    logs,
  };
}

/**
 * Recalculates the waiting counts after a download, so that they continue from the colleagues' counts. Prescriptions
 * without waiting counts stay as downloaded.
 */
export function countOn(transaction: WriteTransaction, { logs }: WaitingCounts): void {
  for (const [supply, before] of logs) {
    const after = logOfSupply(transaction, supply);
    mergeChanged(transaction, after, countedOn(before, after));
  }
}

/**
 * Restores the balance from before a removed count. Needed when a colleague removes a count, because the removal is
 * downloaded before the new balance. The restored balance is temporary and isn't uploaded.
 */
export function bridgeRemovals(removed: readonly MedCountLogRow[]): Promise<boolean> {
  return writeDB('Med_Count_Log', 'bridgeRemovals ===> schema = Med_Count_Log', (transaction) => {
    for (const entry of removed) {
      const log = logOf(transaction, entry);
      const isCounted = log.some(({ Rx_Number, Most_Current }) => Most_Current && Rx_Number === entry.Rx_Number);
      if (!entry.Most_Current || isCounted) continue;
      const bridged = countedOn([...log, entry], log).filter((left) => !log.includes(left));
      for (const { Is_Changed, Is_Synced, ...left } of bridged) transaction.merge(MedCountLogSchema, left);
    }
  });
}
