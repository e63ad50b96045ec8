import { expect, it } from 'vitest';

import { checkFilter, type ListFilter, select } from './filters';

const rows = [
  { id: 1, Day: '03/05/2024', Count: 5, Open: true },
  { id: 2, Day: '03/06/2024', Count: 9, Open: false },
  { id: 3, Day: '' },
  { id: 4, Day: '2024-03-07 08:00:00', Count: 7, Open: 'true' },
];

it.each<[string, ListFilter, number[]]>([
  [
    'rows by a single value instead of a list, and by a string instead of a number',
    { all: [{ id: { values: '2' } }] },
    [2],
  ],
  ['nothing for an empty list', { all: [{ id: { values: [] } }] }, []],
  ['rows with a flag that is false or was never set', { all: [{ Open: { value: false } }] }, [2, 3]],
  [
    'an inclusive range of days, in any date format',
    { all: [{ Day: { condition: 'RANGE', startRange: '2024-03-06 10:00:00', endRange: '2024-03-07' } }] },
    [2, 4],
  ],
  [
    'an inclusive range of numbers',
    { all: [{ Count: { condition: 'IS_BETWEEN', between_min: 5, between_max: 7 } }] },
    [1, 4],
  ],
  ['rows after a day', { all: [{ Day: { condition: 'DATE_AFTER', value: '2024-03-06' } }] }, [4]],
  [
    'rows up to a day, but none without a day',
    { all: [{ Day: { condition: 'DATE_BEFORE_OR_ON', value: '2024-03-06' } }] },
    [1, 2],
  ],
  ['rows without a day', { all: [{ Day: { condition: 'DATE_NULL' } }] }, [3]],
  [
    'rows that match one test of an "any" group and all tests of an "all" group',
    {
      compoundAll: [
        { any: [{ id: { value: 1 } }, { id: { value: 2 } }] },
        { all: [{ Count: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: 9 } }] },
      ],
    },
    [2],
  ],
  [
    'rows that match at least one group',
    { compoundAny: [{ all: [{ id: { value: 1 } }] }, { all: [{ id: { value: 3 } }] }] },
    [1, 3],
  ],
  ['the highest value first, rows without a value last', { sort: { name: 'Count', direction: 'DESC' } }, [2, 4, 1, 3]],
])('selects %s', (_name, filter, found) => {
  expect(select(rows, filter).map((row) => row.id)).toEqual(found);
});

it.each([
  ['an unknown field', { all: [{ Dya: { value: 1 } }] }, 'no field Dya'],
  ['an unknown condition', { all: [{ Day: { condition: 'DATE_BEFORE' } }] }, 'no condition DATE_BEFORE'],
  ['a test without a value', { all: [{ Day: { vlaue: 1 } }] }, 'neither'],
  ['an unknown member', { compoundAl: [] }, 'no "compoundAl"'],
  ['a group without "all" or "any"', { compoundAll: [{ some: [] }] }, '"all" or "any"'],
])('rejects %s', (_name, filter, message) => {
  expect(() => {
    checkFilter(filter as ListFilter, 'Row', new Set(['id', 'Day']));
  }).toThrow(message);
});
