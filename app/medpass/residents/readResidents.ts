import { getDataDB, readRows } from '../../database/accessLayer';
import { readDueResidents } from '../../emar/lists/residentReading';
import {
  filterResident,
  getMedPassCloseMessage,
  setResidentMedCnt,
  sortByDueMedications,
} from '../../emar/lists/dueResidents';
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
  const timeCodes = await readRows('Med_Time_Code', condition);
  return { communityData, selectedProvider, timeCodes };
}

/**
 * Everybody on the list; nothing when it can't be read. What is left open goes to where the close of the medication pass
 * looks for it.
 */
export async function readResidentList(): Promise<{ session: ListSession; residents: MedPassResident[] } | undefined> {
  try {
    const session = await readListSession();
    const everybody = session && (await readDueResidents(session.communityData, session.selectedProvider));
    if (!everybody) return undefined;
    const { selectedCommunity, selectedCommunitySetting } = session.communityData;
    const residents = filterResident(everybody, selectedCommunity);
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
  { communityData, selectedProvider }: Pick<ListSession, 'communityData' | 'selectedProvider'>,
  Res_Number: number,
): Promise<MedPassResident | 'gone' | undefined> {
  const condition = { where: 'isEMAR = true AND Res_Number = $0', args: [Res_Number] };
  const { success, data } = await getDataDB('Resident', condition);
  const listed = success ? sortByDueMedications(communityData, selectedProvider, data) : undefined;
  return listed && (filterResident(listed, communityData.selectedCommunity)[0] ?? 'gone');
}
