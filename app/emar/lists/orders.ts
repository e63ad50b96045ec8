import { addDays } from '../../shell/dateFormat';
import type { Delivery, Medication, MedicationDetail, MedPassItem } from '../types';
import { readWall, startOfDay } from '../../shell/wallClock';

/** A resident's doses and orders. */
export interface Residing<Dose = Delivery, Order = Medication> {
  MedDelivery?: readonly Dose[] | Readonly<Record<string, Dose>>;
  Res_Medications?: readonly Order[] | Readonly<Record<string, Order>>;
}

/** Returns a resident's rows as an array. They can also be stored as an object with indexes as keys. */
export function rowsOf<Row>(rows: readonly Row[] | Readonly<Record<string, Row>> | null | undefined): Row[] {
  return Object.values(rows ?? {});
}

/** Indexes medications by `Res_Med_ID`. If several have the same ID, the first one wins. */
export function medicationsById<Row extends Pick<Medication, 'Res_Med_ID'>>(
  medications: readonly Row[],
): ReadonlyMap<number, Row> {
  const byId = new Map<number, Row>();
  for (const medication of medications) {
    const id = Number(medication.Res_Med_ID);
    if (!byId.has(id)) byId.set(id, medication);
  }
  return byId;
}

/** Merges a row with its medication. The row's fields take precedence. */
export function mapMedDelItemToResMed(
  medications: ReadonlyMap<number, Medication>,
  row: MedPassItem,
): MedicationDetail {
  return { ...medications.get(Number(row.Res_Med_ID)), ...row };
}

export function mapResMedToList(
  medications: readonly Medication[],
  rows: readonly MedPassItem[] | null | undefined,
): MedicationDetail[] {
  const byId = medicationsById(medications);
  return (rows ?? []).map((row) => mapMedDelItemToResMed(byId, row));
}

type Ending = Pick<Medication, 'Prescription_End_Date' | 'Prescription_End_Time'>;

/** Parses an order's time, which the server sends in several formats: "09:00 AM", "09:00AM", "14:00 PM". */
function orderTime(date: string, time: string): number | undefined {
  const digits = time.replace(/[^\d:]/g, '');
  const letters = time.replace(/[^A-Za-z]/g, '');
  if (digits === '') return undefined;
  return [time, `${digits}:00 ${letters}`, time.trim().split(' ')[0] ?? '', `${digits}:00`]
    .map((clock) => readWall(`${date} ${clock}`).getTime())
    .find((moment) => !Number.isNaN(moment));
}

/** Returns when an order ends. If the time is missing or invalid, the order ends at the end of the day. */
export function prescriptionEnd(medication: Ending): number | undefined {
  const { Prescription_End_Date: date, Prescription_End_Time: time } = medication;
  if (!date) return undefined;
  const end = time && orderTime(date, time);
  if (end) return end;
  const dayAfter = addDays(startOfDay(readWall(date)), 1, 'utc').getTime();
  return Number.isNaN(dayAfter) ? undefined : dayAfter;
}

type Beginning = Pick<Medication, 'Effective_Date' | 'Effective_Time'>;

export function prescriptionStart({ Effective_Date: date, Effective_Time: time }: Beginning): number | undefined {
  if (!date) return undefined;
  const day = readWall(date).getTime();
  return (time && orderTime(date, time)) || (Number.isNaN(day) ? undefined : day);
}

/** Whether an order is still running at the given time. Without a valid end date, it always is. */
export function isPrescriptionRunning(medication: Ending, now: Date): boolean {
  const end = prescriptionEnd(medication);
  return end === undefined || end > now.getTime();
}

/** Whether this provider may give doses of an order. It must be approved, and not be passed by other providers. */
export function isToBeGiven(order: Pick<Medication, 'TV_Waiting_Approval' | 'Is_Passed_Elsewhere'>): boolean {
  return !order.TV_Waiting_Approval && !order.Is_Passed_Elsewhere;
}
