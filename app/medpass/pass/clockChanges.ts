import { isOffered } from '../../emar/lists/prnLists';
import type { MedPassItem } from '../../emar/types';
import type { PassLists, Selection } from '../types';
import { isUnrecorded } from './selection';

/**
 * Updates the lists of an open resident as time passes: due doses become missed. New doses aren't added. Recorded ones
 * stay where they are, and the shift summary and "Recent PRNs" list them, too.
 */
export function followClock(lists: PassLists, built: PassLists): PassLists {
  const missed = lists.scheduledMedsArray.filter(isUnrecorded).flatMap(({ UUID, Unique_Id }) => {
    const row = built.missedHeldList.find((dose) => dose.UUID === UUID);
    // With its old id the dose stays selected and keeps what was typed for it.
    return row ? [{ ...row, Unique_Id }] : [];
  });
  const isDue = ({ Unique_Id }: MedPassItem): boolean => !missed.some((row) => row.Unique_Id === Unique_Id);
  return {
    ...built,
    scheduledMedsArray: lists.scheduledMedsArray.filter(isDue),
    missedHeldList: [...lists.missedHeldList, ...missed],
    PRNList: lists.PRNList,
    // Doses that became due after the resident was opened aren't in the other lists. Here the scanner still finds them.
    futureMedications: lists.futureMedications,
  };
}

/**
 * The as-needed medications that can be given at this time. One that is on hold or has ended is hidden, unless it is
 * selected: then it has already been given and is about to be recorded.
 */
export function offeredNow(rows: readonly MedPassItem[], selection: Selection, communityDT: string): MedPassItem[] {
  return rows.filter((row) => selection.has(row.Unique_Id ?? '') || isOffered(row, communityDT));
}
