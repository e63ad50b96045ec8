import { codeKey, isSameCode } from '../shell/commonUtils';
import { processValues } from '../shell/processValues';
import type { TableInput } from './databaseOption';
import { serverRow } from './serverRow';
import { compareNames, type Failure, failure, passOn, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { type ServiceTypeRow, ServiceTypeSchema } from './types/servicesTypes';

type ServiceTypeInput = TableInput<'Service_Type'>;

type FacilityServiceType = ServiceTypeInput & {
  Service_Code?: string;
  Service_Type?: { Description?: string; Standardized_Type?: string } | null;
  Service_Type_Rate_Histories?: {
    results?: readonly { Schedule_Print_Note?: string; Standard_Minutes?: number }[] | null;
  } | null;
};

const TAG = 'ServiceTypeTable: ';

function toServiceType({
  Service_Code,
  Service_Type,
  Service_Type_Rate_Histories,
  ...fields
}: FacilityServiceType): ServiceTypeInput {
  const [rate] = Service_Type_Rate_Histories?.results ?? [];
  return serverRow<ServiceTypeInput>(ServiceTypeSchema, {
    ...fields,
    Code: Service_Code,
    Description: Service_Type?.Description ?? '',
    Standardized_Type: Service_Type?.Standardized_Type ?? '',
    Standard_Minutes: rate?.Standard_Minutes ?? 0,
    Schedule_Print_Note: rate?.Schedule_Print_Note ?? '',
  });
}

export function insertIntoServiceTypeTable(types: readonly FacilityServiceType[]): Promise<WriteAnswer> {
  return storeAll(`${TAG}insertIntoServiceTypeTable`, ServiceTypeSchema, types.map(toServiceType));
}

const OPEN_TO_UNSCHEDULED = 'Exclude_From_Unscheduled = false AND Inactive = false';

function byDescription(left: ServiceTypeRow, right: ServiceTypeRow): number {
  return compareNames(left.Description, right.Description);
}

async function queryTypes(operation: string, where?: string): Promise<ServiceTypeRow[]> {
  const read = withDatabase(TAG + operation, (database) => database.read(ServiceTypeSchema, { where }), passOn);
  return (await read).sort(byDescription);
}

export function queryServiceType(): Promise<ServiceTypeRow[]> {
  return queryTypes('queryServiceType');
}

export function queryServiceTypeList(): Promise<ServiceTypeRow[]> {
  return queryTypes('queryServiceTypeList', OPEN_TO_UNSCHEDULED);
}

/**
 * Whether the provider offers the service. `Provider_Codes` is separated by carriage returns. Only complete codes
 * match.
 */
function isGivenBy(type: ServiceTypeRow, providerCode: string | null | undefined): boolean {
  return Boolean(providerCode) && type.Provider_Codes.split('\r').some((code) => isSameCode(code, providerCode));
}

/** Returns the unscheduled services that the selected provider offers. */
export async function getApplicableProviderServiceTypeList(): Promise<ServiceTypeRow[]> {
  const types = await queryTypes('getApplicableProviderServiceTypeList', OPEN_TO_UNSCHEDULED);
  return types.filter((type) => isGivenBy(type, processValues.selectedServiceProviderCode));
}

/** The service type of a schedule entry or plan, in the format that the screens expect. */
export type ServiceTypeDetail = { success: true; data: Partial<ServiceTypeRow>; totalCount: number } | Failure;

/** Reads all service types and returns a lookup function, so that callers with many codes only read them once. */
export function serviceTypeDetails(): Promise<(code: string) => ServiceTypeDetail> {
  return withDatabase<(code: string) => ServiceTypeDetail>(
    `${TAG}getSpecificServiceTypeFromDB`,
    async (database) => {
      const types = new Map((await database.read(ServiceTypeSchema)).map((type) => [codeKey(type.Code), type]));
      return (code) => ({ success: true, data: { ...types.get(codeKey(code)) }, totalCount: types.size });
    },
    passOn,
  );
}

/** Returns a failure instead of throwing, because a service can be recorded even if its type can't be read. */
export async function getSpecificServiceTypeFromDB(code: string): Promise<ServiceTypeDetail> {
  return serviceTypeDetails().then((detailOf) => detailOf(code), failure);
}

function typesOfCodes(operation: string, codes: readonly string[]): Promise<ServiceTypeRow[] | undefined> {
  const keys = new Set(codes.map(codeKey));
  return withDatabase<ServiceTypeRow[] | undefined>(
    TAG + operation,
    async (database) => (await database.read(ServiceTypeSchema)).filter((type) => keys.has(codeKey(type.Code))),
    () => undefined,
  );
}

export type ServiceTypeName =
  { success: true; data: string; Schedule_Print_Note: string; standardized_Type: string } | { success: false };

export async function getServiceTypeName(code: string): Promise<ServiceTypeName> {
  const types = await typesOfCodes('getServiceTypeName', [code]);
  if (!types) return { success: false };
  const [type] = types;
  return {
    success: true,
    data: type?.Description ?? '',
    Schedule_Print_Note: type?.Schedule_Print_Note ?? '',
    standardized_Type: type?.Standardized_Type ?? '',
  };
}

export type ServiceTypeNames = { success: true; data: ServiceTypeRow[]; Schedule_Print_Note: '' } | { success: false };

export interface WithServiceType {
  serviceTypeDetail?: ServiceTypeDetail | null;
}

/** Returns the code of the record's service type, or undefined if the type isn't stored. */
export function codeOfDetail({ serviceTypeDetail }: WithServiceType): string | undefined {
  return serviceTypeDetail?.success ? serviceTypeDetail.data.Code : undefined;
}

export async function getServiceTypeNameListForResident(
  records: readonly WithServiceType[],
): Promise<ServiceTypeNames> {
  const codes = records.map(codeOfDetail).filter((code) => code !== undefined);
  const types = codes.length > 0 ? await typesOfCodes('getServiceTypeNameListForResident', codes) : undefined;
  return types ? { success: true, data: types, Schedule_Print_Note: '' } : { success: false };
}
