import { expect, it } from 'vitest';

import { removeDuplicateObjectFromArray, sortByKey } from './arrayUtils';

it('keeps the last record for each key, with integer keys first', () => {
  const rows = [
    { Res_Number: 5, Name: 'old' },
    { Res_Number: 3, Name: 'Ann' },
    { Res_Number: 5, Name: 'new' },
  ];
  expect(removeDuplicateObjectFromArray(rows, 'Res_Number')).toEqual([rows[1], rows[2]]);
});

it('sorts by character code, not by locale', () => {
  expect(sortByKey([{ Name: 'b' }, { Name: 'a' }, { Name: 'C' }], 'Name').map(({ Name }) => Name)).toEqual([
    'C',
    'a',
    'b',
  ]);
});
