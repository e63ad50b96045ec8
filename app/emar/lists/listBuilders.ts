import type { ChoiceLists } from '../../shell/commonUtils';
import { medicationsById } from './medicationLists';
import type { Medication, MedicationDetail, MedPassItem } from '../types';

/** The row's medication overlaid by its own fields. */
export function mapMedDelItemToResMed(
  medications: ReadonlyMap<number, Medication>,
  row: MedPassItem,
): MedicationDetail {
  return { ...medications.get(Number(row.Res_Med_ID)), ...row };
}

export function mapResMedToList(
  medications: readonly Medication[],
  rows: readonly MedPassItem[] | null | undefined,
): MedicationDetail[] {
  const byId = medicationsById(medications);
  return (rows ?? []).map((row) => mapMedDelItemToResMed(byId, row));
}

/** Sorts the list itself without regard to case; equal rows stand in the order of the second field. */
export function sortByField<Field extends string, Row extends Partial<Record<Field, string | null>>>(
  rows: Row[],
  field: Field,
  secondField?: Field,
): Row[] {
  const compare = (left: string, right: string): number => (left < right ? -1 : Number(left > right));
  const textOf = (row: Row, name: Field): string => row[name] ?? '';
  return rows.sort(
    (left, right) =>
      compare(textOf(left, field).toUpperCase(), textOf(right, field).toUpperCase()) ||
      (secondField ? compare(textOf(left, secondField), textOf(right, secondField)) : 0),
  );
}

/** Choice lists by their names; the last list of a name counts. */
export function createChoiceListData(
  answer: { data?: readonly { ListName: string; Items?: string | null }[] } | null | undefined,
): ChoiceLists {
  return Object.fromEntries((answer?.data ?? []).map((list) => [list.ListName, list]));
}
