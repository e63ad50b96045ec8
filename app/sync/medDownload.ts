import { readRows } from '../database/accessLayer';
import { deleteLimitedDB, deleteResidents, deleteSessions } from '../database/deletes';
import { insertIntoEmployeeTable } from '../database/employeeTable';
import { insertArrivingResidents } from '../database/epochMerges';
import type { TimeCodesRow } from '../database/types/medicationTypes';
import { insertDrugImage } from '../emar/downloads/drugImages';
import {
  changeScheduleLock,
  getProviderLockingDetail,
  getProviderSchObj,
  isHeldElsewhere,
  isTakenByOthers,
  updateProviderSch,
} from '../emar/session/providerLock';
import { getDownloadShiftRange, getResidentData } from '../emar/downloads/residentDownload';
import { type DownloadedResident, residentDataFormatter } from '../emar/downloads/residentFormatters';
import { readDueResidents } from '../emar/lists/residentReading';
import { getMedPassCloseMessage } from '../emar/lists/dueResidents';
import { updateEmployeeSessionTable } from '../emar/session/sessionRecords';
import { getProviderSchedule } from '../emar/lists/shiftWindow';
import { type CommunityData, isOn, type ProviderSchedule, type ShiftProvider } from '../emar/types';
import { residentNumbersOf } from '../network/listFilters';
import { createMedProviderScheduleLog, getAllEmployeesForCommunity } from '../network/graphqlCalls';
import { now } from '../platform/clock';
import { getCurrentTimeAsCommunityTimeZone, getSelectedCommunityTimezone } from '../shell/communityClock';
import { printLog } from '../shell/logger';
import { pause, piecesOf } from '../shell/pieces';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue, setKeyValues } from '../shell/settingsStore';
import { communityNow, formatWall, readWall } from '../shell/wallClock';
import {
  apiError,
  CLOSED,
  COMPLETE,
  DATA_FAILURE,
  DATABASE_FAILURE,
  type DownloadOutcome,
  type HeldSchedule,
  SERVER_FAILURE,
} from './downloadOutcome';
import { startFromEpoch } from './syncEpoch';

export interface MedDownloadVisit {
  communityData: CommunityData;
  provider: ShiftProvider;
  /** Whether the user has canceled the download or left the screen. */
  isClosed: () => boolean;
  /**
   * Called just before the schedule is locked. If the user closes the download after that, the schedule must be
   * released.
   */
  onScheduleTaken: () => void;
}

const BEFORE_SECOND_LOOK = 1_000;
/** Residents per request. Parsing a larger response would block taps on a tablet for 0.1 seconds. */
const ASKED_TOGETHER = 25;
const STORED_TOGETHER = 5;
const MED_PASS = { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' };

/** Logs how long a step takes. */
async function timed<Result>(step: string, work: () => Result | Promise<Result>): Promise<Result> {
  const start = now().getTime();
  const result = await work();
  printLog('Module screen', `${step} ${(now().getTime() - start) / 1000}`);
  return result;
}

/** Stores residents with their doses in small batches, so that the app can respond to taps in between. */
async function storeResidents(
  { communityData, isClosed }: MedDownloadVisit,
  answer: readonly DownloadedResident[],
  timeCodes: readonly TimeCodesRow[],
): Promise<DownloadOutcome> {
  const { selectedCommunity: community, selectedCommunitySetting: settings } = communityData;
  for (const data of piecesOf(answer, STORED_TOGETHER)) {
    await pause();
    const residents = await timed('Resident Data Formatter', () =>
      residentDataFormatter({ data }, timeCodes, settings, community, true),
    );
    // Stop if the user has left the screen. Otherwise these residents would appear under the next provider.
    if (isClosed()) return CLOSED;
    const isStored = await timed(`Resident list size: ${residents.length}. Insert in db`, () =>
      insertArrivingResidents(residents),
    );
    if (!isStored) return DATABASE_FAILURE;
  }
  return COMPLETE;
}

/** Downloads the community's employees, the provider's residents with their doses, and the drug images. */
async function downloadResidents(visit: MedDownloadVisit): Promise<DownloadOutcome> {
  const { communityData, provider, isClosed } = visit;
  const { selectedCommunity: community, selectedCommunitySetting: settings } = communityData;
  const employees = await timed(`get all employees for community ${community.id}`, () =>
    getAllEmployeesForCommunity(community.id),
  );
  if (!employees.success) return apiError(employees);
  if (isClosed()) return CLOSED;
  if (employees.data.length > 0) {
    // Fail here, because the employees are needed for countersigning.
    const { success } = await insertIntoEmployeeTable(employees.data);
    if (!success) return DATABASE_FAILURE;
  }
  const timeCodes = await readRows('Med_Time_Code', { where: 'Facility = $0', args: [community.id] });
  // Delete residents from an earlier attempt. They may no longer be assigned to the provider.
  if (!(await deleteResidents())) return DATABASE_FAILURE;
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.RES_NUMBERS, '[]');
  const { d2: dosesKnownUntil } = getDownloadShiftRange(settings, provider, community, MED_PASS);
  for (const numbers of piecesOf(residentNumbersOf(provider), ASKED_TOGETHER)) {
    const some = { ...provider, ResMedProvider: JSON.stringify(numbers) };
    const answer = await getResidentData(community, some, MED_PASS, settings);
    if (!answer.success) return SERVER_FAILURE;
    const outcome = await storeResidents(visit, answer.data, timeCodes);
    if (outcome.kind !== 'complete') return outcome;
  }
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL, dosesKnownUntil);
  const Res_Medications = await readRows('Res_Medications', { fields: { Res_Medications: ['Drug_ImageFilename'] } });
  const hasPictures = await timed('Insert drug image', () => insertDrugImage([{ Res_Medications }]));
  if (!hasPictures) return DATABASE_FAILURE;
  const residents = await timed('Sort/getMedPass/resMedData', () => readDueResidents(communityData, provider));
  if (!residents) return DATA_FAILURE;
  await getMedPassCloseMessage(residents, community, settings);
  return isClosed() ? CLOSED : COMPLETE;
}

/**
 * Returns who holds a medication provider's schedule, and since when. If the lock isn't in the schedule's log yet, uses
 * the current time.
 */
export function holderOf(schedule: ProviderSchedule, data?: CommunityData | null): HeldSchedule {
  const { fName, lName } = getProviderLockingDetail(schedule);
  const since = schedule.Med_Provider_Sched_Logs?.results?.[0]?.Date_Time;
  const isMilitary = isOn(data?.selectedCommunitySetting.Time_Use_Military_Format);
  const when = formatWall(
    since ? readWall(since) : communityNow(data?.selectedCommunity ?? {}),
    isMilitary ? 'MM/DD/YY HHmm' : 'MM/DD/YY hh:mm A',
  );
  return { module: 'Med', when, by: `${fName}, ${lName}` };
}

const heldBy = (schedule: ProviderSchedule, data: CommunityData): DownloadOutcome => ({
  kind: 'held',
  by: holderOf(schedule, data),
});

/** Locks the schedule for this session. Otherwise a colleague could give the same doses. */
export async function lockProvider(): Promise<boolean> {
  const variables = getProviderSchObj(
    {
      scheduleId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule),
      employeeId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
      sessionId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
    },
    true,
  );
  return variables !== undefined && changeScheduleLock(variables);
}

/** Adds an entry to the schedule's log on the server, saying that this session holds the schedule. */
async function logLock(): Promise<void> {
  const id = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule);
  await createMedProviderScheduleLog({
    id,
    input: {
      Med_Prov_Sched_ID: Number(id),
      Mobile_Session_ID: Number(await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID)),
      Employee_ID: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
    },
  });
}

/**
 * Downloads the current state of the provider's schedule. Returns an empty list if there is none, or undefined if the
 * request fails.
 */
async function readSchedule({ communityData, provider }: MedDownloadVisit): Promise<ProviderSchedule[] | undefined> {
  const answer = await getProviderSchedule([provider.Med_Provider_ID], communityData.selectedCommunity);
  const { Med_Prov_Sched_ID: id } = provider.Schedule;
  return answer.success ? answer.data.filter((entry) => String(entry.Med_Prov_Sched_ID) === String(id)) : undefined;
}

/**
 * Returns the schedule if a colleague has locked it at the same time. If both devices find it free, the server keeps
 * the later lock, so check again after a second. If the request fails, assume that this device holds the schedule.
 */
async function overtakenBy(visit: MedDownloadVisit): Promise<ProviderSchedule | undefined> {
  await new Promise((resolve) => setTimeout(resolve, BEFORE_SECOND_LOOK));
  const [schedule] = (await readSchedule(visit)) ?? [];
  return schedule && (await isTakenByOthers(schedule)) ? schedule : undefined;
}

/**
 * Stores the session, then locks its schedule. The order matters in case the app is killed in between: a stored session
 * can still lock the schedule when it is reopened, but a lock without a session would keep its own user out.
 */
async function openSession(visit: MedDownloadVisit): Promise<DownloadOutcome> {
  const { communityData, provider, isClosed } = visit;
  const { selectedCommunity: community } = communityData;
  visit.onScheduleTaken();
  if (!(await updateEmployeeSessionTable(community, getSelectedCommunityTimezone(community), provider))) {
    return DATABASE_FAILURE;
  }
  const isLocked = await lockProvider();
  const winner = isLocked && !isClosed() ? await overtakenBy(visit) : undefined;
  if (!isLocked || winner) {
    await deleteSessions();
    return winner ? heldBy(winner, communityData) : SERVER_FAILURE;
  }
  if (!isClosed()) {
    await logLock();
    return COMPLETE;
  }
  await updateProviderSch();
  await deleteLimitedDB();
  return CLOSED;
}

/** Locks the provider's schedule for this device, unless another session holds it. */
async function takeSchedule(visit: MedDownloadVisit): Promise<DownloadOutcome> {
  const { communityData, provider, isClosed } = visit;
  const found = await readSchedule(visit);
  if (!found) return SERVER_FAILURE;
  if (isClosed()) return CLOSED;
  const [schedule] = found;
  // Use the change stamp from before the download. The first sync then also requests changes made during it.
  const epoch = provider.Schedule.Epoch_Time ?? schedule?.Epoch_Time;
  if (epoch) await startFromEpoch(epoch);
  if (schedule && (await isHeldElsewhere(schedule))) return heldBy(schedule, communityData);
  const time = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM]: time,
    [ASYNC_STORAGE_CONSTANTS.LAST_UPLOAD_TRY]: time,
    [ASYNC_STORAGE_CONSTANTS.SELECTED_MED_PROVIDER_DATE]: time,
    [ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD]: false,
  });
  return isClosed() ? CLOSED : openSession(visit);
}

/** Downloads everything that is needed for the provider's medication pass, then locks the schedule for this device. */
export async function downloadMedicationPass(visit: MedDownloadVisit): Promise<DownloadOutcome> {
  const outcome = await downloadResidents(visit);
  return outcome.kind === 'complete' ? takeSchedule(visit) : outcome;
}
