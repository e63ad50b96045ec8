import { RECORD_ITEMS } from '../../database/databaseConstants';
import { addDays, MINUTE } from '../../shell/dateFormat';
import { medicationLabel } from './medicationLabel';
import { isToBeGiven, medicationsById, prescriptionEnd, type Residing, rowsOf } from './orders';
import { getProviderDateTime, passingBuffers, type Shift } from './shiftWindow';
import {
  type ClassifiedMedications,
  type CommunityData,
  type CommunitySettings,
  type Delivery,
  isOn,
  type Medication,
  type MedPassItem,
  type ResultDueCount,
  settingNumber,
} from '../types';
import { communityNow, dateOfWhen, formatWall, readWall, wallText, whenOf } from '../../shell/wallClock';

const TO_THE_MINUTE = 'YYYY-MM-DD HH:mm';

/** The moment for which doses are passed, and the shift around it in When minutes. */
export interface MedPassTimeFrame {
  communityCurrentDT: string;
  selectedCommunitySetting: CommunitySettings;
  missedDiff: {
    start: number;
    end: number;
    scheduleEnd: number;
    currentTime: number;
    providerEnd: number;
    providerActualStart: number;
    providerActualEnd: number;
    prevDTFromCurrent: number;
    withBufferStartShift: number;
  };
}

/** The community's time now, or the time for which doses are poured ahead. */
export function passTime({ prePour, selectedCommunity }: Pick<CommunityData, 'prePour' | 'selectedCommunity'>): Date {
  return prePour.isPrePourSelected
    ? readWall(`${prePour.pouringDate ?? ''} ${prePour.prePourTime ?? ''}`)
    : communityNow(selectedCommunity);
}

export function getMedicationsDates(provider: Shift, communityData: CommunityData): MedPassTimeFrame {
  const { selectedCommunity, selectedCommunitySetting } = communityData;
  const { before, after } = passingBuffers(selectedCommunitySetting);
  const now = passTime(communityData);
  const window = getProviderDateTime(provider, communityNow(selectedCommunity), before, after);
  const windowStart = readWall(window.shiftStartDate);
  // Doses poured for the next day's shift are judged by that shift.
  const isNextShift = formatWall(now, TO_THE_MINUTE) >= formatWall(addDays(windowStart, 1, 'utc'), TO_THE_MINUTE);
  const when = (text: string): number => whenOf(addDays(readWall(text), isNextShift ? 1 : 0, 'utc'));

  const currentTime = whenOf(now);
  const providerActualStart = when(window.shiftActualStart);
  return {
    communityCurrentDT: wallText(now) ?? '',
    selectedCommunitySetting,
    missedDiff: {
      start: when(window.shiftStartDate),
      end: currentTime - before,
      scheduleEnd: currentTime + before,
      currentTime,
      providerEnd: when(window.shiftEndDate) - (window.isActualDT ? 0 : before),
      providerActualStart,
      providerActualEnd: when(window.shiftActualEnd),
      prevDTFromCurrent: currentTime - 24 * 60,
      withBufferStartShift: providerActualStart - before,
    },
  };
}

const RECORD_FIELDS = Object.keys(RECORD_ITEMS) as (keyof typeof RECORD_ITEMS)[];

/** What of a dose (`MedDeliverySchema`) decides on its list: who reads many residents' doses leaves out the rest. */
export const DOSE_FIELDS = [
  'Res_Number',
  'Res_Med_ID',
  'Scheduled_When',
  'Scheduled_Earliest_When',
  'Scheduled_Latest_When',
  'SchStartDT',
  'SchEndDT',
  'Date_Time_Sort',
  'Given',
  'Given_or_Recorded_When',
  'Given_or_Recorded_DT',
  'Is_Not_Given',
  'Not_Given_Reason',
  'Is_Poured',
  'Poured_When',
  'On_Hold',
  'PRN',
  'PRN_Results',
] as const;
/** The same of its order (`ResMedications`). */
export const ORDER_FIELDS = [
  ...RECORD_FIELDS,
  'Res_Med_ID',
  'TV_Waiting_Approval',
  'Is_Passed_Elsewhere',
  'Prescription_End_Date',
  'Prescription_End_Time',
] as const;
type ListedDose = Pick<Delivery, (typeof DOSE_FIELDS)[number]>;
type ListedOrder = Pick<Medication, (typeof ORDER_FIELDS)[number]>;

/** What decides about all doses of an order, worked out once. */
interface Order {
  medication: ListedOrder;
  isRunning: boolean;
  /** The When minutes of an end that has passed. */
  ended: number | undefined;
  /** What it asks to be recorded with each dose. */
  recordFields: Partial<Medication> | undefined;
}

function recordFieldsOf(medication: ListedOrder): Partial<Medication> | undefined {
  let asked: Record<string, unknown> | undefined;
  for (const field of RECORD_FIELDS) {
    if (medication[field]) (asked ??= {})[field] = medication[field];
  }
  return asked;
}

function ordersById(medications: readonly ListedOrder[], now: number): ReadonlyMap<number, Order> {
  const orders = new Map<number, Order>();
  for (const [id, medication] of medicationsById(medications)) {
    const end = prescriptionEnd(medication);
    const hasEnded = end !== undefined && end <= now;
    orders.set(id, {
      medication,
      isRunning: end === undefined || end > now,
      ended: hasEnded ? whenOf(new Date(end)) : undefined,
      recordFields: recordFieldsOf(medication),
    });
  }
  return orders;
}

type DoseList = 'due' | 'missed' | 'held' | 'future';

/**
 * An open dose of the shift is always in one list: where the windows leave a gap, it is still to come or missed. Only
 * without an order by which it may be given here it is in none.
 */
function listOfDose(
  dose: ListedDose,
  order: Order | undefined,
  frame: MedPassTimeFrame['missedDiff'],
): DoseList | undefined {
  if (dose.Given || !order || !isToBeGiven(order.medication)) return undefined;
  const {
    Scheduled_When: scheduled = 0,
    Scheduled_Earliest_When: earliest = 0,
    Scheduled_Latest_When: latest = 0,
  } = dose;
  const isRange = dose.SchStartDT !== dose.SchEndDT;
  const hasReason = Boolean(dose.Not_Given_Reason);
  // One planned for later than its order's end was never to be given.
  const isBeforeEnd = order.ended === undefined || scheduled <= order.ended;

  if (
    order.isRunning &&
    !dose.Is_Not_Given &&
    !hasReason &&
    (earliest > frame.providerActualStart || latest > frame.providerActualStart) &&
    earliest <= frame.currentTime &&
    (latest > frame.currentTime || (isRange && latest === frame.currentTime))
  ) {
    return 'due';
  }
  if (!hasReason && !dose.On_Hold && isOfShift(dose, isRange, frame)) {
    const isOver = isRange
      ? latest < frame.currentTime
      : scheduled <= frame.end || Math.max(scheduled, latest) <= frame.currentTime;
    // After its order's end a dose can't be given any more.
    if (order.ended === undefined ? isOver : isBeforeEnd) return 'missed';
  }
  if (
    hasReason &&
    isBeforeEnd &&
    !dose.On_Hold &&
    (dose.Given_or_Recorded_When ?? 0) <= frame.currentTime &&
    latest >= frame.start &&
    (isRange ? Math.min(scheduled, earliest) <= frame.currentTime : earliest <= frame.scheduleEnd)
  ) {
    return 'held';
  }
  const isToCome = scheduled > frame.scheduleEnd || earliest > frame.currentTime;
  const isInShift = earliest <= frame.providerEnd || scheduled < frame.providerActualEnd;
  return order.isRunning && isToCome && isInShift ? 'future' : undefined;
}

/** Whether a dose that is over was this shift's to give. */
function isOfShift(
  { Scheduled_When: scheduled = 0, Scheduled_Latest_When: latest = 0 }: ListedDose,
  isRange: boolean,
  { providerActualStart, withBufferStartShift }: MedPassTimeFrame['missedDiff'],
): boolean {
  if (isRange) return latest > providerActualStart;
  return scheduled > withBufferStartShift || scheduled === providerActualStart;
}

/** Of several due doses of one medication the earliest. */
function finishDue(doses: readonly ListedDose[], orders: ReadonlyMap<number, Order>): MedPassItem[] {
  const seen = new Set<number | undefined>();
  return [...doses]
    .sort((left, right) => (left.Date_Time_Sort ?? 0) - (right.Date_Time_Sort ?? 0))
    .filter(({ Res_Med_ID }) => !seen.has(Res_Med_ID) && seen.add(Res_Med_ID))
    .map((dose) => ({ ...orders.get(Number(dose.Res_Med_ID))?.medication, ...dose }));
}

/** The dose with what its order asks to be recorded: the order's other fields follow when the list is opened. */
function withRecordFields(dose: ListedDose, order: Order | undefined): MedPassItem {
  return order?.recordFields ? { ...dose, ...order.recordFields } : dose;
}

/** A dose that was refused and not poured for another try since. */
function isRefusalLast({ Is_Poured, Poured_When = 0, Given_or_Recorded_When = 0 }: ListedDose): boolean {
  return !Is_Poured || Poured_When < Given_or_Recorded_When;
}

/**
 * Puts every dose of a resident into the one list where it belongs at this time. Doses that are due have their
 * medication's fields; those to come and those on hold only what it asks to be recorded.
 */
export function getMedicationsDetails(
  resident: Residing<ListedDose, ListedOrder>,
  timeFrame: MedPassTimeFrame,
): ClassifiedMedications {
  const frame = timeFrame.missedDiff;
  const now = readWall(timeFrame.communityCurrentDT).getTime();
  const orders = ordersById(rowsOf(resident.Res_Medications), now);
  const due: ListedDose[] = [];
  const waiting: ListedDose[] = [];
  const lists: ClassifiedMedications = {
    scheduleMedications: [],
    missedMedications: [],
    heldMedications: [],
    futureMedications: [],
    holdMedications: [],
    resultDueMedications: [],
  };

  for (const dose of rowsOf(resident.MedDelivery)) {
    const order = orders.get(Number(dose.Res_Med_ID));
    const given = dose.Given_or_Recorded_When ?? 0;
    const isWaiting = dose.Given && dose.PRN && !dose.PRN_Results && !dose.Scheduled_When;
    // The result is entered at the order. In the hour that comes twice in autumn a dose can seem to lie ahead.
    if (order && isWaiting && frame.prevDTFromCurrent <= given) waiting.push(dose);
    const list = listOfDose(dose, order, frame);
    if (list === 'missed') lists.missedMedications.push({ ...dose, Is_Missed: true });
    else if (list === 'held') {
      lists.heldMedications.push({ ...dose, Is_Held: true, isLastActionheld: isRefusalLast(dose) });
    } else if (list && dose.On_Hold) lists.holdMedications.push(withRecordFields(dose, order));
    else if (list === 'due') due.push(dose);
    else if (list === 'future') lists.futureMedications.push(withRecordFields(dose, order));
  }
  lists.scheduleMedications = finishDue(due, orders);
  lists.resultDueMedications = getResultDueWithColour(
    waiting,
    timeFrame.selectedCommunitySetting,
    timeFrame.communityCurrentDT,
  );
  return lists;
}

/** Counts, for each resident, the as-needed doses whose result is due now and those whose result is overdue. */
export function getResultDueWithColour(
  rows: readonly Pick<Delivery, 'Res_Number' | 'Given_or_Recorded_DT'>[],
  settings: CommunitySettings,
  now: string,
): ResultDueCount[] {
  const counts = new Map<number, ResultDueCount>();
  const time = readWall(now).getTime();
  for (const { Res_Number = 0, Given_or_Recorded_DT } of rows) {
    const count = counts.get(Res_Number) ?? { Res_Number, blackCnt: 0, redCnt: 0 };
    counts.set(Res_Number, count);
    if (!isOn(settings.EMAR_PRNResults_RecordWind)) {
      count.blackCnt += 1;
      continue;
    }
    const opening =
      readWall(Given_or_Recorded_DT).getTime() + settingNumber(settings.EMAR_PRNResults_WindFrom_Mnts) * MINUTE;
    const closing = opening + settingNumber(settings.EMAR_PRNResults_WindTo_Mnts) * MINUTE;
    if (time >= closing) count.redCnt += 1;
    else if (time >= opening) count.blackCnt += 1;
  }
  return [...counts.values()];
}

/** Digits and letters that set a row apart from the others of its screen. */
function randomCharacters(): string {
  return Math.random().toString(36).slice(2, 11);
}

export function uniqueRowId(prefix: string, row: { Res_Med_ID?: number }): string {
  return `${prefix}_${row.Res_Med_ID ?? ''}_${randomCharacters()}`;
}

const ROW_LISTS = {
  scheduled: { flag: 'Is_Scheduled', prefix: 'Scheduled' },
  missedHeld: { flag: 'Is_Missed_Held', prefix: 'MissedHeld' },
  prn: { flag: 'Is_Prn', prefix: 'Prn' },
  future: { flag: 'Is_Future', prefix: 'Future' },
} as const;
export type RowList = keyof typeof ROW_LISTS;

function staysInList(row: MedPassItem, list: RowList, isPrePour: boolean): boolean {
  if (list === 'scheduled') return isPrePour || (!row.Given && !row.Is_Not_Given);
  return list === 'future' || row.PRN === true || (list === 'missedHeld' && !row.Given);
}

/** Makes screen rows of the doses that the list keeps. */
export function assignUniqueId(
  rows: readonly MedPassItem[],
  list: RowList,
  medications: readonly Medication[],
  { isPrePour = false, referenceTime }: { isPrePour?: boolean; referenceTime?: string } = {},
): MedPassItem[] {
  const byId = medicationsById(medications);
  const { flag, prefix } = ROW_LISTS[list];
  return rows
    .filter((row) => staysInList(row, list, isPrePour))
    .map((dose) => {
      const row: MedPassItem = { ...dose, Unique_Id: uniqueRowId(prefix, dose), [flag]: true };
      row.Medication_Detail = { ...byId.get(Number(row.Res_Med_ID)), ...row };
      row.Medication_Label = medicationLabel(row.Medication_Detail, referenceTime);
      return row;
    });
}

/**
 * What this provider has recorded of the shift's scheduled doses, and during the shift of others: a range can begin
 * before it, and the next one's first doses are due before its end. Here the medication's fields win.
 */
export function getGivenNotGivenMergeList(
  resident: Residing,
  shiftStart: string,
  shiftEnd: string,
  providerId: number,
): MedPassItem[] {
  const medications = medicationsById(rowsOf(resident.Res_Medications));
  const [start, end] = [readWall(shiftStart), readWall(shiftEnd)];
  return rowsOf(resident.MedDelivery).flatMap((dose) => {
    const isRecorded = dose.Given || Boolean(dose.Not_Given_Reason);
    const isOfShift = readWall(dose.SchStartDT) >= start && readWall(dose.SchEndDT) <= end;
    const recorded = dateOfWhen(dose.Given_or_Recorded_When ?? 0);
    const isListed =
      dose.Med_Provider_ID === providerId &&
      isRecorded &&
      !dose.On_Hold &&
      !dose.PRN &&
      (isOfShift || (recorded >= start && recorded <= end));
    return isListed ? [{ ...dose, ...medications.get(Number(dose.Res_Med_ID)) }] : [];
  });
}

/** The medications whose prescription ended between two times, both included. */
export function getRecentDcList(from: string, to: string, resident: Residing): Medication[] {
  const [start, end] = [readWall(from), readWall(to)];
  return rowsOf(resident.Res_Medications).filter(({ Prescription_EndDT: ended }) => {
    const time = readWall(ended);
    return time >= start && time <= end;
  });
}

/** The last pass shows at once when it is a day old, else only while its dose is here. */
export function shouldPrevPassVisible(
  medication: Medication,
  deliveries: readonly Pick<Delivery, 'Med_Delivery_ID' | 'UUID'>[],
  now: string,
): boolean {
  const lastPass = medication.Most_Recent_Pass_DateTime;
  if (!lastPass) return false;
  if (addDays(readWall(now), -1, 'utc') > readWall(lastPass)) return true;
  return deliveries.some(
    (dose) =>
      dose.Med_Delivery_ID === medication.Most_Recent_Pass_MedDel_ID ||
      dose.UUID === medication.Most_Recent_Pass2_MedDel_UUID,
  );
}
