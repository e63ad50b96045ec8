import { expect, it } from 'vitest';

import type { PassLists } from '../types';
import { FIRST_ORDER, inOrder } from './passTabs';

it('poured doses that the office has stopped come first in both sort directions', () => {
  const scheduledMedsArray = ['A', 'B', 'C'].map((name) => ({ Medication_Label: name, Is_Stopped: name === 'B' }));
  const lists: Partial<PassLists> = { scheduledMedsArray, PRNList: [], recentPrnList: [], missedHeldList: [] };
  const sorted = [true, false].map((sortAsc) => {
    const orders = { ...FIRST_ORDER, scheduledMedsArray: { sortOn: 'Medication' as const, sortAsc } };
    return inOrder(lists as PassLists, orders).scheduledMedsArray.map((row) => row.Medication_Label);
  });
  expect(sorted).toEqual([
    ['B', 'A', 'C'],
    ['B', 'C', 'A'],
  ]);
});
