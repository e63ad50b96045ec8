import type { WriteTransaction } from '../platform/objectDatabase';
import type { RowInput } from '../platform/recordType';
import { MedCountLogSchema, ResMedications } from './types/medicationTypes';

type CountEntry = RowInput<typeof MedCountLogSchema>;

/**
 * Finds the orders that share one supply, and therefore one count: the first order of a linked group and the orders
 * linked to it.
 */
export class CountGroups {
  private readonly members = new Map<number, number[]>();

  constructor(transaction: WriteTransaction) {
    for (const order of transaction.read(ResMedications, { where: 'NarcoticCount_Linked_ResMedID > 0' })) {
      const group = order.NarcoticCount_Linked_ResMedID;
      this.members.set(group, [...(this.members.get(group) ?? []), order.Res_Med_ID]);
    }
  }

  /** Returns the order that the entry was recorded for and all other orders of its group. */
  ordersOf(transaction: WriteTransaction, entry: CountEntry): number[] {
    const { Res_Med_ID, Group_Res_Med_ID: group } = entry;
    if (Res_Med_ID === undefined || Res_Med_ID === null) throw new TypeError('a count entry needs its Res_Med_ID');
    const shared = group ? (this.members.get(group) ?? []) : [];
    const head = group && transaction.has(ResMedications, group) ? [group] : [];
    return [...new Set([Res_Med_ID, ...shared, ...head])];
  }
}

/**
 * Stores a new entry and adds it to the log of each given order. If an order isn't stored yet, creates one with only
 * its number.
 */
export function linkNewEntry(transaction: WriteTransaction, entry: CountEntry, orders: readonly number[]): void {
  transaction.create(MedCountLogSchema, entry);
  for (const Res_Med_ID of orders) {
    if (!transaction.has(ResMedications, Res_Med_ID)) {
      transaction.create(ResMedications, { Res_Med_ID, Specific_Quantity: 0, Last_Received_Qty: 0 });
    }
    transaction.link(ResMedications, Res_Med_ID, 'Med_Count_Log', entry.UUID as string);
  }
}

/**
 * Adds the existing counts of a shared supply to an order that has joined it, so that the order starts from the current
 * balance.
 */
export function listGroupEntries(transaction: WriteTransaction, Res_Med_ID: number): void {
  const order = transaction.get(ResMedications, Res_Med_ID);
  const group = order?.NarcoticCount_Linked_ResMedID || (order?.NarcoticCount_Link_Meds ? Res_Med_ID : 0);
  if (!group) return;
  for (const { UUID } of transaction.read(MedCountLogSchema, { where: 'Group_Res_Med_ID = $0', args: [group] })) {
    transaction.link(ResMedications, Res_Med_ID, 'Med_Count_Log', UUID);
  }
}
