import { getCurrentTimeAsCommunityTimeZone, getMinOffsetWithDaylight } from '../../shell/communityClock';
import { SCH_ATTEMPTED_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { handleNarcoticMedications } from '../counts/countLog';
import { changeOfRecording } from '../lists/listRefresh';
import { isoFormText, type PrevInfoRow, saveRecording, shownName, withEncodedMoreData } from './deliveryResult';
import { withEarlierReadings } from './earlierReadings';
import {
  countStamp,
  isSigned,
  noteOf,
  verifiedBy,
  withCountData,
  withNewCount,
  withSecondSignature,
} from './passFields';
import { createRecordItemData } from './recordItemData';
import { getRecordItemArray } from './recordItems';
import type { CountRow, CountRowsByRow, MedPassItem, RecordFormHost, RecordFormState } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';

function attemptFields(selected: MedPassItem, host: RecordFormHost) {
  const { communityDT, loginEmployeeDetails: user } = host;
  const when = getMinOffsetWithDaylight(communityDT);
  const time = formatWall(readWall(communityDT), 'YYYY-MM-DD HH:mm:ss');
  return {
    ...shownName(selected),
    Is_Attempted: true,
    Given: false,
    Is_Not_Given: false,
    Is_Poured: false,
    Is_Scanned: false,
    Not_Given_Reason: '',
    Is_Changed: true,
    Is_Synced: false,
    Scanned: selected.Is_Scanned ?? false,
    Attempts_Count: (selected.Attempts_Count ?? 0) + 1,
    Attempts_Last_Employee_ID: user.ID,
    Attempts_Last_When: when,
    Attempts_Last_When_Display: communityDT,
    Attempts_Log: `${selected.Attempts_Log ?? ''}${time}\t${user.ID}\r`,
    LastMod_Stamp: when,
    EmployeeInitial: user.Initials_Display,
    Given_or_Recorded_Person_ID: user.ID,
    Given_or_Recorded_DT: isoFormText(getCurrentTimeAsCommunityTimeZone(host.selectedCommunity)),
    isNotGivenTrigger: false,
    isRecentReflection: true,
  } satisfies MedPassItem;
}

/**
 * Returns the previous pass to restore when a dose that was just given or refused is corrected to an attempt. The
 * dose's own row still shows the pass before it.
 */
function passesBefore(selected: readonly MedPassItem[]): PrevInfoRow[] {
  return selected
    .filter((row) => row.Given === true || row.Is_Not_Given === true)
    .map(({ Res_Med_ID, Medication_Detail: { prevInfo = '', prevRecordItem = '' } = {} }) => ({
      Res_Med_ID,
      prevInfo,
      prevRecordItem,
    }));
}

/** Records an attempt for every selected dose. Returns false, without updating the lists, if storing fails. */
export async function updateLocalDbAttempt(
  state: RecordFormState,
  host: RecordFormHost,
  countRows: CountRowsByRow = {},
): Promise<boolean> {
  const { communityPermissions: settings, communityDT } = host;
  const entries: CountRow[] = [];

  const attempt = (selected: MedPassItem): MedPassItem => {
    const rows = countRows[selected.Unique_Id ?? ''] ?? [];
    const signature = selected.validSecondSignature;
    let row = withNewCount(selected, rows, settings);
    const fields = attemptFields(selected, host);
    const flags = getRecordItemArray([selected]);
    if (flags.length > 0) {
      const recorded = createRecordItemData(flags, row, selected, state.medSpecificFormVal);
      row = withEarlierReadings(recorded, selected, fields.Given_or_Recorded_DT, state.typedAt);
    }
    row = withSecondSignature(row, signature);
    if (isSigned(signature) && rows.length > 0) row = withCountData(row, verifiedBy(signature));
    row = { ...withEncodedMoreData(row), ...fields, Note: noteOf(selected, state) };
    const { Date: date, Time: time, ...stamp } = countStamp(communityDT, host);
    return handleNarcoticMedications(
      rows,
      selected,
      row,
      {
        settings,
        // The count of a dose that was poured in advance keeps the date and time of the pass that it was poured for.
        fill: () => ({ Action: 'Attempted', ...stamp, ...(!selected.Is_Ever_Poured && { Date: date, Time: time }) }),
      },
      entries,
    );
  };

  const attempted = host.selectedMedicationList.map((selected) => ({ selected, row: attempt(selected) }));
  const passes = passesBefore(host.selectedMedicationList);
  const isStored = await saveRecording({
    doses: [{ rows: attempted.map(({ row }) => row), columns: SCH_ATTEMPTED_UPDATE_COLUMN_ARR }],
    medications: passes,
    counts: entries,
  });
  if (isStored) host.updateMedicationList(changeOfRecording(attempted, entries, passes));
  return isStored;
}
