import { codeKey } from '../../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../../shell/settingsStore';
import { RECORD_ITEM_VALIDATION_MESSAGE as MESSAGES } from '../../shell/texts/servicesTexts';

/** The community's unit, used as the placeholder of an empty field, and the matching help text. */
interface MeasuredIn {
  placeholder: string;
  help: string;
}

export type RecordItemUnits = Record<'Record_Height' | 'Record_Weight', MeasuredIn>;

const HEIGHT_HELP = new Map<string, string>([
  ['in', MESSAGES.Height_Inch_MESSAGE],
  ['cm', MESSAGES.Height_Centimeter_MESSAGE],
]);

function weightHelp(unit: string): string {
  if (unit === '') return MESSAGES.Weight_MESSAGE;
  return codeKey(unit) === 'kg' ? MESSAGES.Weight_MESSAGE_KILOGRAM : MESSAGES.Weight_MESSAGE_POUND;
}

export function unitsOf(height: string, weight: string): RecordItemUnits {
  return {
    Record_Height: { placeholder: height, help: HEIGHT_HELP.get(codeKey(height)) ?? MESSAGES.Height_Default_MESSAGE },
    Record_Weight: { placeholder: weight, help: weightHelp(weight) },
  };
}

export async function loadHeightAndWeightSettings(): Promise<RecordItemUnits> {
  const { HEIGHT_SETTING, WEIGHT_SETTINGS } = ASYNC_STORAGE_CONSTANTS;
  return unitsOf((await getKeyValue(HEIGHT_SETTING)) ?? '', (await getKeyValue(WEIGHT_SETTINGS)) ?? '');
}
