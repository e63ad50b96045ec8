import { isWasted } from '../../emar/counts/countRows';
import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { isFresh, isStillTrue, recordOf } from '../../emar/writers/earlierReadings';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { REC_ITEM_NAME } from '../../shell/texts/recordItemTexts';
import type { FormRules, FormValues, ItemKey, RowForm } from '../types';
import { isVital, RECORD_FIELDS, sharedItemsOf } from './recordFields';

type Items = RowForm['items'];
type Moment = Pick<FormRules, 'settings' | 'communityDT'>;

const PRESSURES: readonly ItemKey[] = ['Blood_Pressure_Systolic', 'Blood_Pressure_Diastolic'];

export const nameOf = (key: ItemKey): string =>
  key === 'Bowel_Movement' ? REC_ITEM_NAME.Bowel_Movement : RECORD_FIELDS[key].abbreviation;

/** Whether the form starts with what an earlier attempt or refusal of this counted dose recorded. */
function continues(row: MedPassItem, settings: CommunitySettings): boolean {
  if (!row.Record || !getNarcoticEnableArray(settings, row)) return false;
  return row.isLastActionheld === true || (row.Is_Attempted === true && medHaveSpecialCondition(row.Medication_Detail));
}

function recordedItems(row: MedPassItem, isTaken: (key: ItemKey) => boolean): Items {
  const record = recordOf(row);
  const items: Partial<Record<ItemKey, string>> = {};
  for (const key of sharedItemsOf(row)) {
    const value = record[nameOf(key)];
    if (value === undefined || !isTaken(key)) continue;
    const [systolic = '', diastolic = ''] = String(value).split('/');
    items[key] = !PRESSURES.includes(key) ? String(value) : key === 'Blood_Pressure_Systolic' ? systolic : diastolic;
  }
  return items;
}

/** The values typed last, without vital signs that are too old: a caregiver may work with one resident for an hour. */
export function latestItems({ latestRecValues, typedAt }: FormValues, communityDT: string): Items {
  const isOld = (key: ItemKey): boolean => isVital(key) && !isFresh(typedAt[key], communityDT);
  return Object.fromEntries(Object.entries(latestRecValues).filter(([key]) => !isOld(key as ItemKey)));
}

/** The values typed last that this dose asks for, too. A blood pressure is taken over with both its values. */
function typedItems(row: MedPassItem, latest: FormValues['latestRecValues']): Items {
  const isTyped = (key: ItemKey): boolean => (latest[key] ?? '').trim() !== '';
  const isPressureTyped = PRESSURES.some(isTyped);
  const keys = sharedItemsOf(row).filter((key) => (PRESSURES.includes(key) ? isPressureTyped : isTyped(key)));
  return Object.fromEntries(keys.map((key) => [key, latest[key] ?? '']));
}

/**
 * The values with which a dose's form starts: those last typed for other doses, or else the dose's own earlier ones if
 * they aren't too old.
 */
export function firstItems(
  row: MedPassItem,
  latest: FormValues['latestRecValues'],
  { settings, communityDT }: Moment,
): Items {
  // Readings taken for a wasted tablet say nothing about the next one.
  if (isWasted(row)) return {};
  const isContinued = continues(row, settings);
  const recorded = recordedItems(row, (key) => {
    if (isVital(key)) return isContinued && isStillTrue(row, nameOf(key), communityDT);
    return isContinued || (key === 'Bowel_Movement' && row.isLastActionheld === true);
  });
  return { ...recorded, ...typedItems(row, latest) };
}

/** The same after a long pause: no vital signs, however recent they are. */
export function itemsAfterPause(row: MedPassItem, rules: Moment): Items {
  const items = Object.entries(firstItems(row, {}, rules)).filter(([key]) => !isVital(key as ItemKey));
  return Object.fromEntries(items);
}

/** Adds the dose's earlier readings where no new ones are typed. For correcting an attempt or a refusal. */
export function withKeptItems(row: MedPassItem, items: Items): Items {
  if (isWasted(row)) return items;
  const isPressureTyped = PRESSURES.some((key) => items[key]);
  const kept = recordedItems(
    row,
    (key) => isVital(key) && !(PRESSURES.includes(key) ? isPressureTyped : (items[key] ?? '').trim()),
  );
  return { ...items, ...kept };
}
