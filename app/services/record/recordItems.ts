import type { VitalsRow } from '../../database/types/servicesTypes';
import type { RECORD_ITEM_VALIDATION_MESSAGE } from '../../shell/texts/servicesTexts';
import type { ItemFlag, ServiceRecord } from '../servicesContracts';

/** "red" marks a missing or invalid value. */
export type FieldColor = 'red' | 'black';
type Rule = (text: string) => boolean;

const length =
  (longest: number): Rule =>
  (text) =>
    text.length >= 1 && text.length <= longest;
const trimmed =
  (rule: Rule): Rule =>
  (text) =>
    rule(text.trim());
const digits =
  (most: number): Rule =>
  (text) =>
    text.length <= most && /^\d+$/.test(text);
/** Allows up to one decimal place. */
const number =
  (longest: number): Rule =>
  (text) =>
    text.length <= longest && /^\d+(\.\d?)?$/.test(text);
const percentage: Rule = (text) => /^\d+$/.test(text) && Number(text) <= 100;
const chosen: Rule = (text) => text !== '';

function bloodPressure(text: string): boolean {
  const [, systolic, diastolic] = /^(\d{2,4})\/(\d{2,4})$/.exec(text) ?? [];
  return Number(systolic) > Number(diastolic);
}

const colorBy =
  (rule: Rule) =>
  (text: string): FieldColor =>
    rule(text) ? 'black' : 'red';

const getBloodPressureInputBoxColor = colorBy(bloodPressure);
const getPulseInputBoxColor = colorBy(digits(3));
const getRespirationInputBoxColor = colorBy(digits(2));
const getTemperatureInputBoxColor = colorBy(number(5));
const getBloodSugarInputBoxColor = colorBy(trimmed(length(4)));
/** Also validates the oxygen saturation. */
const getMealIntakeInputBoxColor = colorBy((text) => digits(3)(text) && percentage(text));
const getAmountInputBoxColor = colorBy(trimmed(length(30)));
const getWeightInputBoxColor = colorBy(number(6));
const getHeightInputBoxColor = colorBy(number(4));
const getIntakInputBoxColor = colorBy(trimmed(length(20)));
/** Also validates the output and the two "Other" items, with a limit of 20 characters. */
const getINRInputBoxColor = (text: string, longest = 6): FieldColor => colorBy(trimmed(length(longest)))(text);
const otherColor = (text: string): FieldColor => getINRInputBoxColor(text, 20);

type NumberField = 'Record_Weight' | 'Record_Height';
type TextField =
  | Exclude<
      ItemFlag,
      NumberField | 'Record_Bowel_Movement' | 'Record_INR' | 'Record_Intake' | 'Record_Meal_Intake' | 'Record_Output'
    >
  | 'Bowel_Movement'
  | 'INR'
  | 'Intake'
  | 'Meal_Intake'
  | 'Output'
  | 'Record_Other_Data'
  | 'Record_Other2_Data';

export interface RecordItem {
  /** Field with which a plan or service type asks for the item. For the two "Other" items, it contains their label. */
  flag: ItemFlag | 'Record_Other_Name' | 'Record_Other2_Name';
  /** Field that contains the item's value, both in the form and in the stored service. */
  field: NumberField | TextField;
  /** Field for the value among the resident's vital signs. Null if the item isn't a vital sign. */
  vital: keyof VitalsRow | null;
  /** Empty for the two "Other" items, whose label is in the field named by `flag`. */
  label: string;
  /** Kind of input. "digits" and "text" are text fields with different keyboards. The others have own components. */
  entry: 'pressure' | 'site' | 'bowelMovement' | 'digits' | 'text';
  /** Longer input is cut off without a message. */
  maxLength?: number;
  tip: keyof typeof RECORD_ITEM_VALIDATION_MESSAGE;
  isValid: Rule;
  colorOf?: (text: string) => FieldColor;
}

/** All items that a service can ask the caregiver to record, in the order in which forms show them. */
export const RECORD_ITEMS: readonly RecordItem[] = [
  {
    flag: 'Record_Blood_Pressure',
    field: 'Record_Blood_Pressure',
    vital: 'Record_Blood_Pressure',
    label: 'B/P',
    entry: 'pressure',
    maxLength: 3,
    tip: 'Blood_Pressure_MESSAGE',
    isValid: bloodPressure,
    colorOf: getBloodPressureInputBoxColor,
  },
  {
    flag: 'Record_Pulse',
    field: 'Record_Pulse',
    vital: 'Pulse',
    label: 'Pulse',
    entry: 'digits',
    maxLength: 3,
    tip: 'Pulse_MESSAGE',
    isValid: digits(3),
    colorOf: getPulseInputBoxColor,
  },
  {
    flag: 'Record_Respiration',
    field: 'Record_Respiration',
    vital: 'Respiration',
    label: 'Resp',
    entry: 'digits',
    maxLength: 2,
    tip: 'Respiration_MESSAGE',
    isValid: digits(2),
    colorOf: getRespirationInputBoxColor,
  },
  {
    flag: 'Record_Temperature',
    field: 'Record_Temperature',
    vital: 'Temperature',
    label: 'Temp',
    entry: 'digits',
    maxLength: 5,
    tip: 'Temperature_MESSAGE',
    isValid: number(5),
    colorOf: getTemperatureInputBoxColor,
  },
  {
    flag: 'Record_Blood_Sugar',
    field: 'Record_Blood_Sugar',
    vital: 'Blood_Sugar',
    label: 'B/S',
    entry: 'digits',
    maxLength: 4,
    tip: 'Blood_Sugar_MESSAGE',
    isValid: length(4),
    colorOf: getBloodSugarInputBoxColor,
  },
  {
    flag: 'Record_O2_Saturation',
    field: 'Record_O2_Saturation',
    vital: 'O2_Saturation',
    label: '02 Sat',
    entry: 'digits',
    maxLength: 3,
    tip: 'O2_Saturation_MESSAGE',
    isValid: percentage,
    colorOf: getMealIntakeInputBoxColor,
  },
  {
    flag: 'Record_Site',
    field: 'Record_Site',
    vital: null,
    label: 'Site',
    entry: 'site',
    tip: 'Site_MESSAGE',
    isValid: chosen,
  },
  {
    flag: 'Record_Amount',
    field: 'Record_Amount',
    vital: null,
    label: 'Amount',
    entry: 'text',
    maxLength: 30,
    tip: 'Amount_MESSAGE',
    isValid: trimmed(length(30)),
    colorOf: getAmountInputBoxColor,
  },
  {
    flag: 'Record_Weight',
    field: 'Record_Weight',
    vital: 'Weight',
    label: 'Weight',
    entry: 'digits',
    maxLength: 6,
    tip: 'Weight_MESSAGE',
    isValid: number(6),
    colorOf: getWeightInputBoxColor,
  },
  {
    flag: 'Record_Bowel_Movement',
    field: 'Bowel_Movement',
    vital: 'Bowel_Movement',
    label: 'BM',
    entry: 'bowelMovement',
    tip: 'Bowel_Movement_MESSAGE',
    isValid: chosen,
  },
  {
    flag: 'Record_Height',
    field: 'Record_Height',
    vital: 'Height',
    label: 'Height',
    entry: 'digits',
    maxLength: 4,
    tip: 'Height_Default_MESSAGE',
    isValid: number(4),
    colorOf: getHeightInputBoxColor,
  },
  {
    flag: 'Record_INR',
    field: 'INR',
    vital: 'INR',
    label: 'INR',
    entry: 'digits',
    maxLength: 6,
    tip: 'INR_MESSAGE',
    isValid: length(6),
    colorOf: getINRInputBoxColor,
  },
  {
    flag: 'Record_Intake',
    field: 'Intake',
    vital: 'Intake',
    label: 'Intake',
    entry: 'digits',
    maxLength: 20,
    tip: 'Intake_MESSAGE',
    isValid: length(20),
    colorOf: getIntakInputBoxColor,
  },
  {
    flag: 'Record_Meal_Intake',
    field: 'Meal_Intake',
    vital: 'Meal_Intake',
    label: 'Meal Intake',
    entry: 'digits',
    maxLength: 3,
    tip: 'Meal_Intake_MESSAGE',
    isValid: percentage,
    colorOf: getMealIntakeInputBoxColor,
  },
  {
    flag: 'Record_Output',
    field: 'Output',
    vital: 'Output',
    label: 'Output',
    entry: 'digits',
    maxLength: 20,
    tip: 'Output_MESSAGE',
    isValid: length(20),
    colorOf: otherColor,
  },
  {
    flag: 'Record_Other_Name',
    field: 'Record_Other_Data',
    vital: null,
    label: '',
    entry: 'text',
    maxLength: 20,
    tip: 'Other_MESSAGE',
    isValid: trimmed(length(20)),
    colorOf: otherColor,
  },
  {
    flag: 'Record_Other2_Name',
    field: 'Record_Other2_Data',
    vital: null,
    label: '',
    entry: 'text',
    maxLength: 20,
    tip: 'Other_MESSAGE',
    isValid: trimmed(length(20)),
    colorOf: otherColor,
  },
];

type FormRecord = Partial<ServiceRecord>;

/** Returns the record items that the form shows. */
export function shownRecordItems(record: FormRecord): RecordItem[] {
  return RECORD_ITEMS.filter(({ flag }) => record[`isVisible_${flag}`] === true);
}

export function labelOf({ label, flag }: RecordItem, record: FormRecord): string {
  return label || (record[flag as 'Record_Other_Name'] ?? '');
}

/** Converts a stored value to the text of its field. Stored numbers are 0 if there is no value. */
export function textOf(value: unknown): string {
  if (typeof value === 'number') return value === 0 ? '' : String(value);
  return typeof value === 'string' ? value : '';
}

/** Returns the values of the visible record items, with invalid ones replaced by an empty string. */
export function validRecordItems(record: FormRecord): FormRecord {
  return Object.fromEntries(
    shownRecordItems(record).map(({ field, isValid }) => [field, isValid(textOf(record[field])) ? record[field] : '']),
  );
}

/** Whether every visible record item has a valid value. Skips wheel items whose field is missing from the record. */
export function areFormFieldsValid(record: FormRecord): boolean {
  return shownRecordItems(record).every(({ field, entry, isValid }) => {
    const isChoice = entry === 'site' || entry === 'bowelMovement';
    return (isChoice && record[field] === undefined) || isValid(textOf(record[field]));
  });
}

/**
 * Builds the initial state of a form: which record items are visible, their labels, and their existing values. An item
 * is visible if its flag is true or it already has a value. An "Other" item is visible if it has a label.
 */
export function startRecordItems(asked: Readonly<Record<string, unknown>>): FormRecord {
  const fields = RECORD_ITEMS.flatMap(({ flag, field, label, entry }) => {
    const isNamed = label === '';
    const value = textOf(asked[field]) || (isNamed ? '' : textOf(asked[flag]));
    const isShown = isNamed
      ? textOf(asked[flag]) !== ''
      : asked[flag] === true || value !== '' || asked[`isVisible_${flag}`] === true;
    return [
      [`isVisible_${flag}`, isShown],
      [field, entry === 'text' ? value.trim() : value],
      ...(isNamed ? [[flag, textOf(asked[flag])]] : []),
    ];
  });
  return Object.fromEntries(fields) as FormRecord;
}

/** Overwrites all record items of a service with empty values. */
export const NO_RECORD_ITEMS = Object.fromEntries(
  RECORD_ITEMS.map(({ field }) => [field, field === 'Record_Weight' || field === 'Record_Height' ? 0 : '']),
) as FormRecord;
