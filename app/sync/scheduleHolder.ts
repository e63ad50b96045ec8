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
 * What has become of the medication schedule that this session has checked out. "earlier": it is of an earlier shift, and a
 * colleague may have had that of this one.
 */
export type ScheduleHold = 'held' | 'earlier' | 'free' | 'unknown' | { takenOver: string };

const dayOf = (date: string): string => formatWall(readWall(date), 'YYYY-MM-DD');

/**
 * Each shift has a schedule of its own: a session that is open since an earlier one holds none of those since. The one
 * that a colleague works with, also past midnight, else any of them; nothing when the server can't be asked.
 */
async function scheduleSince(data: CommunityData | undefined): Promise<ProviderSchedule | 'none' | undefined> {
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  if (!provider?.Shift_Start || !data) return 'none';
  const { selectedCommunity: community, selectedCommunitySetting: settings } = data;
  const { before, after } = passingBuffers(settings);
  const { shiftActualStart } = getProviderDateTime(provider, communityNow(community), before, after);
  const [own, current] = [dayOf(provider.Schedule.Start_Date), dayOf(shiftActualStart)];
  if (own >= current) return 'none';
  // Of a range of days the server may leave out the last.
  const end = formatWall(addDays(readWall(current), 1, 'utc'), 'YYYY-MM-DD');
  const answer = await readSchedules([provider.Med_Provider_ID], own, end);
  if (!answer.success) return undefined;
  const since = answer.data.filter(({ Start_Date: day }) => own < dayOf(day) && dayOf(day) <= current);
  for (const schedule of since) if (await isTakenByOthers(schedule)) return schedule;
  return since[0] ?? 'none';
}

/** A colleague may have unlocked the schedule and taken it: then two devices would pass the same doses. */
export async function readScheduleHold(): Promise<ScheduleHold> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  const later = await scheduleSince(data);
  if (!later) return 'unknown';
  const isTaken = later !== 'none' && (await isTakenByOthers(later));
  const schedule = isTaken ? later : await readStoredSchedule();
  if (!schedule) return 'unknown';
  const own = later === 'none' ? 'held' : 'earlier';
  if (typeof schedule === 'string') return own;
  if (!(await isTakenByOthers(schedule))) return schedule.Checked_Out ? own : 'free';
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
