import { expect, it } from 'vitest';

import type { MedPassItem } from '../../emar/types';
import type { PassLists } from '../types';
import { followClock, offeredNow } from './clockChanges';

const dose = (UUID: string, more: MedPassItem = {}): MedPassItem => ({ UUID, Unique_Id: `seen ${UUID}`, ...more });
/** The same dose after the lists were rebuilt, which gives it a new `Unique_Id`. */
const built = (UUID: string): MedPassItem => dose(UUID, { Unique_Id: `new ${UUID}` });
const lists = (
  scheduledMedsArray: MedPassItem[],
  missedHeldList: MedPassItem[],
  PRNList: MedPassItem[] = [],
): PassLists => ({ scheduledMedsArray, missedHeldList, PRNList }) as Partial<PassLists> as PassLists;

const given = dose('A', { isRecentReflection: true, Given: true });
const refused = dose('A', { isRecentReflection: true, Is_Not_Given: true });
const attempted = dose('A', { isRecentReflection: true, Is_Attempted: true });

it.each<[string, before: PassLists, now: PassLists, due: string[], missed: string[]]>([
  ['new doses are not added', lists([dose('A')], []), lists([built('A'), built('B')], [built('C')]), ['seen A'], []],
  [
    'a due dose becomes missed and stays selected',
    lists([dose('A'), dose('B')], []),
    lists([built('B')], [built('A')]),
    ['seen B'],
    ['seen A'],
  ],
  ['an attempted dose also becomes missed', lists([attempted], []), lists([], [built('A')]), [], ['seen A']],
  ['a given dose stays in its list', lists([given], []), lists([], []), ['seen A'], []],
  ['a refused dose stays in its list', lists([refused], []), lists([], [built('A')]), ['seen A'], []],
  ['all doses stay after the end of the shift', lists([dose('A')], [dose('B')]), lists([], []), ['seen A'], ['seen B']],
])('%s', (_name, before, now, due, missed) => {
  const { scheduledMedsArray, missedHeldList } = followClock(before, now);
  const ids = (rows: readonly MedPassItem[]) => rows.map(({ Unique_Id }) => Unique_Id);
  expect([ids(scheduledMedsArray), ids(missedHeldList)]).toEqual([due, missed]);
});

it('an as-needed dose that was just given appears in the list of recent doses', () => {
  const before = { ...lists([], []), recentPrnList: [dose('A')] };
  const now = { ...lists([], []), recentPrnList: [dose('A'), dose('B')] };
  expect(followClock(before, now).recentPrnList).toEqual([dose('A'), dose('B')]);
});

it('the scanner still recognizes a dose that has become due since the resident was opened', () => {
  const before = { ...lists([], []), futureMedications: [dose('A')] };
  const now = { ...lists([built('A')], []), futureMedications: [] };
  expect(followClock(before, now).futureMedications).toEqual([dose('A')]);
});

it('as-needed medications disappear when they end or are put on hold, unless they are selected', () => {
  const order = (Res_Med_ID: number, more: MedPassItem = {}): MedPassItem => ({
    Res_Med_ID,
    Unique_Id: `seen ${Res_Med_ID}`,
    ...more,
  });
  const held = order(1, { On_Hold_List: '03/05/2026 09:00 AM\t03/05/2026 10:00 AM\tLab' });
  const ended = order(2, { Prescription_End_Date: '03/05/2026', Prescription_End_Time: '09:30 AM' });
  const offered = (clock: string, selected: string[] = []) =>
    offeredNow(
      followClock(lists([], [], [held, ended]), lists([], [], [order(3)])).PRNList,
      new Map(selected.map((id) => [id, { isScanned: false }])),
      `03/05/2026 ${clock}:00 AM`,
    ).map(({ Unique_Id }) => Unique_Id);
  expect(offered('08:59')).toEqual(['seen 1', 'seen 2']);
  expect(offered('09:00')).toEqual(['seen 2']);
  expect(offered('09:30')).toEqual([]);
  // A selected medication was already given and is about to be recorded, so it stays in the list.
  expect(offered('09:30', ['seen 2'])).toEqual(['seen 2']);
});
