import { type DownloadedPlan, type DownloadedSchedule, insertIntoServicePlanTable } from '../database/scheduleDownload';
import { excludedResidents } from '../database/residentTable';
import { storedResidentNumbers } from '../emar/downloads/residentFormatters';
import { createHandHeldSession } from '../emar/session/handheldSession';
import { getLocalRestUrl, getRestUrl, isLocalServer, postJSON } from '../network/serverAddresses';
import { SessionValues } from '../network/sessionValues';
import { now } from '../platform/clock';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, removeItemKeyValueStore, setKeyValue } from '../shell/settingsStore';
import { DETAILS_AFTER_SCHEDULE, DETAILS_BEFORE_SCHEDULE, downloadResidents, type ListScope } from './servicesLists';
import { stampSince, storedEpoch } from './syncEpoch';

const PATH = '/vynScheduleDownloadAPI';
/** The server's message if it no longer knows this device's session. */
export const SESSION_UNKNOWN = 'Session ID not found';

interface ScheduleAnswer {
  scheduleList?: {
    available?: boolean;
    message?: string;
    Service_Plan?: readonly DownloadedPlan[] | null;
    Schedule?: readonly DownloadedSchedule[] | null;
    Res_Vitals?: Parameters<typeof insertIntoServicePlanTable>[2];
  };
  epoch_for_sync?: number | string;
}

export type ScheduleDownload =
  | { status: true; message: 'success'; data: ScheduleAnswer }
  | { status: false; message?: string | undefined; error?: unknown };

async function scheduleAddress(): Promise<string> {
  const company = (await SessionValues.getCompany()) ?? '';
  if (await isLocalServer(company)) return getLocalRestUrl(PATH);
  const community = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_CODE)) ?? '';
  const dataCenter = (await SessionValues.getAppDataCenter(company)) ?? undefined;
  const place = [company.toUpperCase(), community].map(encodeURIComponent).join('/');
  return `${getRestUrl(dataCenter)}/${place}${PATH}`;
}

/** Downloads a service provider's schedule. With `epoch_time`, only what has changed since then. */
export async function downloadScheduleFromAPI(request: {
  Provider_Code: string | null;
  epoch_time?: number;
}): Promise<ScheduleDownload> {
  try {
    const body = {
      providerCode: request.Provider_Code,
      sessionId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
      epochTime: request.epoch_time,
      uiSessionID: await SessionValues.getUISessionID(),
      wSessionID: await SessionValues.getServerSessionID(),
      userName: await SessionValues.getUserName(),
      employeeID: await SessionValues.getUserID(),
    };
    const data = await postJSON<ScheduleAnswer>(await scheduleAddress(), body);
    return data.scheduleList?.available === true
      ? { status: true, message: 'success', data }
      : { status: false, message: data.scheduleList?.message };
  } catch (error) {
    printLog('scheduleDownloadError', error instanceof Error ? error.message : 'no answer');
    return { status: false, error };
  }
}

/** A change stamp older than any row, to download everything. */
const FROM_THE_START = 1;

/**
 * Downloads the changes to the provider's schedule. If the server no longer knows the session, creates a new one and
 * retries.
 */
export async function changedSchedule(): Promise<ScheduleDownload> {
  // If services were discarded or are missing on this device, download everything. They may not have changed recently,
  // so an incremental download would skip them.
  const isDiscarded = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_SERVICES_DISCARDED)) === 'true';
  const request = {
    Provider_Code: await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE),
    epoch_time: isDiscarded ? FROM_THE_START : ((await storedEpoch()) ?? Number.NaN),
  };
  const answer = await downloadScheduleFromAPI(request);
  const isLost = !answer.status && answer.message === SESSION_UNKNOWN;
  return isLost && (await createHandHeldSession()) ? downloadScheduleFromAPI(request) : answer;
}

/**
 * Downloads the changes to the provider's schedule and merges them. Only updates the change stamp if everything was
 * stored.
 */
export async function reDownloadProviderSchedule(start = now()): Promise<{ success: boolean }> {
  const answer = await changedSchedule();
  if (!answer.status) return { success: false };
  const { Service_Plan, Schedule, Res_Vitals } = answer.data.scheduleList ?? {};
  if (!Service_Plan?.length && !Schedule?.length) return { success: true };
  const { success } = await insertIntoServicePlanTable(Service_Plan, Schedule, Res_Vitals);
  if (success) await removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.ARE_SERVICES_DISCARDED);
  const next = stampSince(start, answer.data.epoch_for_sync);
  if (success && next) await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, next);
  return { success };
}

const DETAILS = [...DETAILS_BEFORE_SCHEDULE, ...DETAILS_AFTER_SCHEDULE];

/**
 * Downloads changed residents, then the changed details of all residents. For new residents, downloads all details: an
 * allergy, for example, doesn't change when its resident moves in.
 */
export async function reDownloadUpdatedResident(facility: string): Promise<{ success: boolean }> {
  const known = await storedResidentNumbers();
  const isCancelled = (): boolean => false;
  const ofKnown: ListScope = { facility, numbers: known, epoch: await storedEpoch(), isCancelled };
  let newcomers: number[] = [];
  const residents = downloadResidents((changed) => {
    newcomers = changed.filter((number) => !known.includes(number));
  });
  const excluded = await excludedResidents();
  if ((await residents(ofKnown)) !== 'stored') return { success: false };
  const stillExcluded = await excludedResidents();
  // Services of excluded residents aren't stored. If a resident has left independent living, download all services
  // again, because the missing ones may not have changed since.
  if ([...excluded].some((number) => !stillExcluded.has(number))) {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_SERVICES_DISCARDED, true);
  }
  const scopes = [ofKnown, ...(newcomers.length > 0 ? [{ facility, numbers: newcomers, isCancelled }] : [])];
  for (const scope of scopes) {
    for (const [download] of DETAILS) if ((await download(scope)) !== 'stored') return { success: false };
  }
  if (newcomers.length > 0) {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS, JSON.stringify([...known, ...newcomers]));
  }
  return { success: true };
}
