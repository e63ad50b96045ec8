import { isOffered } from '../../emar/lists/prnLists';
import type { MedPassItem } from '../../emar/types';
import type { PassLists, Selection } from '../types';
import { isOpenStill } from './selection';

/**
 * The lists of an opened resident as time goes on: what was due is missed. Nothing new comes, recorded doses stay where
 * they were recorded, and the shift summary tells of them.
 */
export function followClock(lists: PassLists, built: PassLists): PassLists {
  const missed = lists.scheduledMedsArray.filter(isOpenStill).flatMap(({ UUID, Unique_Id }) => {
    const row = built.missedHeldList.find((dose) => dose.UUID === UUID);
    // By its id it stays selected, with all that was typed for it.
    return row ? [{ ...row, Unique_Id }] : [];
  });
  const isDue = ({ Unique_Id }: MedPassItem): boolean => !missed.some((row) => row.Unique_Id === Unique_Id);
  return {
    ...built,
    scheduledMedsArray: lists.scheduledMedsArray.filter(isDue),
    missedHeldList: [...lists.missedHeldList, ...missed],
    PRNList: lists.PRNList,
    recentPrnList: lists.recentPrnList,
    // What has become due since isn't in the other lists: here it is still found.
    futureMedications: lists.futureMedications,
  };
}

/**
 * The medications as needed that can be given at this time: a hold or an end takes them out of sight, unless they are
 * selected, since what is being recorded has happened.
 */
export function offeredNow(rows: readonly MedPassItem[], selection: Selection, communityDT: string): MedPassItem[] {
  return rows.filter((row) => selection.has(row.Unique_Id ?? '') || isOffered(row, communityDT));
}
