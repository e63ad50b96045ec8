import { sortByNextDue, sortByResultDue, sortObjArray } from '../../emar/lists/dueResidents';
import type { MedPassResident } from '../../emar/types';
import type { SORT_PARAM } from '../../shell/texts/medPassTexts';

export type SortKey = keyof typeof SORT_PARAM;

export interface ResidentSort {
  sortBy: SortKey;
  /** True = ascending. */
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

/** The direction in which a sort starts. "Result Due" starts with the most results. */
export function defaultSort(sortBy: SortKey): ResidentSort {
  return { sortBy, sortingOrder: sortBy !== 'Result_Due' };
}

/** The sort after a tap on a key. Tapping the current key reverses the order. */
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

/** Finds residents by name or unit, ignoring case. Only lower-case letters in a resident's unit are never found. */
export function searchFilterFunction(residents: readonly MedPassResident[], text: string): readonly MedPassResident[] {
  if (text === '') return residents;
  const wanted = text.toUpperCase();
  return residents.filter(
    ({ Sort_Name = '', Unit_Number = '' }) => Unit_Number.includes(wanted) || Sort_Name.toUpperCase().includes(wanted),
  );
}
