import type { ClockCommunity } from '../../shell/communityClock';
import { parseJSON, sortDataForMedpass } from '../../shell/commonUtils';
import { MINUTE } from '../../shell/dateFormat';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../../shell/settingsStore';
import { SORT_PARAM } from '../../shell/texts/medPassTexts';
import { CLOSE_MED_PASS_DESCRIPTION, RESIDENT_NEED_ATTENTION } from '../../shell/texts/syncTexts';
import { getMedicationsDates, getMedicationsDetails, type MedPassTimeFrame, passTime } from './medicationLists';
import { leaveOfAbsenceFormatter } from './residentStatus';
import type { Shift } from './shiftWindow';
import {
  type ClassifiedMedications,
  type CommunityData,
  type CommunitySettings,
  isOn,
  type MedPassItem,
  type MedPassResident,
} from '../types';
import { readWall } from '../../shell/wallClock';

/**
 * Maximum number of open items to list by resident when the pass is closed. Above that, only the number of residents is
 * shown.
 */
const LISTED_ITEMS = 6;

/** Fields that `sortByDueMedications` adds to a resident. */
type DoseState = ClassifiedMedications &
  Pick<MedPassResident, 'SortBy' | 'resultDue' | 'hasMedications' | 'hasMedicationsWithFutureDue'>;
export type StoredResident = Omit<MedPassResident, keyof DoseState> & Partial<DoseState>;

function stateOfDoses(resident: StoredResident, timeFrame: MedPassTimeFrame, community: ClockCommunity): DoseState {
  const lists = getMedicationsDetails(resident, timeFrame);
  const isOnLeave = leaveOfAbsenceFormatter(resident.Res_Leave_of_Absence, community).length > 0;
  const { holdMedications, missedMedications, heldMedications, resultDueMedications } = lists;
  const scheduleMedications = sortDataForMedpass(lists.scheduleMedications, 'Time');
  const hasMedications =
    [holdMedications, missedMedications, heldMedications, scheduleMedications].some((list) => list.length > 0) ||
    resultDueMedications.length > 0;
  const [results] = resultDueMedications;
  return {
    ...lists,
    scheduleMedications,
    missedMedications: isOnLeave ? [] : missedMedications,
    SortBy: isOnLeave ? '' : (scheduleMedications[0]?.Date_Time_Sort ?? ''),
    resultDue: isOnLeave ? -1 : (results?.blackCnt ?? 0) + (results?.redCnt ?? 0),
    hasMedications,
    hasMedicationsWithFutureDue: hasMedications || lists.futureMedications.length > 0,
  };
}

const moreMissed = (left: MedPassResident, right: MedPassResident): number =>
  right.missedMedications.length - left.missedMedications.length;

/** Compares the times of the first due doses. Residents with nothing due come last. */
function compareDue(left: number | '', right: number | ''): number {
  if (left && right) return left - right;
  return Number(Boolean(right)) - Number(Boolean(left));
}

/**
 * Adds the state of their doses to the residents, and sorts them by their next due dose. Returns undefined on failure.
 */
export function sortByDueMedications(
  communityData: CommunityData,
  provider: Shift,
  residents: StoredResident[],
): MedPassResident[] | undefined {
  try {
    const timeFrame = getMedicationsDates(provider, communityData);
    const annotated = residents.map((resident) =>
      Object.assign(resident, stateOfDoses(resident, timeFrame, communityData.selectedCommunity)),
    );
    return sortByNextDue(annotated);
  } catch (error) {
    console.error('EmarUtil: sortByDueMedications ERROR:', error);
    return undefined;
  }
}

/** Sorts in place: earliest due dose first, then most results due, then most missed doses. */
export function sortByNextDue(residents: MedPassResident[]): MedPassResident[] {
  return residents.sort(
    (left, right) =>
      compareDue(left.SortBy, right.SortBy) || right.resultDue - left.resultDue || moreMissed(left, right),
  );
}

/** Sorts in place by the number of results due, highest first by default. */
export function sortByResultDue(residents: MedPassResident[], descending = true): MedPassResident[] {
  const firstDue = ({ scheduleMedications }: MedPassResident): number | '' =>
    scheduleMedications[0]?.Date_Time_Sort ?? '';
  return residents.sort((left, right) => {
    const order =
      right.resultDue - left.resultDue || compareDue(firstDue(left), firstDue(right)) || moreMissed(left, right);
    return descending ? order : -order;
  });
}

type SortField = 'Name' | 'Unit';

/** Sorts in place by plain text comparison. Residents without a value come first. */
export function sortObjArray<Resident extends { Sort_Name?: string; Unit_Number?: string }>(
  residents: Resident[],
  key: SortField,
  secondKey?: SortField,
): Resident[] {
  const textOf = (resident: Resident, field: SortField): string => resident[SORT_PARAM[field]] ?? '';
  const compare = (left: Resident, right: Resident, field: SortField): number => {
    const [a, b] = [textOf(left, field), textOf(right, field)];
    return a < b ? -1 : Number(a > b);
  };
  return residents.sort(
    (left, right) => compare(left, right, key) || (secondKey ? compare(left, right, secondKey) : 0),
  );
}

/** Filters out residents who have already been discharged or, in pre-pour, will have been by the pour time. */
export function filterResident<Resident extends { Discharge_Date_Time?: string }>(
  residents: readonly Resident[],
  communityData: Pick<CommunityData, 'prePour' | 'selectedCommunity'>,
): Resident[] {
  const now = passTime(communityData).getTime();
  return residents.filter(({ Discharge_Date_Time: discharge }) => {
    if (!discharge) return true;
    return Math.floor(readWall(discharge).getTime() / MINUTE) * MINUTE > now;
  });
}

/** Returns the residents who have something to do now. With `futureDue`, includes those with doses due later. */
export function residentListHasMedications(
  residents: readonly MedPassResident[],
  futureDue: boolean,
): MedPassResident[] {
  return residents.filter(
    (resident) =>
      !resident.Self_Administer_Meds && (futureDue ? resident.hasMedicationsWithFutureDue : resident.hasMedications),
  );
}

/** Filters out residents who take their medications on their own, unless the community writes observation notes. */
export function residentListSelfAdministerMedications<Resident extends { Self_Administer_Meds?: boolean }>(
  residents: readonly Resident[],
  settings: CommunitySettings | null | undefined,
): Resident[] {
  return residents.filter((resident) => !settings || !resident.Self_Administer_Meds || isOn(settings.Heedwell_Enable));
}

/** Message that the drawer shows when the user leaves the medication pass with work still open. */
export type MedPassCloseMessage =
  | { message: string; keyType: 'string' }
  | {
      message: 'object';
      keyType: 'object';
      missMsg: string;
      schMsg: string;
      resultDueMsg: string;
      description: string;
    };

/**
 * Stores a text only if it has changed. The list of residents calls this every minute, and each write makes the device
 * write more than 100 KB, however short the text is.
 */
async function storeIfChanged(key: string, text: string): Promise<void> {
  if ((await getKeyValue(key)) !== text) await setKeyValue(key, text);
}

function closeMessage(
  residents: readonly MedPassResident[],
  community: ClockCommunity,
  settings: CommunitySettings,
): MedPassCloseMessage {
  const lines = { missMsg: '', schMsg: '', resultDueMsg: '' };
  let count = 0;
  let attention = 0;
  for (const resident of residents) {
    // Nothing is recorded for residents who take their medications on their own.
    if (resident.Self_Administer_Meds) continue;
    if (leaveOfAbsenceFormatter(resident.Res_Leave_of_Absence, community).length > 0) continue;
    const [results] = isOn(settings.EMAR_PRNResults_RecordWind) ? resident.resultDueMedications : [];
    const open = {
      missMsg: Number(resident.missedMedications.length > 0),
      schMsg: Number(resident.scheduleMedications.length > 0),
      resultDueMsg: (results?.blackCnt ?? 0) + (results?.redCnt ?? 0),
    };
    for (const key of ['missMsg', 'schMsg', 'resultDueMsg'] as const) {
      count += open[key];
      if (open[key] > 0) lines[key] += `${resident.Unit_Number ?? ''}: ${resident.Sort_Name ?? ''}\n`;
    }
    attention += Number(Object.values(open).some((items) => items > 0));
  }
  if (count > LISTED_ITEMS) {
    return { message: RESIDENT_NEED_ATTENTION.replace('#COUNT', String(attention)), keyType: 'string' };
  }
  if (count === 0) return { message: '', keyType: 'string' };
  return { ...lines, description: `${CLOSE_MED_PASS_DESCRIPTION} ${count}`, message: 'object', keyType: 'object' };
}

export function getMedPassCloseMessage(
  residents: readonly MedPassResident[],
  community: ClockCommunity,
  settings: CommunitySettings,
): Promise<void> {
  const message = closeMessage(residents, community, settings);
  return storeIfChanged(ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG, JSON.stringify(message));
}

/** Number of a resident's doses that are still open in this pass. */
interface ResidentMedCnt {
  Res_Number: number;
  Sort_Name: string;
  Unit_Number: string;
  missedCnt: number;
  schCnt: number;
  scheduleCount: number;
}

/** Stores the number of open doses per resident. The schedule's log reports their sum when the user leaves the pass. */
export async function setResidentMedCnt(residents: readonly MedPassResident[]): Promise<void> {
  const counts = residents
    .filter((resident) => !resident.Self_Administer_Meds)
    .map(
      ({ Res_Number, Sort_Name = '', Unit_Number = '', missedMedications, scheduleMedications }): ResidentMedCnt => ({
        Res_Number,
        Sort_Name,
        Unit_Number,
        missedCnt: missedMedications.length,
        schCnt: scheduleMedications.length,
        scheduleCount: scheduleMedications.length,
      }),
    )
    .filter(({ missedCnt, schCnt }) => missedCnt + schCnt > 0);
  await storeIfChanged(ASYNC_STORAGE_CONSTANTS.RESIDENT_MED_CNT, JSON.stringify(counts));
}

async function storedCounts(): Promise<ResidentMedCnt[]> {
  const counts = parseJSON(await getKeyValue(ASYNC_STORAGE_CONSTANTS.RESIDENT_MED_CNT));
  return Array.isArray(counts) ? (counts as ResidentMedCnt[]) : [];
}

/** Subtracts the doses that were just given from the stored numbers of open doses. */
export async function updateResidentMedCnt(rows: readonly MedPassItem[]): Promise<void> {
  const counts = await storedCounts();
  if (counts.length === 0) return;
  for (const row of rows) {
    const count = counts.find(({ Res_Number }) => Res_Number === row.Res_Number);
    if (!count) continue;
    if (row.Is_Scheduled) count.schCnt -= 1;
    else if (row.Given && !row.Not_Given_Reason && !row.Is_Held) count.missedCnt -= 1;
  }
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.RESIDENT_MED_CNT, JSON.stringify(counts));
}

/** Returns the total number of doses that are still due or missed in this pass. */
export async function getRecsCnt(): Promise<number> {
  const counts = await storedCounts();
  return counts.reduce((sum, { schCnt, missedCnt }) => sum + schCnt + missedCnt, 0);
}
