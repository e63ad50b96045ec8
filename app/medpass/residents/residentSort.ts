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

/** The direction in which a sort begins: those with the most results due come first. */
export function defaultSort(sortBy: SortKey): ResidentSort {
  return { sortBy, sortingOrder: sortBy !== 'Result_Due' };
}

/** What a tap on a key makes of the sort: the marked key turns round. */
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

/** The residents whose name or unit holds the text. Units are compared as they are written. */
export function searchFilterFunction(residents: readonly MedPassResident[], text: string): readonly MedPassResident[] {
  if (text === '') return residents;
  const wanted = text.toUpperCase();
  return residents.filter(
    ({ Sort_Name = '', Unit_Number = '' }) => Unit_Number.includes(wanted) || Sort_Name.toUpperCase().includes(wanted),
  );
}
