import { isOffered } from '../../emar/lists/prnLists';
import type { MedPassItem } from '../../emar/types';
import type { PassLists, Selection } from '../types';
import { isUnrecorded } from './selection';

/**
 * Updates the lists of an open resident as time passes. Due doses can become missed, but no new doses are added.
 * Recorded doses keep their place, and also appear in the shift summary and "Recent PRNs".
 */
export function followClock(lists: PassLists, built: PassLists): PassLists {
  const missed = lists.scheduledMedsArray.filter(isUnrecorded).flatMap(({ UUID, Unique_Id }) => {
    const row = built.missedHeldList.find((dose) => dose.UUID === UUID);
    // Keep the old id, so that the dose stays selected and keeps what was typed for it.
    return row ? [{ ...row, Unique_Id }] : [];
  });
  const isDue = ({ Unique_Id }: MedPassItem): boolean => !missed.some((row) => row.Unique_Id === Unique_Id);
  return {
    ...built,
    scheduledMedsArray: lists.scheduledMedsArray.filter(isDue),
    missedHeldList: [...lists.missedHeldList, ...missed],
    PRNList: lists.PRNList,
    // Doses that became due after the resident was opened aren't in any other list. Keep them here for the scanner.
    futureMedications: lists.futureMedications,
  };
}

/**
 * Returns the as-needed medications that can be given now. Leaves out those that have ended or are on hold, unless they
 * are selected: a selected one has already been given and is about to be recorded.
 */
export function offeredNow(rows: readonly MedPassItem[], selection: Selection, communityDT: string): MedPassItem[] {
  return rows.filter((row) => selection.has(row.Unique_Id ?? '') || isOffered(row, communityDT));
}
