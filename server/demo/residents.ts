import type { Row, Tables } from '../store';
import type { WallTime } from '../wallClock';
import { portrait } from './pictures';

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
  [115, 'Park', 'Grace', '8A', 'Female', '04/02/1938'],
  [116, 'Reid', 'Oscar', '8B', 'Male', '08/23/1940'],
  [117, 'Stone', 'Clara', '9A', 'Female', '01/15/1937'],
];
export const MAPLE_HILL: readonly Person[] = [
  [201, 'Olsen', 'Greta', '11', 'Female', '09/01/1939'],
  [202, 'Price', 'Edward', '12', 'Male', '02/14/1940'],
];
export const MAPLE_GROVE: readonly Person[] = [
  [301, 'Quinn', 'Shirley', '21', 'Female', '07/07/1941'],
  [302, 'Ross', 'Arthur', '22', 'Male', '12/12/1938'],
  [303, 'Silva', 'Teresa', '23', 'Female', '05/19/1936'],
];
export const MAPLE_RIDGE: readonly Person[] = [
  [401, 'Tanaka', 'Hiro', '31', 'Male', '06/30/1939'],
  [402, 'Ueland', 'Sofie', '32', 'Female', '10/05/1942'],
  [403, 'Vega', 'Luis', '33', 'Male', '02/27/1935'],
];

export const numbersOf = (people: readonly Person[]): number[] => people.map(([number]) => number);

/** Joins entries with carriage returns, and their fields with tabs. The third field is the end date of an entry. */
const dated = (...entries: readonly (readonly string[])[]): string =>
  entries.map((entry) => entry.join('\t')).join('\r');

/** Fields of a resident with neither a preferred name nor a picture. */
const UNPICTURED: Row = { Preferred_Name: '', Picture_ID: 0 };

function particulars(now: WallTime): Readonly<Record<number, Row>> {
  const since = now.plusDays(-30).date();
  const over = now.plusDays(-2).date();
  return {
    101: {
      Note_Alert: dated(
        ['Fall risk', since, ''],
        ['Hard of hearing', since, ''],
        ['Uses a loaned walker', since, over],
      ),
      Photo_Icons_Info: dated(['1', since, 'F', 'Red'], ['2', since, 'H', 'Yellow']),
      Code_Status_1: true,
      Advanced_Directive_1: true,
      Durable_Medical_Equipment: dated(['Walker', since, ''], ['Shower chair', since, '']),
      MoreData_ob: { ResBio_text: 'Taught school for forty years.\rLikes jazz and crosswords.' },
    },
    103: { Diet: 'Low sodium, cut into small pieces', Orders: dated(['Weigh every Monday', since, '']) },
    106: { Photo_Icons_Info: dated(['1', since, 'D', 'Blue']), Resuscitate: 'Yes' },
    108: { May_Crush_Medications: true, Preferred_Name: 'Maggie' },
    114: { Self_Administer_Meds: true },
    116: UNPICTURED,
    403: UNPICTURED,
  };
}

function shared(people: readonly Person[]): Tables {
  const numbers = numbersOf(people);
  return {
    Picture: numbers.map((Picture_ID) => ({
      Picture_ID,
      Picture_B64: portrait(Picture_ID, 40),
      Picture_B64_FULL: portrait(Picture_ID, 120),
    })),
    Res_Contacts: people.flatMap(([Res_Number, Last_Name]) => [
      {
        Res_Number,
        First_Name: 'Chris',
        Last_Name,
        Relationship: 'Son',
        Phone_Numbers: 'Home\t(555) 987 6543\rCell\t(555) 123 4567',
        Phone_1: 'Home (555) 987 6543',
        Phone_2: 'Cell (555) 123 4567',
        Emergency: true,
      },
      { Res_Number, First_Name: 'Alex', Last_Name, Relationship: 'Niece', Phone_1: 'Cell (555) 222 7788', Priority: 2 },
    ]),
    Res_Diagnosis: numbers.flatMap((Res_Number) => [
      { Res_Number, Code_ICD9: 'I10', Diagnosis: 'Hypertension', Is_Primary: true },
      { Res_Number, Code_ICD9: 'M19', Diagnosis: 'Osteoarthritis', Note: 'Left knee', Rank: 2 },
    ]),
    Res_Pharmacy: numbers.map((Res_Number) => ({
      Res_Number,
      Pharmacy_ID: 1,
      Pharmacy: { Code: 1, Name: 'Corner Pharmacy', Phone: '(555) 222 1000', Fax: '(555) 222 1001' },
    })),
    Res_Med_Professionals: numbers.map((Res_Number) => ({
      Res_Number,
      Role_Code: 'PCP',
      Medical_Professional_Role: { Description: 'Primary Care Provider' },
      Medical_Professional: {
        Code: 1,
        Display_Name: 'Dr. Ada Lind',
        Work_Phone: '(555) 300 4000',
        Fax: '(555) 300 4001',
      },
    })),
  };
}

/** Creates a community's residents, with their pictures, contacts and other details. */
export function residentTables(people: readonly Person[], Facility: string, now: WallTime): Tables {
  const known = particulars(now);
  return {
    ...shared(people),
    Resident: people.map(([Res_Number, Last_Name, First_Name, Unit_Number, Gender, BirthDate]) => ({
      Res_Number,
      First_Name,
      Last_Name,
      Preferred_Name: First_Name,
      Unit_Number,
      Gender,
      BirthDate,
      Facility,
      Picture_ID: Res_Number,
      Pharmacy_PID: `P${Res_Number}`,
      Resuscitate: 'No',
      Diet: 'Regular',
      Evacuation_Status: 'Needs help from one person',
      ...known[Res_Number],
    })),
  };
}

/**
 * Creates data for residents of Maple Court: allergies, an absence, a quarantine, and a unit for independent living.
 */
export function courtEvents(now: WallTime): Tables {
  const day = (days: number): string => now.plusDays(days).date();
  return {
    Allergies: [
      { Res_Number: 101, Allergy: 'Penicillin', Reaction: 'Hives', Severity: 'Severe' },
      { Res_Number: 101, Allergy: 'Shellfish' },
      { Res_Number: 101, Allergy: 'Dust', Status: 'Inactive' },
      { Res_Number: 107, Allergy: 'Latex' },
    ],
    Res_Leave_of_Absence: [
      {
        Res_Number: 104,
        From_Date: day(-1),
        From_Time: '10:00:00',
        To_Date: day(2),
        To_Time: '18:00:00',
        Reason: 'Visiting family',
        On_Leave: true,
        Service_On_Hold: true,
        Meds_On_Hold: true,
      },
    ],
    Res_COVID_Tracker: [{ Res_Number: 109, Quarantine_Start: day(-2), Quarantine_End: day(5) }],
    Unit_History: [{ Res_Number: 114, Unit_Number: '7B', Product_Type: 'IL' }],
  };
}
