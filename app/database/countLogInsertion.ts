import type { WriteTransaction } from '../platform/objectDatabase';
import type { RowInput } from '../platform/recordType';
import { writeDB } from './accessLayer';
import { CountGroups, linkNewEntry } from './countLinks';
import { MedCountLogSchema } from './types/medicationTypes';

/** A count entry as the medication pass records it. */
export type RecordedCount = RowInput<typeof MedCountLogSchema> & {
  /** The order counts its supply, so that a new entry becomes its prescription's current one. */
  readonly NarcoticCountSetup?: boolean;
};

/** The prescription's earlier current entries, of the order itself and of the group that shares its supply. */
function supersede(transaction: WriteTransaction, entry: RecordedCount): void {
  const { Rx_Number = '', Res_Med_ID = 0, Group_Res_Med_ID: group } = entry;
  const owner = group ? '(Res_Med_ID = $1 OR Group_Res_Med_ID = $2)' : 'Res_Med_ID = $1';
  const current = transaction.read(MedCountLogSchema, {
    where: `Most_Current = true AND Rx_Number = $0 AND ${owner}`,
    args: [Rx_Number, Res_Med_ID, group ?? 0],
  });
  for (const { UUID } of current) {
    transaction.merge(MedCountLogSchema, { UUID, Most_Current: false, Is_Synced: false, Is_Changed: true });
  }
}

export function storeCounts(transaction: WriteTransaction, entries: readonly RecordedCount[]): void {
  if (entries.length === 0) return;
  // Looks through every order.
  const groups = new CountGroups(transaction);
  for (const entry of entries) {
    const { Most_Current, ...rest } = entry;
    if (entry.UUID && transaction.has(MedCountLogSchema, entry.UUID)) {
      transaction.merge(MedCountLogSchema, rest);
    } else {
      supersede(transaction, entry);
      const isCurrent = entry.NarcoticCountSetup === true || Most_Current === true;
      linkNewEntry(transaction, { ...rest, Most_Current: isCurrent }, groups.ordersOf(transaction, entry));
    }
  }
}

/** Stores the counts of a recording and lists them under every order that shares the supply. */
export function insertInDBLinkingMedCountLog(entries: readonly RecordedCount[]): Promise<boolean> {
  return writeDB('Res_Medications DBLinkingMedCountLog', 'insertInDB ===> schema = Med_Count_Log', (transaction) => {
    storeCounts(transaction, entries);
  });
}
