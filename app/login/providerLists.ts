import { getDataDB } from '../database/accessLayer';
import { readScheduleStatuses, type ScheduleStatus } from '../emar/session/providerLock';
import { getProviderSchedule, getShiftRecords } from '../emar/lists/shiftWindow';
import { type CommunityData, isOn, type SessionData, type ShiftProvider } from '../emar/types';
import { removeLeadingZeros } from '../emar/emoji';
import { formatWall, getDateScheduleDateTime, militaryFormat, MINUTE, readWall, startOfDay } from '../emar/wallClock';
import type { ServiceProvider } from '../network/serviceCalls';
import { isConnected } from '../platform/networkState';
import { parseJSON } from '../shell/commonUtils';
import { addDays } from '../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';

const HOUR = 60 * MINUTE;
const MIDNIGHT = '12:00 AM';

/** A service provider whose shift is current, with its schedule of the day. */
export interface ServiceShift extends ServiceProvider {
  /** "YYYY-MM-DD": the day on which the shift begins. */
  scheduleDate: string;
  Shift_Start: string;
  Shift_End: string;
  scheduleStatus?: ScheduleStatus;
}

/** The medication providers on shift at the community's time; none without a connection. */
export async function getMedicationProviders(data: CommunityData, time: string): Promise<ShiftProvider[]> {
  if (!(await isConnected())) return [];
  const { selectedCommunity: community, selectedCommunitySetting: settings } = data;
  const { data: providers } = await getDataDB('Res_Med_Provider', {
    where: 'Facility = $0 AND Inactive = false',
    args: [community.id],
  });
  if (providers.length === 0) return [];
  const schedules = await getProviderSchedule(
    providers.map((provider) => provider.Med_Provider_ID),
    community,
  );
  return getShiftRecords(providers, time, settings, schedules.data).sort((a, b) =>
    a.Name < b.Name ? -1 : Number(a.Name > b.Name),
  );
}

const clockNumber = (date: Date): number => date.getUTCHours() * 100 + date.getUTCMinutes();

function currentShift(provider: ServiceProvider, now: Date): ServiceShift | undefined {
  const { Shift_Begin_Time: Shift_Start, Shift_End_Time: Shift_End } = provider;
  const day = startOfDay(now);
  let begin = getDateScheduleDateTime(day, Shift_Start);
  let end = getDateScheduleDateTime(day, Shift_End);
  if (!begin || !end) return undefined;
  if (begin >= end) {
    const isOfYesterday = clockNumber(now) < clockNumber(begin) - 100 && clockNumber(now) <= clockNumber(end) + 100;
    if (isOfYesterday) begin = addDays(begin, -1, 'utc');
    else end = addDays(end, 1, 'utc');
  }
  const isAllDay = Shift_Start === MIDNIGHT && Shift_End === MIDNIGHT;
  const hasBegun = begin.getTime() - HOUR <= now.getTime();
  if (!hasBegun || (!isAllDay && now.getTime() > end.getTime() + HOUR)) return undefined;
  return { ...provider, scheduleDate: formatWall(begin, 'YYYY-MM-DD'), Shift_Start, Shift_End };
}

/** The service providers on shift at the community's time, by name. */
export function filterServiceProviderListByShiftTime(
  providers: readonly ServiceProvider[],
  time: string,
): ServiceShift[] {
  const now = readWall(time);
  return providers
    .flatMap((provider) => currentShift(provider, now) ?? [])
    .sort((a, b) => a.Name.toLowerCase().localeCompare(b.Name.toLowerCase()));
}

/** Adds who holds the schedules; what the user holds is free for the user. */
async function addScheduleStatuses(shifts: readonly ServiceShift[]): Promise<ServiceShift[]> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const statuses = await readScheduleStatuses(
    shifts.map(({ Code }) => Code),
    shifts.map(({ Code, scheduleDate }) => `${Code}.${scheduleDate}`),
  );
  return shifts.map((shift) => {
    const status = statuses?.find(({ Provider }) => Provider === shift.Code);
    if (!status) return shift;
    const isHeldElsewhere = status.Currently_Checked_Out && status.Downloaded_By_ID !== userId;
    return { ...shift, scheduleStatus: { ...status, Currently_Checked_Out: isHeldElsewhere } };
  });
}

export async function getServiceShifts(time: string): Promise<ServiceShift[]> {
  const stored = parseJSON<ServiceProvider[] | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.SERVICES_LIST_PROVIDER));
  const shifts = filterServiceProviderListByShiftTime(stored ?? [], time);
  if (shifts.length === 0 || (await isScheduleShared())) return shifts;
  return addScheduleStatuses(shifts);
}

/** Where schedules are shared, nobody holds one alone. */
export async function isScheduleShared(): Promise<boolean> {
  const session = parseJSON<SessionData | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA));
  return isOn(session?.TVX_Service_ShareSchedule);
}

/** When a provider works, such as "7:00 AM to 3:00 PM ". */
export function getShiftText(provider: Pick<ShiftProvider, 'Shift_Start' | 'Shift_End'>, isMilitary: boolean): string {
  const text = (time: string): string =>
    isMilitary ? militaryFormat(time).replace(':', '') : removeLeadingZeros(time);
  return `${text(provider.Shift_Start)} to ${text(provider.Shift_End)} `;
}
