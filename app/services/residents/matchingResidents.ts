import type { ListedResident } from '../servicesContracts';

type SearchedField = 'name' | 'Unit_Number' | 'Preferred_Name';

/** Returns the residents with the search text in at least one of the fields, ignoring case. */
export function matchingResidents<Resident extends ListedResident>(
  residents: readonly Resident[],
  searchString: string,
  fields: readonly SearchedField[],
): readonly Resident[] {
  const text = searchString.toLowerCase();
  if (text === '') return residents;
  return residents.filter((resident) => fields.some((field) => resident[field].toLowerCase().includes(text)));
}
