import { type Reading, readingsOf } from '../../database/readings';
import { isWasted } from '../../emar/counts/countRows';
import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { isFresh } from '../../emar/writers/earlierReadings';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { REC_ITEM_ABBR_NAME } from '../../shell/texts/recordItemTexts';
import type { FormRules, FormValues, ItemKey, RowForm } from '../types';
import { canDecide, sharedItemsOf } from './recordFields';

type Items = RowForm['items'];
type Moment = Pick<FormRules, 'settings' | 'communityDT'>;

const PRESSURES: readonly ItemKey[] = ['Blood_Pressure_Systolic', 'Blood_Pressure_Diastolic'];

/** Returns the short name under which an item is stored with a dose. The two values of a blood pressure share one. */
export function nameOf(key: ItemKey): string {
  const isPressure = key === 'Blood_Pressure_Systolic' || key === 'Blood_Pressure_Diastolic';
  return REC_ITEM_ABBR_NAME[isPressure ? 'Record_Blood_Pressure' : (`Record_${key}` as const)];
}

/** Whether the form starts with the values recorded at an earlier attempt or refusal of this counted dose. */
function continues(row: MedPassItem, settings: CommunitySettings): boolean {
  if (!getNarcoticEnableArray(settings, row)) return false;
  return row.isLastActionheld === true || (row.Is_Attempted === true && medHaveSpecialCondition(row.Medication_Detail));
}

/** Returns the values that were recorded with the dose and meet the condition, as the form shows them. */
function recordedItems(row: MedPassItem, isUsed: (key: ItemKey, reading: Reading) => boolean): Items {
  const readings = readingsOf(row);
  const items: Partial<Record<ItemKey, string>> = {};
  for (const key of sharedItemsOf(row)) {
    const reading = readings.get(nameOf(key));
    if (!reading || !isUsed(key, reading)) continue;
    const [systolic = '', diastolic = ''] = reading.value.split('/');
    items[key] = !PRESSURES.includes(key) ? reading.value : key === 'Blood_Pressure_Systolic' ? systolic : diastolic;
  }
  return items;
}

/** Returns the latest typed values without outdated readings. A caregiver may spend an hour with one resident. */
export function latestItems({ latestRecValues, typedAt }: FormValues, communityDT: string): Items {
  const isOld = (key: ItemKey): boolean => canDecide(key) && !isFresh(typedAt[key], communityDT);
  return Object.fromEntries(Object.entries(latestRecValues).filter(([key]) => !isOld(key as ItemKey)));
}

/** Returns the latest typed values that this dose asks for. A blood pressure is always copied as a pair. */
function typedItems(row: MedPassItem, latest: FormValues['latestRecValues']): Items {
  const isTyped = (key: ItemKey): boolean => (latest[key] ?? '').trim() !== '';
  const isPressureTyped = PRESSURES.some(isTyped);
  const keys = sharedItemsOf(row).filter((key) => (PRESSURES.includes(key) ? isPressureTyped : isTyped(key)));
  return Object.fromEntries(keys.map((key) => [key, latest[key] ?? '']));
}

/**
 * Returns the initial values for a dose's form. Values typed last for other doses take precedence over the dose's own
 * earlier ones, which are used only if they are still valid.
 */
export function firstItems(
  row: MedPassItem,
  latest: FormValues['latestRecValues'],
  { settings, communityDT }: Moment,
): Items {
  // Readings for a wasted tablet don't apply to the next one.
  if (isWasted(row)) return {};
  const isContinued = continues(row, settings);
  const recorded = recordedItems(row, (key, { takenAt }) => {
    if (canDecide(key)) return isContinued && isFresh(takenAt, communityDT);
    return isContinued || (key === 'Bowel_Movement' && row.isLastActionheld === true);
  });
  return { ...recorded, ...typedItems(row, latest) };
}

/** Returns the initial values for a dose's form after a long pause. Omits readings that can decide about the dose. */
export function itemsAfterPause(row: MedPassItem, rules: Moment): Items {
  const items = Object.entries(firstItems(row, {}, rules)).filter(([key]) => !canDecide(key as ItemKey));
  return Object.fromEntries(items);
}

/**
 * Fills in the dose's earlier readings where no new ones were typed. An attempt or a refusal is checked with them,
 * because `withEarlierReadings` keeps them.
 */
export function withKeptItems(row: MedPassItem, items: Items): Items {
  if (isWasted(row)) return items;
  const isPressureTyped = PRESSURES.some((key) => items[key]);
  const kept = recordedItems(
    row,
    (key) => canDecide(key) && !(PRESSURES.includes(key) ? isPressureTyped : (items[key] ?? '').trim()),
  );
  return { ...items, ...kept };
}
