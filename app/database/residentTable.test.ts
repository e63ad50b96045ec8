import { expect, it } from 'vitest';

import { insertInDB } from './accessLayer';
import { queryResidentsFromDB, queryResidentsSortByUnitFromDB } from './residentTable';
import { queryServiceType } from './serviceTypeTable';

const NAMES = ['Zimmer', 'adams', 'Öberg', 'Baker', 'de Vries', 'Olsen'];
const IN_ORDER = ['adams', 'Baker', 'de Vries', 'Öberg', 'Olsen', 'Zimmer'];

it('sorts names ignoring case and accents, but units by character code', async () => {
  const residents = NAMES.map((Last_Name, place) => ({
    Res_Number: place,
    Last_Name,
    Unit_Number: place < 3 ? 'b' : 'C',
  }));
  await insertInDB('Resident', residents);
  await insertInDB(
    'Service_Type',
    NAMES.map((Description) => ({ Code: Description, Description })),
  );
  const lastNames = async (query: typeof queryResidentsFromDB) => {
    const answer = await query();
    return answer.success && answer.data.map((resident) => resident.Last_Name);
  };
  expect(await lastNames(queryResidentsFromDB)).toEqual(IN_ORDER);
  expect(await lastNames(queryResidentsSortByUnitFromDB)).toEqual([
    ...['Baker', 'de Vries', 'Olsen'],
    ...['adams', 'Öberg', 'Zimmer'],
  ]);
  const services = await queryServiceType();
  expect(services.map((type) => type.Description)).toEqual(IN_ORDER);
});
