import { storeRows, writeDB } from '../database/accessLayer';
import { recordTypeNamed, type TableName } from '../database/databaseOption';
import { markSchedulesSent } from '../database/scheduleTable';
import { buildPostRequestHeaders, getServicesSyncURL, getSyncURL } from '../network/serverAddresses';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import type { ProviderScheduleLogRow } from './scheduleLogRows';
import { getDataForSync, getServicesDataForSync, type SentRows } from './uploadPackage';

const ACCEPTED = 'success';
/** The server has taken the services, but doesn't know this device's session any more. */
const SESSION_UNKNOWN = 'Session ID not found';

interface SavedEntry {
  PK: string | number;
  saved: boolean;
}

export interface UploadAnswer {
  message?: unknown;
  data?: {
    Med_Delivery?: readonly SavedEntry[];
    Res_Medications?: readonly SavedEntry[];
    Med_Count_Log?: readonly SavedEntry[];
    epochTime?: number | string;
  } | null;
}

async function post(url: string, body: object): Promise<UploadAnswer> {
  try {
    const stored = (key: string): Promise<string | null> => getKeyValue(key);
    const response = await fetch(url, {
      method: 'POST',
      headers: buildPostRequestHeaders(true),
      body: JSON.stringify({
        ...body,
        uiSessionID: await stored(ASYNC_STORAGE_CONSTANTS.UI_SESSION_ID),
        wSessionID: await stored(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID),
        userName: await stored(ASYNC_STORAGE_CONSTANTS.USER_NAME),
        employeeID: await stored(ASYNC_STORAGE_CONSTANTS.USER_ID),
        sessionID: await stored(ASYNC_STORAGE_CONSTANTS.Session_ID),
      }),
    });
    return (await response.json()) as UploadAnswer;
  } catch (error) {
    printLog('UploadSenders: post', error instanceof Error ? error.message : 'no answer');
    return { message: error };
  }
}

/**
 * Notes which rows the server has saved. A row that was recorded anew while the upload ran still waits; one that the
 * server refused is marked, and goes again with the next upload.
 */
function markRows(
  table: TableName,
  key: string,
  rows: readonly object[],
  entries: readonly SavedEntry[],
): Promise<boolean> {
  if (entries.length === 0) return Promise.resolve(true);
  const type = recordTypeNamed(table);
  const textOf = new Map(rows.map((row) => [String((row as Record<string, unknown>)[key]), JSON.stringify(row)]));
  return writeDB(table, `updateLocalDb ===> schema = ${table}`, (transaction) => {
    const marked = entries.flatMap(({ PK, saved }) => {
      const current = transaction.get(type, PK);
      if (!current) return [];
      if (!saved) return [{ [key]: PK, Is_Synced: false, Sync_Fail: true }];
      const { Med_Count_Log: _now, ...row } = current as Record<string, unknown>;
      const { Med_Count_Log: _then, ...sent } = JSON.parse(textOf.get(String(PK)) ?? '{}') as Record<string, unknown>;
      return JSON.stringify(row) === JSON.stringify(sent) ? [{ [key]: PK, Is_Synced: true }] : [];
    });
    storeRows(transaction, table, marked as never, true);
  });
}

/** Marks what the answer names; true when every dose, medication and note that was sent is accounted for. */
export async function updateLocalDb(sent: SentRows, data: NonNullable<UploadAnswer['data']>): Promise<boolean> {
  const notes = sent.Heedwell.map((note) => ({ PK: note.UUID, saved: true }));
  const areMarked = [
    await markRows('MedDelivery', 'UUID', sent.MedDelivery, data.Med_Delivery ?? []),
    await markRows('Res_Medications', 'Res_Med_ID', sent.Res_Medications, data.Res_Medications ?? []),
    await markRows('Heedwell', 'UUID', sent.Heedwell, notes),
  ];
  await markRows('Med_Count_Log', 'UUID', sent.Med_Count_Log, data.Med_Count_Log ?? []);
  return areMarked.every(Boolean);
}

export interface UploadSelection {
  medProviderSelected: boolean;
  serviceProviderSelected: boolean;
}

export interface UploadResult {
  isEMARSuccess?: boolean;
  isServicesSuccess?: boolean;
}

async function uploadMedicationPass(
  provider: { Med_Provider_ID: number } | null | undefined,
  scheduleLogRows: readonly ProviderScheduleLogRow[],
  storeEpoch: boolean,
): Promise<boolean> {
  const { sent, body } = await getDataForSync(provider, scheduleLogRows);
  const { message, data } = await post(await getSyncURL(), body);
  if (message !== ACCEPTED || !data) return false;
  const isMarked = await updateLocalDb(sent, data);
  if (storeEpoch && data.epochTime !== undefined) {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, data.epochTime);
  }
  return isMarked;
}

async function uploadServices(): Promise<boolean> {
  const body = await getServicesDataForSync();
  const { message } = await post(await getServicesSyncURL(), body);
  if (message !== ACCEPTED && message !== SESSION_UNKNOWN) return false;
  await markSchedulesSent(body.scheduleUploadData);
  return true;
}

/** Sends what the device has recorded; each module that is chosen answers for itself. */
export async function uploadEMARServicesDataToServer(
  provider: { Med_Provider_ID: number } | null | undefined,
  scheduleLogRows: readonly ProviderScheduleLogRow[],
  storeEpoch: boolean,
  { medProviderSelected, serviceProviderSelected }: UploadSelection,
): Promise<UploadResult> {
  const result: UploadResult = {};
  if (medProviderSelected) result.isEMARSuccess = await uploadMedicationPass(provider, scheduleLogRows, storeEpoch);
  if (serviceProviderSelected) result.isServicesSuccess = await uploadServices();
  return result;
}

/** Tells the server's log that a schedule was unlocked; nothing else goes along. */
export async function uploadEMARUnlockLogDataToServer(
  medProviderScheduleLog: readonly ProviderScheduleLogRow[] = [],
): Promise<{ isEMARSuccess: boolean }> {
  const { message } = await post(await getSyncURL(), { medProviderScheduleLog });
  return { isEMARSuccess: message === ACCEPTED };
}
