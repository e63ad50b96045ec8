import { type CommunitySettings, isOn, type MedPassItem } from '../../emar/types';
import type { PassTab } from '../../recording/types';
import { sortDataForMedpass } from '../../shell/commonUtils';
import { MED_PASS_DROP_DOWN_NAME } from '../../shell/texts/medPassTexts';
import type { PassLists, PassView, SortDetails, SortedList } from '../types';

const { SCHEDULE, PRN, RECENT_PRN } = MED_PASS_DROP_DOWN_NAME;

type Orders = PassView['medSortDetails'];

/** Default sort order of each list. */
export const FIRST_ORDER: Orders = {
  scheduledMedsArray: { sortOn: 'Medication', sortAsc: true },
  PRNList: { sortOn: 'Medication', sortAsc: true },
  recentPrnList: { sortOn: 'Medication', sortAsc: true },
  missedHeldList: { sortOn: 'Time', sortAsc: true },
};

/** Returns the sort order after a tap on a column heading. Tapping the same column again reverses it. */
export function nextOrder(details: SortDetails, column: SortDetails['sortOn']): SortDetails {
  return { sortOn: column, sortAsc: details.sortOn !== column || !details.sortAsc };
}

function sortRows(rows: readonly MedPassItem[], { sortOn, sortAsc }: SortDetails): MedPassItem[] {
  const sorted = sortDataForMedpass(rows, sortOn);
  if (!sortAsc) sorted.reverse();
  // Doses that must be taken out of the cup come first, because a phone shows only one or two doses at a time.
  return sorted.sort((left, right) => Number(right.Is_Stopped ?? false) - Number(left.Is_Stopped ?? false));
}

export function inOrder(lists: PassLists, orders: Orders): PassLists {
  const names = Object.keys(orders) as SortedList[];
  return { ...lists, ...Object.fromEntries(names.map((name) => [name, sortRows(lists[name], orders[name])])) };
}

/** Returns the initial tab for a resident. Some communities start with the PRN list if results are due. */
export function firstTab(waitingResults: number, settings: CommunitySettings): PassTab {
  return waitingResults > 0 && isOn(settings.EMAR_PRNResultsDue_OpenToPRN) ? PRN : SCHEDULE;
}

/** Whether doses in this list are always recorded at the current time. In the other lists, the time can be changed. */
export function takesPresentTime(tab: PassTab): boolean {
  return tab === SCHEDULE || tab === RECENT_PRN;
}
