import {
  isPrescriptionRunning,
  isToBeGiven,
  mapMedDelItemToResMed,
  medicationsById,
  prescriptionStart,
} from './orders';
import { isOnHold } from './holds';
import { medicationLabel } from './medicationLabel';
import { uniqueRowId } from './medicationLists';
import type { Medication, MedicationDetail, MedPassItem } from '../types';
import { MINUTE } from '../../shell/dateFormat';
import { readWall } from '../../shell/wallClock';

const DAY = 24 * 60 * MINUTE;

const toTheMinute = (text: string | null | undefined): number => Math.floor(readWall(text).getTime() / MINUTE) * MINUTE;

/** Whether an as-needed dose is still waiting for its result, which it does for a day after it was given. */
export function checkPrnResultWaiting(row: MedPassItem, now: string): boolean {
  const isWaiting = row.WaitingResults || (Boolean(row.PRN_Reason_Given) && row.Given && !row.PRN_Results);
  return isWaiting === true && toTheMinute(now) - toTheMinute(row.Given_or_Recorded_DT) <= DAY;
}

/** Stricter version of `checkPrnResultWaiting`, for the count in the header and the result button of a row. */
export function checkPrnResultWaitingTimestamp(row: MedPassItem, now: string): boolean {
  const isWaiting = row.WaitingResults && row.Given && !row.PRN_Results;
  return Boolean(isWaiting) && toTheMinute(now) - toTheMinute(row.Given_or_Recorded_DT) < DAY;
}

function canBeGiven(row: MedPassItem, now: Date): boolean {
  const hasBegun = (prescriptionStart(row) ?? 0) <= now.getTime();
  return isToBeGiven(row) && hasBegun && isPrescriptionRunning(row, now) && !isOnHold(row, now);
}

/**
 * Whether to show a medication in the as-needed list. If it can't be given now, it is shown only while a dose is
 * waiting for its result. Tapping it then asks for that result.
 */
export function isOffered(row: MedPassItem, now: string): boolean {
  return checkPrnResultWaitingTimestamp(row, now) || canBeGiven(row, readWall(now));
}

/** Builds the rows of the as-needed list, each with the medication's latest dose. */
export function filterPrnList(
  medications: readonly Medication[],
  now: string,
  prnDeliveries: readonly MedPassItem[],
  referenceTime: string | undefined,
): MedPassItem[] {
  const latest = new Map<number, MedPassItem>();
  const newestFirst = [...prnDeliveries].sort(
    (left, right) => toTheMinute(right.Given_or_Recorded_DT) - toTheMinute(left.Given_or_Recorded_DT) || 0,
  );
  for (const dose of newestFirst) {
    const id = Number(dose.Res_Med_ID);
    if (!latest.has(id)) latest.set(id, dose);
  }
  const bare: MedPassItem[] = [];
  const withDose: MedPassItem[] = [];
  for (const medication of medications) {
    const id = Number(medication.Res_Med_ID);
    const dose = latest.get(id);
    if (!dose && !medication.PRN_Scheduled) continue;
    if (!isOffered({ ...dose, ...medication }, now)) continue;
    const Medication_Detail: MedicationDetail = { ...medication };
    (dose ? withDose : bare).push({
      ...dose,
      ...medication,
      Is_Prn: true,
      Unique_Id: uniqueRowId('Prn', medication),
      Medication_Detail,
      Medication_Label: medicationLabel(Medication_Detail, referenceTime),
    });
    latest.delete(id);
  }
  return [...bare, ...withDose];
}

/** Returns the as-needed doses given since `from`. */
export function filterRecentPrn(
  deliveries: readonly MedPassItem[] | null | undefined,
  from: string,
  medications: readonly Medication[],
  referenceTime: string | undefined,
): MedPassItem[] {
  if (!from) return [];
  const start = readWall(from);
  const byId = medicationsById(medications);
  return (deliveries ?? [])
    .filter((dose) => dose.Given && dose.PRN && readWall(dose.Given_or_Recorded_DT) >= start)
    .map((dose) => {
      const Medication_Detail = mapMedDelItemToResMed(byId, dose);
      return { ...dose, Medication_Detail, Medication_Label: medicationLabel(Medication_Detail, referenceTime) };
    });
}
