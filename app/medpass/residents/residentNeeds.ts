import { RECORD_ITEMS } from '../../database/databaseConstants';
import type { TimeCodesRow } from '../../database/types/medicationTypes';
import type { ResLeaveOfAbsenceRow } from '../../database/types/residentTypes';
import { residentListHasMedications, residentListSelfAdministerMedications } from '../../emar/lists/dueResidents';
import { getQuarantineIsolationCheck, leaveOfAbsenceFormatter } from '../../emar/lists/residentStatus';
import { isReadyInCup } from '../../emar/lists/rowTexts';
import { type CommunityData, isOn, type MedPassItem, type MedPassResident } from '../../emar/types';
import { formatWall, readWall } from '../../shell/wallClock';
import { sortMedsTime } from '../../shell/commonUtils';
import { getDateTimeInCommunityFormat, type PassTime, removeLeadingZeros } from '../../shell/dateTexts';

/** Data that the list's cells need in addition to the resident. */
export interface ListReference {
  communityData: CommunityData;
  /** The community's named pass times, such as "With a meal". */
  timeCodes: readonly TimeCodesRow[];
}

interface Filters {
  isActiveResident: boolean;
  isFutureDue: boolean;
}

export function leaveOf(
  { Res_Leave_of_Absence }: MedPassResident,
  { selectedCommunity }: CommunityData,
): ResLeaveOfAbsenceRow | undefined {
  return leaveOfAbsenceFormatter(Res_Leave_of_Absence, selectedCommunity)[0];
}

/** Whether a dose still has to be poured. This includes doses that were attempted or refused after they were poured. */
const isNotPoured = (row: MedPassItem): boolean => !isReadyInCup(row);

/** Whether the resident needs anything. Doses on hold count only while the resident is on leave. */
function shouldShowResident(resident: MedPassResident, leaveFrom: string | undefined, isFutureDue: boolean): boolean {
  const { resultDueMedications, missedMedications, heldMedications, scheduleMedications, futureMedications } = resident;
  return (
    [resultDueMedications, missedMedications, heldMedications, scheduleMedications].some((list) => list.length > 0) ||
    (isFutureDue && futureMedications.length > 0) ||
    (Boolean(leaveFrom) && resident.holdMedications.length > 0)
  );
}

/** Whether all doses of the resident are poured, so that nothing is left to do in pre-pour. */
function isPouringDone({ missedMedications, heldMedications, scheduleMedications }: MedPassResident): boolean {
  return ![missedMedications, heldMedications, scheduleMedications].some((list) => list.some(isNotPoured));
}

/** Returns the residents to list. `isEmpty` is false if any resident has medications, even if none is listed. */
export function listedResidents(
  residents: readonly MedPassResident[],
  { isActiveResident, isFutureDue }: Filters,
  communityData: CommunityData,
): { listed: MedPassResident[]; isEmpty: boolean } {
  if (isActiveResident) {
    const listed = residentListSelfAdministerMedications(residents, communityData.selectedCommunitySetting);
    return { listed, isEmpty: listed.length === 0 };
  }
  const withMedications = residentListHasMedications(residents, isFutureDue);
  const isPouring = communityData.prePour.isPrePourSelected && !isFutureDue;
  const listed = withMedications.filter((resident) => {
    const leave = leaveOf(resident, communityData);
    return (
      shouldShowResident(resident, leave?.From_Date, isFutureDue) && !(isPouring && !leave && isPouringDone(resident))
    );
  });
  return { listed, isEmpty: withMedications.length === 0 };
}

/** Returns text such as "LOA 3/5/26 to 3/7/26". Empty without a leave, or if the leave has no first day. */
function leaveText(leave: ResLeaveOfAbsenceRow | undefined): string {
  if (!leave?.From_Date) return '';
  const { From_Date, To_Date, Start_Date_Time: start, End_Date_Time: end } = leave;
  const day = (text: string): string => formatWall(readWall(text), 'M/D/YY');
  return `LOA ${day(From_Date)}${To_Date && end && start !== end ? ` to ${day(To_Date)}` : ''}`;
}

interface PassTimeGroup {
  Pass_Time: string;
  pass_time_desc: string;
  PassDate: string;
  Count: number;
  Record_items: Set<string>;
}

/** Returns labels for what to measure or record with a dose, such as "BP" and "P". */
function recordItemLabels(medication: MedPassItem): string[] {
  const fields = medication as Readonly<Record<string, unknown>>;
  return Object.entries(RECORD_ITEMS)
    .filter(([name]) => Boolean(fields[name]) && fields[name] !== 'null')
    .map(([name, label]) => label || String(fields[name]));
}

/** Returns when doses are due, how many, and what to record with them: "8:00 AM (3) (BP, P), 9:00 AM". */
export function passTimeText(medications: readonly MedPassItem[], { communityData, timeCodes }: ListReference): string {
  const isMilitary = isOn(communityData.selectedCommunitySetting.Time_Use_Military_Format);
  const times = new Map<string, PassTime>();
  const groups = new Map<string, PassTimeGroup>();
  for (const medication of medications) {
    const { Pass_Time_Desc, SchStartDT, SchEndDT } = medication;
    // Cache formatted times, because formatting is slow on devices and most of a resident's doses are due together.
    const key = [Pass_Time_Desc, SchStartDT, SchEndDT].join('\t');
    const time = times.get(key) ?? getDateTimeInCommunityFormat(isMilitary, Pass_Time_Desc, SchStartDT, SchEndDT);
    times.set(key, time);
    const { passTime: Pass_Time, passDate: PassDate, pass_time_desc } = time;
    const group = groups.get(Pass_Time) ?? { Pass_Time, PassDate, pass_time_desc, Count: 0, Record_items: new Set() };
    group.pass_time_desc = pass_time_desc;
    group.Count += 1;
    for (const label of recordItemLabels(medication)) group.Record_items.add(label);
    groups.set(Pass_Time, group);
  }
  const listed = [...groups.values()];
  return (listed.length > 1 ? sortMedsTime(listed, isMilitary, timeCodes) : listed)
    .map(({ Pass_Time, pass_time_desc, Count, Record_items }) => {
      const time = pass_time_desc || Pass_Time;
      const count = Count > 1 ? ` (${Count})` : '';
      const labels = Record_items.size > 0 ? ` (${[...Record_items].sort().join(', ')})` : '';
      return (isMilitary ? time : removeLeadingZeros(time)) + count + labels;
    })
    .join(', ');
}

/** What a cell of the list shows about its resident. */
export interface ResidentNeeds {
  /** Text about a leave of absence, shown instead of times and counts. */
  leave: string;
  due: string;
  /** Empty unless "Future Due" is on. */
  future: string;
  missed: number;
  held: number;
  /** Number of as-needed doses whose result is due now (black) or overdue (red). */
  blackCnt: number;
  redCnt: number;
  isIsolate: boolean;
  isQuarantine: boolean;
  /** Most urgent kind of dose. Always 'none' while the resident is on leave. */
  urgency: 'due' | 'missed' | 'none';
}

export function residentNeeds(
  resident: MedPassResident,
  reference: ListReference,
  isFutureDue: boolean,
): ResidentNeeds {
  const { communityData } = reference;
  const activeLeave = leaveOf(resident, communityData);
  const leave = leaveText(activeLeave);
  const isPrePour = communityData.prePour.isPrePourSelected;
  const open = (list: readonly MedPassItem[]): readonly MedPassItem[] => (isPrePour ? list.filter(isNotPoured) : list);
  const due = open(resident.scheduleMedications);
  const { isIsolate, isQuarantine } = getQuarantineIsolationCheck(
    resident.Res_COVID_Tracker,
    communityData.selectedCommunity,
  );
  const [results] = resident.resultDueMedications;
  let urgency: ResidentNeeds['urgency'] = 'none';
  if (!activeLeave && due.length > 0) urgency = 'due';
  else if (!activeLeave && resident.missedMedications.length > 0) urgency = 'missed';
  return {
    leave,
    due: leave ? '' : passTimeText(due, reference),
    future: leave || !isFutureDue ? '' : passTimeText(open(resident.futureMedications), reference),
    missed: leave ? 0 : open(resident.missedMedications).length,
    held: leave ? 0 : open(resident.heldMedications).length,
    blackCnt: results?.blackCnt ?? 0,
    redCnt: results?.redCnt ?? 0,
    isIsolate,
    isQuarantine,
    urgency,
  };
}
