import type { ListedResident } from '../servicesContracts';

type SearchedField = 'name' | 'Unit_Number' | 'Preferred_Name';

/** The residents who have the text in one of the fields. */
export function matchingResidents<Resident extends ListedResident>(
  residents: readonly Resident[],
  searchString: string,
  fields: readonly SearchedField[],
): readonly Resident[] {
  const text = searchString.toLowerCase();
  if (text === '') return residents;
  return residents.filter((resident) => fields.some((field) => resident[field].toLowerCase().includes(text)));
}
