import { RECORD_ITEMS } from '../../database/databaseConstants';
import { addDays, MINUTE } from '../../shell/dateFormat';
import { medicationLabel } from './medicationLabel';
import { isToBeGiven, medicationsById, prescriptionEnd, type Residing, rowsOf } from './orders';
import { type Leaves, leavesAt } from './residentStatus';
import { isReadyInCup } from './rowTexts';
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

/** The time that doses are passed for, and the limits of the shift around it in When minutes. */
export interface MedPassTimeFrame {
  communityCurrentDT: string;
  selectedCommunitySetting: CommunitySettings;
  missedDiff: {
    start: number;
    /** The community's `Med_Passing_Mnts_Before`. */
    before: number;
    currentTime: number;
    /** The community's current time, even in pre-pour. */
    clockTime: number;
    providerEnd: number;
    providerActualStart: number;
    providerActualEnd: number;
  };
}

/** Returns the community's current time or, in pre-pour, the time that doses are poured for. */
export function passTime({ prePour, selectedCommunity }: Pick<CommunityData, 'prePour' | 'selectedCommunity'>): Date {
  return prePour.isPrePourSelected
    ? readWall(`${prePour.pouringDate ?? ''} ${prePour.prePourTime ?? ''}`)
    : communityNow(selectedCommunity);
}

export function getMedicationsDates(provider: Shift, communityData: CommunityData): MedPassTimeFrame {
  const { selectedCommunity, selectedCommunitySetting } = communityData;
  const { before, after } = passingBuffers(selectedCommunitySetting);
  const now = passTime(communityData);
  const clock = communityNow(selectedCommunity);
  const window = getProviderDateTime(provider, clock, before, after);
  const windowStart = readWall(window.shiftStartDate);
  // When pouring for the next day's shift, use the times of that shift.
  const isNextShift = formatWall(now, TO_THE_MINUTE) >= formatWall(addDays(windowStart, 1, 'utc'), TO_THE_MINUTE);
  const when = (text: string): number => whenOf(addDays(readWall(text), isNextShift ? 1 : 0, 'utc'));

  return {
    communityCurrentDT: wallText(now) ?? '',
    selectedCommunitySetting,
    missedDiff: {
      start: when(window.shiftStartDate),
      before,
      currentTime: whenOf(now),
      clockTime: whenOf(clock),
      providerEnd: when(window.shiftEndDate) - (window.isActualDT ? 0 : before),
      providerActualStart: when(window.shiftActualStart),
      providerActualEnd: when(window.shiftActualEnd),
    },
  };
}

const RECORD_FIELDS = Object.keys(RECORD_ITEMS) as (keyof typeof RECORD_ITEMS)[];

/**
 * Fields of a dose (`MedDeliverySchema`) that decide which list it is in. When reading many residents, read only these.
 */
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
  'Not_Given_Reason',
  'Is_Poured',
  'Poured_When',
  'Is_Attempted',
  'Attempts_Log',
  'On_Hold',
  'PRN',
  'PRN_Results',
] as const;
/** Fields of an order (`ResMedications`) that decide which list its doses are in. */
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

/** Values that are the same for all doses of an order, computed once. */
interface Order {
  medication: ListedOrder;
  isRunning: boolean;
  /** When the order ends or ended, in When minutes; undefined if it has no end. */
  end: number | undefined;
  /** Flags for the record items that the order requires with each dose. */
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
    orders.set(id, {
      medication,
      isRunning: end === undefined || end > now,
      end: end === undefined ? undefined : whenOf(new Date(end)),
      recordFields: recordFieldsOf(medication),
    });
  }
  return orders;
}

type DoseList = 'due' | 'missed' | 'held' | 'future';

/** Returns when a dose is to be given, in When minutes. */
function windowOf(dose: ListedDose) {
  const {
    Scheduled_When: scheduled = 0,
    Scheduled_Earliest_When: earliest = 0,
    Scheduled_Latest_When: latest = 0,
  } = dose;
  /** Whether the dose is planned for a time range, such as the morning, instead of a certain time. */
  const isRange = dose.SchStartDT !== dose.SchEndDT;
  return { scheduled, earliest, latest, isRange, planned: isRange ? Math.min(scheduled, earliest) : scheduled };
}

type DoseWindow = ReturnType<typeof windowOf>;
type Frame = MedPassTimeFrame['missedDiff'];

/**
 * Whether a dose that hasn't been given can still be in its cup, but the office has since ended the order or put the dose
 * on hold. Doses on hold because of a leave of absence don't count, because the resident takes the cups along. A dose
 * planned exactly at the end doesn't count either: it is the last one of its order, and may be given.
 */
function isStoppedInCup(dose: ListedDose, { end = Infinity }: Order, clockTime: number, leaves: Leaves): boolean {
  // Don't check `Is_Poured`: an attempt clears it, but the cup is usually kept for the next attempt.
  if (!dose.Poured_When || isRefusalLast(dose)) return false;
  const { planned } = windowOf(dose);
  if (dose.On_Hold) return leavesAt(leaves, dateOfWhen(planned)).length === 0;
  // Compare with the current time even in pre-pour: an order that ends before the pour time may still be running, and
  // its earlier doses must be given.
  return planned > end || (planned < end && end <= clockTime);
}

/** Whether the dose can be given now. A time range includes its last minute. */
function isDue({ earliest, latest, isRange }: DoseWindow, { currentTime, providerActualStart }: Frame): boolean {
  const isOpen = earliest <= currentTime && (isRange ? currentTime <= latest : currentTime < latest);
  return isOpen && latest > providerActualStart;
}

/** Whether this shift was supposed to give the dose. */
function isOfShift({ scheduled, latest, isRange }: DoseWindow, { providerActualStart, before }: Frame): boolean {
  if (isRange) return latest > providerActualStart;
  return scheduled > providerActualStart - before || scheduled === providerActualStart;
}

/** Whether it is too late to give the dose on time. */
function isOver({ scheduled, latest, isRange }: DoseWindow, { currentTime, before }: Frame): boolean {
  if (isRange) return latest < currentTime;
  return scheduled <= currentTime - before || Math.max(scheduled, latest) <= currentTime;
}

/** Whether the time has come to list a refused dose as held. It then stays in that list until the end of the shift. */
function isHeldNow({ planned, earliest, latest, isRange }: DoseWindow, { start, currentTime, before }: Frame): boolean {
  return latest >= start && (isRange ? planned <= currentTime : earliest <= currentTime + before);
}

/** Whether the dose is still to come in this shift. */
function isToCome({ scheduled, earliest }: DoseWindow, frame: Frame): boolean {
  const isLater = scheduled > frame.currentTime + frame.before || earliest > frame.currentTime;
  return isLater && (earliest <= frame.providerEnd || scheduled < frame.providerActualEnd);
}

/**
 * Returns the list that a dose belongs to. Every open dose of the shift is in a list. If it falls into a gap between
 * the time windows, it counts as future or missed. The only exceptions are doses whose order is missing, may not be
 * given here, or ends before the dose.
 *
 * If a new rule moves doses to another list, change `listOf` in `sync/syncFailures.ts` as well. It tells the caregiver
 * where to find the doses that the server refused to save.
 */
function listOfDose(dose: ListedDose, order: Order | undefined, frame: Frame): DoseList | undefined {
  if (dose.Given || !order || !isToBeGiven(order.medication)) return undefined;
  const window = windowOf(dose);
  // A dose planned after the end of its order was never meant to be given.
  if (order.end !== undefined && window.planned > order.end) return undefined;

  if (dose.Not_Given_Reason) {
    const isRecorded = (dose.Given_or_Recorded_When ?? 0) <= frame.currentTime;
    if (!dose.On_Hold && isRecorded && isHeldNow(window, frame)) return 'held';
  } else {
    if (order.isRunning && isDue(window, frame)) return 'due';
    // An open dose of an ended order counts as missed, because it can't be given anymore.
    if (!dose.On_Hold && isOfShift(window, frame) && (isOver(window, frame) || !order.isRunning)) return 'missed';
  }
  return order.isRunning && isToCome(window, frame) ? 'future' : undefined;
}

/** Merges the due doses with the fields of their orders. Keeps only the earliest dose of each medication. */
function finishDue(doses: readonly ListedDose[], orders: ReadonlyMap<number, Order>): MedPassItem[] {
  const seen = new Set<number | undefined>();
  return [...doses]
    .sort((left, right) => (left.Date_Time_Sort ?? 0) - (right.Date_Time_Sort ?? 0))
    .filter(({ Res_Med_ID }) => !seen.has(Res_Med_ID) && seen.add(Res_Med_ID))
    .map((dose) => ({ ...orders.get(Number(dose.Res_Med_ID))?.medication, ...dose }));
}

/** Adds the flags for the order's record items. The order's other fields are added when the list is opened. */
function withRecordFields(dose: ListedDose, order: Order | undefined): MedPassItem {
  return order?.recordFields ? { ...dose, ...order.recordFields } : dose;
}

/** Whether the dose was refused, and hasn't been poured again since. */
function isRefusalLast(dose: ListedDose): boolean {
  const { Not_Given_Reason, Is_Poured, Poured_When = 0, Given_or_Recorded_When = 0 } = dose;
  return Boolean(Not_Given_Reason) && (!Is_Poured || Poured_When < Given_or_Recorded_When);
}

/**
 * Assigns each of a resident's doses to the list that it belongs to at this time. Due doses get all fields of their
 * order. Future doses and doses on hold get only the flags for its record items.
 */
export function getMedicationsDetails(
  resident: Residing<ListedDose, ListedOrder> & { Res_Leave_of_Absence?: Leaves },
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
    // The result is entered in the order's row, so the order must exist. A dose given in the future counts as well: an
    // hour repeats when clocks are set back in the fall.
    if (order && isWaiting && frame.currentTime - 24 * 60 <= given) waiting.push(dose);
    if (order && isStoppedInCup(dose, order, frame.clockTime, resident.Res_Leave_of_Absence)) {
      // List it as if it hadn't been stopped. Otherwise nobody would take it out of the cup.
      const list = listOfDose({ ...dose, On_Hold: false }, { ...order, isRunning: true, end: undefined }, frame);
      const row = { ...dose, Is_Stopped: true };
      if (list === 'due') lists.scheduleMedications.push({ ...order.medication, ...row });
      else if (list === 'missed') lists.missedMedications.push({ ...row, Is_Missed: true });
      else if (list === 'held') lists.heldMedications.push({ ...row, Is_Held: true, isLastActionheld: false });
      continue;
    }
    const list = listOfDose(dose, order, frame);
    if (list === 'missed') lists.missedMedications.push({ ...dose, Is_Missed: true });
    else if (list === 'held') {
      lists.heldMedications.push({ ...dose, Is_Held: true, isLastActionheld: isRefusalLast(dose) });
    } else if (list && dose.On_Hold) lists.holdMedications.push(withRecordFields(dose, order));
    else if (list === 'due') due.push(dose);
    else if (list === 'future') lists.futureMedications.push(withRecordFields(dose, order));
  }
  lists.scheduleMedications.push(...finishDue(due, orders));
  lists.resultDueMedications = getResultDueWithColour(
    waiting,
    timeFrame.selectedCommunitySetting,
    timeFrame.communityCurrentDT,
  );
  return lists;
}

/** Counts the as-needed doses of each resident whose result is due now (`blackCnt`) or overdue (`redCnt`). */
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

/** Returns a random suffix that makes a row's ID unique on the screen. */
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

/** Builds the screen's rows for one list. Leaves out doses that don't belong in it anymore. */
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
      // Use the order's current name, which includes the strength, because the office may have changed it since the
      // dose was scheduled. A poured dose keeps its name, because the cup contains the old strength.
      const name = !isReadyInCup(row) && order?.Medication;
      row.Medication_Detail = { ...order, ...row, ...(name && { Medication: name }) };
      row.Medication_Label = medicationLabel(row.Medication_Detail, referenceTime);
      return row;
    });
}

/**
 * Returns what this provider has recorded: the scheduled doses of the shift, and other scheduled doses recorded during
 * it. Such doses exist because a time range can begin before the shift, and the next shift's first doses are due before
 * this one ends. Here, the medication's fields override the dose's.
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
      // A caregiver can only record a dose on hold if it was in its cup.
      (!dose.On_Hold || Boolean(dose.Poured_When)) &&
      !dose.PRN &&
      (isOfShift || (recorded >= start && recorded <= end));
    if (!isListed) return [];
    const order = medications.get(Number(dose.Res_Med_ID));
    // If the office has changed the order since, show the name under which the dose was recorded. The label "Updated"
    // would make that old name look like the new one.
    const isOldName = dose.Medication && dose.Medication !== order?.Medication;
    const old = { Medication: dose.Medication ?? '', Most_Recent_KeyFieldUpdate_When: '' };
    return [{ ...dose, ...order, ...(isOldName && old) }];
  });
}

/** Returns the medications whose prescription ended between two times, inclusive. */
export function getRecentDcList(from: string, to: string, resident: Residing): Medication[] {
  const [start, end] = [readWall(from), readWall(to)];
  return rowsOf(resident.Res_Medications).filter(({ Prescription_EndDT: ended }) => {
    const time = readWall(ended);
    return time >= start && time <= end;
  });
}

/**
 * Whether to show the last pass. If it is less than a day old, it is shown only if its dose is stored on this device.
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
