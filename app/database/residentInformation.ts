import { storedEpoch } from './residentTable';
import { serverRecord, serverRows } from './serverRow';
import {
  type Failure,
  failure,
  type ListAnswer,
  listOf,
  requestList,
  type SingleAnswer,
  storeAll,
  withDatabase,
  type WriteAnswer,
} from './tableAccess';
import {
  AllergiesSchema,
  MedicalProfessionalSchema,
  type MedicalProfessionalRow,
  ResContactsSchema,
  type ResContactsRow,
  ResCOVIDTrackerSchema,
  type ResCOVIDTrackerRow,
  ResDiagnosisSchema,
  type ResDiagnosisRow,
  ResPharmacySchema,
  type ResPharmacyRow,
} from './types/residentTypes';
import { DOWNLOAD_LIMIT } from '../network/listFilters';
import type { RecordType, RowInput, RowOf } from '../platform/recordType';
import { isSameCode } from '../shell/commonUtils';
import { getTodaysDate } from '../shell/dateUtils';
import { ALLERGY_STRINGS } from '../shell/texts/servicesTexts';

export type Downloaded<Row> = { success: true; data: Row[] } | Failure;
type Numbers = readonly (number | string)[];
type Test = Readonly<Record<string, object>>;

const is = (field: string, value: unknown): Test => ({ [field]: { condition: 'EQUAL_TO', value } });
const isOneOf = (numbers: Numbers): Test => ({ Res_Number: { values: numbers } });
const changedSince = (epoch: number): Test => ({
  LastMod_Stamp: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: epoch },
});

const document = (operation: string, filterType: string, rootProp: string, fields: string): string => `
query ${operation}($filters: ${filterType}) {
  ${rootProp}(filters: $filters) {
    totalCount
    results { ${fields} }
  }
}`;

interface Request {
  name: string;
  document: string;
  rootProp: string;
  tests: readonly Test[];
  /** Whether the tests are sent as a group (`compoundAll`). */
  isGrouped?: boolean;
}

/** Downloads one list of resident data. With `isSinceEpoch`, only rows changed since the last download. */
async function download<Row>(request: Request, isSinceEpoch: boolean): Promise<Downloaded<Row>> {
  const epoch = isSinceEpoch ? await storedEpoch() : undefined;
  const all = epoch === undefined ? request.tests : [...request.tests, changedSince(epoch)];
  const filters = { limit: DOWNLOAD_LIMIT, ...(request.isGrouped ? { compoundAll: [{ all }] } : { all }) };
  const answer = await requestList<Row>(request.name, request.document, { filters }, request.rootProp);
  if ('errors' in answer) return failure(answer.errors);
  return 'failure' in answer ? failure(answer.failure) : { success: true, data: answer.rows };
}

const GetUnitProductsForFacilityQuery = document(
  'listUnitHistories',
  'Unit_History_List_Filters',
  'listUnitHistories',
  'Unit_Number Product_Type',
);

export interface UnitHistory {
  Unit_Number: string | number;
  Product_Type: string;
}

/** Downloads the current product type of each unit in the community, such as independent living. */
export async function getUnitProductsForFacility(
  facility: string,
  isSinceEpoch = true,
): Promise<Downloaded<UnitHistory>> {
  const today = await getTodaysDate();
  const tests = [
    is('Facility', facility),
    { Start_Date: { condition: 'DATE_BEFORE_OR_ON', value: today } },
    { End_Date_Future: { condition: 'DATE_AFTER_OR_ON', value: today } },
  ];
  return download(
    {
      name: 'getUnitProductsForFacility',
      document: GetUnitProductsForFacilityQuery,
      rootProp: 'listUnitHistories',
      tests,
      isGrouped: true,
    },
    isSinceEpoch,
  );
}

const ListResidentMedicalProfessionalsQuery = document(
  'listResMedProfessionals',
  'Res_Med_Professional_List_Filters',
  'listResMedProfessionals',
  'Res_Number Unique_ID Medical_Professional { Display_Name Work_Phone Fax }',
);

type ProfessionalInput = RowInput<typeof MedicalProfessionalSchema>;

/** Downloads the residents' primary physicians. */
export async function getPrimaryPhysiciansForLoadedResidents(
  facility: string,
  numbers: Numbers,
  isSinceEpoch = true,
): Promise<Downloaded<ProfessionalInput>> {
  const answer = await download<ProfessionalInput & { Medical_Professional?: ProfessionalInput | null }>(
    {
      name: 'getPrimaryPhysiciansForLoadedResidents',
      document: ListResidentMedicalProfessionalsQuery,
      rootProp: 'listResMedProfessionals',
      tests: [is('Rank', 1), is('Facility', facility), { Res_Number: { condition: 'EQUAL_TO', values: numbers } }],
      isGrouped: true,
    },
    isSinceEpoch,
  );
  if (!answer.success) return answer;
  const data = answer.data.flatMap(({ Medical_Professional, Res_Number, Unique_ID }) =>
    Medical_Professional ? [{ ...Medical_Professional, Res_Number, Unique_ID }] : [],
  );
  return { success: true, data };
}

const GetAllergiesForLoadedResidentsQuery = document(
  'listAllergies',
  'Allergy_List_Filters',
  'listAllergies',
  'Allergy Res_Number Facility Unique_ID End_Date End_Date_Future Onset_Date Status',
);

export function getAllergiesForLoadedResidents(
  facility: string,
  numbers: Numbers,
  isSinceEpoch = true,
): Promise<Downloaded<RowInput<typeof AllergiesSchema>>> {
  return download(
    {
      name: 'getAllergiesForLoadedResidents',
      document: GetAllergiesForLoadedResidentsQuery,
      rootProp: 'listAllergies',
      tests: [is('Facility', facility), isOneOf(numbers)],
    },
    isSinceEpoch,
  );
}

const GetDiagnosesForLoadedResidentsQuery = document(
  'listResDiagnoses',
  'Res_Diagnosis_List_Filters',
  'listResDiagnoses',
  'Unique_ID Res_Number Code_ICD9 Diagnosis Note Is_Primary Rank Resolve_Date Resolve_Date_Future',
);

export function getDiagnosesForLoadedResidents(
  numbers: Numbers,
  isSinceEpoch = true,
): Promise<Downloaded<RowInput<typeof ResDiagnosisSchema>>> {
  return download(
    {
      name: 'getDiagnosesForLoadedResidents',
      document: GetDiagnosesForLoadedResidentsQuery,
      rootProp: 'listResDiagnoses',
      tests: [isOneOf(numbers)],
    },
    isSinceEpoch,
  );
}

const GetResidentContactsQuery = document(
  'listResContacts',
  'Res_Contact_List_Filters',
  'listResContacts',
  'Unique_ID Res_Number First_Name Last_Name Relationship Phone_1 Phone_2 Priority Emergency',
);

export function getResidentContacts(
  facility: string,
  numbers: Numbers,
  isSinceEpoch = true,
): Promise<Downloaded<RowInput<typeof ResContactsSchema>>> {
  return download(
    {
      name: 'getResidentContacts',
      document: GetResidentContactsQuery,
      rootProp: 'listResContacts',
      tests: [is('Facility', facility), isOneOf(numbers)],
    },
    isSinceEpoch,
  );
}

const GetResidentPharmacyQuery = document(
  'ListResPharmacies',
  'Res_Pharmacy_List_Filters',
  'listResPharmacies',
  'PharmacyDetails Pharmacy_ID Res_Number Rank Unique_ID',
);

type PharmacyInput = RowInput<typeof ResPharmacySchema>;

export async function getResidentPharmacy(numbers: Numbers, isSinceEpoch = true): Promise<Downloaded<PharmacyInput>> {
  const answer = await download<PharmacyInput & { PharmacyDetails?: readonly PharmacyInput[] | null }>(
    {
      name: 'getResidentPharmacy',
      document: GetResidentPharmacyQuery,
      rootProp: 'listResPharmacies',
      tests: [isOneOf(numbers)],
    },
    isSinceEpoch,
  );
  if (!answer.success) return answer;
  const data = answer.data.flatMap(({ PharmacyDetails, ...row }) => {
    const listed = serverRecord<object>(PharmacyDetails);
    const [details] = Array.isArray(listed) ? (listed as PharmacyInput[]) : [];
    return details ? [{ ...row, Name: details.Name, Phone: details.Phone, Fax: details.Fax }] : [];
  });
  return { success: true, data };
}

const getResCovidTrackerListQuery = document(
  'ListResCOVIDTrackers',
  'Res_COVID_Tracker_List_Filters',
  'listResCOVIDTrackers',
  'Facility ID Isolation_End Isolation_Start LastMod_Stamp Quarantine_End Quarantine_Start Res_Number',
);

export function getResCovidTrackerList(
  facility: string,
  numbers: Numbers,
  isSinceEpoch = true,
): Promise<Downloaded<RowInput<typeof ResCOVIDTrackerSchema>>> {
  return download(
    {
      name: 'getResCovidTrackerList',
      document: getResCovidTrackerListQuery,
      rootProp: 'listResCOVIDTrackers',
      tests: [{ Facility: { value: facility } }, isOneOf(numbers)],
    },
    isSinceEpoch,
  );
}

const storing =
  <Type extends RecordType>(tag: string, type: Type) =>
  (rows: readonly RowInput<Type>[]): Promise<WriteAnswer> =>
    storeAll(tag, type, serverRows(type, rows));

export const insertIntoMedicalProfessionalTable = storing(
  'MedicalProfessionalTable: insertIntoMedicalProfessionalTable',
  MedicalProfessionalSchema,
);
export const insertInAllergies = storing('AllergiesTable: insertInAllergies', AllergiesSchema);
export const insertIntoDiagnosesTable = storing('DiagnosisTable: insertIntoDiagnosesTable', ResDiagnosisSchema);
export const insertIntoContactsTable = storing('ContactsTable: insertIntoContactsTable', ResContactsSchema);
export const insertIntoPharmacyTable = storing('PharmacyTable: insertIntoPharmacyTable', ResPharmacySchema);
export const insertIntoResCovidTable = storing('ResCovidTrackerTable: insertIntoResCovidTable', ResCOVIDTrackerSchema);

/** Reads a resident's rows from the given table. */
function rowsOfResident<Type extends RecordType>(
  tag: string,
  type: Type,
  number: number,
): Promise<ListAnswer<RowOf<Type>>> {
  return withDatabase<ListAnswer<RowOf<Type>>>(
    tag,
    async (database) => listOf(await database.read(type, { where: 'Res_Number = $0', args: [number] })),
    failure,
  );
}

/** Converts an empty list into a failure with the given message. */
async function someOf<Row>(answer: Promise<ListAnswer<Row>>, none: string): Promise<ListAnswer<Row>> {
  const list = await answer;
  return list.success && list.data.length === 0 ? failure(none) : list;
}

export async function queryMedicalProfessionalsSpecificResident(
  number: number,
): Promise<SingleAnswer<MedicalProfessionalRow>> {
  const tag = 'MedicalProfessionalTable: queryMedicalProfessionalsSpecificResident';
  const answer = await rowsOfResident(tag, MedicalProfessionalSchema, number);
  if (!answer.success) return answer;
  const [data] = answer.data;
  return data ? { success: true, data } : failure('No medical professionals found');
}

/** Returns the resident's active allergies, separated by commas. */
export async function queryAllergyByResident(number: number): Promise<SingleAnswer<string>> {
  const answer = await rowsOfResident('AllergiesTable: queryAllergyByResident', AllergiesSchema, number);
  if (!answer.success) return answer;
  const active = answer.data.filter((row) => isSameCode(row.Status, 'Active')).map((row) => row.Allergy);
  return { success: true, data: active.length > 0 ? active.join(', ') : ALLERGY_STRINGS.NO_KNOWN_ALLERGIES };
}

export function queryDiagnosisSpecificResident(number: number): Promise<ListAnswer<ResDiagnosisRow>> {
  const tag = 'DiagnosisTable: queryDiagnosisSpecificResident';
  return someOf(rowsOfResident(tag, ResDiagnosisSchema, number), 'No diagnosis data found');
}

export function queryContactsByResident(number: number): Promise<ListAnswer<ResContactsRow>> {
  return rowsOfResident('ContactsTable: queryContactsByResident', ResContactsSchema, number);
}

export function queryPharmacyByResident(number: number): Promise<ListAnswer<ResPharmacyRow>> {
  const tag = 'PharmacyTable: queryPharmacyByResident';
  return someOf(rowsOfResident(tag, ResPharmacySchema, number), 'No pharmacy data found');
}

export function queryResCovidTrackerByResident(number: number): Promise<ListAnswer<ResCOVIDTrackerRow>> {
  return rowsOfResident('ResCovidTrackerTable: queryResCovidTrackerByResident', ResCOVIDTrackerSchema, number);
}
