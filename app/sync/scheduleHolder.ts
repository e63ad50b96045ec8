import { getProviderDateTime, passingBuffers } from '../emar/lists/shiftWindow';
import {
  getProviderLockingDetail,
  isTakenByOthers,
  readSchedules,
  readStoredSchedule,
} from '../emar/session/providerLock';
import type { CommunityData, ProviderSchedule, ShiftProvider } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { addDays } from '../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { communityNow, formatWall, readWall } from '../shell/wallClock';
import { holderOf } from './medDownload';

export const lockText = (time: string, holder: string): string =>
  `Med Provider Schedule has been checked-out on ${time} by ${holder}.`;

/**
 * State of the medication schedule that this session has locked. "earlier" means that it belongs to an earlier shift. A
 * colleague may have held the current shift's schedule since.
 */
export type ScheduleHold = 'held' | 'earlier' | 'free' | 'unknown' | { takenOver: string };

const dayOf = (date: string): string => formatWall(readWall(date), 'YYYY-MM-DD');

/**
 * If the session is from an earlier day's shift, returns its provider, the day of that shift, and the day of the
 * current one. Otherwise returns undefined.
 */
async function earlierShift(data: CommunityData | undefined) {
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  if (!provider?.Shift_Start || !data) return undefined;
  const { selectedCommunity: community, selectedCommunitySetting: settings } = data;
  const { before, after } = passingBuffers(settings);
  const { shiftActualStart } = getProviderDateTime(provider, communityNow(community), before, after);
  const [own, current] = [dayOf(provider.Schedule.Start_Date), dayOf(shiftActualStart)];
  return own < current ? { provider, own, current } : undefined;
}

/**
 * Finds the schedules of all shifts after the session's own. Each shift has its own schedule, so this session doesn't
 * lock them. All are checked, because a colleague may still be working on yesterday's schedule after midnight.
 *
 * Returns a schedule that a colleague holds. If there is none, returns any of them, or 'none' if no later shift has
 * started. Returns undefined if the request fails.
 */
async function scheduleSince(data: CommunityData | undefined): Promise<ProviderSchedule | 'none' | undefined> {
  const shift = await earlierShift(data);
  if (!shift) return 'none';
  const { provider, own, current } = shift;
  // The server may exclude the last day of a range, so request one more.
  const end = formatWall(addDays(readWall(current), 1, 'utc'), 'YYYY-MM-DD');
  const answer = await readSchedules([provider.Med_Provider_ID], own, end);
  if (!answer.success) return undefined;
  const since = answer.data.filter(({ Start_Date: day }) => own < dayOf(day) && dayOf(day) <= current);
  for (const schedule of since) if (await isTakenByOthers(schedule)) return schedule;
  return since[0] ?? 'none';
}

/** Asks the server who holds the schedule. A colleague may have unlocked it and taken it over. */
export async function readScheduleHold(): Promise<ScheduleHold> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const [later, stored] = await Promise.all([scheduleSince(data), readStoredSchedule()]);
  if (!later) return 'unknown';
  const isTaken = later !== 'none' && (await isTakenByOthers(later));
  const schedule = isTaken ? later : stored;
  if (!schedule) return 'unknown';
  const own = later === 'none' ? 'held' : 'earlier';
  if (typeof schedule === 'string') return own;
  if (!(await isTakenByOthers(schedule))) return schedule.Checked_Out ? own : 'free';
  const { when } = holderOf(schedule, data);
  const { fName, lName } = getProviderLockingDetail(schedule);
  return { takenOver: lockText(when, `${lName}, ${fName}`) };
}

/**
 * Marks the lists as outdated. While nobody held the schedule, a colleague may have given doses that still look due
 * here.
 *
 * The app can be killed at any time, so set this before locking the schedule again, and only clear it after a complete
 * download.
 */
export function setListsOld(areOld: boolean): Promise<void> {
  return setKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD, areOld);
}

export async function areListsOld(): Promise<boolean> {
  return (await getKeyValue(ASYNC_STORAGE_CONSTANTS.ARE_LISTS_OLD)) === 'true';
}
