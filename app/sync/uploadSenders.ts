import type { MedDeliveryRow } from '../database/types/medicationTypes';
import { markServicesSent } from '../database/vitalsTable';
import { createHandHeldSession } from '../emar/session/handheldSession';
import type { ProviderSelection } from '../emar/types';
import { getServicesSyncURL, getSyncURL, postJSON } from '../network/serverAddresses';
import { getTodaysDateTime } from '../shell/dateUtils';
import { printLog } from '../shell/logger';
import { processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, holdKeyValues, setKeyValue } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { checkOpenDoses } from './openDoses';
import { checkOpenServices } from './openServices';
import type { ProviderScheduleLogRow } from './scheduleLogRows';
import { SESSION_UNKNOWN } from './syncUtil';
import { noteGivenDoses, type SavedRows, updateLocalDb } from './uploadMarking';
import { getDataForSync, getServicesDataForSync, type ServicesPackage } from './uploadPackage';

const ACCEPTED = 'success';

interface UploadAnswer {
  message?: unknown;
  data?: (SavedRows & { epochTime?: number | string | null }) | null;
}

/** Posts an upload with the IDs of the current session and user. If the request fails, `message` is the error. */
async function post(url: string, body: object): Promise<UploadAnswer> {
  try {
    if (!url) throw new Error('no address is known');
    const answer = await postJSON<UploadAnswer | null>(url, {
      ...body,
      uiSessionID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.UI_SESSION_ID),
      wSessionID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.SERVER_SESSION_ID),
      userName: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_NAME),
      employeeID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
      sessionID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
    });
    return answer ?? {};
  } catch (error) {
    printLog('UploadSenders: post', error instanceof Error ? error.message : 'no answer');
    return { message: error };
  }
}

async function syncDataToServer(body: object): Promise<UploadAnswer> {
  return post(await getSyncURL(), body);
}

async function SyncServicesDataToServer(body: ServicesPackage): Promise<UploadAnswer> {
  return post(await getServicesSyncURL(), body);
}

/** Only contains the result of a selected module. */
export interface UploadResult {
  isEMARSuccess?: boolean;
  isServicesSuccess?: boolean;
}

type Provider = { Med_Provider_ID: number } | null | undefined;

/**
 * Stores the time of an upload before it starts, because it may reach the server even if the response is lost. Returns
 * false if the storage is full, and shows a message about that unless `isSilent` is true.
 */
export async function noteTry({ isSilent = false } = {}): Promise<boolean> {
  const isNoted = await holdKeyValues({ [ASYNC_STORAGE_CONSTANTS.LAST_UPLOAD_TRY]: await getTodaysDateTime() });
  if (!isNoted && !isSilent) showErrorDialog(STORAGE_FULL);
  return isNoted;
}

interface MedicationUpload {
  scheduleLogRows?: readonly ProviderScheduleLogRow[];
  storeEpoch?: boolean;
  /**
   * Whether the app uploads early, between two syncs. Then no message is shown if the storage is full. Observation notes wait
   * for the next sync: a device that is put away may miss the response and send everything again. The server would then store
   * the notes twice, because they have no ID.
   */
  isEarly?: boolean;
  /** Returns false for a dose that must wait for a later upload. */
  isIncluded?: (dose: MedDeliveryRow) => boolean;
  /** Whether to upload nothing if the server can't say what colleagues have recorded. */
  onlyIfKnown?: boolean;
}

/** Uploads the data of the medication pass and returns whether the server has accepted all of it. */
export async function uploadMedicationPass(
  provider: Provider,
  {
    scheduleLogRows,
    storeEpoch = false,
    isEarly = false,
    isIncluded = () => true,
    onlyIfKnown = false,
  }: MedicationUpload,
): Promise<boolean> {
  const { areKnown, ...open } = await checkOpenDoses();
  if (onlyIfKnown && !areKnown) return false;
  // Note the time before the doses are read. Otherwise, a dose that is removed in between would still be uploaded, and
  // never be deleted on the server. Upload even if the storage is full, so that colleagues get what was recorded before.
  const isNoted = await noteTry({ isSilent: isEarly });
  await noteGivenDoses();
  const mayBeSent = (dose: MedDeliveryRow): boolean => open.mayBeSent(dose) && isIncluded(dose);
  const { sent, body, isComplete } = await getDataForSync(provider, scheduleLogRows, {
    ...open,
    mayBeSent,
    withNotes: !isEarly,
  });
  const { message, data } = await syncDataToServer(body);
  processValues.isStorageFull = !isNoted && message === ACCEPTED;
  if (message !== ACCEPTED || !data) return false;
  const isMarked = Object.values(await updateLocalDb(sent, data, open.areCountsKnown)).every(Boolean);
  if (storeEpoch && data.epochTime) await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, data.epochTime);
  return areKnown && isComplete && isMarked;
}

async function uploadServices(): Promise<boolean> {
  const { areKnown, mayBeSent } = await checkOpenServices();
  const { body, isComplete } = await getServicesDataForSync(mayBeSent);
  const isNoted = await noteTry();
  let { message } = await SyncServicesDataToServer(body);
  // The response doesn't say whether anything was stored. Retrying is safe: rows have unique IDs, so there are no
  // duplicates.
  if (message === SESSION_UNKNOWN && (await createHandHeldSession())) {
    ({ message } = await SyncServicesDataToServer(body));
  }
  processValues.isStorageFull = !isNoted && message === ACCEPTED;
  if (message !== ACCEPTED) return false;
  const isMarked = await markServicesSent(body.scheduleUploadData, body.vitalsUploadData);
  return areKnown && isComplete && isMarked;
}

/**
 * Uploads the data of each selected module and returns whether the server accepted it. Even then, rows can still be
 * waiting: those that the server refused and those recorded during the upload.
 */
export async function uploadEMARServicesDataToServer(
  provider: Provider,
  scheduleLogRows: readonly ProviderScheduleLogRow[],
  storeEpoch: boolean,
  { medProviderSelected, serviceProviderSelected }: ProviderSelection,
): Promise<UploadResult> {
  const result: UploadResult = {};
  if (medProviderSelected) result.isEMARSuccess = await uploadMedicationPass(provider, { scheduleLogRows, storeEpoch });
  if (serviceProviderSelected) result.isServicesSuccess = await uploadServices();
  return result;
}

/** Uploads only the log entry for unlocking a schedule. */
export async function uploadEMARUnlockLogDataToServer(
  medProviderScheduleLog: readonly ProviderScheduleLogRow[],
): Promise<{ isEMARSuccess: boolean }> {
  const { message } = await syncDataToServer({ medProviderScheduleLog });
  return { isEMARSuccess: message === ACCEPTED };
}
