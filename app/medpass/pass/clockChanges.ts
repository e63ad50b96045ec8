import { isOffered } from '../../emar/lists/prnLists';
import type { MedPassItem } from '../../emar/types';
import type { PassLists, Selection } from '../types';
import { isOpenStill } from './selection';

type DoseList = 'scheduledMedsArray' | 'missedHeldList';

/**
 * The lists of an opened resident as the clock has moved their doses: what was still to come is due, what was due is
 * missed. Recorded doses stay where they were recorded, and nothing that the caregiver looks at goes away.
 */
export function followClock(lists: PassLists, built: PassLists): PassLists {
  const moved = (name: DoseList, other: DoseList): MedPassItem[] => {
    const isIn = (list: DoseList, source: PassLists, { UUID }: MedPassItem): boolean =>
      source[list].some((row) => row.UUID === UUID);
    const stay = lists[name].filter((row) => !isOpenStill(row) || !isIn(other, built, row));
    const come = built[name].flatMap((row) => {
      if (isIn(name, lists, row)) return [];
      const before = lists[other].find(({ UUID }) => UUID === row.UUID);
      if (!before) return [row];
      // By its id it stays selected, with all that was typed for it.
      return isOpenStill(before) ? [{ ...row, Unique_Id: before.Unique_Id }] : [];
    });
    return [...stay, ...come];
  };
  // A hold that has ended brings a medication back.
  const offeredAgain = built.PRNList.filter(
    ({ Res_Med_ID }) => !lists.PRNList.some((row) => row.Res_Med_ID === Res_Med_ID),
  );
  return {
    ...built,
    scheduledMedsArray: moved('scheduledMedsArray', 'missedHeldList'),
    missedHeldList: moved('missedHeldList', 'scheduledMedsArray'),
    PRNList: [...lists.PRNList, ...offeredAgain],
    recentPrnList: lists.recentPrnList,
  };
}

/**
 * The medications as needed that can be given at this time: a hold or an end takes them out of sight, unless they are
 * selected, since what is being recorded has happened.
 */
export function offeredNow(rows: readonly MedPassItem[], selection: Selection, communityDT: string): MedPassItem[] {
  return rows.filter((row) => selection.has(row.Unique_Id ?? '') || isOffered(row, communityDT));
}
