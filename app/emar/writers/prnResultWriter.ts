import { getDateTimeFromISO } from '../../shell/dateTexts';
import { toTimestamp } from '../../shell/dateUtils';
import { PRN_SAVE_RESULT_COLUMN_ARR } from '../../shell/texts/columnLists';
import { buildPrevInfoRows, saveRecording } from './deliveryResult';
import { isOn, type LoginEmployee, type MedPassItem, type RecordFormHost, type RowChange } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';

/** The result of an as-needed dose. Includes a pain scale if the order records pain. */
export interface PrnResult {
  result: string;
  painScale: string;
}

/** Returns the as-needed dose with its result added. */
function editSelectedPrnMed(
  dose: MedPassItem,
  isMilitary: boolean,
  resultTime: string,
  { Initials_Display, ID }: LoginEmployee,
  { result, painScale }: PrnResult,
): MedPassItem {
  const time = readWall(resultTime);
  return {
    ...dose,
    PRN_Results: result,
    PRN_Result_Date: formatWall(time, 'MM/DD/YYYY'),
    PRN_Result_Time: formatWall(time, isMilitary ? 'HHmm' : 'h:mmA'),
    PRN_Result_When_Display: resultTime,
    PRN_Result_When: toTimestamp(resultTime),
    PainResult: painScale,
    PRN_Person_Recording_Result: ID,
    PRN_Recorded_By: JSON.stringify({ Initials_Display, ID }),
    WaitingResults: false,
    Most_Recent_Pass2_MedDel_UUID: dose.UUID ?? '',
    Is_Changed: true,
    Is_Synced: false,
  };
}

/** Builds the list update that shows the result in the dose's row, and the dose as the medication's previous pass. */
function updatePrnListing(dose: MedPassItem, isMilitary: boolean): RowChange {
  const { date, time } = getDateTimeFromISO(dose.Given_or_Recorded_DT, 'MM/DD', isMilitary);
  const { PRN_Results, PRN_Result_When_Display, PRN_Recorded_By, PainResult } = dose;
  return (row) =>
    row.UUID === dose.UUID
      ? {
          ...row,
          ...{ PRN_Results, PRN_Result_When_Display, PRN_Recorded_By, PainResult },
          WaitingResults: false,
          immediateReflect: true,
          Medication_Detail: {
            ...row.Medication_Detail,
            prevInfo: `${date} ${time} ${row.EmployeeInitial ?? ''}`,
            prevRecordItem: row.Record ?? '',
          },
        }
      : row;
}

/** Records the result of an as-needed dose. Returns false, without updating the lists, if storing fails. */
export async function updateLocalDbSaveResult(
  host: Pick<RecordFormHost, 'communityDT' | 'communityPermissions' | 'loginEmployeeDetails' | 'updateMedicationList'>,
  dose: MedPassItem,
  result: PrnResult,
): Promise<boolean> {
  const isMilitary = isOn(host.communityPermissions.Time_Use_Military_Format);
  const row = editSelectedPrnMed(dose, isMilitary, host.communityDT, host.loginEmployeeDetails, result);
  const isStored = await saveRecording({
    doses: [{ rows: [row], columns: PRN_SAVE_RESULT_COLUMN_ARR }],
    medications: buildPrevInfoRows([row], isMilitary),
  });
  if (isStored) host.updateMedicationList(updatePrnListing(row, isMilitary));
  return isStored;
}
