import { generateUUID } from '../../shell/commonUtils';
import { MISS_GIVEN_UPDATE_COLUMN_ARR, SCH_GIVEN_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { RES_VITAL } from '../../shell/texts/recordItemTexts';
import { afterEarlierCounts, handleNarcoticMedications } from '../counts/countLog';
import {
  administrationTime,
  applyPassResultFields,
  buildGivenRecordItems,
  buildPrevInfoRows,
  saveRecording,
  withEncodedMoreData,
} from './deliveryResult';
import { getMedPassCount } from '../lists/listBuilders';
import { isSameRow, refreshListsAfterSave, withSharedCounts } from '../lists/listRefresh';
import {
  applyMissedHeldReasons,
  applyPassNotes,
  applyPrnReasonAndInterventions,
  isSigned,
  verifiedBy,
  withCountData,
  withSecondSignature,
} from './passFields';
import { getRecordItemArray } from './recordItems';
import { updateResidentMedCnt } from '../lists/residentOrder';
import {
  type CountRow,
  type CountRowsByRow,
  isOn,
  type MedicationListName,
  type MedicationNote,
  type MedPassItem,
  type RecordFormHost,
  type RecordFormState,
} from '../types';
import { formatWall, readWall, recordedWhen } from '../wallClock';

/** A count row that was written for this dose before changes that entry. */
export function isNewCount(row: CountRow): boolean {
  return !['NotGiven', 'Attempted', 'Given'].includes(row.last_Action ?? '');
}

/** When and where a count was taken, by the screen's clock. */
export function countStamp(clockTime: string, host: Pick<RecordFormHost, 'selectedCommunity'>): Partial<CountRow> {
  const time = readWall(clockTime);
  return {
    Community_Code: host.selectedCommunity.id,
    Date: formatWall(time, 'MM/DD/YYYY'),
    Time: formatWall(time, 'hh:mm A'),
    When: recordedWhen(clockTime),
  };
}

/** A dose as needed is a new one, which carries nothing of the dose before and waits for its own result. */
export function applyPrnGivenFields(row: MedPassItem, painScale: string, passTime: string): MedPassItem {
  const Most_Recent_Pass_DateTime = formatWall(readWall(passTime), 'YYYY-MM-DD HH:mm:ss');
  return {
    ...row,
    UUID: generateUUID(),
    PRN: true,
    Source: 'EMAR',
    Created_From_App: true,
    WaitingResults: true,
    PRN_Results: '',
    PRN_Person_Recording_Result: '',
    PRN_Recorded_By: '',
    PRN_Result_Date: '',
    PRN_Result_Time: '',
    PRN_Result_When: 0,
    PRN_Result_When_Display: '',
    PainResult: painScale,
    SecondSig_Employee_ID: '',
    SecondSig_When: 0,
    MoreData_ob: '',
    Res_Vitals_UUID: RES_VITAL.No_Res_Vitals_UUID,
    Most_Recent_Pass_DateTime,
    Medication_Detail: { ...row.Medication_Detail, Most_Recent_Pass_DateTime },
  };
}

function listOf(row: MedPassItem): MedicationListName {
  if (row.Is_Prn) return 'PRNList';
  return row.Is_Missed_Held ? 'missedHeldList' : 'scheduledMedsArray';
}

/** Records every selected dose as given, and tells the screen once all of it is stored. */
export async function givenAction(
  state: RecordFormState,
  host: RecordFormHost,
  notes: readonly MedicationNote[],
  countRows: CountRowsByRow = {},
): Promise<void> {
  const { communityPermissions: settings } = host;
  const passTime = administrationTime(host);
  const counts = getMedPassCount(host.selectedMedicationCount, host.missedHeldList);
  const entries: CountRow[] = [];
  const lists = {
    scheduledMedsArray: [...host.scheduledMedsArray],
    missedHeldList: [...host.missedHeldList],
    PRNList: [...host.PRNList],
  };
  const given: Record<MedicationListName, MedPassItem[]> = { scheduledMedsArray: [], missedHeldList: [], PRNList: [] };

  const give = (listed: MedPassItem, selected: MedPassItem): MedPassItem => {
    const rows = afterEarlierCounts(countRows[selected.Unique_Id ?? ''] ?? [], selected, settings, entries);
    let dose = listed;
    if (selected.Is_Prn) {
      dose = applyPrnGivenFields(listed, state.recordItemValues.Pain_Scale?.value ?? '', passTime);
    } else if (selected.Is_Missed_Held) {
      const { selectedMissedNotGivenReasonName, selectedHeldNotGivenReasonName } = state;
      dose = applyMissedHeldReasons(listed, selectedMissedNotGivenReasonName, selectedHeldNotGivenReasonName);
    }
    let row = applyPassResultFields(
      dose,
      {
        passTime,
        stampTime: passTime,
        user: host.loginEmployeeDetails,
        providerId: host.selectedProvider.Med_Provider_ID,
        isGiven: true,
        reason: '',
      },
      rows,
      settings,
    );
    const flags = getRecordItemArray([selected]);
    row =
      flags.length > 0
        ? buildGivenRecordItems(flags, row, selected, state.medSpecificFormVal)
        : { ...row, Record: '', Record_Items: '', Record_Other_Name: '', Record_Other2_Name: '' };
    const signature = selected.validSecondSignature;
    row = withSecondSignature(row, signature);
    if (isSigned(signature) && rows.length > 0) row = withCountData(row, verifiedBy(signature));
    row = applyPassNotes(withEncodedMoreData(row), notes, state.medPassNote);
    if (selected.Is_Prn) row = applyPrnReasonAndInterventions(row, selected, state.medSpecificFormVal);

    const counted = handleNarcoticMedications(
      rows,
      selected,
      row,
      {
        settings,
        last_Action: 'Given',
        fill: () => ({ Action: 'Given', ...countStamp(host.clockTime, host) }),
        isNew: isNewCount,
      },
      entries,
    );
    return {
      ...counted.row,
      isNotGivenWithoutWasted: counted.isNotGivenWithoutWasted,
      isNotGivenTrigger: false,
      Scanned: selected.Is_Scanned ?? false,
    };
  };

  for (const selected of host.selectedMedicationList) {
    const name = listOf(selected);
    const position = lists[name].findIndex((row) => isSameRow(row, selected));
    const listed = lists[name][position];
    if (!listed) continue;
    const row = give(listed, selected);
    given[name].push(row);
    lists[name][position] = row;
  }

  const isSaved = await saveGivenLists(given, isOn(settings.Time_Use_Military_Format), entries);
  if (!isSaved) {
    host.showHideLoader(false);
    return;
  }
  refreshListsAfterSave(host, counts, { ...withSharedCounts(lists, entries), isGiven: true });
}

/** Stores the given doses of all lists together, then lowers what their residents have open. */
export async function saveGivenLists(
  given: Readonly<Record<MedicationListName, readonly MedPassItem[]>>,
  isMilitary: boolean,
  counts: readonly CountRow[] = [],
): Promise<boolean> {
  const { scheduledMedsArray: scheduled, missedHeldList: missedHeld, PRNList: asNeeded } = given;
  const isSaved = await saveRecording({
    doses: [
      { rows: scheduled, columns: SCH_GIVEN_UPDATE_COLUMN_ARR },
      { rows: missedHeld, columns: MISS_GIVEN_UPDATE_COLUMN_ARR },
    ],
    newDoses: asNeeded,
    medications: [
      ...buildPrevInfoRows([...scheduled, ...missedHeld], isMilitary),
      ...asNeeded.map(({ Res_Med_ID, Most_Recent_Pass_DateTime }) => ({ Res_Med_ID, Most_Recent_Pass_DateTime })),
    ],
    counts,
  });
  if (isSaved) await updateResidentMedCnt([...scheduled, ...missedHeld]);
  return isSaved;
}
