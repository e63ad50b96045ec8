import { sortByNextDue, sortByResultDue, sortObjArray } from '../../emar/lists/dueResidents';
import type { MedPassResident } from '../../emar/types';
import type { SORT_PARAM } from '../../shell/texts/medPassTexts';

export type SortKey = keyof typeof SORT_PARAM;

export interface ResidentSort {
  sortBy: SortKey;
  /** True for ascending order. */
  sortingOrder: boolean;
}

export const SORT_LABELS: Readonly<Record<SortKey, string>> = {
  Name: 'Name',
  Next_Due: 'Next Due',
  Unit: 'Unit',
  Result_Due: 'Result Due',
};

export function isSortKey(key: string | null): key is SortKey {
  return key !== null && Object.hasOwn(SORT_LABELS, key);
}

/** Returns the initial order for a sort key. It is ascending, except that "Result Due" shows the most results first. */
export function defaultSort(sortBy: SortKey): ResidentSort {
  return { sortBy, sortingOrder: sortBy !== 'Result_Due' };
}

/** Returns the sort order after a tap on a sort key. Tapping the current key reverses it. */
export function nextSort(sort: ResidentSort, key: SortKey): ResidentSort {
  return key === sort.sortBy ? { sortBy: key, sortingOrder: !sort.sortingOrder } : defaultSort(key);
}

export function sortResidentList(
  residents: readonly MedPassResident[],
  { sortBy, sortingOrder }: ResidentSort,
): MedPassResident[] {
  const list = [...residents];
  if (sortBy === 'Result_Due') return sortByResultDue(list, !sortingOrder);
  if (sortBy === 'Next_Due') sortByNextDue(list);
  else sortObjArray(list, sortBy, 'Name');
  return sortingOrder ? list : list.reverse();
}

/** Searches names and units, case-insensitively. Known limitation: lowercase letters in a unit never match. */
export function searchFilterFunction(residents: readonly MedPassResident[], text: string): readonly MedPassResident[] {
  if (text === '') return residents;
  const wanted = text.toUpperCase();
  return residents.filter(
    ({ Sort_Name = '', Unit_Number = '' }) => Unit_Number.includes(wanted) || Sort_Name.toUpperCase().includes(wanted),
  );
}
