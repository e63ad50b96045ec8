import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType, RowInput } from '../platform/recordType';
import { isSameCode } from '../shell/commonUtils';
import { piecesOf } from '../shell/pieces';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { SAVE_REFILL } from '../shell/texts/columnLists';
import { appendToResident, writeDB } from './accessLayer';
import { joinDoses } from './attempts';
import { isWaiting, WAITING } from './changeFlags';
import { roundQuantity } from './countChain';
import { CountGroups, linkNewEntry, listGroupEntries } from './countLinks';
import { countOn, removedHere, waitingCounts } from './countLogInsertion';
import { RECORD_TYPES, recordTypeNamed, type TableInput } from './databaseOption';
import { MedCountLogSchema, MedDeliverySchema, ResMedications } from './types/medicationTypes';
import { type ResidentList, ResidentSchema } from './types/residentTypes';

type Row = Readonly<Record<string, unknown>>;

/** Lists that are downloaded and merged separately. */
const LISTS_MERGED_SEPARATELY = ['Res_Leave_of_Absence', 'Res_Diagnosis', 'Allergies', 'Res_Pharmacy', 'Res_Contacts'];

const MERGED_TOGETHER = 100;

/**
 * Merges rows in batches, so that the app can respond to taps and store recordings in between. Stops if a batch fails.
 * The next sync then downloads everything again.
 */
async function mergeInPieces<Given extends Row>(
  name: string,
  table: string,
  rows: readonly Given[],
  merge: (transaction: WriteTransaction, some: readonly Given[]) => void,
): Promise<boolean> {
  for (const some of piecesOf(rows, MERGED_TOGETHER)) {
    const isMerged = await writeDB(`Resident Epoch ${name}`, `insertInDB ===> schema = ${table}`, (transaction) => {
      merge(transaction, some);
    });
    if (!isMerged) return false;
  }
  return true;
}

function mergeRows(
  name: string,
  table: string,
  rows: readonly Row[],
  merge: (transaction: WriteTransaction, row: Row) => void,
): Promise<boolean> {
  return mergeInPieces(name, table, rows, (transaction, some) => {
    for (const row of some) merge(transaction, row);
  });
}

/** Whether a field must always have a value: the row's resident or order, and the quantities of a controlled drug. */
function isNeverEmpty(type: RecordType, field: string): boolean {
  return field !== type.primaryKey && (type.fields[field] === 'float!' || ['Res_Number', 'Res_Med_ID'].includes(field));
}
const NEVER_EMPTY = new Map<RecordType, readonly string[]>(
  RECORD_TYPES.map((type: RecordType) => [type, Object.keys(type.fields).filter((field) => isNeverEmpty(type, field))]),
);

/**
 * Calculates the missing quantities of a count from those that the server has sent. Otherwise a missing balance would
 * be stored as 0, like an empty package.
 */
function followingQuantities({ Previous_Remaining, Adjust_Qty, Qty_Remaining }: DownloadedCount): DownloadedCount {
  const [before, change, after] = [Previous_Remaining ?? 0, Adjust_Qty ?? 0, Qty_Remaining ?? 0];
  return {
    Previous_Remaining: roundQuantity(after - change),
    Adjust_Qty: roundQuantity(after - before),
    Qty_Remaining: roundQuantity(before + change),
  };
}

/**
 * Fills required fields that the server hasn't sent. Uses the stored value or, for a new row, a calculated value or 0.
 */
function withoutGaps<Given extends object>(type: RecordType, stored: Row | undefined, row: Given): Given {
  const given = row as Row;
  const gaps = NEVER_EMPTY.get(type)?.filter((field) => typeof given[field] !== 'number') ?? [];
  if (gaps.length === 0) return row;
  const others: Row = stored ?? (type === MedCountLogSchema ? followingQuantities(row) : {});
  return { ...row, ...Object.fromEntries(gaps.map((field) => [field, others[field] ?? 0])) };
}

/**
 * Returns the part of a downloaded row that may overwrite the stored one. If the stored row is waiting for upload, it
 * is kept, with two exceptions. An order with a waiting refill request still gets all other changes. A dose is combined
 * with what a colleague recorded, because it must not look open here after it was given.
 */
function acceptable<Given extends object>(type: RecordType, stored: Row | undefined, given: Given): Given {
  const row = withoutGaps(type, stored, given);
  if (!stored || !isWaiting(stored)) return row;
  if (type.name === MedDeliverySchema.name) return joinDoses(row, stored) as Given;
  const isOrder = type.name === ResMedications.name;
  const isAccepted = (field: string): boolean =>
    field === type.primaryKey || (isOrder && !(SAVE_REFILL as readonly string[]).includes(field));
  return Object.fromEntries(Object.entries(row).filter(([field]) => isAccepted(field))) as Given;
}

/** Merges a downloaded row. A new row is also added to its resident's list. If it has no resident, it is skipped. */
function mergeListed(transaction: WriteTransaction, type: RecordType, list: ResidentList, given: Row): void {
  const key = given[type.primaryKey as string] as string | number;
  const stored: Row | undefined = transaction.get(type, key);
  const row = acceptable(type, stored, given);
  const { Res_Number } = given;
  if (stored) {
    transaction.merge(type, row as RowInput<RecordType>);
    // If a count was downloaded before its order, the order was created without a resident.
    const isLost = !stored.Res_Number && transaction.has(ResidentSchema, Number(Res_Number));
    if (isLost) transaction.link(ResidentSchema, Number(Res_Number), list, key);
  } else if (typeof Res_Number === 'number') appendToResident(transaction, list, row);
}

export function insertEpochResidentChanges(residents: readonly TableInput<'Resident'>[]): Promise<boolean> {
  return mergeRows('Resident Changes', 'Resident', residents, (transaction, resident) => {
    const isStored = transaction.has(ResidentSchema, resident.Res_Number as number);
    const kept = Object.entries(resident).filter(([field]) => !isStored || !LISTS_MERGED_SEPARATELY.includes(field));
    transaction.merge(ResidentSchema, Object.fromEntries(kept));
  });
}

type Arriving = TableInput<'Resident'> & { Res_Number: number };

function acceptableRows<Given extends object>(
  transaction: WriteTransaction,
  type: RecordType,
  rows: readonly Given[] | null | undefined,
): Given[] {
  return (rows ?? []).map((row) => {
    const id = (row as Row)[type.primaryKey as string] as string | number;
    return acceptable(type, transaction.get(type, id), row);
  });
}

/**
 * Stores residents with all their orders and doses. If a resident was here before, local recordings that the server has
 * refused are kept.
 */
export function insertArrivingResidents(residents: readonly Arriving[]): Promise<boolean> {
  return mergeRows('Resident Arrival', 'Resident', residents, (transaction, given) => {
    const resident = given as Arriving;
    const orders = acceptableRows(transaction, ResMedications, resident.Res_Medications).map((order) => ({
      ...order,
      ...(order.Med_Count_Log && {
        Med_Count_Log: acceptableRows(transaction, MedCountLogSchema, order.Med_Count_Log),
      }),
    }));
    const doses = acceptableRows(transaction, MedDeliverySchema, resident.MedDelivery);
    const query = { where: `Res_Number = $0 AND ${WAITING.MedDelivery}`, args: [resident.Res_Number] };
    const recordedHere = transaction.read(MedDeliverySchema, query);
    transaction.merge(ResidentSchema, { ...resident, Res_Medications: orders, MedDelivery: doses });
    for (const { UUID } of recordedHere) transaction.link(ResidentSchema, resident.Res_Number, 'MedDelivery', UUID);
  });
}

export function insertEpochResMedicationChanges(orders: readonly TableInput<'Res_Medications'>[]): Promise<boolean> {
  return mergeRows('Res Medication Changes', 'Resident', orders, (transaction, order) => {
    mergeListed(transaction, ResMedications, 'Res_Medications', order);
    listGroupEntries(transaction, order.Res_Med_ID as number);
  });
}

export function insertEpochMedLiveryChanges(doses: readonly TableInput<'MedDelivery'>[]): Promise<boolean> {
  return mergeInPieces('MedDelivery Change', 'MedDelivery', doses, (transaction, some) => {
    const removed = new Set<unknown>(removedHere(transaction, 'MedDelivery').map(({ UUID }) => UUID));
    for (const dose of some) {
      if (!removed.has(dose.UUID)) mergeListed(transaction, recordTypeNamed('MedDelivery'), 'MedDelivery', dose);
    }
  });
}

/** Tables with a resident's details, keyed by `Unique_ID`. */
type DetailTable = 'Res_Contacts' | 'Allergies' | 'Res_Diagnosis' | 'Res_Pharmacy' | 'Res_Leave_of_Absence';

export function insertEpochResChanges<Table extends DetailTable>(
  rows: readonly TableInput<Table>[],
  table: Table,
  list: Table,
): Promise<boolean> {
  return mergeRows('Res Changes', table, rows, (transaction, row) => {
    mergeListed(transaction, recordTypeNamed(table), list, row);
  });
}

export function insertEpochResCovidTracker(
  rows: readonly TableInput<'Res_COVID_Tracker'>[],
  table: 'Res_COVID_Tracker',
  list: 'Res_COVID_Tracker',
): Promise<boolean> {
  return mergeRows('COVID Tracker', table, rows, (transaction, row) => {
    mergeListed(transaction, recordTypeNamed(table), list, row);
  });
}

export interface TreatmentSetup {
  Unique_ID: number;
  Side_Effects?: string | null;
  Contraindications?: string | null;
  Image_Hash_MD5?: string | null;
}

/** Copies the new texts and picture of a treatment to all orders that use it. */
export function updateEpochResMedicationAdverseEffects(setups: readonly TreatmentSetup[]): Promise<boolean> {
  return writeDB(
    'Resident Epoch Res Medication AdverseEffects',
    'insertInDB ===> schema = Res_Medications',
    (transaction) => {
      const setupOf = new Map(setups.map((setup) => [setup.Unique_ID, setup]));
      const orders = transaction.read(ResMedications, { where: 'MedTreat_ID IN $0', args: [[...setupOf.keys()]] });
      for (const { Res_Med_ID, MedTreat_ID } of orders) {
        const setup = setupOf.get(MedTreat_ID);
        transaction.merge(ResMedications, {
          Res_Med_ID,
          Adverse_Effects: setup?.Side_Effects,
          TV_Contraindications: setup?.Contraindications,
          Drug_ImageFilename: setup?.Image_Hash_MD5,
        });
      }
    },
  );
}

export type DownloadedCount = RowInput<typeof MedCountLogSchema>;

/** Updates the last dispensed quantity of each order. Entries of other prescriptions are skipped. */
export function updateEpochResMedicationsDispensedQuantity(entries: readonly DownloadedCount[]): Promise<boolean> {
  return mergeRows('Res Medication DispensedQuantity', 'Res_Medications', entries, (transaction, entry) => {
    const { Res_Med_ID, Rx_Number, Qty_Dispensed } = entry as DownloadedCount;
    const order = Res_Med_ID ? transaction.get(ResMedications, Res_Med_ID) : undefined;
    if (typeof Qty_Dispensed === 'number' && order?.Prescription_Number === Rx_Number) {
      transaction.merge(ResMedications, { Res_Med_ID, Dispense_Qty: String(Qty_Dispensed) });
    }
  });
}

/** If the server sent a count without its order, uses the order of its dose. */
function withOrder(transaction: WriteTransaction, entry: DownloadedCount): DownloadedCount {
  if (entry.Res_Med_ID) return entry;
  return { ...entry, Res_Med_ID: transaction.get(MedDeliverySchema, entry.Med_Delivery_UUID ?? '')?.Res_Med_ID };
}

/**
 * Merges changed counts. New counts from other communities are skipped to save space, unless an order on this device
 * shares their supply.
 */
export async function updateEpochMedCountLogData(
  entries: readonly DownloadedCount[],
  community?: string,
): Promise<boolean> {
  const user = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  return mergeInPieces('MedCountLogData', 'Med_Count_Log', entries, (transaction, some) => {
    const groups = new CountGroups(transaction);
    const removed = new Set<unknown>(removedHere(transaction, 'Med_Count_Log').map(({ UUID }) => UUID));
    const isOthers = ({ Community_Code }: DownloadedCount): boolean =>
      Boolean(community && Community_Code) && !isSameCode(Community_Code, community);
    const arriving = some.filter(({ UUID }) => !removed.has(UUID)).map((entry) => withOrder(transaction, entry));
    const keys = arriving.map(({ UUID }) => UUID ?? '');
    const known = transaction.read(MedCountLogSchema, { where: 'UUID IN $0', args: [keys] });
    const waiting = waitingCounts(transaction, [...arriving, ...known], user);
    for (const entry of arriving) {
      const stored = transaction.get(MedCountLogSchema, entry.UUID ?? '');
      const row = withoutGaps(MedCountLogSchema, stored, entry);
      if (stored) {
        if (!waiting.isOwn(stored)) transaction.merge(MedCountLogSchema, { ...row, Is_Synced: true });
      } else if (row.Res_Med_ID) {
        const orders = groups.ordersOf(transaction, row);
        const isWanted = !isOthers(row) || orders.some((id) => transaction.has(ResMedications, id));
        if (isWanted) linkNewEntry(transaction, row, orders);
      }
    }
    countOn(transaction, waiting);
  });
}
