import { getDataDB } from '../../database/accessLayer';
import { DOSE_FIELDS, ORDER_FIELDS } from '../../emar/lists/medicationLists';
import {
  filterResident,
  getMedPassCloseMessage,
  setResidentMedCnt,
  sortByDueMedications,
} from '../../emar/lists/residentOrder';
import type { CommunityData, MedPassResident, ShiftProvider } from '../../emar/types';
import { readStored } from '../../shell/commonUtils';
import { printLog } from '../../shell/logger';
import { ASYNC_STORAGE_CONSTANTS } from '../../shell/settingsStore';
import type { ListReference } from './residentNeeds';

export interface ListSession extends ListReference {
  selectedProvider: ShiftProvider;
}

/** What was chosen before the list was opened, and whether doses are given or poured ahead. */
async function readListSession(): Promise<ListSession | undefined> {
  const [communityData, selectedProvider] = await Promise.all([
    readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA),
    readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA),
  ]);
  if (!communityData || !selectedProvider) return undefined;
  const condition = { where: 'Facility = $0', args: [communityData.selectedCommunity.id] };
  const { data: timeCodes } = await getDataDB('Med_Time_Code', condition);
  return { communityData, selectedProvider, timeCodes };
}

/** What the list shows and goes by: whole rows of 150 residents take many times as long. */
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

/** The residents who live here now, with the state of their doses; nothing when they can't be read. */
async function readStaying(
  { communityData, selectedProvider }: ListSession,
  Res_Number?: number,
): Promise<MedPassResident[] | undefined> {
  const condition =
    Res_Number === undefined
      ? { where: 'isEMAR = true', fields: LISTED_FIELDS }
      : { where: 'isEMAR = true AND Res_Number = $0', args: [Res_Number] };
  const { success, data } = await getDataDB('Resident', condition);
  const residents = success ? sortByDueMedications(communityData, selectedProvider, data) : undefined;
  return residents && filterResident(residents, communityData.selectedCommunity);
}

/**
 * Everybody on the list; nothing when it can't be read. What is left open goes to where the close of the medication pass
 * looks for it.
 */
export async function readResidentList(): Promise<{ session: ListSession; residents: MedPassResident[] } | undefined> {
  try {
    const session = await readListSession();
    const residents = session && (await readStaying(session));
    if (!residents) return undefined;
    const { selectedCommunity, selectedCommunitySetting } = session.communityData;
    await setResidentMedCnt(residents);
    await getMedPassCloseMessage(residents, selectedCommunity, selectedCommunitySetting);
    return { session, residents };
  } catch (error) {
    printLog('ResidentList: readResidentList', error);
    return undefined;
  }
}

/** One resident as the database has it now; 'gone' when a sync or a discharge has taken it off the list. */
export async function readResident(
  session: ListSession,
  Res_Number: number,
): Promise<MedPassResident | 'gone' | undefined> {
  const residents = await readStaying(session, Res_Number);
  return residents && (residents[0] ?? 'gone');
}
