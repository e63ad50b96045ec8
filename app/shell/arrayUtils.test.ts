import { expect, it } from 'vitest';

import {
  asyncForEach,
  removeDuplicateObjectFromArray,
  removeDuplicates,
  removeEmptyItemFromArr,
  removeItemFromArray,
  sortByKey,
} from './arrayUtils';

it('puts whole numbers first when duplicates go', () => {
  expect(removeDuplicates(['b', 10, 'a', 2, 'b'])).toEqual(['2', '10', 'b', 'a']);
  const rows = [
    { Res_Number: 5, Name: 'old' },
    { Res_Number: 3, Name: 'Ann' },
    { Res_Number: 5, Name: 'new' },
  ];
  expect(removeDuplicateObjectFromArray(rows, 'Res_Number')).toEqual([rows[1], rows[2]]);
});

it('drops empty entries but not a text of two blanks', () => {
  expect(removeEmptyItemFromArr(['x', '', ' ', 0, null, undefined, false, '  '])).toEqual(['x', '  ']);
});

it('takes out only the first equal entry', () => {
  expect(removeItemFromArray([1, 2, 1], 1)).toEqual([2, 1]);
  expect(removeItemFromArray([1], 3)).toEqual([1]);
  expect(removeItemFromArray(undefined, 3)).toEqual([]);
});

it('runs one action after the other', async () => {
  const order: string[] = [];
  await asyncForEach([30, 1], async (wait) => {
    order.push(`start ${wait}`);
    await new Promise((resolve) => setTimeout(resolve, wait));
    order.push(`end ${wait}`);
  });
  await asyncForEach(undefined, () => order.push('never'));
  expect(order).toEqual(['start 30', 'end 30', 'start 1', 'end 1']);
});

it('sorts by code, not by locale', () => {
  expect(sortByKey([{ Name: 'b' }, { Name: 'a' }, { Name: 'C' }], 'Name').map(({ Name }) => Name)).toEqual([
    'C',
    'a',
    'b',
  ]);
});
