import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType } from '../platform/recordType';
import type { DeleteKey } from '../network/incrementalQueries';
import { asList, writeDB } from './accessLayer';
import { isWaiting } from './changeFlags';
import { countOn, waitingCounts } from './countLogInsertion';
import { TABLES_WITH_PK, TREATMENT_SETUP_TABLE } from './databaseConstants';
import { RECORD_TYPES, recordTypeNamed, type TableName } from './databaseOption';
import { MedCountLogSchema, ResMedications } from './types/medicationTypes';

const SESSION_TABLES: readonly TableName[] = [
  'Allergies',
  'Res_Contacts',
  'Res_Diagnosis',
  'Res_Leave_of_Absence',
  'Res_Med_Professionals',
  'Resident',
  'Session_Login',
  'MedDelivery',
  'Res_Medications',
  'Res_Pharmacy',
  'Heedwell',
  'Employee',
  'RecycleBin',
  'Med_Count_Log',
  'Res_COVID_Tracker',
  'Schedule',
  'Service_Plan',
  'Session',
  'Service_Type',
  'PRN_On_Hold',
  'Resident_Picture',
  'Service_Cancel_Reason',
];
/** Tables that are filled by the first download of a medication pass. */
const RESIDENT_TABLES: readonly TableName[] = [
  'Allergies',
  'Res_Contacts',
  'Res_Diagnosis',
  'Res_Leave_of_Absence',
  'Resident',
  'MedDelivery',
  'Res_Medications',
  'Res_Pharmacy',
  'Med_Count_Log',
  'Res_COVID_Tracker',
];
const COMMUNITY_TABLES: readonly TableName[] = ['Res_Med_Provider', 'Med_Time_Code'];

function emptyTables(name: string, tables: readonly TableName[]): Promise<boolean> {
  return writeDB(name, 'DB deletion', (transaction) => {
    transaction.empty(tables.map(recordTypeNamed));
  });
}

export function deleteEntireDatabase(): Promise<boolean> {
  return emptyTables(
    'DeleteEntireDatabase',
    RECORD_TYPES.map((type) => type.name),
  );
}

/**
 * Clears the tables that depend on the provider. If the community changes, also clears those that depend on the
 * community.
 */
export function deleteLimitedDB(isCommunityChanged = false): Promise<boolean> {
  return emptyTables('DeleteLimitedDB', isCommunityChanged ? [...SESSION_TABLES, ...COMMUNITY_TABLES] : SESSION_TABLES);
}

/** Deletes everything that an interrupted first download has stored. */
export function deleteResidents(): Promise<boolean> {
  return emptyTables('DeleteResidents', RESIDENT_TABLES);
}

/** Closes the session on this device. Otherwise the next login would find it locked. */
export function deleteSessions(): Promise<boolean> {
  return emptyTables('DeleteSessions', ['Session_Login']);
}

export function deleteRecord(rows: object | readonly object[], table: TableName, keyField: string): Promise<boolean> {
  return writeDB(`${table} DeleteRecord`, `deleteRecord ===> schema = ${table}`, (transaction) => {
    for (const row of asList(rows)) {
      const key = (row as Record<string, string | number>)[keyField] ?? null;
      transaction.delete(recordTypeNamed(table), { where: `${keyField} = $0`, args: [key] });
    }
  });
}

type Key = string | number;

/**
 * Deletes the rows with the given keys. Recordings that haven't been uploaded yet are kept. Orders are deleted even if
 * a refill request is waiting, because otherwise a discontinued medication could still be given.
 */
function deleteSent(transaction: WriteTransaction, table: TableName, field: string, keys: readonly Key[]): void {
  const type: RecordType = recordTypeNamed(table);
  const matching = { where: `${field} IN $0`, args: [keys] };
  if (type.name === ResMedications.name || !('Is_Synced' in type.fields)) {
    transaction.delete(type, matching);
    return;
  }
  const keyField = type.primaryKey as string;
  const found = transaction.read(type, matching);
  const counts = type.name === MedCountLogSchema.name ? waitingCounts(transaction, found) : undefined;
  const isKept = counts?.isOwn ?? isWaiting;
  const gone = found.filter((row) => !isKept(row));
  transaction.delete(type, { where: `${keyField} IN $0`, args: [gone.map((row) => row[keyField] as Key)] });
  if (counts) countOn(transaction, counts);
}

/** Deletes a table's rows for residents who are no longer assigned to the provider. */
export function deleteRecordWithKey(
  table: TableName,
  residentNumbers: readonly number[] | null | undefined,
): Promise<boolean> {
  return writeDB(`${table} DeleteRecordWithKey`, `deleteRecordWithKey ==> ${table}`, (transaction) => {
    deleteSent(transaction, table, 'Res_Number', residentNumbers ?? []);
  });
}

function clearTreatmentTexts(transaction: WriteTransaction, treatments: readonly Key[]): void {
  for (const { Res_Med_ID } of transaction.read(ResMedications, { where: 'MedTreat_ID IN $0', args: [treatments] })) {
    transaction.merge(ResMedications, { Res_Med_ID, Adverse_Effects: '', TV_Contraindications: '' });
  }
}

function applyDeleteKey(transaction: WriteTransaction, serverTable: string, keys: readonly Key[]): void {
  if (serverTable === TREATMENT_SETUP_TABLE) {
    clearTreatmentTexts(transaction, keys);
    return;
  }
  if (!Object.hasOwn(TABLES_WITH_PK, serverTable)) throw new Error(`no table ${serverTable} to delete from`);
  const { TableName, PrimaryKey } = TABLES_WITH_PK[serverTable as keyof typeof TABLES_WITH_PK];
  deleteSent(transaction, TableName, PrimaryKey, keys);
}

/**
 * Applies the server's deletions since the last download. Deletes all keys of a table at once, because there can be
 * thousands.
 */
export function deleteRecordWithEpoch(keys: DeleteKey | readonly DeleteKey[]): Promise<boolean> {
  return writeDB('DeleteRecordWithEpoch', 'deleteRecord ===>', (transaction) => {
    const deleted = asList(keys).filter((key) => (key.Add_Mod_Del ?? 'DEL') === 'DEL');
    for (const table of new Set(deleted.map((key) => key.Table_Name))) {
      const keysOfTable = deleted.filter((key) => key.Table_Name === table).map((key) => key.Key_Value);
      applyDeleteKey(transaction, table, keysOfTable);
    }
  });
}
