import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import { roundQuantity } from '../../database/countChain';
import type {
  CommunitySettings,
  MedPassItem,
  RecordItemValues,
  SpecialConditionValues,
  VitalEntry,
  VitalKey,
} from '../../emar/types';
import { getSpecialConditions } from '../../emar/writers/recordItemData';
import { totalGiven } from './countForm';
import { canDecide, RECORD_FIELDS, sharedItemsOf } from './recordFields';
import { faultOf, validateBP, validateQuantityGiven } from './validators';
import type { ItemKey, RowForm } from '../types';

/** Ranges of one item, as parallel arrays. */
interface Ranges {
  FromNum?: readonly (number | string)[];
  ToNum?: readonly (number | string)[];
  /** Upper limits as text. An empty entry means that the range has no upper limit. */
  To?: readonly unknown[] | null;
  Action?: readonly string[];
  Notify?: readonly string[];
  Quantity?: readonly (string | number)[];
  SysDia?: readonly string[];
}

interface Range {
  from: number;
  to: number;
  values: Pick<SpecialConditionValues, 'Action' | 'Notification' | 'Quantity_To_Give'>;
}

const NO_RESULT: SpecialConditionValues = {
  Action: '',
  Notification: '',
  Quantity_To_Give: '',
  FromNum: 0,
  ToNum: 0,
  Quantity_Given: '',
  isInvalidData: false,
  message: '',
};
/** Result for an out-of-range value that the caregiver has accepted. */
const ACCEPTED: SpecialConditionValues = { ...NO_RESULT, Action: 'None', Quantity_To_Give: '0' };

const partOf = (key: VitalKey): string | undefined =>
  ({ Blood_Pressure_Systolic: 'Systolic', Blood_Pressure_Diastolic: 'Diastolic' })[key as string];

/** Returns the item's ranges from `RecordItems_MoreInfo`, or undefined if the order doesn't depend on the item. */
function rangesOf(row: MedPassItem, key: VitalKey): Range[] | undefined {
  const { specialCondition, openEnd } = RECORD_FIELDS[key];
  const conditions = getSpecialConditions(row);
  const lists = conditions ? (conditions[specialCondition] as Ranges | undefined) : undefined;
  if (!lists) return undefined;
  const part = partOf(key);
  return (lists.FromNum ?? []).flatMap((from, index) => {
    if (part && lists.SysDia && lists.SysDia[index] !== part) return [];
    const last = Number(lists.ToNum?.[index] ?? 0);
    // Some orders end an open temperature range with a value that can't be reached, such as 999.9.
    const isUnreachable = key === 'Temperature' && last > openEnd;
    const isOpen = isUnreachable || (lists.To !== undefined && lists.To !== null && !lists.To[index]);
    return [
      {
        from: Number(from),
        to: isOpen ? openEnd : last,
        values: {
          Action: lists.Action?.[index] ?? '',
          Notification: lists.Notify?.[index] ?? '',
          Quantity_To_Give: String(lists.Quantity?.[index] ?? ''),
        },
      },
    ];
  });
}

/** Returns the error message for an item, or an empty string. Both values of a blood pressure are checked together. */
export function itemFault({ items }: Pick<RowForm, 'items'>, key: ItemKey, settings: CommunitySettings): string {
  // Selected from a list, so it is always valid.
  if (key === 'Bowel_Movement') return '';
  return key === 'Blood_Pressure_Systolic' || key === 'Blood_Pressure_Diastolic'
    ? validateBP(items.Blood_Pressure_Systolic ?? '', items.Blood_Pressure_Diastolic ?? '')
    : faultOf(key, items[key] ?? '', settings);
}

const isWithin = (value: number, { from, to }: Range): boolean => from <= value && value <= to;

/**
 * Distance between adjacent whole-number ranges, such as 60-100 and 101-120. For a value in a wider gap, the order has
 * no instructions, and the caregiver isn't asked.
 */
const NEIGHBOR_GAP = 1;

/**
 * Whether the caregiver has to confirm a value. True if it is below or above all ranges, between two adjacent ones, or
 * not a number, such as ">8".
 */
export function isOutOfRange(row: MedPassItem, form: RowForm, key: ItemKey, settings: CommunitySettings): boolean {
  const text = form.items[key] ?? '';
  if (!canDecide(key) || text === '' || form.acceptedOutOfRange.includes(key) || itemFault(form, key, settings)) {
    return false;
  }
  const ranges = rangesOf(row, key) ?? [];
  const value = Number(text);
  const isDecisive = Math.min(...ranges.map(({ from }) => from)) < Math.max(...ranges.map(({ to }) => to));
  if (!isDecisive || ranges.some((range) => isWithin(value, range))) return false;
  const below = Math.max(...ranges.map(({ to }) => to).filter((to) => to < value));
  const above = Math.min(...ranges.map(({ from }) => from).filter((from) => from > value));
  return above - below === Infinity || roundQuantity(above - below) <= NEIGHBOR_GAP;
}

/** Returns the quantity given. For a counted dose, it is taken from the count. */
export function quantityGiven(row: MedPassItem, form: RowForm, settings: CommunitySettings): string {
  if (!getNarcoticEnableArray(settings, row)) return /\d/.test(form.Quantity_Given) ? form.Quantity_Given.trim() : '';
  const isTyped = form.count?.rows.some(({ Adjust_Qty }) => Adjust_Qty !== '') === true;
  return form.count && isTyped ? String(totalGiven(form.count)) : '';
}

function resultOf(row: MedPassItem, form: RowForm, key: VitalKey, settings: CommunitySettings): SpecialConditionValues {
  const text = form.items[key] ?? '';
  if (form.acceptedOutOfRange.includes(key)) {
    // A blood pressure gets only one result. If the diastolic value has one, the accepted systolic value gets none.
    const isAnswered =
      key === 'Blood_Pressure_Systolic' && resultOf(row, form, 'Blood_Pressure_Diastolic', settings).Action !== '';
    return isAnswered ? NO_RESULT : ACCEPTED;
  }
  const isPressure = partOf(key) !== undefined;
  if (text === '' || (!isPressure && itemFault(form, key, settings))) return NO_RESULT;
  const value = Number(text);
  const range = rangesOf(row, key)?.find((each) => isWithin(value, each));
  return range ? { ...NO_RESULT, ...range.values, FromNum: range.from, ToNum: range.to } : NO_RESULT;
}

/**
 * Formats a value for storage. The server stores heights and weights as numbers and returns 141.0 as 141, which must
 * not look like a colleague's new reading.
 */
function recordedValue(key: ItemKey, typed: string): string {
  const text = typed.trim();
  return (key === 'Height' || key === 'Weight') && Number(text) ? String(Number(text)) : text;
}

function entryOf(
  row: MedPassItem,
  form: RowForm,
  key: ItemKey,
  settings: CommunitySettings,
  Quantity_Given: string,
): VitalEntry {
  const message = itemFault(form, key, settings);
  const isSpecialCond = canDecide(key) && rangesOf(row, key) !== undefined;
  return {
    value: recordedValue(key, form.items[key] ?? ''),
    isInvalidData: message !== '',
    message,
    isSpecialCond,
    specialCondValues: isSpecialCond ? { ...resultOf(row, form, key, settings), Quantity_Given } : NO_RESULT,
  };
}

/**
 * Returns what was typed for a dose in the format that the writers expect: each value with the result of the order's
 * special conditions.
 */
export function specialConditionsOf(
  row: MedPassItem,
  form: RowForm,
  settings: CommunitySettings,
): Partial<RecordItemValues> {
  const given = quantityGiven(row, form, settings);
  return Object.fromEntries(sharedItemsOf(row).map((key) => [key, entryOf(row, form, key, settings, given)]));
}

function mergedAction(merged: string, action: string, isTreatment: boolean): string {
  // A reading without a matching range doesn't change the action.
  if (![merged, action].some((text) => text.includes('Do not give'))) return action || merged;
  return isTreatment ? 'Do not give Treatment' : 'Do not give Medication';
}

function mergedQuantity(merged: string, quantity: string): string {
  if (merged === '' || quantity === '') return merged || quantity;
  return Number(merged) < Number(quantity) ? merged : quantity;
}

function mergedNotification(merged: string, notification: string): string {
  if (merged === '' || notification === '' || merged.includes(notification)) return merged || notification;
  if (merged === 'None') return notification;
  return notification === 'None' ? merged : `${merged}, ${notification}`;
}

/** Combines the results of all readings of a dose. "Do not give" and the smallest quantity take precedence. */
export function getSpecialRecItemValues(
  row: MedPassItem,
  form: RowForm,
  settings: CommunitySettings,
): SpecialConditionValues {
  const isTreatment = row.Medication_Detail?.Is_Treatment_Other === true;
  const merged = { ...NO_RESULT, Quantity_Given: quantityGiven(row, form, settings) };
  for (const entry of Object.values(specialConditionsOf(row, form, settings)) as VitalEntry[]) {
    if (entry.value === '' || !entry.isSpecialCond) continue;
    const { Action, Notification, Quantity_To_Give } = entry.specialCondValues;
    merged.Action = mergedAction(merged.Action, Action, isTreatment);
    merged.Quantity_To_Give = mergedQuantity(merged.Quantity_To_Give, Quantity_To_Give);
    merged.Notification = mergedNotification(merged.Notification, Notification);
  }
  // The range that says "Do not give" may have no quantity. Don't use the quantity of another reading instead.
  if (merged.Action.includes('Do not give')) merged.Quantity_To_Give = '0';
  const message = validateQuantityGiven(merged.Quantity_Given, merged.Quantity_To_Give);
  return { ...merged, isInvalidData: message !== '', message };
}
