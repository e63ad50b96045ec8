import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType, RowInput } from '../platform/recordType';
import { parseJSON } from '../shell/commonUtils';
import { piecesOf } from '../shell/pieces';
import { SAVE_REFILL } from '../shell/texts/columnLists';
import { appendToResident, type ResidentList, writeDB } from './accessLayer';
import { joinGiven } from './attempts';
import { isWaiting, WAITING } from './changeFlags';
import { CountGroups, linkNewEntry, listGroupEntries } from './countLinks';
import { recordTypeNamed, type TableInput } from './databaseOption';
import { MedCountLogSchema, MedDeliverySchema, RecycleBin, ResMedications } from './types/medicationTypes';
import { ResidentSchema } from './types/residentTypes';

type Row = Readonly<Record<string, unknown>>;

/** Their rows are merged by lists of their own. */
const LISTS_MERGED_APART = ['Res_Leave_of_Absence', 'Res_Diagnosis', 'Allergies', 'Res_Pharmacy', 'Res_Contacts'];

const MERGED_TOGETHER = 100;

/**
 * Merges rows some at a time: in between taps are answered, and recordings stored. What a failure leaves out comes with
 * the next sync, which asks for all of it again.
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

/**
 * What a downloaded row may change of the stored one with its key. A recording that waits for its upload stays as it
 * is, but a refill request holds back no other change of its order; and what a colleague has given is no longer open
 * here, whatever was tried before.
 */
function acceptable<Given extends object>(type: RecordType, stored: Row | undefined, row: Given): Given {
  if (!stored || !isWaiting(stored)) return row;
  if (type.name === MedDeliverySchema.name && (row as Row).Given === true) return joinGiven(row, stored) as Given;
  const isOrder = type.name === ResMedications.name;
  const isAccepted = (field: string): boolean =>
    field === type.primaryKey || (isOrder && !(SAVE_REFILL as readonly string[]).includes(field));
  return Object.fromEntries(Object.entries(row).filter(([field]) => isAccepted(field))) as Given;
}

/** Merges a row into the stored one with its key; a new one goes to its resident. */
function mergeListed(transaction: WriteTransaction, type: RecordType, list: ResidentList, row: Row): void {
  const stored = transaction.get(type, row[type.primaryKey as string] as string | number);
  if (stored) transaction.merge(type, acceptable(type, stored, row) as RowInput<RecordType>);
  else appendToResident(transaction, list, row);
}

/** What was removed here while the server still has it: a download must not bring it back. */
function removedHere(transaction: WriteTransaction, table: 'MedDelivery' | 'Med_Count_Log'): ReadonlySet<unknown> {
  const where = `${WAITING.RecycleBin} AND Table_Name = $0`;
  const removed = transaction.read(RecycleBin, { where, args: [table] });
  return new Set(removed.map(({ Record }) => parseJSON<{ UUID?: string } | null>(Record)?.UUID));
}

export function insertEpochResidentChanges(residents: readonly TableInput<'Resident'>[]): Promise<boolean> {
  return mergeRows('Resident Changes', 'Resident', residents, (transaction, resident) => {
    const isStored = transaction.has(ResidentSchema, resident.Res_Number as number);
    const kept = Object.entries(resident).filter(([field]) => !isStored || !LISTS_MERGED_APART.includes(field));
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

/** Stores residents whole. Whoever comes back may have recordings here that the server has refused so far. */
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
    const removed = removedHere(transaction, 'MedDelivery');
    for (const dose of some) {
      if (!removed.has(dose.UUID)) mergeListed(transaction, recordTypeNamed('MedDelivery'), 'MedDelivery', dose);
    }
  });
}

/** The resident details whose rows carry a `Unique_ID`. */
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

/** Brings a treatment's new texts to every order of it. */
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

/** Keeps on the order what its prescription last dispensed. */
export function updateEpochResMedicationsDispensedQuantity(entries: readonly DownloadedCount[]): Promise<boolean> {
  return mergeRows('Res Medication DispensedQuantity', 'Res_Medications', entries, (transaction, entry) => {
    const { Res_Med_ID, Rx_Number, Qty_Dispensed } = entry as DownloadedCount;
    if (typeof Qty_Dispensed !== 'number') throw new TypeError('a count entry needs its Qty_Dispensed');
    const order = Res_Med_ID ? transaction.get(ResMedications, Res_Med_ID) : undefined;
    if (order?.Prescription_Number === Rx_Number) {
      transaction.merge(ResMedications, { Res_Med_ID, Dispense_Qty: String(Qty_Dispensed) });
    }
  });
}

export function updateEpochMedCountLogData(entries: readonly DownloadedCount[]): Promise<boolean> {
  return mergeInPieces('MedCountLogData', 'Med_Count_Log', entries, (transaction, some) => {
    const groups = new CountGroups(transaction);
    const removed = removedHere(transaction, 'Med_Count_Log');
    for (const entry of some) {
      if (removed.has(entry.UUID)) continue;
      const stored = transaction.get(MedCountLogSchema, entry.UUID ?? '');
      if (!stored) linkNewEntry(transaction, entry, groups.ordersOf(transaction, entry));
      else if (!isWaiting(stored)) transaction.merge(MedCountLogSchema, entry);
    }
  });
}
