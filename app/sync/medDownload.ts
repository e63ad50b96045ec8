import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteLimitedDB } from '../database/deletes';
import type { TableInput } from '../database/databaseOption';
import type { TimeCodesRow } from '../database/types/medicationTypes';
import { insertDrugImage } from '../emar/downloads/drugImages';
import {
  getProviderLockingDetail,
  getProviderSchObj,
  isHeldElsewhere,
  updateProviderSch,
} from '../emar/session/providerLock';
import { getResidentData } from '../emar/downloads/residentDownload';
import { residentDataFormatter } from '../emar/downloads/residentFormatters';
import { getMedPassCloseMessage, sortByDueMedications } from '../emar/lists/residentOrder';
import { updateEmployeeSessionTable } from '../emar/session/sessionRecords';
import { getProviderSchedule } from '../emar/lists/shiftWindow';
import { type CommunityData, isOn, type ProviderSchedule, type ShiftProvider } from '../emar/types';
import {
  createMedProviderScheduleLog,
  getAllEmployeesForCommunity,
  updateMedProviderSchedule,
} from '../network/serviceCalls';
import { now } from '../platform/clock';
import { getCurrentTimeAsCommunityTimeZone, getSelectedCommunityTimezone } from '../shell/communityClock';
import { formatDateTime } from '../shell/dateTexts';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../shell/settingsStore';
import {
  apiError,
  CLOSED,
  COMPLETE,
  DATABASE_FAILURE,
  type DownloadOutcome,
  type HeldSchedule,
  SERVER_FAILURE,
} from './downloadOutcome';
import { startFromEpoch } from './syncEpoch';

export interface MedDownloadVisit {
  communityData: CommunityData;
  provider: ShiftProvider;
  timeCodes: readonly TimeCodesRow[];
  /** The user has closed the download, or left the screen. */
  isClosed: () => boolean;
}

const MED_PASS = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };

/** Writes to the log how long a step took. */
async function timed<Result>(step: string, work: () => Result | Promise<Result>): Promise<Result> {
  const start = now().getTime();
  const result = await work();
  printLog('Module screen', `${step} ${(now().getTime() - start) / 1000}`);
  return result;
}

/** The community's employees, the provider's residents with their doses, and the pictures of their drugs. */
async function downloadResidents({
  communityData,
  provider,
  timeCodes,
  isClosed,
}: MedDownloadVisit): Promise<DownloadOutcome> {
  const { selectedCommunity: community, selectedCommunitySetting: settings } = communityData;
  const employees = await timed(`get all employees for community ${community.id}`, () =>
    getAllEmployeesForCommunity(community.id),
  );
  if (!employees.success) return apiError(employees);
  if (Array.isArray(employees.data) && employees.data.length > 0) {
    await insertInDB('Employee', employees.data as TableInput<'Employee'>[], true);
  }
  const answer = await getResidentData(community, provider, MED_PASS, settings);
  if (!answer.success) return SERVER_FAILURE;
  if (isClosed()) return CLOSED;
  const residents = await timed('Resident Data Formatter', () => residentDataFormatter(answer, timeCodes, settings));
  const hasPictures = await timed('Insert drug image', () => insertDrugImage(residents));
  // What is stored after the screen was left would show up under the next provider.
  if (isClosed()) return CLOSED;
  const isStored = await timed(`Resident list size: ${residents.length}. Insert in db`, () =>
    insertInDB('Resident', residents, true),
  );
  if (!hasPictures || !isStored) return DATABASE_FAILURE;
  const stored = await getDataDB('Resident');
  const sorted = sortByDueMedications(communityData, provider, stored.data) ?? [];
  await getMedPassCloseMessage(sorted, community, settings);
  return COMPLETE;
}

/** Who holds a medication provider's schedule, and since when. */
export function holderOf(schedule: ProviderSchedule, isMilitary: boolean): HeldSchedule {
  const { fName, lName } = getProviderLockingDetail(schedule);
  const since = schedule.Med_Provider_Sched_Logs?.results?.[0]?.Date_Time;
  const pattern = isMilitary ? 'MM/DD/YY HHmm' : 'MM/DD/YY hh:mm A';
  return { module: 'Med', when: formatDateTime(since || now(), pattern), by: `${fName}, ${lName}` };
}

/** Checks the schedule out for this session; without that lock a colleague could pass the same doses. */
export async function lockProvider(): Promise<boolean> {
  const employeeId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const scheduleId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule);
  const sessionId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  const variables = getProviderSchObj({ scheduleId, employeeId, sessionId }, true);
  if (!variables || !(await updateMedProviderSchedule(variables)).success) return false;
  await createMedProviderScheduleLog({
    id: scheduleId,
    input: {
      Med_Prov_Sched_ID: Number(scheduleId),
      Mobile_Session_ID: Number(sessionId),
      Employee_ID: employeeId,
    },
  });
  return true;
}

/** Takes the provider's schedule for this device, unless another session holds it, and opens the session here. */
async function takeSchedule({ communityData, provider, isClosed }: MedDownloadVisit): Promise<DownloadOutcome> {
  const { selectedCommunity: community, selectedCommunitySetting: settings } = communityData;
  const schedules = await getProviderSchedule([provider.Med_Provider_ID], community);
  if (!schedules.success) return SERVER_FAILURE;
  const chosen = schedules.data.find(
    (schedule) => String(schedule.Med_Prov_Sched_ID) === String(provider.Schedule.Med_Prov_Sched_ID),
  );
  // Stamped before the first row was read: what has changed since comes with the first sync.
  const epoch = provider.Schedule.Epoch_Time ?? chosen?.Epoch_Time;
  if (epoch) await startFromEpoch(epoch);
  if (chosen && (await isHeldElsewhere(chosen))) {
    return { kind: 'held', by: holderOf(chosen, isOn(settings.Time_Use_Military_Format)) };
  }
  if (isClosed()) return CLOSED;
  if (!(await lockProvider())) return SERVER_FAILURE;

  const time = getCurrentTimeAsCommunityTimeZone(community);
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM]: time,
    [ASYNC_STORAGE_CONSTANTS.SELECTED_MED_PROVIDER_DATE]: time,
  });
  const isOpen = await updateEmployeeSessionTable(community, getSelectedCommunityTimezone(community), provider);
  if (isOpen && !isClosed()) return COMPLETE;
  await updateProviderSch();
  if (!isOpen) return DATABASE_FAILURE;
  await deleteLimitedDB();
  return CLOSED;
}

/** Brings everything that a medication pass of the provider needs, and locks its schedule for this device. */
export async function downloadMedicationPass(visit: MedDownloadVisit): Promise<DownloadOutcome> {
  const outcome = await downloadResidents(visit);
  return outcome.kind === 'complete' ? takeSchedule(visit) : outcome;
}
