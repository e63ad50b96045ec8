import { CONFIG } from '../../shell/constants';
import type { Medication } from '../types';
import { prescriptionStart } from './orders';
import { MINUTE } from '../../shell/dateFormat';
import { communityNow, dateOfWhen, deviceNow, startOfDay } from '../../shell/wallClock';

const HOUR = 60 * MINUTE;

type LabelFields = Pick<
  Medication,
  'Medication' | 'Effective_Date' | 'Effective_Time' | 'Most_Recent_KeyFieldUpdate_When'
>;

/**
 * Returns the time to measure a label's age from: when the community was selected or, by default, the device's time.
 */
function labelReference(referenceTime: string | null | undefined): Date {
  return referenceTime ? communityNow({ communityDT: referenceTime }) : deviceNow();
}

/**
 * Whether `time` is less than `MEDICAL_DURATION` hours ago, or in the future. A difference of less than half an hour is
 * rounded to 0 and doesn't count.
 */
function isWithinLabelTime(time: Date, referenceTime: string | null | undefined): boolean {
  const minutes = (date: Date): number => Math.floor(date.getTime() / MINUTE);
  const hours = Math.round(((minutes(labelReference(referenceTime)) - minutes(time)) * MINUTE) / HOUR);
  return hours !== 0 && hours < CONFIG.MEDICAL_DURATION;
}

export function isMedicationNew(medication: LabelFields, referenceTime?: string | null): boolean {
  const start = medication.Effective_Time ? prescriptionStart(medication) : undefined;
  return start !== undefined && isWithinLabelTime(new Date(start), referenceTime);
}

/** Whether a key field of the order was changed recently, measured from the start of the day of the change. */
export function isMedicationUpdated(keyFieldUpdateWhen: string | undefined, referenceTime?: string | null): boolean {
  const minutes = Number(keyFieldUpdateWhen);
  return Boolean(minutes) && isWithinLabelTime(startOfDay(dateOfWhen(minutes)), referenceTime);
}

export function labelPrefix(medication: LabelFields, referenceTime?: string | null): '' | 'NEW ' | 'Updated ' {
  if (isMedicationNew(medication, referenceTime)) return 'NEW ';
  return isMedicationUpdated(medication.Most_Recent_KeyFieldUpdate_When, referenceTime) ? 'Updated ' : '';
}

export function medicationLabel(medication: LabelFields, referenceTime?: string | null): string {
  return labelPrefix(medication, referenceTime) + (medication.Medication ?? '');
}
