import type { Row, Table } from '../store';
import type { WallTime } from '../wallClock';
import { FAR_FUTURE } from './medicationPass';

type Person = readonly [number: number, last: string, first: string, unit: string, gender: string, born: string];

export const MAPLE_COURT: readonly Person[] = [
  [101, 'Adams', 'Ruth', '1A', 'Female', '03/14/1938'],
  [102, 'Baker', 'Thomas', '1B', 'Male', '11/02/1941'],
  [103, 'Cole', 'Annette', '2A', 'Female', '07/21/1935'],
  [104, 'Dean', 'Joseph', '2B', 'Male', '01/30/1944'],
  [105, 'Evans', 'May', '3A', 'Female', '05/09/1932'],
  [106, 'Foster', 'Walter', '3B', 'Male', '09/17/1939'],
  [107, 'Garcia', 'Elena', '4A', 'Female', '12/25/1940'],
  [108, 'Hughes', 'Margaret', '4B', 'Female', '02/11/1936'],
  [109, 'Ito', 'Kenji', '5A', 'Male', '06/06/1943'],
  [110, 'Jensen-Blackwood', 'Alexandrina', '5B', 'Female', '10/19/1931'],
  [111, 'Kowalski', 'Piotr', '6A', 'Male', '08/08/1942'],
  [112, 'Lopez', 'Carmen', '6B', 'Female', '04/27/1937'],
  [113, 'Moore', 'Henry', '7A', 'Male', '03/03/1945'],
  [114, 'Novak', 'Vera', '7B', 'Female', '11/11/1934'],
];
export const MAPLE_HILL: readonly Person[] = [
  [201, 'Olsen', 'Greta', '11', 'Female', '09/01/1939'],
  [202, 'Price', 'Edward', '12', 'Male', '02/14/1940'],
];
export const MAPLE_GROVE: readonly Person[] = [
  [301, 'Quinn', 'Shirley', '21', 'Female', '07/07/1941'],
  [302, 'Ross', 'Arthur', '22', 'Male', '12/12/1938'],
];

/** The people of a community with what is known of each of them. */
export function residentTables(
  people: readonly Person[],
  facility: string,
  now: WallTime,
  more: Readonly<Record<number, Row>> = {},
): Partial<Record<Table, Row[]>> {
  const numbers = people.map(([number]) => number);
  return {
    Resident: people.map(([Res_Number, Last_Name, First_Name, Unit_Number, Gender, BirthDate]) => ({
      Res_Number,
      First_Name,
      Last_Name,
      Sort_Name: `${Last_Name}, ${First_Name}`,
      Preferred_Name: First_Name,
      Unit_Number,
      Gender,
      BirthDate,
      Facility: facility,
      Admit_Date: now.plusDays(-400 - Res_Number).date(),
      Discharge_Date: '',
      Discharge_Date_Future: FAR_FUTURE,
      Resuscitate: Res_Number % 3 === 0 ? 'No' : 'Yes',
      Diet: 'Regular',
      Evacuation_Status: 'Needs one person',
      ...more[Res_Number],
    })),
    Unit_History: people.map(([Res_Number, , , Unit_Number]) => ({
      Unique_ID: Res_Number,
      Res_Number,
      Facility: facility,
      Unit_Number,
      Current_Living: true,
      Move_In: now.plusDays(-300).date(),
      Start_Date: now.plusDays(-300).date(),
      End_Date_Future: FAR_FUTURE,
      Product_Type: Unit_Number === '7B' ? 'IL' : 'AL',
    })),
    Res_Contacts: numbers.map((Res_Number) => ({
      Unique_ID: Res_Number,
      Res_Number,
      Facility: facility,
      First_Name: 'Chris',
      Last_Name: people.find(([number]) => number === Res_Number)?.[1],
      Relationship: 'Child',
      Phone_1: 'Cell 555 123 4567',
      Phone_2: 'Home 555 987 6543',
      Priority: 1,
      Emergency: true,
    })),
    Res_Diagnosis: numbers.map((Res_Number) => ({
      Unique_ID: Res_Number,
      Res_Number,
      Facility: facility,
      Code_ICD9: 'I10',
      Diagnosis: 'Hypertension',
      Is_Primary: true,
      Rank: 1,
    })),
    Res_Pharmacy: numbers.map((Res_Number) => ({
      Unique_ID: Res_Number,
      Res_Number,
      Facility: facility,
      Pharmacy_ID: 1,
      Rank: 1,
      Pharmacy: { Code: 1, Name: 'Corner Pharmacy', Phone: '555 222 1000', Fax: '555 222 1001', HL7_Active: false },
    })),
    Res_Med_Professionals: numbers.map((Res_Number) => ({
      Unique_ID: Res_Number,
      Res_Number,
      Facility: facility,
      Rank: 1,
      Role_Code: 'PCP',
      Medical_Professional_Role: { Description: 'Primary Care Provider', Inactive: false },
      Medical_Professional: { Code: 1, Display_Name: 'Dr. Ada Lind', Work_Phone: '555 300 4000', Fax: '555 300 4001' },
    })),
  };
}
