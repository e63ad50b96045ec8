import type { VitalsRow } from '../../database/types/servicesTypes';
import type { RECORD_ITEM_VALIDATION_MESSAGE } from '../../shell/texts/servicesTexts';
import type { ItemFlag, ServiceRecord } from '../servicesContracts';

/** "red" marks a value that is still missing or can't be right. */
export type FieldColour = 'red' | 'black';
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
/** One digit may stand behind the point. */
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

const colourBy =
  (rule: Rule) =>
  (text: string): FieldColour =>
    rule(text) ? 'black' : 'red';

const getBloodPressureInputBoxColor = colourBy(bloodPressure);
const getPulseInputBoxColor = colourBy(digits(3));
const getRespirationInputBoxColor = colourBy(digits(2));
const getTemperatureInputBoxColor = colourBy(number(5));
const getBloodSugarInputBoxColor = colourBy(trimmed(length(4)));
/** Also for the oxygen saturation. */
const getMealIntakeInputBoxColor = colourBy((text) => digits(3)(text) && percentage(text));
const getAmountInputBoxColor = colourBy(trimmed(length(30)));
const getWeightInputBoxColor = colourBy(number(6));
const getHeightInputBoxColor = colourBy(number(4));
const getIntakInputBoxColor = colourBy(trimmed(length(20)));
/** Also, with 20 characters, for the output and the two other items. */
const getINRInputBoxColor = (text: string, longest = 6): FieldColour => colourBy(trimmed(length(longest)))(text);
const otherColour = (text: string): FieldColour => getINRInputBoxColor(text, 20);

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
  /** What a plan or a service type asks by; the two other items are asked for by their labels. */
  flag: ItemFlag | 'Record_Other_Name' | 'Record_Other2_Name';
  /** Where its value stands, on the form and in the stored service. */
  field: NumberField | TextField;
  /** Where its value stands among the resident's vital signs, if it is one. */
  vital?: keyof VitalsRow;
  /** Empty where the plan names the item: the label is the flag's text then. */
  label: string;
  /** "digits" and "text" are the keyboards of plain fields; the others have fields of their own. */
  entry: 'pressure' | 'site' | 'bowelMovement' | 'digits' | 'text';
  maxLength?: number;
  tip: keyof typeof RECORD_ITEM_VALIDATION_MESSAGE;
  isValid: Rule;
  colourOf?: (text: string) => FieldColour;
}

/** Everything that a service can ask to be measured or noted, in the order of the forms. */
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
    colourOf: getBloodPressureInputBoxColor,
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
    colourOf: getPulseInputBoxColor,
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
    colourOf: getRespirationInputBoxColor,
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
    colourOf: getTemperatureInputBoxColor,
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
    colourOf: getBloodSugarInputBoxColor,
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
    colourOf: getMealIntakeInputBoxColor,
  },
  {
    flag: 'Record_Site',
    field: 'Record_Site',
    label: 'Site',
    entry: 'site',
    tip: 'Site_MESSAGE',
    isValid: chosen,
  },
  {
    flag: 'Record_Amount',
    field: 'Record_Amount',
    label: 'Amount',
    entry: 'text',
    maxLength: 30,
    tip: 'Amount_MESSAGE',
    isValid: trimmed(length(30)),
    colourOf: getAmountInputBoxColor,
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
    colourOf: getWeightInputBoxColor,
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
    colourOf: getHeightInputBoxColor,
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
    colourOf: getINRInputBoxColor,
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
    colourOf: getIntakInputBoxColor,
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
    colourOf: getMealIntakeInputBoxColor,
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
    colourOf: otherColour,
  },
  {
    flag: 'Record_Other_Name',
    field: 'Record_Other_Data',
    label: '',
    entry: 'text',
    maxLength: 20,
    tip: 'Other_MESSAGE',
    isValid: trimmed(length(20)),
    colourOf: otherColour,
  },
  {
    flag: 'Record_Other2_Name',
    field: 'Record_Other2_Data',
    label: '',
    entry: 'text',
    maxLength: 20,
    tip: 'Other_MESSAGE',
    isValid: trimmed(length(20)),
    colourOf: otherColour,
  },
];

type FormRecord = Partial<ServiceRecord>;

/** The record items that a form shows. */
export function shownRecordItems(record: FormRecord): RecordItem[] {
  return RECORD_ITEMS.filter(({ flag }) => record[`isVisible_${flag}`] === true);
}

export function labelOf({ label, flag }: RecordItem, record: FormRecord): string {
  return label || (record[flag as 'Record_Other_Name'] ?? '');
}

/** A value as its field shows it; numbers come from stored services, where 0 is none. */
export function textOf(value: unknown): string {
  if (typeof value === 'number') return value === 0 ? '' : String(value);
  return typeof value === 'string' ? value : '';
}

/** The values of the shown record items, without those that can't be right. */
export function validRecordItems(record: FormRecord): FormRecord {
  return Object.fromEntries(
    shownRecordItems(record).map(({ field, isValid }) => [field, isValid(textOf(record[field])) ? record[field] : '']),
  );
}

/** Whether every shown record item has a value that can be right. A choice that was never opened holds nothing up. */
export function areFormFieldsValid(record: FormRecord): boolean {
  return shownRecordItems(record).every(({ field, entry, isValid }) => {
    const isChoice = entry === 'site' || entry === 'bowelMovement';
    return (isChoice && record[field] === undefined) || isValid(textOf(record[field]));
  });
}

/**
 * What a form starts with: which record items it shows, their labels and the values they have already. True asks for an
 * item, and a value that was recorded shows it again.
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

/** What a cancelled service keeps of its record items: nothing. */
export const NO_RECORD_ITEMS = Object.fromEntries(
  RECORD_ITEMS.map(({ field }) => [field, field === 'Record_Weight' || field === 'Record_Height' ? 0 : '']),
) as FormRecord;
