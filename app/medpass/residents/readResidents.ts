import { getDataDB, readRows } from '../../database/accessLayer';
import { getMedicationsDates } from '../../emar/lists/medicationLists';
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
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import type { ListReference } from './residentNeeds';

export interface ListSession extends ListReference {
  selectedProvider: ShiftProvider;
  /** After days without a sync the doses of this shift have not come yet. */
  isWithoutDoses: boolean;
}

/** What was chosen before the list was opened, and whether doses are given or poured ahead. */
async function readListSession(): Promise<ListSession | undefined> {
  const [communityData, selectedProvider, knownUntil] = await Promise.all([
    readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA),
    readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA),
    getKeyValue(ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL),
  ]);
  if (!communityData || !selectedProvider) return undefined;
  const condition = { where: 'Facility = $0', args: [communityData.selectedCommunity.id] };
  const timeCodes = await readRows('Med_Time_Code', condition);
  const { providerActualEnd } = getMedicationsDates(selectedProvider, communityData).missedDiff;
  const isWithoutDoses = knownUntil !== null && Number(knownUntil) < providerActualEnd;
  return { communityData, selectedProvider, timeCodes, isWithoutDoses };
}

/** Goes to where the close of the medication pass looks for it. A full device shows its residents all the same. */
async function storeOpenDoses(residents: readonly MedPassResident[], { communityData }: ListSession): Promise<void> {
  const { selectedCommunity, selectedCommunitySetting } = communityData;
  try {
    await setResidentMedCnt(residents);
    await getMedPassCloseMessage(residents, selectedCommunity, selectedCommunitySetting);
  } catch (error) {
    printLog('ResidentList: storeOpenDoses', error);
  }
}

/** Everybody on the list; nothing when it can't be read. */
export async function readResidentList(): Promise<{ session: ListSession; residents: MedPassResident[] } | undefined> {
  try {
    const session = await readListSession();
    const everybody = session && (await readDueResidents(session.communityData, session.selectedProvider));
    if (!everybody) return undefined;
    const residents = filterResident(everybody, session.communityData.selectedCommunity);
    await storeOpenDoses(residents, session);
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
