import { generateUUID } from '../../shell/commonUtils';
import { printLog } from '../../shell/logger';
import { MISS_GIVEN_UPDATE_COLUMN_ARR, SCH_GIVEN_UPDATE_COLUMN_ARR } from '../../shell/texts/columnLists';
import { RES_VITAL } from '../../shell/texts/recordItemTexts';
import { handleNarcoticMedications } from '../counts/countLog';
import {
  administrationTime,
  applyPassResultFields,
  buildPrevInfoRows,
  type PrevInfoRow,
  saveRecording,
  withEncodedMoreData,
} from './deliveryResult';
import { changeOfRecording } from '../lists/listRefresh';
import {
  applyMissedHeldReasons,
  applyPassNotes,
  applyPrnReasonAndInterventions,
  countStamp,
  isSigned,
  verifiedBy,
  withCountData,
  withSecondSignature,
} from './passFields';
import { buildGivenRecordItems } from './recordItemData';
import { getRecordItemArray } from './recordItems';
import { updateResidentMedCnt } from '../lists/dueResidents';
import {
  type CountRow,
  type CountRowsByRow,
  isOn,
  type MedPassItem,
  type RecordFormHost,
  type RecordFormState,
} from '../types';
import { formatWall, readWall } from '../../shell/wallClock';

/**
 * Prepares a new row for an as-needed dose. It inherits nothing from the previous dose, and waits for its own result.
 */
function applyPrnGivenFields(row: MedPassItem, passTime: string): MedPassItem {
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
    PainResult: row.Special_Conditions?.Pain_Scale?.value ?? '',
    SecondSig_Employee_ID: '',
    SecondSig_When: 0,
    MoreData_ob: '',
    Res_Vitals_UUID: RES_VITAL.No_Res_Vitals_UUID,
    Most_Recent_Pass_DateTime,
    Medication_Detail: { ...row.Medication_Detail, Most_Recent_Pass_DateTime },
  };
}

/** Records every selected dose as given. Returns false, without updating the lists, if storing fails. */
export async function givenAction(
  state: RecordFormState,
  host: RecordFormHost,
  countRows: CountRowsByRow = {},
): Promise<boolean> {
  const { communityPermissions: settings, communityDT } = host;
  const passTime = administrationTime(host);
  const entries: CountRow[] = [];

  const give = (selected: MedPassItem): MedPassItem => {
    const rows = countRows[selected.Unique_Id ?? ''] ?? [];
    let dose = selected;
    if (selected.Is_Prn) dose = applyPrnGivenFields(selected, passTime);
    else if (selected.Is_Missed_Held) dose = applyMissedHeldReasons(selected, state);
    let row = applyPassResultFields(dose, { passTime, stampTime: passTime, isGiven: true, reason: '' }, rows, host);
    const flags = getRecordItemArray([selected]);
    row =
      flags.length > 0
        ? buildGivenRecordItems(flags, row, selected, state.medSpecificFormVal)
        : { ...row, Record: '', Record_Items: '', Record_Other_Name: '', Record_Other2_Name: '' };
    const signature = selected.validSecondSignature;
    row = withSecondSignature(row, signature);
    if (isSigned(signature) && rows.length > 0) row = withCountData(row, verifiedBy(signature));
    row = applyPassNotes(withEncodedMoreData(row), selected, state);
    if (selected.Is_Prn) row = applyPrnReasonAndInterventions(row, selected, state.medSpecificFormVal);

    const fill = (): Partial<CountRow> => ({ Action: 'Given', ...countStamp(communityDT, host) });
    const counted = handleNarcoticMedications(rows, selected, row, { settings, fill }, entries);
    return { ...counted, isNotGivenTrigger: false, Scanned: selected.Is_Scanned ?? false };
  };

  const given = host.selectedMedicationList.map((selected) => ({ selected, row: give(selected) }));
  const rows = given.map(({ row }) => row);
  const planned = rows.filter((row) => !row.Is_Prn);
  const passes = buildPrevInfoRows(planned, isOn(settings.Time_Use_Military_Format));
  const isStored = await saveGivenDoses(rows, passes, entries);
  if (isStored) host.updateMedicationList(changeOfRecording(given, entries, passes));
  return isStored;
}

/** Stores the given doses of all lists in a single transaction, then updates the residents' numbers of open doses. */
async function saveGivenDoses(
  given: readonly MedPassItem[],
  passes: readonly PrevInfoRow[],
  counts: readonly CountRow[],
): Promise<boolean> {
  const planned = given.filter((row) => !row.Is_Prn);
  const asNeeded = given.filter((row) => row.Is_Prn);
  const isStored = await saveRecording({
    doses: [
      { rows: planned.filter((row) => !row.Is_Missed_Held), columns: SCH_GIVEN_UPDATE_COLUMN_ARR },
      { rows: planned.filter((row) => row.Is_Missed_Held), columns: MISS_GIVEN_UPDATE_COLUMN_ARR },
    ],
    newDoses: asNeeded,
    medications: [
      ...passes,
      ...asNeeded.map(({ Res_Med_ID, Most_Recent_Pass_DateTime }) => ({ Res_Med_ID, Most_Recent_Pass_DateTime })),
    ],
    counts,
  });
  if (isStored) {
    // Report success even if these numbers can't be updated. Otherwise, the caregiver would give the doses again.
    await updateResidentMedCnt(planned).catch(() => printLog('givenWriter: saveGivenDoses', 'open doses not counted'));
  }
  return isStored;
}
