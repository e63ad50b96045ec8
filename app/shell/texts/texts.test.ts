import { expect, it } from 'vitest';

import { MedDeliverySchema, ResMedications } from '../../database/types/medicationTypes';
import * as columnLists from './columnLists';
import * as loginTexts from './loginTexts';
import * as medPassTexts from './medPassTexts';
import * as narcoticTexts from './narcoticTexts';
import * as recordItemTexts from './recordItemTexts';
import * as servicesTexts from './servicesTexts';
import * as syncTexts from './syncTexts';
import * as systemTables from './systemTables';

it('has every table', () => {
  const files = [
    loginTexts,
    syncTexts,
    medPassTexts,
    recordItemTexts,
    narcoticTexts,
    servicesTexts,
    systemTables,
    columnLists,
  ];
  expect(files.map((file) => Object.keys(file).length)).toEqual([11, 21, 18, 11, 8, 12, 9, 9]);
});

it('saves only columns that the record types declare', () => {
  const unknown = Object.entries(columnLists).flatMap(([name, columns]) => {
    const { fields } = name === 'SAVE_REFILL' ? ResMedications : MedDeliverySchema;
    return columns.filter((column) => !(column in fields));
  });
  // The screens work with these two; nothing stores them.
  expect([...new Set(unknown)].sort()).toEqual(['PouringTime', 'PrevPass']);
});
