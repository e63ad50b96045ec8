import { getProviderLockingDetail, isTakenByOthers, readStoredSchedule } from '../emar/session/providerLock';
import type { CommunityData } from '../emar/types';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { holderOf } from './medDownload';

export const lockText = (time: string, holder: string): string =>
  `Med Provider Schedule has been checked-out on ${time} by ${holder}.`;

/** What has become of the medication schedule that this session has checked out. */
export type ScheduleHold = 'held' | 'free' | 'unknown' | { takenOver: string };

/** A colleague may have unlocked the schedule and taken it: then two devices would pass the same doses. */
export async function readScheduleHold(): Promise<ScheduleHold> {
  const schedule = await readStoredSchedule();
  if (!schedule) return 'unknown';
  if (typeof schedule === 'string') return 'held';
  if (!(await isTakenByOthers(schedule))) return schedule.Checked_Out ? 'held' : 'free';
  const { when } = holderOf(schedule, await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA));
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
