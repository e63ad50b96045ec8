import { addMedCountLogsToLinkedMeds } from '../counts/countLog';
import type { PassCounts } from './listBuilders';
import type { CountRow, MedicationListName, MedicationLists, MedPassItem, RecordFormHost } from '../types';

/** Whether both are the same row of the screen. */
export function isSameRow(left: MedPassItem, right: MedPassItem): boolean {
  return left.Res_Med_ID === right.Res_Med_ID && left.Unique_Id === right.Unique_Id;
}

/** The lists with the new counts of shared supplies, and the names of those in which that changed something. */
export function withSharedCounts(
  lists: MedicationLists,
  entries: readonly CountRow[],
): { lists: MedicationLists; changed: MedicationListName[] } {
  const changed: MedicationListName[] = [];
  const updated = { ...lists };
  for (const name of Object.keys(lists) as MedicationListName[]) {
    const linked = addMedCountLogsToLinkedMeds(lists[name] ?? [], entries);
    if (!linked) continue;
    updated[name] = linked;
    changed.push(name);
  }
  return { lists: updated, changed };
}

export interface SavedLists {
  lists: MedicationLists;
  /** Lists that changed although nothing was selected in them. */
  changed?: readonly MedicationListName[];
  /** Doses as needed take part: their list and their counter follow. */
  isGiven?: boolean;
}

/** Hands the lists of a saved recording back to the screen and empties its selection. */
export function refreshListsAfterSave(
  host: RecordFormHost,
  counts: PassCounts,
  { lists, changed = [], isGiven = false }: SavedLists,
  keepsLoader = false,
): void {
  const selected: Record<MedicationListName, number> = {
    PRNList: isGiven ? counts.selectedPrnCount : 0,
    missedHeldList: counts.selectedMissedHeldCount,
    scheduledMedsArray: counts.selectedScheduleCount,
  };
  if (selected.PRNList > 0) host.setPrnResultCnt(host.PRNWaitingResultsCount + selected.PRNList);
  const refreshed = (Object.keys(selected) as MedicationListName[]).filter(
    (name) => lists[name] && (selected[name] > 0 || changed.includes(name)),
  );
  if (refreshed.length > 0) {
    host.updateMedicationList(Object.fromEntries(refreshed.map((name) => [name, lists[name]])));
  }
  host.resetSelectedMedicationList(true, isGiven, true);
  if (!keepsLoader) host.showHideLoader(false);
}
