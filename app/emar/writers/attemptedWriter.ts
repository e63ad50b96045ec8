import { SCH_ATTEMPTED_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { saveRecording } from './deliveryResult';
import type { PassCounts } from '../lists/listBuilders';
import { isSameRow, refreshListsAfterSave, withSharedCounts } from '../lists/listRefresh';
import type { CountRow, MedicationListName, MedPassItem, RecordFormHost } from '../types';

/** Stores the attempts that the record form has prepared; only then do the screen's rows show them. */
export async function updateLocalDbAttempt(
  rows: readonly MedPassItem[],
  host: RecordFormHost,
  counts: PassCounts,
  countEntries: readonly CountRow[] = [],
  changed: readonly MedicationListName[] = [],
): Promise<void> {
  const attempted = rows.map((row) => ({ ...row, Is_Attempted: true }));
  const isSaved = await saveRecording({
    doses: [{ rows: attempted, columns: SCH_ATTEMPTED_UPDATE_COLUMN_ARR }],
    counts: countEntries,
  });
  if (!isSaved) return;
  const scheduledMedsArray = host.scheduledMedsArray.map((listed) => {
    const row = attempted.find((prepared) => isSameRow(prepared, listed));
    return row ? { ...row, Is_Checked: false, isRecentReflection: true } : listed;
  });
  const shown = { scheduledMedsArray, missedHeldList: [...host.missedHeldList], PRNList: [...host.PRNList] };
  const shared = withSharedCounts(shown, countEntries);
  refreshListsAfterSave(host, counts, {
    lists: shared.lists,
    changed: [...changed, ...shared.changed],
    isGiven: true,
  });
}
