import { addDays } from '../../shell/dateFormat';
import type { Delivery, Medication, MedicationDetail, MedPassItem } from '../types';
import { readWall, startOfDay } from '../../shell/wallClock';

/** A resident with doses and the orders behind them. */
export interface Residing<Dose = Delivery, Order = Medication> {
  MedDelivery?: readonly Dose[] | Readonly<Record<string, Dose>>;
  Res_Medications?: readonly Order[] | Readonly<Record<string, Order>>;
}

/** Rows that hang on a resident come as a list or as a record by position. */
export function rowsOf<Row>(rows: readonly Row[] | Readonly<Record<string, Row>> | null | undefined): Row[] {
  return Object.values(rows ?? {});
}

/** Medications by their number; of several with one number the first counts. */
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

/** The row's medication overlaid by its own fields. */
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

/** An end without a time of day is the end of that day. */
export function prescriptionEnd(medication: Ending): number | undefined {
  const { Prescription_End_Date: date, Prescription_End_Time: time } = medication;
  if (!date) return undefined;
  if (time) return readWall(`${date} ${time}`).getTime();
  const dayAfter = addDays(startOfDay(readWall(date)), 1, 'utc').getTime();
  return Number.isNaN(dayAfter) ? undefined : dayAfter;
}

/** Whether an order still runs at a time. Without an end it does; with one that can't be read it doesn't. */
export function isPrescriptionRunning(medication: Ending, now: Date): boolean {
  const end = prescriptionEnd(medication);
  return end === undefined || end > now.getTime();
}
