import type { MedPassItem, VitalKey } from '../../emar/types';
import { getActiveRecordItem, isMedicationSpecific, itemOf } from '../../emar/writers/recordItems';
import { MAX_SPECIAL_VALUES, SPECIAL_CONDITION } from '../../shell/texts/recordItemTexts';
import type { ItemKey } from '../types';

/** Describes how a record item is entered, and which special condition depends on it. */
export interface RecordField {
  title: string;
  /** Longer input is cut off without a message. With a length of 2, a typed 110 would become 11. */
  maxLength: number;
  /** Name of the item in an order's special conditions. */
  specialCondition?: (typeof SPECIAL_CONDITION)[keyof typeof SPECIAL_CONDITION];
  /** Upper limit to use for a range that has none. */
  openEnd?: number;
}

/** The items with a text field. All others are selected from a list. */
export type FieldKey = Exclude<ItemKey, 'Bowel_Movement'> | 'Amount' | 'Other' | 'Other_2';

const PRESSURE = {
  maxLength: 3,
  specialCondition: SPECIAL_CONDITION.BLOOD_PRESSURE,
  openEnd: 99_999,
};

export const RECORD_FIELDS: Readonly<Record<VitalKey, Required<RecordField>> & Record<FieldKey, RecordField>> = {
  Blood_Pressure_Systolic: { title: 'Blood Pressure', ...PRESSURE },
  Blood_Pressure_Diastolic: { title: 'Blood Pressure', ...PRESSURE },
  Blood_Sugar: {
    title: 'Blood Sugar',
    maxLength: 4,
    specialCondition: SPECIAL_CONDITION.BLOOD_SUGAR,
    openEnd: MAX_SPECIAL_VALUES.BLOOD_SUGAR,
  },
  Height: { title: 'Height', maxLength: 4 },
  INR: {
    title: 'INR',
    maxLength: 6,
    specialCondition: SPECIAL_CONDITION.INR,
    openEnd: MAX_SPECIAL_VALUES.INR,
  },
  Intake: {
    title: 'Intake',
    maxLength: 20,
    specialCondition: SPECIAL_CONDITION.INTAKE,
    openEnd: MAX_SPECIAL_VALUES.INTAKE,
  },
  Meal_Intake: {
    title: 'Meal Intake',
    maxLength: 3,
    specialCondition: SPECIAL_CONDITION.MEAL_INTAKE,
    openEnd: MAX_SPECIAL_VALUES.MEAL_INTAKE,
  },
  O2_Saturation: {
    title: 'O2 Saturation',
    maxLength: 3,
    specialCondition: SPECIAL_CONDITION.O2_SATURATION,
    openEnd: MAX_SPECIAL_VALUES.O2_SATURATION,
  },
  Output: {
    title: 'Output',
    maxLength: 20,
    specialCondition: SPECIAL_CONDITION.OUTPUT,
    openEnd: MAX_SPECIAL_VALUES.OUTPUT,
  },
  Pain_Scale: {
    title: 'Pain',
    maxLength: 2,
    specialCondition: SPECIAL_CONDITION.PAIN_SCALE,
    openEnd: MAX_SPECIAL_VALUES.PAIN_SCALE,
  },
  Pulse: {
    title: 'Pulse',
    maxLength: 3,
    specialCondition: SPECIAL_CONDITION.PULSE,
    openEnd: MAX_SPECIAL_VALUES.PULSE,
  },
  Respiration: {
    title: 'Respiration',
    maxLength: 2,
    specialCondition: SPECIAL_CONDITION.RESPIRATION,
    openEnd: MAX_SPECIAL_VALUES.RESPIRATION,
  },
  Temperature: {
    title: 'Temperature',
    maxLength: 5,
    specialCondition: SPECIAL_CONDITION.TEMPERATURE,
    // Higher than any body temperature, but below 986. Otherwise 98.6 typed without its point would count as a fever.
    openEnd: 120,
  },
  Weight: {
    title: 'Weight',
    maxLength: 6,
    specialCondition: SPECIAL_CONDITION.WEIGHT,
    openEnd: MAX_SPECIAL_VALUES.WEIGHT,
  },
  Amount: { title: 'Amount', maxLength: 30 },
  Other: { title: '', maxLength: 20 },
  Other_2: { title: '', maxLength: 20 },
};

/**
 * Returns the items that are typed once for all selected doses, in the order of the form. Blood pressure counts as two
 * items.
 */
export function sharedItemsOf({ Medication_Detail }: MedPassItem): ItemKey[] {
  return getActiveRecordItem(Medication_Detail).flatMap((flag) => {
    if (isMedicationSpecific(flag)) return [];
    return flag === 'Record_Blood_Pressure' ? ['Blood_Pressure_Systolic', 'Blood_Pressure_Diastolic'] : [itemOf(flag)];
  });
}

/** Returns the items that are typed for this dose only. */
export function specificItemsOf({ Medication_Detail }: MedPassItem) {
  return getActiveRecordItem(Medication_Detail).filter(isMedicationSpecific).map(itemOf);
}

/**
 * Whether an order's special conditions can depend on this item. An old value must not decide about a dose, so the form
 * is only prefilled with values of the last 15 minutes.
 */
export function canDecide(key: ItemKey): key is VitalKey {
  return key !== 'Height' && key !== 'Bowel_Movement';
}
