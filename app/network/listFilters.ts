import { parseJSON } from '../shell/commonUtils';

/** A condition for one server field: it equals a value or one of several values, or passes another test. */
export type FieldTest = Readonly<Record<string, Readonly<Record<string, unknown>>>>;

/** A group of tests. Either all of them or at least one must pass. */
type FilterGroup = { readonly all: readonly FieldTest[] } | { readonly any: readonly FieldTest[] };

export interface ListFilter {
  readonly limit?: number;
  readonly all?: readonly FieldTest[];
  readonly compoundAll?: readonly FilterGroup[];
  readonly compoundAny?: readonly FilterGroup[];
  readonly sort?: { readonly name: string; readonly direction: 'DESC' };
}

type Ids = string | number | readonly (string | number)[];

/** Maximum number of rows per list. High enough for every list, because an incomplete one counts as a failure. */
export const DOWNLOAD_LIMIT = 50_000;

/** Tests whether a field equals one of several values. A single value is treated as a list of one. */
export const isOneOf = (field: string, values: Ids): FieldTest => ({ [field]: { values } });
export const equals = (field: string, value: string | number | boolean): FieldTest => ({ [field]: { value } });
export const meets = (
  field: string,
  condition: string,
  operands: Readonly<Record<string, unknown>> = {},
): FieldTest => ({
  [field]: { condition, ...operands },
});
export const isInRange = (field: string, startRange: string, endRange: string): FieldTest =>
  meets(field, 'RANGE', { startRange, endRange });
export const isBetween = (field: string, { d1, d2 }: ShiftRange): FieldTest =>
  meets(field, 'IS_BETWEEN', { between_min: d1, between_max: d2 });

/** Tests whether a row has changed since a change stamp, in seconds. Includes rows with the same stamp. */
export const changedSince = (epoch: number): FieldTest =>
  meets('LastMod_Stamp', 'GREATER_THAN_OR_EQUAL_TO', { value: epoch });

/** Start of the provider's shift (`d1`) and one day after its end (`d2`), in When minutes. */
export interface ShiftRange {
  readonly d1: number;
  readonly d2: number;
}

const isWithoutValues = (test: FieldTest): boolean =>
  Object.values(test).some(({ values }) => Array.isArray(values) && values.length === 0);
const isWithoutRows = (group: FilterGroup): boolean => 'all' in group && group.all.some(isWithoutValues);

/** Whether the filter can't match any row, because it requires a value from an empty list. */
export function matchesNothing({ all = [], compoundAll = [], compoundAny = [] }: ListFilter): boolean {
  return [{ all }, ...compoundAll].some(isWithoutRows) || (compoundAny.length > 0 && compoundAny.every(isWithoutRows));
}

/** Filters a list by a group of tests that must all pass. */
export function listOf(tests: readonly FieldTest[]): { filters: ListFilter } {
  return { filters: { limit: DOWNLOAD_LIMIT, compoundAll: [{ all: tests }] } };
}

/** Filters a list like `listOf`, but sends the tests without a group. */
export function plainListOf(tests: readonly FieldTest[]): { filters: ListFilter } {
  return { filters: { limit: DOWNLOAD_LIMIT, all: tests } };
}

export function GetEmployeeFilter(id: string) {
  return { id };
}

export function GetEmployeeCompanyFilter(employeeIds: Ids) {
  return listOf([isOneOf('Employee_ID', employeeIds)]);
}

export function GetSecurityGroupsFilter(groupIds: Ids) {
  return listOf([isOneOf('Security_Group_ID', groupIds)]);
}

export function GetChoiceListFilter(names: readonly string[]) {
  return plainListOf([isOneOf('ListName', names)]);
}

export function getListCompaniesFilter(codes: readonly string[]) {
  return listOf([isOneOf('Code', codes)]);
}

export function getListEmployeeCompaniesFilter(community: string, employeeId: string) {
  const { filters: filter } = listOf([equals('Employee_ID', employeeId)]);
  return { ...listOf([equals('Code', community)]), filter };
}

const PROVIDER_RESIDENTS = { Res_Med_Provider_List_Filters: { limit: DOWNLOAD_LIMIT } };

export function getMedProviderFilter(community: string) {
  return { ...listOf([isOneOf('Facility', community)]), ...PROVIDER_RESIDENTS };
}

export function getMedProviderFilterForEpoch(providerIds: Ids) {
  return { ...listOf([isOneOf('Med_Provider_ID', providerIds)]), ...PROVIDER_RESIDENTS };
}

export function getMedTimeCodeFilter(community: string) {
  return plainListOf([isOneOf('Facility', community)]);
}

export function getMedProviderScheduleFilter(providerIds: Ids, start: string, end: string) {
  return plainListOf([isOneOf('Provider_ID', providerIds), isInRange('Start_Date', start, end)]);
}

export function getServiceProviderList(community: string) {
  return listOf([isOneOf('Facility', community), equals('Inactive', false), equals('NO_Print_On_Sched', false)]);
}

export function getListScheduleStatusProviderFilter(
  providerCodes: readonly string[],
  providerDates: readonly string[],
) {
  return listOf([
    meets('Provider', 'EQUAL_TO', { values: providerCodes }),
    meets('Provider_Date', 'EQUAL_TO', { values: providerDates }),
  ]);
}

/** Fields of the selected medication provider that the resident filters need. */
export interface ProviderOfResidents {
  /** JSON array of the provider's `Res_Number`s. */
  ResMedProvider?: string | null;
  Schedule?: { NPSL_AdmitDate_StaffTasksUser?: unknown } | null;
}

export function residentNumbersOf(provider: ProviderOfResidents): number[] {
  return parseJSON<number[]>(provider.ResMedProvider, []) ?? [];
}

/** Whether the provider's schedule includes residents regardless of their admission date. */
export function isAdmissionIgnored(provider: ProviderOfResidents): boolean {
  const flag = provider.Schedule?.NPSL_AdmitDate_StaffTasksUser;
  return flag === 'True' || flag === 'true';
}

/**
 * Returns the filter for the provider's residents who were admitted by `endDate` and not discharged before today. A
 * resident who moves out this afternoon still gets this morning's doses. The lists hide residents once they have left.
 */
export function getResidentFilter(
  facilityId: string,
  provider: ProviderOfResidents,
  endDate: string,
  yesterday: string,
): { filters: ListFilter } {
  const residents = [isOneOf('Res_Number', residentNumbersOf(provider)), equals('Facility', facilityId)];
  if (isAdmissionIgnored(provider)) return listOf(residents);
  return {
    filters: {
      limit: DOWNLOAD_LIMIT,
      compoundAll: [
        { all: [...residents, meets('Admit_Date', 'DATE_BEFORE_OR_ON', { value: endDate })] },
        { all: [meets('Admit_Date', 'DATE_NOT_NULL')] },
        { any: [meets('Discharge_Date', 'DATE_AFTER', { value: yesterday }), meets('Discharge_Date', 'DATE_NULL')] },
      ],
    },
  };
}
