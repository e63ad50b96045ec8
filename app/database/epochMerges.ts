import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType, RowInput } from '../platform/recordType';
import { appendToResident, type ResidentList, writeDB } from './accessLayer';
import { isWaiting } from './changeFlags';
import { CountGroups, linkNewEntry } from './countLinks';
import { recordTypeNamed, type TableInput } from './databaseOption';
import { MedCountLogSchema, ResMedications } from './types/medicationTypes';
import { ResidentSchema } from './types/residentTypes';

type Row = Readonly<Record<string, unknown>>;

/** Their rows are merged by lists of their own. */
const LISTS_MERGED_APART = ['Res_Leave_of_Absence', 'Res_Diagnosis', 'Allergies', 'Res_Pharmacy', 'Res_Contacts'];

function mergeRows(
  name: string,
  table: string,
  rows: readonly Row[],
  merge: (transaction: WriteTransaction, row: Row) => void,
): Promise<boolean> {
  return writeDB(`Resident Epoch ${name}`, `insertInDB ===> schema = ${table}`, (transaction) => {
    for (const row of rows) merge(transaction, row);
  });
}

/** Merges a row into the stored one with its key, unless that waits for its upload; a new one goes to its resident. */
function mergeListed(transaction: WriteTransaction, type: RecordType, list: ResidentList, row: Row): void {
  const key = row[type.primaryKey as string] as string | number;
  const stored = transaction.get(type, key);
  if (!stored) appendToResident(transaction, list, row);
  else if (!isWaiting(stored)) transaction.merge(type, row as RowInput<RecordType>);
}

export function insertEpochResidentChanges(residents: readonly TableInput<'Resident'>[]): Promise<boolean> {
  return mergeRows('Resident Changes', 'Resident', residents, (transaction, resident) => {
    const isStored = transaction.has(ResidentSchema, resident.Res_Number as number);
    const kept = Object.entries(resident).filter(([field]) => !isStored || !LISTS_MERGED_APART.includes(field));
    transaction.merge(ResidentSchema, Object.fromEntries(kept));
  });
}

export function insertEpochResMedicationChanges(orders: readonly TableInput<'Res_Medications'>[]): Promise<boolean> {
  return mergeRows('Res Medication Changes', 'Resident', orders, (transaction, order) => {
    mergeListed(transaction, ResMedications, 'Res_Medications', order);
  });
}

export function insertEpochMedLiveryChanges(doses: readonly TableInput<'MedDelivery'>[]): Promise<boolean> {
  return mergeRows('MedDelivery Change', 'MedDelivery', doses, (transaction, dose) => {
    mergeListed(transaction, recordTypeNamed('MedDelivery'), 'MedDelivery', dose);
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
  return writeDB('Resident Epoch MedCountLogData', 'insertInDB ===> schema = Med_Count_Log', (transaction) => {
    const groups = new CountGroups(transaction);
    for (const entry of entries) {
      const stored = transaction.get(MedCountLogSchema, entry.UUID ?? '');
      if (!stored) linkNewEntry(transaction, entry, groups.ordersOf(transaction, entry));
      else if (!isWaiting(stored)) transaction.merge(MedCountLogSchema, entry);
    }
  });
}
