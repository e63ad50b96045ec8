import { type Condition, getDataDB } from '../../database/accessLayer';
import { WAITING } from '../../database/changeFlags';
import type { TableRow } from '../../database/databaseOption';
import { type DeleteKey, deletedRecordsConfig, deletedRecordsConfigServices } from '../../network/incrementalQueries';
import { requestChanges } from '../../network/wholeList';

export function getMedDelChangeRecCnt() {
  return getDataDB('MedDelivery', { where: WAITING.MedDelivery });
}

/** Reads the medications with changes that are waiting for upload, or those that match another condition. */
export function getResMedChangeRecCnt(condition: Condition = { where: WAITING.Res_Medications }) {
  return getDataDB('Res_Medications', condition);
}

export function getMedCountLogDataToUpload() {
  return getDataDB('Med_Count_Log', { where: WAITING.Med_Count_Log });
}

export function getH4LChangeRecCnt() {
  return getDataDB('Heedwell', { where: WAITING.Heedwell });
}

export function getDeletedRecords() {
  return getDataDB('RecycleBin', { where: WAITING.RecycleBin });
}

type RefusableTable = 'RecycleBin' | 'MedDelivery' | 'Res_Medications' | 'Med_Count_Log';
interface RowsRead<Name extends RefusableTable> {
  success: boolean;
  data: TableRow<Name>[];
}

/** Rows that the server rejected. Tables that weren't requested are undefined. */
export interface SyncFailedRecords {
  PRN?: RowsRead<'RecycleBin'>;
  MedDelivery?: RowsRead<'MedDelivery'>;
  Res_Medications?: RowsRead<'Res_Medications'>;
  Med_Count_Log?: RowsRead<'Med_Count_Log'>;
}

export async function getSyncFailedRecords(tables: readonly RefusableTable[] = []): Promise<SyncFailedRecords> {
  const refused = async <Name extends RefusableTable>(table: Name): Promise<RowsRead<Name> | undefined> =>
    tables.includes(table) ? getDataDB(table, { where: 'Is_Synced = false AND Sync_Fail = true' }) : undefined;
  return {
    PRN: await refused('RecycleBin'),
    MedDelivery: await refused('MedDelivery'),
    Res_Medications: await refused('Res_Medications'),
    Med_Count_Log: await refused('Med_Count_Log'),
  };
}

/**
 * Downloads the keys of the medication pass rows that the server has deleted since the epoch. Returns undefined if that
 * fails.
 */
export function getDeletedRecordData(epoch: number): Promise<DeleteKey[] | undefined> {
  return requestChanges(deletedRecordsConfig, { epoch });
}

/** Like `getDeletedRecordData`, but for the rows of the Services. */
export function getDeletedRecordDataServices(epoch: number): Promise<DeleteKey[] | undefined> {
  return requestChanges(deletedRecordsConfigServices, { epoch });
}
