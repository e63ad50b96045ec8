import type { WriteTransaction } from '../platform/objectDatabase';
import type { RecordType } from '../platform/recordType';
import type { DeleteKey } from '../network/incrementalQueries';
import { asList, writeDB } from './accessLayer';
import { isWaiting } from './changeFlags';
import { TABLES_WITH_PK, TREATMENT_SETUP_TABLE } from './databaseConstants';
import { RECORD_TYPES, recordTypeNamed, type TableName } from './databaseOption';
import { ResMedications } from './types/medicationTypes';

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
const COMMUNITY_TABLES: readonly TableName[] = ['Res_Med_Provider', 'Med_Time_Code'];

function emptyTables(name: string, tables: readonly TableName[]): Promise<boolean> {
  return writeDB(name, 'DB deletion', (transaction) => {
    for (const table of tables) transaction.delete(recordTypeNamed(table));
  });
}

export function deleteEntireDatabase(): Promise<boolean> {
  return emptyTables(
    'DeleteEntireDatabase',
    RECORD_TYPES.map((type) => type.name),
  );
}

/** Empties what belongs to the provider, and with a change of community what belongs to that. */
export function deleteLimitedDB(isCommunityChanged = false): Promise<boolean> {
  return emptyTables('DeleteLimitedDB', isCommunityChanged ? [...SESSION_TABLES, ...COMMUNITY_TABLES] : SESSION_TABLES);
}

export function deleteRecord(rows: object | readonly object[], table: TableName, keyField: string): Promise<boolean> {
  return writeDB(`${table} DeleteRecord`, `deleteRecord ===> schema = ${table}`, (transaction) => {
    for (const row of asList(rows)) {
      const key = (row as Record<string, string | number>)[keyField] ?? null;
      transaction.delete(recordTypeNamed(table), { where: `${keyField} = $0`, args: [key] });
    }
  });
}

/** Deletes the rows that match, but for recordings that the server hasn't received: their upload comes first. */
function deleteSent(transaction: WriteTransaction, table: TableName, field: string, key: string | number): void {
  const type: RecordType = recordTypeNamed(table);
  const matching = { where: `${field} = $0`, args: [key] };
  const flags = 'Is_Synced' in type.fields ? transaction.read(type, matching) : [];
  if (!flags.some((row) => isWaiting(row))) {
    transaction.delete(type, matching);
  } else {
    const keyField = type.primaryKey as string;
    for (const row of flags as Record<string, string | number>[]) {
      if (!isWaiting(row)) {
        transaction.delete(type, { where: `${keyField} = $0`, args: [row[keyField] ?? null] });
      }
    }
  }
}

/** Deletes what a table holds of residents who left the provider. */
export function deleteRecordWithKey(
  table: TableName,
  residentNumbers: readonly number[] | null | undefined,
): Promise<boolean> {
  return writeDB(`${table} DeleteRecordWithKey`, `deleteRecordWithKey ==> ${table}`, (transaction) => {
    for (const number of residentNumbers ?? []) deleteSent(transaction, table, 'Res_Number', number);
  });
}

function clearTreatmentTexts(transaction: WriteTransaction, treatmentId: string | number): void {
  for (const { Res_Med_ID } of transaction.read(ResMedications, { where: 'MedTreat_ID = $0', args: [treatmentId] })) {
    transaction.merge(ResMedications, { Res_Med_ID, Adverse_Effects: '', TV_Contraindications: '' });
  }
}

function applyDeleteKey(transaction: WriteTransaction, key: DeleteKey): void {
  if ((key.Add_Mod_Del ?? 'DEL') !== 'DEL') return;
  if (key.Table_Name === TREATMENT_SETUP_TABLE) {
    clearTreatmentTexts(transaction, key.Key_Value);
    return;
  }
  if (!Object.hasOwn(TABLES_WITH_PK, key.Table_Name)) throw new Error(`no table ${key.Table_Name} to delete from`);
  const { TableName, PrimaryKey } = TABLES_WITH_PK[key.Table_Name as keyof typeof TABLES_WITH_PK];
  deleteSent(transaction, TableName, PrimaryKey, key.Key_Value);
}

/** Applies what the server deleted since the last download. */
export function deleteRecordWithEpoch(keys: DeleteKey | readonly DeleteKey[]): Promise<boolean> {
  return writeDB('DeleteRecordWithEpoch', 'deleteRecord ===>', (transaction) => {
    for (const key of asList(keys)) applyDeleteKey(transaction, key);
  });
}
