import { ListScheduleStatusProvidersQuery } from '../../network/documents/providerDocuments';
import { getListScheduleStatusProviderFilter } from '../../network/listFilters';
import {
  getHandHeldSession,
  getProviderSchDetail,
  type MutationResult,
  updateMedProviderSchedule,
  updateProviderScheduleStatus,
} from '../../network/graphqlCalls';
import { serverRow } from '../../database/serverRow';
import { requestList } from '../../network/wholeList';
import { recordType } from '../../platform/recordType';
import { isSameCode, readFlag, readStored } from '../../shell/commonUtils';
import { getDeviceUniqueId } from '../../shell/deviceUtils';
import { addDays, formatDate, parseDateBy } from '../../shell/dateFormat';
import { printLog } from '../../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import { isOn, type ProviderSchedule, type SessionData, type ShiftProvider } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';

type Id = string | number | null | undefined;

const ScheduleType = recordType({
  name: 'Med_Provider_Schedule',
  fields: {
    Med_Prov_Sched_ID: 'int',
    Provider_ID: 'int',
    Start_Date: 'text',
    Checked_Out: 'bool',
    PrePour_Checked_Out: 'bool',
    Login_External_ID: 'text',
    Checked_Out_By_Emp_ID: 'text',
    NPSL_AdmitDate_StaffTasksUser: 'text',
  },
});

/** Converts the fields of a downloaded provider schedule to their declared types. */
export function typedSchedule(schedule: ProviderSchedule): ProviderSchedule {
  return serverRow(ScheduleType, schedule);
}

/** Downloads the providers' schedules from `start` to `end`, both "YYYY-MM-DD". */
export async function readSchedules(
  providerIds: readonly (string | number)[],
  start: string,
  end: string,
): Promise<{ success: boolean; data: ProviderSchedule[] }> {
  const answer = await getProviderSchDetail<ProviderSchedule>(providerIds, start, end);
  return { ...answer, data: answer.data.map(typedSchedule) };
}

/** Identifies who checks a medication provider's schedule out or in. */
export interface ScheduleHolder {
  scheduleId: Id;
  employeeId: Id;
  /** ID of the user's handheld session. */
  sessionId: Id;
}

/** Builds the request that checks a schedule out, or back in by default. Returns undefined without a schedule. */
export function getProviderSchObj({ scheduleId, employeeId, sessionId }: ScheduleHolder, isCheckedOut = false) {
  if (!scheduleId) return undefined;
  return {
    id: scheduleId,
    input: {
      Checked_Out: isCheckedOut,
      Checked_Out_By_Emp_ID: employeeId,
      Login_External_ID: `VYN.${sessionId ?? ''}`,
      MoreData_ob: { _Mobile_Session_ID: sessionId },
    },
  };
}

/** Whether the server made the requested change. Some refusals are empty responses or have an error status. */
export function isCarriedOut(answer: MutationResult): boolean {
  const results = answer.success ? Object.values(answer.data) : [];
  return results.length > 0 && results.every((result) => result && result.status !== 'error');
}

/** Checks a schedule out or in. Returns false if the server refuses or can't be reached. */
export async function changeScheduleLock(
  variables: NonNullable<ReturnType<typeof getProviderSchObj>>,
): Promise<boolean> {
  return isCarriedOut(await updateMedProviderSchedule(variables));
}

export function getProviderLockingDetail(
  schedule: Pick<ProviderSchedule, 'Checked_Out' | 'Checked_Out_By' | 'PrePour_Checked_Out_By'>,
): { fName: string; lName: string } {
  const holder = schedule.Checked_Out ? schedule.Checked_Out_By : schedule.PrePour_Checked_Out_By;
  return { fName: holder?.First_Name ?? '', lName: holder?.Last_Name ?? '' };
}

/**
 * Whether another session has the schedule checked out. Also compares the user, because the schedule can still name the
 * session that created it while somebody else has it checked out.
 */
export async function isTakenByOthers(schedule: ProviderSchedule): Promise<boolean> {
  const session = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  const isOwn =
    isSameCode(schedule.Login_External_ID, `VYN.${session ?? ''}`) &&
    isSameCode(schedule.Checked_Out_By_Emp_ID, await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID));
  return schedule.Checked_Out && !isOwn;
}

/**
 * Whether the lock was left behind by an ended session of this device. The device has been cleared since, so nobody is
 * working with the schedule.
 */
async function isLeftBehind({ Login_External_ID, Checked_Out_By_Emp_ID }: ProviderSchedule): Promise<boolean> {
  const { data } = await getHandHeldSession((Login_External_ID ?? '').slice('VYN.'.length).trim());
  const isOfThisDevice = Boolean(data.PDA_Unit_ID) && isSameCode(data.PDA_Unit_ID, await getDeviceUniqueId());
  return isOfThisDevice && readFlag(data.Still_Logged_In) === false && isSameCode(data.User_ID, Checked_Out_By_Emp_ID);
}

/**
 * Whether another session is working with the schedule. Ignores a lock of this session, which is left over from an
 * earlier attempt whose response was lost. A pre-pour lock is always somebody else's, because this app never sets one.
 */
export async function isHeldElsewhere(schedule: ProviderSchedule): Promise<boolean> {
  return schedule.PrePour_Checked_Out || ((await isTakenByOthers(schedule)) && !(await isLeftBehind(schedule)));
}

/**
 * Downloads the current schedule of the stored provider. Returns "none" if no schedule is stored, "gone" if the server
 * no longer has it, and undefined if the server can't be reached.
 */
export async function readStoredSchedule(): Promise<ProviderSchedule | 'none' | 'gone' | undefined> {
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  const { Med_Prov_Sched_ID: id, Start_Date } = provider?.Schedule ?? {};
  if (!provider || !id || !Start_Date) return 'none';
  // Request an extra day on both sides, because the server may exclude the end of a range.
  const day = (days: number): string => formatWall(addDays(readWall(Start_Date), days, 'utc'), 'YYYY-MM-DD');
  const answer = await readSchedules([provider.Med_Provider_ID], day(-1), day(1));
  if (!answer.success) return undefined;
  return answer.data.find((schedule) => String(schedule.Med_Prov_Sched_ID) === String(id)) ?? 'gone';
}

/**
 * Checks the stored schedule in. Also returns true if there is nothing to release, or if a colleague has unlocked and
 * taken the schedule since. Releasing a colleague's schedule would let a third device pass the same doses.
 */
async function releaseStoredSchedule(): Promise<boolean> {
  const schedule = await readStoredSchedule();
  if (!schedule) return false;
  if (typeof schedule === 'object' && (await isTakenByOthers(schedule))) return true;
  const variables = getProviderSchObj({
    scheduleId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule),
    employeeId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID),
    sessionId: await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID),
  });
  return !variables || (await changeScheduleLock(variables)) || schedule === 'gone';
}

export async function updateProviderSch(): Promise<void> {
  if (!(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA))) return;
  if (!(await releaseStoredSchedule())) printLog('ProviderLock: updateProviderSch', 'schedule not released');
}

/** Releases the stored schedule if the session is still valid. Otherwise, the server releases it itself. */
export async function updateProviderSchOnAutoLogout(isSessionValid: boolean): Promise<boolean> {
  return !isSessionValid || releaseStoredSchedule();
}

const LOG_FORMS = ['MM/DD/YY', 'DD/MM/YY', 'DD-MM-YY', 'MM-DD-YY'].map((date) => `${date} HH:mm:ss`);

/** Returns when and by whom a Services schedule was last checked out, according to its log. */
export function getLockInfo(log: string | null | undefined, isMilitary: boolean): { lockDT: string; lockBy: string } {
  const entry = (log ?? '').split('\r').findLast((line) => line.trim() !== '');
  if (entry === undefined) return { lockDT: '', lockBy: '' };
  const [date = '', time = '', , name = ''] = entry.split('\t');
  const written = `${date} ${time}`.trim();
  const locked = parseDateBy(written, LOG_FORMS, 'utc');
  const [first = '', second] = name.trim().split(/ +/);
  return {
    lockDT: Number.isNaN(locked.getTime())
      ? written
      : formatDate(locked, isMilitary ? 'MM/DD/YY HHmm' : 'MM/DD/YY hh:mm A', 'utc'),
    lockBy: second ? `${second}, ${first}` : first,
  };
}

/** The server's record of a service provider's schedule for one day, including its lock. */
export interface ScheduleStatus {
  Unique_ID: number | string;
  Provider: string;
  /** Provider code and date, separated by a dot: "P1.2024-03-05". */
  Provider_Date: string;
  Facility: string;
  Service_Date: string;
  Status: string;
  Currently_Checked_Out: boolean;
  Downloaded_By_ID: string;
  Downloaded_Session_ID: number | string;
  Log: string;
  Sched_Transf_To_Received: boolean;
  Confirm_Date: string;
  Confirm_Time: string;
  Confirm_User_ID: string;
  Create_Date: string;
  LastMod_Stamp: number;
  Printed: boolean;
  Review_Complete: boolean;
  Schedule_Create_Date: string;
  Schedule_Create_Time: string;
}

const StatusType = recordType({
  name: 'Schedule_Status',
  fields: { Provider: 'text', Currently_Checked_Out: 'bool', Downloaded_By_ID: 'text', Log: 'text' },
});

/**
 * Downloads the status of the given Services schedules. Returns undefined if the server can't be reached or the list is
 * incomplete, because a missing schedule would look unlocked.
 */
export async function readScheduleStatuses(
  providerCodes: readonly string[],
  providerDates: readonly string[],
): Promise<ScheduleStatus[] | undefined> {
  const { success, data } = await requestList<ScheduleStatus>(
    ListScheduleStatusProvidersQuery,
    getListScheduleStatusProviderFilter(providerCodes, providerDates),
  );
  return success ? data.map((status) => serverRow(StatusType, status)) : undefined;
}

/** Whether a colleague has the Services schedule checked out. */
export async function isHeldByColleague(status: ScheduleStatus | undefined): Promise<boolean> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  return status?.Currently_Checked_Out === true && !isSameCode(status.Downloaded_By_ID, userId);
}

async function getScheduleStatusList(
  providerCodes: readonly string[],
  providerDates: readonly string[],
): Promise<ScheduleStatus[]> {
  return (await readScheduleStatuses(providerCodes, providerDates)) ?? [];
}

export async function getScheduleStatus(providerCode: string, scheduleDate: string): Promise<ScheduleStatus | null> {
  const [status] = await getScheduleStatusList([providerCode], [`${providerCode}.${scheduleDate}`]);
  return status ?? null;
}

/**
 * Releases the selected service provider's schedule. After a logout, the server still shows who downloaded it. Looks
 * the schedule up again, because it may have been created after the provider was selected. Doesn't change a schedule
 * that a colleague has checked out.
 */
export async function updateServiceScheduledStatus({ isFromLogout = false } = {}): Promise<MutationResult> {
  const code = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SERVICE_PROVIDER_CODE);
  const date = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SCHEDULE_DATE);
  const session = await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
  const isShared = isOn(session?.TVX_Service_ShareSchedule);
  let id: Id = await getKeyValue(ASYNC_STORAGE_CONSTANTS.SELECTED_SCHEDULE_ID);
  if (code && date) {
    const statuses = await readScheduleStatuses([code], [`${code}.${date}`]);
    if (!statuses) return { success: false };
    const [status] = statuses;
    if (!isShared && (await isHeldByColleague(status))) return { success: true, data: {} };
    id = status?.Unique_ID;
  }
  // Shared schedules are never locked, so a failure here leaves nothing locked.
  if (isShared) return updateProviderScheduleStatus({ id, input: {} });
  const ownership = isFromLogout ? {} : { Downloaded_Session_ID: 0, Downloaded_By_ID: '' };
  const answer = await updateProviderScheduleStatus({ id, input: { Currently_Checked_Out: false, ...ownership } });
  return !id || isCarriedOut(answer) ? answer : { success: false };
}
