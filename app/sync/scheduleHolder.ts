import { getProviderDateTime, getProviderSchedule, passingBuffers, scheduleOfDay } from '../emar/lists/shiftWindow';
import { getProviderLockingDetail, isTakenByOthers, readStoredSchedule } from '../emar/session/providerLock';
import type { CommunityData, ProviderSchedule, ShiftProvider } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { communityNow, isSameDay } from '../shell/wallClock';
import { holderOf } from './medDownload';

export const lockText = (time: string, holder: string): string =>
  `Med Provider Schedule has been checked-out on ${time} by ${holder}.`;

/**
 * What has become of the medication schedule that this session has checked out. One of an earlier shift is still held, but
 * a colleague may have had that of this shift.
 */
export type ScheduleHold = 'held' | 'earlier' | 'free' | 'unknown' | { takenOver: string };

/**
 * Each shift has a schedule of its own: a session that is open since an earlier one holds nothing of this. Nothing when
 * the server can't be asked.
 */
async function scheduleOfThisShift(data: CommunityData | undefined): Promise<ProviderSchedule | 'none' | undefined> {
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  if (!provider?.Shift_Start || !data) return 'none';
  const { selectedCommunity: community, selectedCommunitySetting: settings } = data;
  const { before, after } = passingBuffers(settings);
  const { shiftActualStart } = getProviderDateTime(provider, communityNow(community), before, after);
  if (isSameDay(provider.Schedule.Start_Date, shiftActualStart)) return 'none';
  const { success, data: schedules } = await getProviderSchedule([provider.Med_Provider_ID], community);
  return success ? (scheduleOfDay(schedules, provider, shiftActualStart) ?? 'none') : undefined;
}

/** A colleague may have unlocked the schedule and taken it: then two devices would pass the same doses. */
export async function readScheduleHold(): Promise<ScheduleHold> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const later = await scheduleOfThisShift(data);
  if (!later) return 'unknown';
  const isTaken = later !== 'none' && (await isTakenByOthers(later));
  const schedule = isTaken ? later : await readStoredSchedule();
  if (!schedule) return 'unknown';
  if (typeof schedule === 'string') return 'held';
  if (!(await isTakenByOthers(schedule))) return !schedule.Checked_Out ? 'free' : later === 'none' ? 'held' : 'earlier';
  const { when } = holderOf(schedule, data);
  const { fName, lName } = getProviderLockingDetail(schedule);
  return { takenOver: lockText(when, `${lName}, ${fName}`) };
}

/**
 * While nobody held the schedule here, a colleague may have given doses that the lists still show as open. Noted before
 * it is taken again, until a download is complete: the app can be killed in between.
 */
export function setListsOld(areOld: boolean): Promise<void> {
  return setKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD, areOld);
}

export async function areListsOld(): Promise<boolean> {
  return (await getKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD)) === 'true';
}
