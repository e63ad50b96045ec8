import type { RowInput, RowOf } from '../platform/recordType';
import { DEVICE_FILE_NAME } from '../platform/deviceFile';
import {
  ResidentPictureSchema,
  AllergiesSchema,
  ResContactsSchema,
  ResDiagnosisSchema,
  ResPharmacySchema,
  ResLeaveOfAbsenceSchema,
  MedicalProfessionalSchema,
  ResCOVIDTrackerSchema,
  ResidentSchema,
} from './types/residentTypes';
import {
  MedDeliverySchema,
  MedCountLogSchema,
  ResMedications,
  RecycleBin,
  DrugImageSchema,
  TimeCodesSchema,
  ResMedProviderSchema,
} from './types/medicationTypes';
import {
  ScheduleSchema,
  ServicePlanSchema,
  ServiceTypeSchema,
  ServiceCancelReasonSchema,
  ServiceConfirmGroupSchema,
  VitalsSchema,
  HeedwellSchema,
  PRNOnHoldSchema,
} from './types/servicesTypes';
import {
  SessionSchema,
  SessionLoginSchema,
  EmployeeSchema,
  EmployeeCompanySchema,
  SecurityGroupSchema,
  ChoiceListSchema,
  QueryLogs,
} from './types/sessionTypes';
import { CompaniesSchema } from './types/companyType';

export const RECORD_TYPES = [
  AllergiesSchema,
  EmployeeSchema,
  MedicalProfessionalSchema,
  ResContactsSchema,
  ResDiagnosisSchema,
  ResLeaveOfAbsenceSchema,
  PRNOnHoldSchema,
  ResidentSchema,
  ResidentPictureSchema,
  ScheduleSchema,
  ServiceCancelReasonSchema,
  ServiceConfirmGroupSchema,
  ServicePlanSchema,
  ServiceTypeSchema,
  SessionSchema,
  SessionLoginSchema,
  VitalsSchema,
  MedDeliverySchema,
  HeedwellSchema,
  DrugImageSchema,
  SecurityGroupSchema,
  TimeCodesSchema,
  ResMedProviderSchema,
  EmployeeCompanySchema,
  CompaniesSchema,
  ChoiceListSchema,
  ResPharmacySchema,
  ResMedications,
  RecycleBin,
  MedCountLogSchema,
  ResCOVIDTrackerSchema,
  QueryLogs,
] as const;

/** Options for the local database. Always open it with these. */
export const databaseOption = {
  file: DEVICE_FILE_NAME,
  types: RECORD_TYPES,
  /** Stays the same for a new table or field: stored rows have their own list of fields. */
  schemaVersion: 26,
} as const;

type AnyRecordType = (typeof RECORD_TYPES)[number];
export type TableName = AnyRecordType['name'];
export type TableType<Name extends TableName> = Extract<AnyRecordType, { readonly name: Name }>;
export type TableRow<Name extends TableName> = RowOf<TableType<Name>>;
export type TableInput<Name extends TableName> = RowInput<TableType<Name>>;

const TYPE_OF_TABLE = new Map<string, AnyRecordType>(RECORD_TYPES.map((type) => [type.name, type]));

export function recordTypeNamed<Name extends TableName>(name: Name): TableType<Name> {
  const type = TYPE_OF_TABLE.get(name);
  if (!type) throw new Error(`no table ${name}`);
  return type as TableType<Name>;
}
