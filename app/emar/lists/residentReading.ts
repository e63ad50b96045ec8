import { readRows } from '../../database/accessLayer';
import { pause, piecesOf } from '../../shell/pieces';
import type { CommunityData, MedPassResident } from '../types';
import { DOSE_FIELDS, ORDER_FIELDS } from './medicationLists';
import { sortByDueMedications, sortByNextDue } from './dueResidents';
import type { Shift } from './shiftWindow';

/** Fields needed for the resident list. Reading all fields takes many times as long with 150 residents. */
const LISTED_FIELDS = {
  Resident: [
    'Res_Number',
    'Sort_Name',
    'Unit_Number',
    'Picture_B64',
    'Self_Administer_Meds',
    'Discharge_Date_Time',
    'Res_Leave_of_Absence',
    'Res_COVID_Tracker',
    'Res_Medications',
    'MedDelivery',
  ],
  MedDelivery: [...DOSE_FIELDS, 'Pass_Time_Desc'],
  Res_Medications: ORDER_FIELDS,
};
const READ_TOGETHER = 10;

/**
 * Reads all residents of the medication pass in batches, and adds the state of their doses. Returns undefined if the
 * lists can't be built. Throws if the residents can't be read.
 */
export async function readDueResidents(
  communityData: CommunityData,
  provider: Shift,
): Promise<MedPassResident[] | undefined> {
  const everybody = await readRows('Resident', { where: 'isEMAR = true', fields: { Resident: ['Res_Number'] } });
  const residents: MedPassResident[] = [];
  for (const batch of piecesOf(everybody, READ_TOGETHER)) {
    await pause();
    const args = [batch.map(({ Res_Number }) => Res_Number)];
    const rows = await readRows('Resident', { where: 'Res_Number IN $0', args, fields: LISTED_FIELDS });
    const listed = sortByDueMedications(communityData, provider, rows);
    if (!listed) return undefined;
    residents.push(...listed);
  }
  return sortByNextDue(residents);
}
