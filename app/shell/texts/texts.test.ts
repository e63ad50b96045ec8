import { expect, it } from 'vitest';

import { RECORD_ITEMS } from '../../database/databaseConstants';
import { MedDeliverySchema, ResMedications } from '../../database/types/medicationTypes';
import * as columnLists from './columnLists';
import * as recordItemTexts from './recordItemTexts';
import * as servicesTexts from './servicesTexts';

it('saves only columns that the record types declare', () => {
  const unknown = Object.entries(columnLists).flatMap(([name, columns]) => {
    const { fields } = name === 'SAVE_REFILL' ? ResMedications : MedDeliverySchema;
    return columns.filter((column) => !(column in fields));
  });
  // Only the screens use these two. They are never stored.
  expect([...new Set(unknown)].sort()).toEqual(['PouringTime', 'PrevPass']);
});

it.each([
  ['Record_Blood_Pressure', 'B/P', 'BP'],
  ['Record_O2_Saturation', 'O2 Sat', 'O2'],
  ['Record_Weight', 'Wt', 'WT'],
] as const)('stores %s under %j, though the resident list says %j', (flag, stored, listed) => {
  expect([recordItemTexts.REC_ITEM_ABBR_NAME[flag], RECORD_ITEMS[flag]]).toEqual([stored, listed]);
});

it('maps a special condition to its record item', () => {
  const { SPECIAL_CONDITION, SPECIAL_CONDITION_NAME } = recordItemTexts;
  const items = Object.values(SPECIAL_CONDITION).map((condition) => SPECIAL_CONDITION_NAME[condition].toUpperCase());
  expect(items).toEqual(Object.keys(SPECIAL_CONDITION));
});

it('uses different texts for some observations in the Services and in the medication pass', () => {
  const inServices: readonly string[] = servicesTexts.HEEDWELL_SERVICE_TEXT.DROP_DOWN_OPTION;
  const different = servicesTexts.HEEDWELL_OPTIONS.filter(({ string }) => !inServices.includes(string));
  expect(different.map(({ value }) => value)).toEqual(['A', 'C', 'D']);
});
