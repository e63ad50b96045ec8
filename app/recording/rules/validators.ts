import { type CommunitySettings, settingNumber } from '../../emar/types';
import { isSameCode } from '../../shell/commonUtils';
import { REGEX, VALIDATION_MSG } from '../../shell/texts/recordItemTexts';
import type { FieldKey } from './recordFields';

export const isWholeNumber = (text: string): boolean => /^\d+$/.test(text.trim());

/** Returns the highest pain value. Without a setting, it is 5, like on the legend that the caregiver sees. */
const painMaximum = (settings: CommunitySettings): number => settingNumber(settings.EMAR_PainScale) || 5;

function unitOf(
  key: 'Height' | 'Weight',
  { Height_Measure_Units: height, Weight_Measure_Units: weight }: CommunitySettings,
) {
  if (key === 'Height') return isSameCode(height, 'in') ? 'inches' : 'centimeters';
  return isSameCode(weight, 'lbs') ? 'Pounds' : 'Kilograms';
}

/** Returns the help text of a field, which is also the error message for an invalid value. */
export function getValidationMsg(key: FieldKey, settings: CommunitySettings): string {
  if (key === 'Height' || key === 'Weight') return `${VALIDATION_MSG[key]}${unitOf(key, settings)}.`;
  if (key === 'Pain_Scale') return `${VALIDATION_MSG.Pain_Scale}${painMaximum(settings)}.`;
  return VALIDATION_MSG[key];
}

function isTemperature(text: string): boolean {
  const least = text.includes('.') ? 9.99 : 0;
  return /^\d{2,3}(\.\d?)?$/.test(text.trim()) && Number(text) > least;
}

const isShortNumber = (length: number) => (text: string) => text.length <= length && isWholeNumber(text);
const isWithin = (text: string, most: number): boolean => isWholeNumber(text) && Number(text) <= most;
const isPercentage = (text: string): boolean => isWithin(text, 100);
const isShortText = (length: number) => (text: string) => text.length <= length && !text.includes('.');

/** The items that are checked one by one. For blood pressure, use `validateBP`. */
type CheckedKey = Exclude<FieldKey, 'Blood_Pressure_Systolic' | 'Blood_Pressure_Diastolic'>;

/** Validates non-empty values. */
const IS_VALID: Readonly<Record<CheckedKey, (text: string, settings: CommunitySettings) => boolean>> = {
  Blood_Sugar: isShortNumber(4),
  Height: isShortNumber(4),
  Intake: isShortNumber(20),
  Output: isShortNumber(20),
  Pulse: isShortNumber(3),
  Respiration: isShortNumber(2),
  Meal_Intake: isPercentage,
  O2_Saturation: isPercentage,
  Pain_Scale: (text, settings) => isWithin(text, painMaximum(settings)),
  Temperature: isTemperature,
  Weight: (text) => REGEX.WEIGHT_REGEX.test(text),
  INR: (text) => text.length <= 6 && !text.includes('..'),
  Amount: isShortText(30),
  Other: isShortText(20),
  Other_2: isShortText(20),
};

/** Returns the error message for a typed value, or an empty string. */
export function faultOf(key: CheckedKey, text: string, settings: CommunitySettings): string {
  if (text === '' || IS_VALID[key](text, settings)) return '';
  return key === 'Pain_Scale'
    ? `${VALIDATION_MSG.Pain_Scale}${painMaximum(settings)}`
    : getValidationMsg(key, settings);
}

const isPressure = (text: string): boolean =>
  (text.length === 2 || text.length === 3) && isWholeNumber(text) && Number(text) > 0;

export function validateBP(systolic: string, diastolic: string): string {
  if (systolic === '' && diastolic === '') return '';
  const isValid = isPressure(systolic) && isPressure(diastolic) && Number(systolic) > Number(diastolic);
  return isValid ? '' : VALIDATION_MSG.Blood_Pressure_Systolic;
}

/** Returns the question to ask if the quantity given differs from the recommended one, or an empty string. */
export function validateQuantityGiven(given: string, toGive: string): string {
  if (given.trim() === '' || Number(given) === Number(toGive)) return '';
  return `The entered Quantity Given (${given.trim()}) does not match the recommended Quantity to Give (${toGive}).\n\nDo you want to change the Quantity Given?`;
}
