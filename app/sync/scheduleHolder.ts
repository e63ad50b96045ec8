import { getProviderLockingDetail, isTakenByOthers, readStoredSchedule } from '../emar/session/providerLock';
import { type CommunityData, isOn } from '../emar/types';
import { parseJSON } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { holderOf } from './medDownload';

export const lockText = (time: string, holder: string): string =>
  `Med Provider Schedule has been checked-out on ${time} by ${holder}.`;

/** What has become of the medication schedule that this session has checked out. */
export type ScheduleHold = 'held' | 'free' | 'unknown' | { takenOver: string };

/** A colleague may have unlocked the schedule and taken it: then two devices would pass the same doses. */
export async function readScheduleHold(): Promise<ScheduleHold> {
  const schedule = await readStoredSchedule();
  if (!schedule) return 'unknown';
  if (schedule === 'none') return 'held';
  if (!(await isTakenByOthers(schedule))) return schedule.Checked_Out ? 'held' : 'free';
  const community = parseJSON<CommunityData | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA));
  const { when } = holderOf(schedule, isOn(community?.selectedCommunitySetting.Time_Use_Military_Format));
  const { fName, lName } = getProviderLockingDetail(schedule);
  return { takenOver: lockText(when, `${lName}, ${fName}`) };
}
