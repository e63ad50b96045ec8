import { getDateTimeFromISO } from '../../shell/dateTexts';
import { toTimestamp } from '../../shell/dateUtils';
import { PRN_SAVE_RESULT_COLUMN_ARR } from '../../shell/texts/columnLists';
import { buildPrevInfoRows, saveRecording } from './deliveryResult';
import type { FormEntry, LoginEmployee, MedPassItem } from '../types';
import { formatWall, readWall } from '../wallClock';

/** The dose as needed with its result. */
export function editSelectedPrnMed(
  dose: MedPassItem,
  isMilitary: boolean,
  resultTime: string,
  user: LoginEmployee,
  result: string,
  pain: Pick<FormEntry, 'value'>,
): MedPassItem {
  const { Initials_Display, ID } = user;
  const time = readWall(resultTime);
  return {
    ...dose,
    PRN_Results: result,
    PRN_Result_Date: formatWall(time, 'MM/DD/YYYY'),
    PRN_Result_Time: formatWall(time, isMilitary ? 'HHmm' : 'h:mmA'),
    PRN_Result_When_Display: resultTime,
    PRN_Result_When: toTimestamp(resultTime),
    PainResult: pain.value,
    PRN_Person_Recording_Result: ID,
    PRN_Recorded_By: JSON.stringify({ Initials_Display, ID }),
    WaitingResults: false,
    Most_Recent_Pass2_MedDel_UUID: dose.UUID ?? '',
    Is_Changed: true,
    Is_Synced: false,
  };
}

/** The list as it shows the result at once: its medication's rows have the dose as their previous pass. */
export function updatePrnListing(
  rows: readonly MedPassItem[],
  dose: MedPassItem,
  isMilitary: boolean,
  result: string,
): MedPassItem[] {
  const { date, time } = getDateTimeFromISO(dose.Given_or_Recorded_DT, 'MM/DD', isMilitary);
  return rows.map((row) =>
    Number(row.Res_Med_ID) === Number(dose.Res_Med_ID)
      ? {
          ...row,
          PRN_Results: result,
          WaitingResults: false,
          immediateReflect: true,
          Medication_Detail: {
            ...row.Medication_Detail,
            prevInfo: `${date} ${time} ${row.EmployeeInitial ?? ''}`,
            prevRecordItem: row.Record ?? '',
          },
        }
      : row,
  );
}

export function updateLocalDbSaveResult(rows: readonly MedPassItem[], isMilitary: boolean): Promise<boolean> {
  return saveRecording({
    doses: [{ rows, columns: PRN_SAVE_RESULT_COLUMN_ARR }],
    medications: buildPrevInfoRows(rows, isMilitary),
  });
}
