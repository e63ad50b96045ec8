import { getDateTimeInCommunityFormat } from '../../shell/dateTexts';
import { SCH_PREPOUR_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { handleNarcoticMedications } from '../counts/countLog';
import { saveRecording, shownName, withEncodedMoreData } from './deliveryResult';
import { changeOfRecording } from '../lists/listRefresh';
import { withNewCount, withSecondSignature } from './passFields';
import type { CountRow, CountRowsByRow, MedPassItem, RecordFormHost } from '../types';
import { formatWall, readWall, recordedWhen } from '../../shell/wallClock';

/** Returns the date and time of the pass that a dose was poured for. The time can be the name of a time range. */
function scheduledStamp(selected: MedPassItem, host: RecordFormHost): Partial<CountRow> {
  const { Scheduled_Date, Pass_Time_Desc, SchStartDT, SchEndDT } = selected;
  return {
    Action: 'Poured',
    Community_Code: host.selectedCommunity.id,
    Date: formatWall(readWall(Scheduled_Date || host.communityDT), 'MM/DD/YYYY'),
    Time: getDateTimeInCommunityFormat(false, Pass_Time_Desc, SchStartDT, SchEndDT).passTime,
    When: recordedWhen(host.communityDT),
  };
}

/** Records every selected dose as poured in advance. Returns false, without updating the lists, if storing fails. */
export async function updateListOnPour(host: RecordFormHost, countRows: CountRowsByRow = {}): Promise<boolean> {
  const { communityPermissions: settings, communityDT, loginEmployeeDetails: user } = host;
  const entries: CountRow[] = [];
  const Poured_When = recordedWhen(communityDT);

  const pour = (selected: MedPassItem): MedPassItem => {
    const rows = countRows[selected.Unique_Id ?? ''] ?? [];
    const row: MedPassItem = {
      ...withSecondSignature(withNewCount(selected, rows, settings), selected.validSecondSignature),
      ...shownName(selected),
      Is_Poured: true,
      Poured_Employee_ID: user.ID,
      Poured_When,
      LastMod_Stamp: Poured_When,
      Poured_When_Display: formatWall(readWall(communityDT), 'MM/DD/YYYY hh:mm A'),
      Poured_Initial: user.Initials_Display,
      // The lists show these initials next to a refusal, so keep those of the person who recorded it.
      EmployeeInitial: selected.Not_Given_Reason ? selected.EmployeeInitial : user.Initials_Display,
      Is_Changed: true,
      Is_Synced: false,
      Is_Scanned: false,
      isRecentReflection: true,
      isNotGivenTrigger: false,
    };
    return handleNarcoticMedications(
      rows,
      selected,
      withEncodedMoreData(row),
      { settings, fill: () => scheduledStamp(selected, host) },
      entries,
    );
  };

  const poured = host.selectedMedicationList.map((selected) => ({ selected, row: pour(selected) }));
  const isStored = await saveRecording({
    doses: [{ rows: poured.map(({ row }) => row), columns: SCH_PREPOUR_UPDATE_COLUMN_ARR }],
    counts: entries,
  });
  if (isStored) host.updateMedicationList(changeOfRecording(poured, entries));
  return isStored;
}
