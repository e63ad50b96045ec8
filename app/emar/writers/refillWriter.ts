import { insertInDB } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import { toTimestamp } from '../../shell/dateUtils';
import { SAVE_REFILL } from '../../shell/texts/columnLists';
import { pickColumns } from './deliveryResult';
import type { MedicationDetail, MedicationListName, MedPassItem, RecordFormHost } from '../types';
import { formatWall, readWall } from '../wallClock';

export type RefillChoice = 'Needs Refill' | 'None';

export interface RefillHost extends Pick<
  RecordFormHost,
  'scheduledMedsArray' | 'PRNList' | 'updateMedicationList' | 'commDateTime'
> {
  selectedMedications: readonly unknown[];
}

function refillFields(clockTime: string, choice: RefillChoice) {
  return {
    Needs_Refill: choice !== 'None',
    Refill_date: '',
    Is_Res_Med_Changed: true,
    Last_Update: formatWall(readWall(clockTime), 'YYYY-MM-DD HH:mm:ss'),
    LastMod_Stamp: toTimestamp(clockTime),
    Is_Synced: false,
  };
}

/** Marks the tapped medication's row; a scheduled one only at the tapped due time. */
export function applyRefillToList(
  rows: readonly MedPassItem[],
  tapped: MedPassItem,
  clockTime: string,
  choice: RefillChoice,
): { updatedMedArr: MedPassItem[]; updateMedArrForDb: MedicationDetail[] } {
  const fields = refillFields(clockTime, choice);
  const updateMedArrForDb: MedicationDetail[] = [];
  const updatedMedArr = rows.map((row) => {
    const isTapped =
      Number(row.Res_Med_ID) === Number(tapped.Res_Med_ID) && (!tapped.Is_Scheduled || row.TimeDue === tapped.TimeDue);
    if (!isTapped) return row;
    const detail = { ...row.Medication_Detail, ...fields };
    updateMedArrForDb.push(detail);
    return { ...row, ...fields, Medication_Detail: detail };
  });
  return { updatedMedArr, updateMedArrForDb };
}

/** Stores that a medication needs a refill, or no more; the list shows it once it is stored. */
export async function refillAction(
  host: RefillHost,
  tapped: MedPassItem,
  choice: RefillChoice,
  onChanged: (row: MedPassItem, choice: RefillChoice) => void,
): Promise<{ prnDbRes: boolean; schDbRes: boolean }> {
  const answer = { prnDbRes: false, schDbRes: false };
  if (host.selectedMedications.length === 0 || !(tapped.Is_Scheduled || tapped.Is_Prn)) return answer;
  const name: MedicationListName = tapped.Is_Scheduled ? 'scheduledMedsArray' : 'PRNList';
  const { updatedMedArr, updateMedArrForDb } = applyRefillToList(host[name], tapped, host.commDateTime, choice);
  const medications = pickColumns(updateMedArrForDb, SAVE_REFILL) as TableInput<'Res_Medications'>[];
  if (medications.length === 0 || !(await insertInDB('Res_Medications', medications, true))) return answer;
  for (const row of updatedMedArr.filter((changed) => !host[name].includes(changed))) onChanged(row, choice);
  host.updateMedicationList(updatedMedArr, name);
  return { ...answer, [tapped.Is_Scheduled ? 'schDbRes' : 'prnDbRes']: true };
}
