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
import { isVital, RECORD_FIELDS, sharedItemsOf } from './recordFields';
import { faultOf, validateBP, validateQuantityGiven } from './validators';
import type { ItemKey, RowForm } from '../types';

/** The ranges of one item, as parallel lists. */
interface Ranges {
  FromNum?: readonly (number | string)[];
  ToNum?: readonly (number | string)[];
  /** Empty for a range without an upper limit. */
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
/** The result for a value outside all ranges that the caregiver has confirmed. */
const ACCEPTED: SpecialConditionValues = { ...NO_RESULT, Action: 'None', Quantity_To_Give: '0' };

const partOf = (key: VitalKey): string | undefined =>
  ({ Blood_Pressure_Systolic: 'Systolic', Blood_Pressure_Diastolic: 'Diastolic' })[key as string];

/** The ranges of an item in the order's `RecordItems_MoreInfo`; undefined if the order doesn't depend on the item. */
function rangesOf(row: MedPassItem, key: VitalKey): Range[] | undefined {
  const { specialCondition = '', openEnd = 0 } = RECORD_FIELDS[key];
  const conditions = getSpecialConditions(row);
  const lists = conditions ? (conditions[specialCondition] as Ranges | undefined) : undefined;
  if (!lists) return undefined;
  const part = partOf(key);
  return (lists.FromNum ?? []).flatMap((from, index) => {
    if (part && lists.SysDia && lists.SysDia[index] !== part) return [];
    const isOpen = lists.To !== undefined && lists.To !== null && !lists.To[index];
    return [
      {
        from: Number(from),
        to: isOpen ? openEnd : Number(lists.ToNum?.[index] ?? 0),
        values: {
          Action: lists.Action?.[index] ?? '',
          Notification: lists.Notify?.[index] ?? '',
          Quantity_To_Give: String(lists.Quantity?.[index] ?? ''),
        },
      },
    ];
  });
}

/** What is wrong with a typed item; blood pressure is judged as a pair. */
export function itemFault({ items }: Pick<RowForm, 'items'>, key: ItemKey, settings: CommunitySettings): string {
  return key === 'Blood_Pressure_Systolic' || key === 'Blood_Pressure_Diastolic'
    ? validateBP(items.Blood_Pressure_Systolic ?? '', items.Blood_Pressure_Diastolic ?? '')
    : faultOf(key, items[key] ?? '', settings);
}

const isWithin = (value: number, { from, to }: Range): boolean => from <= value && value <= to;

/** Whole-number ranges such as 60-100 and 101-120 are this far apart. In a wider gap the order decides nothing. */
const NEIGHBOR_GAP = 1;

/**
 * Whether to ask the caregiver about a value, because it lies below all ranges, above them or between two neighboring
 * ones, or because it isn't a number, such as ">8".
 */
export function isOutOfRange(row: MedPassItem, form: RowForm, key: ItemKey, settings: CommunitySettings): boolean {
  const text = form.items[key] ?? '';
  if (!isVital(key) || text === '' || form.acceptedOutOfRange.includes(key) || itemFault(form, key, settings)) {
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

/** The quantity given. For a counted dose it comes from the count. */
export function quantityGiven(row: MedPassItem, form: RowForm, settings: CommunitySettings): string {
  if (!getNarcoticEnableArray(settings, row)) return /\d/.test(form.Quantity_Given) ? form.Quantity_Given : '';
  const isTyped = form.count?.rows.some(({ Adjust_Qty }) => Adjust_Qty !== '') === true;
  return form.count && isTyped ? String(totalGiven(form.count)) : '';
}

function resultOf(row: MedPassItem, form: RowForm, key: VitalKey, settings: CommunitySettings): SpecialConditionValues {
  const text = form.items[key] ?? '';
  if (form.acceptedOutOfRange.includes(key)) {
    // Only one of the two values gets the result of a confirmed blood pressure: the diastolic one, if it has a result.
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
 * A typed value as it is recorded. The server keeps heights and weights as numbers, and returns 141.0 as 141: that must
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
  const isSpecialCond = isVital(key) && rangesOf(row, key) !== undefined;
  return {
    value: recordedValue(key, form.items[key] ?? ''),
    isInvalidData: message !== '',
    message,
    isSpecialCond,
    specialCondValues: isSpecialCond ? { ...resultOf(row, form, key, settings), Quantity_Given } : NO_RESULT,
  };
}

/**
 * What was typed for a dose, as the writers expect it: each value with the result of the order's special conditions.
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
  // A reading that no range covers doesn't change the action.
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

/** Combines the results of all readings of a dose. "Do not give" wins, and the smaller quantity. */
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
  // The range that says "Do not give" may have no quantity. Another reading's quantity must not take its place.
  if (merged.Action.includes('Do not give')) merged.Quantity_To_Give = '0';
  const message = validateQuantityGiven(merged.Quantity_Given, merged.Quantity_To_Give);
  return { ...merged, isInvalidData: message !== '', message };
}
