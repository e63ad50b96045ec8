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
  /** Whether the doses of this shift are missing, because the last sync was days ago. */
  isWithoutDoses: boolean;
}

/** Reads the community, the provider and the pre-pour setting, which were stored before the list was opened. */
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

/** Stores the open doses for the warning on exit. Ignores failures, so that the list opens even if storage is full. */
async function storeOpenDoses(residents: readonly MedPassResident[], { communityData }: ListSession): Promise<void> {
  const { selectedCommunity, selectedCommunitySetting } = communityData;
  try {
    await setResidentMedCnt(residents);
    await getMedPassCloseMessage(residents, selectedCommunity, selectedCommunitySetting);
  } catch (error) {
    printLog('ResidentList: storeOpenDoses', error);
  }
}

/** Reads all residents of the list. Returns undefined on failure. */
export async function readResidentList(): Promise<{ session: ListSession; residents: MedPassResident[] } | undefined> {
  try {
    const session = await readListSession();
    const everybody = session && (await readDueResidents(session.communityData, session.selectedProvider));
    if (!everybody) return undefined;
    const residents = filterResident(everybody, session.communityData);
    await storeOpenDoses(residents, session);
    return { session, residents };
  } catch (error) {
    printLog('ResidentList: readResidentList', error);
    return undefined;
  }
}

/** Reloads one resident. Returns 'gone' if a sync or discharge has removed them from the list, undefined on failure. */
export async function readResident(
  { communityData, selectedProvider }: Pick<ListSession, 'communityData' | 'selectedProvider'>,
  Res_Number: number,
): Promise<MedPassResident | 'gone' | undefined> {
  const condition = { where: 'isEMAR = true AND Res_Number = $0', args: [Res_Number] };
  const { success, data } = await getDataDB('Resident', condition);
  const listed = success ? sortByDueMedications(communityData, selectedProvider, data) : undefined;
  return listed && (filterResident(listed, communityData)[0] ?? 'gone');
}
