import { getDataDB } from '../database/accessLayer';
import { isHeldByColleague, readScheduleStatuses, type ScheduleStatus } from '../emar/session/providerLock';
import { providerListUpdate } from '../emar/downloads/providerDownload';
import { getProviderSchedule, getShiftRecords } from '../emar/lists/shiftWindow';
import { type CommunityData, isOn, type SessionData, type ShiftProvider } from '../emar/types';
import { removeLeadingZeros } from '../shell/dateTexts';
import { formatWall, getDateScheduleDateTime, militaryFormat, readWall, startOfDay } from '../shell/wallClock';
import type { ServiceProvider } from '../network/graphqlCalls';
import { SessionValues } from '../network/sessionValues';
import { isConnected } from '../platform/networkState';
import { isSameCode, readStored } from '../shell/commonUtils';
import { addDays, MINUTE } from '../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { getEmployeeCompaniesServices } from './communitySetup';

const HOUR = 60 * MINUTE;

/** A service provider that is currently on shift, with the status of its schedule. */
export interface ServiceShift extends ServiceProvider {
  /** Day on which the shift begins, as "YYYY-MM-DD". */
  scheduleDate: string;
  Shift_Start: string;
  Shift_End: string;
  scheduleStatus?: ScheduleStatus;
}

/** The providers of one module, or an error message if they couldn't be loaded. */
export interface ProviderChoice<Provider> {
  providers: readonly Provider[];
  failure?: string | undefined;
}

function storedProviders(communityId: string) {
  return getDataDB('Res_Med_Provider', { where: 'Facility = $0 AND Inactive = false', args: [communityId] });
}

/**
 * Returns the medication providers on shift at the given community time. Downloads them first if that failed when the
 * community was chosen.
 */
export async function getMedicationProviders(
  { selectedCommunity: community, selectedCommunitySetting: settings }: CommunityData,
  time: string,
): Promise<ProviderChoice<ShiftProvider>> {
  if (!(await isConnected())) return { providers: [], failure: NO_NET_CONNECTION.NO_INTERNET };
  let { data: stored } = await storedProviders(community.id);
  if (stored.length === 0) {
    if (!(await providerListUpdate(community.id))) {
      return { providers: [], failure: RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_SERVER_ERROR };
    }
    ({ data: stored } = await storedProviders(community.id));
  }
  const schedules = await getProviderSchedule(
    stored.map((provider) => provider.Med_Provider_ID),
    community,
  );
  const providers = getShiftRecords(stored, time, settings, schedules.data).sort((a, b) =>
    a.Name < b.Name ? -1 : Number(a.Name > b.Name),
  );
  return { providers };
}

const clockNumber = (date: Date): number => date.getUTCHours() * 100 + date.getUTCMinutes();

function currentShift(provider: ServiceProvider, now: Date): ServiceShift | undefined {
  const { Shift_Begin_Time: Shift_Start, Shift_End_Time: Shift_End } = provider;
  const day = startOfDay(now);
  let begin = getDateScheduleDateTime(day, Shift_Start);
  let end = getDateScheduleDateTime(day, Shift_End);
  if (!begin || !end) return undefined;
  if (begin >= end) {
    const hasBegunYesterday = clockNumber(now) < clockNumber(begin) - 100 && clockNumber(now) <= clockNumber(end) + 100;
    if (hasBegunYesterday) begin = addDays(begin, -1, 'utc');
    else end = addDays(end, 1, 'utc');
  }
  const isAllDay = [begin, end].every((time) => clockNumber(time) === 0);
  const hasBegun = begin.getTime() - HOUR <= now.getTime();
  if (!hasBegun || (!isAllDay && now.getTime() > end.getTime() + HOUR)) return undefined;
  return { ...provider, scheduleDate: formatWall(begin, 'YYYY-MM-DD'), Shift_Start, Shift_End };
}

/** Returns the service providers on shift at the given community time, sorted by name. */
export function filterServiceProviderListByShiftTime(
  providers: readonly ServiceProvider[],
  time: string,
): ServiceShift[] {
  const now = readWall(time);
  return providers
    .flatMap((provider) => currentShift(provider, now) ?? [])
    .sort((a, b) => a.Name.toLowerCase().localeCompare(b.Name.toLowerCase()));
}

/** Adds the lock status of each schedule. A schedule locked by the current user counts as free. */
async function addScheduleStatuses(shifts: readonly ServiceShift[]): Promise<ServiceShift[]> {
  const statuses = await readScheduleStatuses(
    shifts.map(({ Code }) => Code),
    shifts.map(({ Code, scheduleDate }) => `${Code}.${scheduleDate}`),
  );
  return Promise.all(
    shifts.map(async (shift) => {
      const status = statuses?.find(({ Provider }) => isSameCode(Provider, shift.Code));
      if (!status) return shift;
      return { ...shift, scheduleStatus: { ...status, Currently_Checked_Out: await isHeldByColleague(status) } };
    }),
  );
}

/**
 * Returns the service providers on shift. First downloads the provider list and the session's settings if one is
 * missing. The Services need both.
 */
export async function getServiceShifts(
  { selectedCommunity }: CommunityData,
  time: string,
): Promise<ProviderChoice<ServiceShift>> {
  const { SERVICES_LIST_PROVIDER, SESSION_DATA } = ASYNC_STORAGE_CONSTANTS;
  if (!(await readStored(SERVICES_LIST_PROVIDER)) || !(await readStored(SESSION_DATA))) {
    const session = { id: await SessionValues.getUISessionID(), key: await SessionValues.getServerSessionID() };
    const failure = await getEmployeeCompaniesServices(selectedCommunity, session);
    if (failure !== undefined) return { providers: [], failure };
  }
  const stored = await readStored<ServiceProvider[]>(SERVICES_LIST_PROVIDER);
  const shifts = filterServiceProviderListByShiftTime(stored ?? [], time);
  const isFree = shifts.length === 0 || (await isScheduleShared());
  return { providers: isFree ? shifts : await addScheduleStatuses(shifts) };
}

/** Whether several users can work on the same service schedule at once. Nobody locks it in that case. */
export async function isScheduleShared(): Promise<boolean> {
  const session = await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
  return isOn(session?.TVX_Service_ShareSchedule);
}

/** Formats a provider's working hours, such as "7:00 AM to 3:00 PM ". */
export function getShiftText(provider: Pick<ShiftProvider, 'Shift_Start' | 'Shift_End'>, isMilitary: boolean): string {
  const text = (time: string): string =>
    isMilitary ? militaryFormat(time).replace(':', '') : removeLeadingZeros(time);
  return `${text(provider.Shift_Start)} to ${text(provider.Shift_End)} `;
}
