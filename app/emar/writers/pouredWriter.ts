import { getDateTimeInCommunityFormat } from '../../shell/dateTexts';
import { SCH_PREPOUR_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { afterEarlierCounts, handleNarcoticMedications } from '../counts/countLog';
import { saveRecording, withEncodedMoreData } from './deliveryResult';
import { getMedPassCount } from '../lists/listBuilders';
import { isSameRow, refreshListsAfterSave, withSharedCounts } from '../lists/listRefresh';
import { withNewCount, withSecondSignature } from './passFields';
import { getMedicationArr } from './recordItems';
import type { CountRow, CountRowsByRow, MedPassItem, RecordFormHost } from '../types';
import { formatWall, readWall, recordedWhen } from '../wallClock';

/** For which pass a dose was poured: its own scheduled day and time, or the name of its range. */
function scheduledStamp(selected: MedPassItem, host: RecordFormHost): Partial<CountRow> {
  const { Scheduled_Date, Pass_Time_Desc, SchStartDT, SchEndDT } = selected;
  return {
    Action: 'Poured',
    Community_Code: host.selectedCommunity.id,
    Date: formatWall(readWall(Scheduled_Date || host.commDateTime), 'MM/DD/YYYY'),
    Time: getDateTimeInCommunityFormat(false, Pass_Time_Desc, SchStartDT, SchEndDT).passTime,
    When: recordedWhen(host.commDateTime),
  };
}

/** Records every selected dose as poured ahead, and tells the screen once all of it is stored. */
export async function updateListOnPour(
  host: RecordFormHost,
  countRows: CountRowsByRow = {},
  keepsLoader = false,
): Promise<void> {
  host.showHideLoader(true);
  const { communityPermissions: settings, commDateTime, loginEmployeeDetails: user } = host;
  const missedHeld = getMedicationArr(host.allMedListArray, 'Is_Missed_Held');
  const counts = getMedPassCount(host.selectedMedicationCount, missedHeld);
  const entries: CountRow[] = [];
  const Poured_When = recordedWhen(commDateTime);
  const poured: MedPassItem[] = [];

  const pour = (listed: MedPassItem, selected: MedPassItem): MedPassItem => {
    const rows = afterEarlierCounts(countRows[selected.Unique_Id ?? ''] ?? [], selected, settings, entries);
    const row: MedPassItem = {
      ...withSecondSignature(withNewCount(listed, rows, settings), selected.validSecondSignature),
      Is_Poured: true,
      Poured_Employee_ID: user.ID,
      Poured_When,
      LastMod_Stamp: Poured_When,
      Poured_When_Display: formatWall(readWall(commDateTime), 'MM/DD/YYYY hh:mm A'),
      Poured_Initial: user.Initials_Display,
      EmployeeInitial: user.Initials_Display,
      Is_Changed: true,
      Is_Synced: false,
      isRecentReflection: true,
      isNotGivenTrigger: false,
    };
    return handleNarcoticMedications(
      rows,
      selected,
      withEncodedMoreData(row),
      {
        settings,
        last_Action: 'Poured',
        fill: () => scheduledStamp(selected, host),
        isNew: (count) => !count.UUID || !(selected.Is_Poured || count.isNotGivenWithoutWasted),
      },
      entries,
    ).row;
  };

  const pourSelected = (rows: readonly MedPassItem[]): MedPassItem[] =>
    rows.map((listed) => {
      const row = { ...listed, Is_Checked: false, Is_Scanned: false };
      const selected = host.selectedMedicationList.find((chosen) => isSameRow(listed, chosen));
      if (!selected) return row;
      const changed = pour(row, selected);
      poured.push(changed);
      return changed;
    });
  const lists = {
    scheduledMedsArray: pourSelected(getMedicationArr(host.allMedListArray, 'Is_Scheduled')),
    missedHeldList: pourSelected(missedHeld),
    PRNList: [...host.PRNList],
  };

  const isSaved = await saveRecording({
    doses: [{ rows: poured, columns: SCH_PREPOUR_UPDATE_COLUMN_ARR }],
    counts: entries,
  });
  if (isSaved) refreshListsAfterSave(host, counts, withSharedCounts(lists, entries), keepsLoader);
  else host.showHideLoader(false);
}
