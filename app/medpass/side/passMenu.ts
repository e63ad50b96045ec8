import { MedPassIcons } from '../../components/icons/medPassIcons';
import type { AllergiesRow } from '../../database/types/residentTypes';
import { rowsOf } from '../../emar/lists/orders';
import type { PassTab } from '../../recording/types';
import { isSameCode } from '../../shell/commonUtils';
import { MED_PASS_DROP_DOWN_NAME, MED_PASS_DROP_DOWN_TITLE } from '../../shell/texts/medPassTexts';
import { SHIFT_SUMMARY } from '../pass/shiftSummary';
import type { PassView, ShiftSummaryType } from '../types';

/** Entry for one list in the side navigation (tablets), or in the menu and the tab bar (phones). */
export interface ListEntry {
  tab: PassTab;
  title: string;
  icon: string;
  count: number;
  /** Number of held doses, shown after the missed ones: "3/2". */
  held?: number;
  /** Number of results that are still due. */
  waiting?: number;
}

export function listEntries(view: PassView): ListEntry[] {
  const { lists, isPrePour, PRNWaitingResultsCount: waiting } = view;
  const held = lists.missedHeldList.filter((row) => row.Is_Held).length;
  const entries: ListEntry[] = [
    {
      tab: MED_PASS_DROP_DOWN_NAME.SCHEDULE,
      title: MED_PASS_DROP_DOWN_TITLE.SCHEDULE,
      icon: MedPassIcons.scheduled,
      count: lists.scheduledMedsArray.length,
    },
    {
      tab: MED_PASS_DROP_DOWN_NAME.PRN,
      title: MED_PASS_DROP_DOWN_TITLE.PRN,
      icon: MedPassIcons.prn,
      count: lists.PRNList.length,
      waiting,
    },
    {
      tab: MED_PASS_DROP_DOWN_NAME.RECENT_PRN,
      title: MED_PASS_DROP_DOWN_TITLE.RECENT_PRN,
      icon: MedPassIcons.recentPrn,
      count: lists.recentPrnList.length,
    },
    {
      tab: MED_PASS_DROP_DOWN_NAME.MISSED_HELD,
      title: MED_PASS_DROP_DOWN_TITLE.MISSED_HELD,
      icon: MedPassIcons.missed,
      count: lists.missedHeldList.length - held,
      held,
    },
  ];
  return isPrePour ? entries.filter(({ tab }) => tab !== MED_PASS_DROP_DOWN_NAME.PRN) : entries;
}

/** Returns "3/2" for three missed and two held doses. Empty if there are none. */
export function countText({ count, held = 0 }: Pick<ListEntry, 'count' | 'held'>): string {
  if (held > 0) return `${count}/${held}`;
  return count > 0 ? String(count) : '';
}

export function waitingText(waiting = 0): string {
  return waiting > 0 ? `${waiting} Waiting ${waiting === 1 ? 'Result' : 'Results'}` : '';
}

/** Returns the title of a list with its counts: "PRN (2) 1 Waiting Result". */
export function entryText({
  title,
  count,
  held = 0,
  waiting,
}: Pick<ListEntry, 'title' | 'count' | 'held' | 'waiting'>): string {
  const counts = held > 0 ? `${count}/${held}` : String(count);
  return [`${title} (${counts})`, waitingText(waiting)].filter(Boolean).join(' ');
}

export interface SummaryEntry {
  type: ShiftSummaryType;
  title: string;
  icon: string;
  count: number;
  color: string;
}

const COLORS: Readonly<Record<ShiftSummaryType, string>> = {
  givenNotGiven: '#1b7f2a',
  futureDue: '#c9402c',
  onHold: '#9a5b00',
  recentDC: '#0067bd',
};

export function summaryEntries({ lists }: PassView): SummaryEntry[] {
  return (Object.keys(SHIFT_SUMMARY) as ShiftSummaryType[]).map((type) => {
    const { title, list } = SHIFT_SUMMARY[type];
    return { type, title, icon: MedPassIcons[type], count: lists[list].length, color: COLORS[type] };
  });
}

export function activeAllergies({ selectedResident }: Pick<PassView, 'selectedResident'>): AllergiesRow[] {
  return rowsOf(selectedResident.Allergies).filter(({ Status }) => isSameCode(Status, 'Active'));
}

/** Width of the side navigation on tablets. */
export const sideWidth = (isOpen: boolean): number => (isOpen ? 190 : 76);
