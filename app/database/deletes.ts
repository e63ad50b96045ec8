import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType } from '../platform/recordType';
import type { DeleteKey } from '../network/incrementalQueries';
import { asList, writeDB } from './accessLayer';
import { isWaiting } from './changeFlags';
import { countOn, waitingCounts } from './countLogInsertion';
import { TABLES_WITH_PK, TREATMENT_SETUP_TABLE } from './databaseConstants';
import { recordTypeNamed, type TableName } from './databaseOption';
import { MedCountLogSchema, ResMedications } from './types/medicationTypes';

/**
 * When tables are emptied. Each event also empties the tables of the events before it. "resident leaves" only deletes
 * that resident's rows. "first download" deletes what an interrupted download has left, just before the next one starts.
 */
const EVENTS = ['resident leaves', 'first download', 'new provider', 'new community', 'logout'] as const;
type DeletionEvent = (typeof EVENTS)[number];

/** The first of the `EVENTS` that deletes a table's rows. */
const DELETED_FROM: Readonly<Record<TableName, DeletionEvent>> = {
  Allergies: 'resident leaves',
  Res_Contacts: 'resident leaves',
  Res_Medications: 'resident leaves',
  Res_Diagnosis: 'resident leaves',
  Res_Leave_of_Absence: 'resident leaves',
  MedDelivery: 'resident leaves',
  Res_Pharmacy: 'resident leaves',
  Resident: 'resident leaves',
  Med_Count_Log: 'first download',
  Res_COVID_Tracker: 'first download',
  Employee: 'new provider',
  Heedwell: 'new provider',
  PRN_On_Hold: 'new provider',
  RecycleBin: 'new provider',
  Res_Med_Professionals: 'new provider',
  Resident_Picture: 'new provider',
  Schedule: 'new provider',
  Service_Cancel_Reason: 'new provider',
  Service_Plan: 'new provider',
  Service_Type: 'new provider',
  Session: 'new provider',
  Session_Login: 'new provider',
  // Vital signs of the Services don't include a community, so they would be uploaded for the next one.
  Vitals: 'new provider',
  Med_Time_Code: 'new community',
  Res_Med_Provider: 'new community',
  ChoiceList: 'logout',
  Companies: 'logout',
  DrugImages: 'logout',
  Employee_Companies: 'logout',
  QueryLogs: 'logout',
  Security_Groups: 'logout',
  Service_Confirm_Group: 'logout',
};

export function tablesDeletedWhen(event: DeletionEvent): TableName[] {
  const tables = Object.keys(DELETED_FROM) as TableName[];
  return tables.filter((table) => EVENTS.indexOf(DELETED_FROM[table]) <= EVENTS.indexOf(event));
}

function emptyTables(name: string, tables: readonly TableName[]): Promise<boolean> {
  return writeDB(name, 'DB deletion', (transaction) => {
    transaction.empty(tables.map(recordTypeNamed));
  });
}

export function deleteEntireDatabase(): Promise<boolean> {
  return emptyTables('DeleteEntireDatabase', tablesDeletedWhen('logout'));
}

/**
 * Clears the tables that depend on the provider. If the community changes, also clears those that depend on the
 * community.
 */
export function deleteLimitedDB(isCommunityChanged = false): Promise<boolean> {
  return emptyTables('DeleteLimitedDB', tablesDeletedWhen(isCommunityChanged ? 'new community' : 'new provider'));
}

/** Deletes everything that an interrupted first download has stored. */
export function deleteResidents(): Promise<boolean> {
  return emptyTables('DeleteResidents', tablesDeletedWhen('first download'));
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
