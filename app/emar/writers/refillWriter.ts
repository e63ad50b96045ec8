import { insertInDB } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import { toTimestamp } from '../../shell/dateUtils';
import { SAVE_REFILL } from '../../shell/texts/columnLists';
import { pickColumns } from './deliveryResult';
import type { MedPassItem, RecordFormHost } from '../types';
import { formatWall, readWall } from '../../shell/wallClock';

export type RefillChoice = 'Needs Refill' | 'None';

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

/** Whether a row shows the tapped medication in the same list. */
function isTapped(row: MedPassItem, tapped: MedPassItem): boolean {
  return Number(row.Res_Med_ID) === Number(tapped.Res_Med_ID) && row.Is_Scheduled === tapped.Is_Scheduled;
}

/** Records whether a medication needs a refill. Returns false, without updating the lists, if storing fails. */
export async function refillAction(
  { communityDT, updateMedicationList }: Pick<RecordFormHost, 'communityDT' | 'updateMedicationList'>,
  tapped: MedPassItem,
  choice: RefillChoice,
): Promise<boolean> {
  const fields = refillFields(communityDT, choice);
  const [medication] = pickColumns([{ ...tapped.Medication_Detail, ...fields }], SAVE_REFILL);
  const isStored = await insertInDB('Res_Medications', medication as TableInput<'Res_Medications'>, true);
  if (isStored) {
    updateMedicationList((row) =>
      isTapped(row, tapped) ? { ...row, ...fields, Medication_Detail: { ...row.Medication_Detail, ...fields } } : row,
    );
  }
  return isStored;
}
