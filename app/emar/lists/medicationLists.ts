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

/** The time that doses are passed for, and the shift around it in When minutes. */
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

/** The community's current time, or the time that doses are poured for. */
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
  // If doses are poured for the next day's shift, use the times of that shift.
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

/** The fields of a dose (`MedDeliverySchema`) that decide which list it is in. Read only these for many residents. */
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
/** The same for its order (`ResMedications`). */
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

/** What is the same for all doses of an order, computed once. */
interface Order {
  medication: ListedOrder;
  isRunning: boolean;
  /** When the order ended, in When minutes; undefined if it hasn't. */
  ended: number | undefined;
  /** The record items that the order asks for with each dose. */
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
 * The list that a dose belongs to. An open dose of the shift is always in one: if the time windows leave a gap, it is a
 * future or a missed dose. It is in none only if its order is missing, or may not be given here.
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
  // A dose scheduled after the end of its order was never meant to be given.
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
    // Once its order has ended, an open dose is missed, since it can't be given anymore.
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

/** Whether this shift was supposed to give the dose. */
function isOfShift(
  { Scheduled_When: scheduled = 0, Scheduled_Latest_When: latest = 0 }: ListedDose,
  isRange: boolean,
  { providerActualStart, withBufferStartShift }: MedPassTimeFrame['missedDiff'],
): boolean {
  if (isRange) return latest > providerActualStart;
  return scheduled > withBufferStartShift || scheduled === providerActualStart;
}

/** The due doses with the fields of their orders; only the earliest dose of each medication. */
function finishDue(doses: readonly ListedDose[], orders: ReadonlyMap<number, Order>): MedPassItem[] {
  const seen = new Set<number | undefined>();
  return [...doses]
    .sort((left, right) => (left.Date_Time_Sort ?? 0) - (right.Date_Time_Sort ?? 0))
    .filter(({ Res_Med_ID }) => !seen.has(Res_Med_ID) && seen.add(Res_Med_ID))
    .map((dose) => ({ ...orders.get(Number(dose.Res_Med_ID))?.medication, ...dose }));
}

/** Adds the record items that the order asks for. The order's other fields are added when the list is opened. */
function withRecordFields(dose: ListedDose, order: Order | undefined): MedPassItem {
  return order?.recordFields ? { ...dose, ...order.recordFields } : dose;
}

/** Whether the dose was refused and hasn't been poured again since. */
function isRefusalLast({ Is_Poured, Poured_When = 0, Given_or_Recorded_When = 0 }: ListedDose): boolean {
  return !Is_Poured || Poured_When < Given_or_Recorded_When;
}

/**
 * Puts every dose of a resident into the one list that it belongs to at this time. Due doses get the fields of their
 * order; future doses and doses on hold get only its record items.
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
    // A result is entered in the order's row, so the order must be here. A dose just given can seem to be in the future:
    // in the fall, an hour repeats.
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

/** Random letters and digits that make the ID of a row unique on its screen. */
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

/** Turns the doses that stay in the list into rows of the screen. */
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
      const order = byId.get(Number(row.Res_Med_ID));
      // The name includes the strength. The office may have changed it since the dose was planned, but not in the cup.
      const name = !row.Is_Poured && order?.Medication;
      row.Medication_Detail = { ...order, ...row, ...(name && { Medication: name }) };
      row.Medication_Label = medicationLabel(row.Medication_Detail, referenceTime);
      return row;
    });
}

/**
 * What this provider has recorded: the scheduled doses of the shift, and other scheduled doses recorded during it. A
 * time range can begin before the shift, and the next shift's first doses are due before this one ends. The
 * medication's fields override the dose's here.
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

/**
 * Whether to show the last pass: always once it is a day old, before that only if its dose is stored on this device.
 */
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
