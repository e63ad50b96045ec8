import { expect, it } from 'vitest';

import type { MedPassItem } from '../../emar/types';
import type { PassLists } from '../types';
import { followClock } from './clockChanges';

const dose = (UUID: string, more: MedPassItem = {}): MedPassItem => ({ UUID, Unique_Id: `seen ${UUID}`, ...more });
/** The same dose under the name that it gets when the lists are built. */
const built = (UUID: string): MedPassItem => dose(UUID, { Unique_Id: `new ${UUID}` });
const lists = (scheduledMedsArray: MedPassItem[], missedHeldList: MedPassItem[]): PassLists =>
  ({ scheduledMedsArray, missedHeldList }) as Partial<PassLists> as PassLists;

const given = dose('A', { isRecentReflection: true, Given: true });
const refused = dose('A', { isRecentReflection: true, Is_Not_Given: true });
const attempted = dose('A', { isRecentReflection: true, Is_Attempted: true });

it.each<[string, before: PassLists, now: PassLists, due: string[], missed: string[]]>([
  ['what was to come is due', lists([dose('A')], []), lists([built('A'), built('B')], []), ['seen A', 'new B'], []],
  [
    'what was due is missed, and stays selected',
    lists([dose('A'), dose('B')], []),
    lists([built('B')], [built('A')]),
    ['seen B'],
    ['seen A'],
  ],
  ['an attempt ends with its time', lists([attempted], []), lists([], [built('A')]), [], ['seen A']],
  ['a given dose stays in sight', lists([given], []), lists([built('B')], []), ['seen A', 'new B'], []],
  ['a refused dose stays where it was refused', lists([refused], []), lists([], [built('A')]), ['seen A'], []],
  ['nothing goes with the end of the shift', lists([dose('A')], [dose('B')]), lists([], []), ['seen A'], ['seen B']],
])('%s', (_name, before, now, due, missed) => {
  const { scheduledMedsArray, missedHeldList } = followClock(before, now);
  const ids = (rows: readonly MedPassItem[]) => rows.map(({ Unique_Id }) => Unique_Id);
  expect([ids(scheduledMedsArray), ids(missedHeldList)]).toEqual([due, missed]);
});
