import { serverRecord, serverRows } from './serverRow';
import {
  failure,
  type ListAnswer,
  listOf,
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
import type { RecordType, RowInput, RowOf } from '../platform/recordType';
import { isSameCode } from '../shell/commonUtils';
import { ALLERGY_STRINGS } from '../shell/texts/servicesTexts';

const storing =
  <Type extends RecordType>(tag: string, type: Type) =>
  (rows: readonly RowInput<Type>[]): Promise<WriteAnswer> =>
    storeAll(tag, type, serverRows(type, rows));

type ProfessionalInput = RowInput<typeof MedicalProfessionalSchema>;

/** Stores the residents' physicians. The server sends each one inside the record that links it to its resident. */
export function insertIntoMedicalProfessionalTable(
  links: readonly (ProfessionalInput & { Medical_Professional?: ProfessionalInput | null })[],
): Promise<WriteAnswer> {
  const rows = links.flatMap(({ Medical_Professional, Res_Number, Unique_ID }) =>
    Medical_Professional ? [{ ...Medical_Professional, Res_Number, Unique_ID }] : [],
  );
  const tag = 'MedicalProfessionalTable: insertIntoMedicalProfessionalTable';
  return storeAll(tag, MedicalProfessionalSchema, serverRows(MedicalProfessionalSchema, rows));
}

type PharmacyInput = RowInput<typeof ResPharmacySchema>;

export function insertIntoPharmacyTable(
  links: readonly (PharmacyInput & { PharmacyDetails?: readonly PharmacyInput[] | null })[],
): Promise<WriteAnswer> {
  const rows = links.flatMap(({ PharmacyDetails, ...row }) => {
    const listed = serverRecord<object>(PharmacyDetails);
    const [details] = Array.isArray(listed) ? (listed as PharmacyInput[]) : [];
    return details ? [{ ...row, Name: details.Name, Phone: details.Phone, Fax: details.Fax }] : [];
  });
  return storeAll('PharmacyTable: insertIntoPharmacyTable', ResPharmacySchema, serverRows(ResPharmacySchema, rows));
}

export const insertInAllergies = storing('AllergiesTable: insertInAllergies', AllergiesSchema);
export const insertIntoDiagnosesTable = storing('DiagnosisTable: insertIntoDiagnosesTable', ResDiagnosisSchema);
export const insertIntoContactsTable = storing('ContactsTable: insertIntoContactsTable', ResContactsSchema);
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
