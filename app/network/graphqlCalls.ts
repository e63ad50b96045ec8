import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';
import { CHOICE_LIST_NAME } from '../shell/texts/narcoticTexts';
import {
  createMedProviderSchedLogQuery,
  createMedProviderScheduleQuery,
  DeleteMedCountLog,
  DeleteMedDelivery,
  DeleteResVital,
  GetMedProvider,
  ListServiceProvidersQuery,
  MedProviderSchedule,
  MedTimeCode,
  updateMedProviderScheduleQuery,
  updateScheduleStatusQuery,
} from './documents/providerDocuments';
import {
  endHandHeldSessionsForDeviceQuery,
  GetChoiceList,
  GetEmployeeCompany,
  getEmployeeListForCommunityQuery,
  getEmployeeListForCompaniesQuery,
  GetHandHeldSession as getHandHeldSessionQuery,
  getListCompaniesQuery,
  GetLoggedInEmployeeDetails,
  GetSecurityGroups,
  insertHandHeldSessionQuery,
  updateEmployeeDetails,
  updateHandHeldSessionQuery,
  updatePasswordQuery,
} from './documents/sessionDocuments';
import { type FetchResult, performGraphQLFetch, performGraphQLMutation, type Variables } from './graphqlClient';
import {
  GetChoiceListFilter,
  GetEmployeeCompanyFilter,
  GetEmployeeFilter,
  getListCompaniesFilter,
  getListEmployeeCompaniesFilter,
  getMedProviderFilter,
  getMedProviderFilterForEpoch,
  getMedProviderScheduleFilter,
  getMedTimeCodeFilter,
  GetSecurityGroupsFilter,
  getServiceProviderList,
} from './listFilters';
import { type ListResult, requestList } from './wholeList';

type Row = Record<string, unknown>;

const CHOICE_LISTS = [
  CHOICE_LIST_NAME.MED_NOT_GIVEN_REASON,
  CHOICE_LIST_NAME.PREV_HELD_MED_GIVEN_REASON,
  CHOICE_LIST_NAME.MED_LATE_ENTRY_REASON,
  CHOICE_LIST_NAME.REASON_TO_EXIT,
  CHOICE_LIST_NAME.PRN_MED_RESULTS,
];

export function getChoiceList() {
  return requestList(GetChoiceList, GetChoiceListFilter(CHOICE_LISTS));
}

export function getEmployeeCompany(employeeIds: string | readonly string[]) {
  return requestList(GetEmployeeCompany, GetEmployeeCompanyFilter(employeeIds));
}

/** Requests the employee's own record. The data is an empty array if the request failed. */
export async function getEmployeeDetails(employeeId: string): Promise<{ success: boolean; data: Row | [] }> {
  const answer = await performGraphQLFetch<{ getEmployee?: Row | null }>(
    GetLoggedInEmployeeDetails,
    GetEmployeeFilter(employeeId),
  );
  return { success: answer.success, data: (answer.success ? answer.data.getEmployee : undefined) ?? [] };
}

/** Requests the security groups, which contain the user's permissions and restrictions. */
export function getSecurityGroups(groupIds: readonly (string | number)[]) {
  return requestList(GetSecurityGroups, GetSecurityGroupsFilter(groupIds));
}

interface CompanyList<Company> {
  listCompanies?: { results?: Company[] | null } | null;
}

export function getListCompanies<Company = Row>(communities: string | readonly string[]) {
  const codes = typeof communities === 'string' ? [communities] : communities;
  return performGraphQLFetch<CompanyList<Company>>(getListCompaniesQuery, getListCompaniesFilter(codes));
}

/** Requests company records. Accepts an incomplete list, because each record is useful on its own. */
export async function getCompany<Company = Row>(codes: string | readonly string[]): Promise<ListResult<Company>> {
  const answer = await getListCompanies<Company>(codes);
  return { success: answer.success, data: (answer.success ? answer.data.listCompanies?.results : undefined) ?? [] };
}

/** A community's settings, with one employee's permissions. */
export interface EmployeeCompanyRow {
  PDA_ServiceClockOpt?: string;
  Schedule_Order?: string;
  TVX_SendPRNs?: boolean;
  EMAR_PrePour?: boolean;
  EMAR_PrePour_PreHours?: number | string;
  TimeZone?: string;
  Employee_Companies_List?: {
    results?: readonly {
      Employee_ID?: string;
      Access_EMar?: boolean;
      Assessments?: boolean;
      Can_Be_On_Schedule?: boolean;
    }[];
  } | null;
}

export function getListEmployeeCompanies(community: string, employeeId: string) {
  return performGraphQLFetch<CompanyList<EmployeeCompanyRow>>(
    getEmployeeListForCompaniesQuery,
    getListEmployeeCompaniesFilter(community, employeeId),
  );
}

export function getAllEmployeesForCommunity(community: string) {
  return requestList(getEmployeeListForCommunityQuery, { communities: community });
}

export function getMedProviderList<Provider = Row>(facility: string, providerIds: readonly (string | number)[] = []) {
  const variables = providerIds.length > 0 ? getMedProviderFilterForEpoch(providerIds) : getMedProviderFilter(facility);
  return requestList<Provider>(GetMedProvider, variables);
}

export function getMedTimeCodes(facility: string) {
  return requestList(MedTimeCode, getMedTimeCodeFilter(facility));
}

/**
 * Requests the providers' schedules with their locks. Fails if the list is incomplete, because a missing schedule would
 * look like an unlocked one.
 */
export function getProviderSchDetail<Schedule = Row>(
  providerIds: string | number | readonly (string | number)[],
  start: string,
  end: string,
) {
  const variables = getMedProviderScheduleFilter(providerIds, start, end);
  return requestList<Schedule>(MedProviderSchedule, variables);
}

export function getResidents<Resident = Row>(document: string, variables: Variables) {
  return requestList<Resident>(document, variables);
}

/** Fields that the app reads from the server's record of a handheld session. */
export interface HandHeldSession {
  Session_ID?: number | string;
  Session_Key?: string;
  Login_Date_Time?: string;
  Logout_Date_Time?: string;
  User_ID?: string;
  PDA_Unit_ID?: string;
  Still_Logged_In?: boolean | string | number;
  MoreData_ob?: { autoLogout?: boolean } | null;
}

export async function getHandHeldSession(id: string): Promise<{ success: boolean; data: HandHeldSession }> {
  const answer = await performGraphQLFetch<{ getHandHeldSession?: HandHeldSession | null }>(getHandHeldSessionQuery, {
    id,
  });
  return { success: answer.success, data: (answer.success ? answer.data.getHandHeldSession : undefined) ?? {} };
}

export interface ServiceProvider {
  Code: string;
  Name: string;
  Shift_Begin_Time: string;
  Shift_End_Time: string;
  Units: string;
}

export function getServiceProviders(facility: string) {
  return requestList<ServiceProvider>(ListServiceProvidersQuery, getServiceProviderList(facility));
}

interface MutationAnswer {
  status?: string;
  autoID?: string | number;
  errors?: readonly { key?: string; message?: string }[];
  result?: Row;
}
type MutationData = Readonly<Record<string, MutationAnswer | null | undefined>>;
export type MutationResult = FetchResult<MutationData>;

const mutation =
  (document: string) =>
  (variables: Variables): Promise<MutationResult> =>
    performGraphQLMutation(document, variables);

/** Creates a request that changes an existing record. Without an ID, the request is a no-op and counts as success. */
const mutationOfStored =
  (document: string) =>
  (variables: Variables): Promise<MutationResult> =>
    variables.id ? performGraphQLMutation(document, variables) : Promise.resolve({ success: true, data: {} });

export const updateMedProviderSchedule = mutation(updateMedProviderScheduleQuery);
export const createProviderSession = mutation(createMedProviderScheduleQuery);
export const createMedProviderScheduleLog = mutation(createMedProviderSchedLogQuery);
export const updateHandHeldSession = mutationOfStored(updateHandHeldSessionQuery);
export const updateProviderScheduleStatus = mutationOfStored(updateScheduleStatusQuery);
export const resetPasswordHandler = mutation(updatePasswordQuery);
export const updateEmployeeLastLogin = mutation(updateEmployeeDetails);
export const deleteMedDelivery = mutation(DeleteMedDelivery);
export const deleteMedCountLog = mutation(DeleteMedCountLog);
export const deleteResVital = mutation(DeleteResVital);

export interface HandHeldSessionVariables extends Record<string, unknown> {
  input: { PDA_Unit_ID: string; User_ID: string | null; Login_Date_Time?: string } & Record<string, unknown>;
}

/**
 * Ends all open sessions of the device on the server, then creates a new one and stores its ID and key. `step` runs in
 * between, to close the previously stored session.
 */
export async function performHandheldSession(
  variables: HandHeldSessionVariables,
  step?: () => Promise<unknown>,
): Promise<boolean> {
  const { PDA_Unit_ID, User_ID, Login_Date_Time = '' } = variables.input;
  await performGraphQLMutation(endHandHeldSessionsForDeviceQuery, {
    deviceId: PDA_Unit_ID,
    input: {
      Still_Logged_In: false,
      Logout_Date_Time: Login_Date_Time,
      Log: `${Login_Date_Time}: Mobile session was force ended by: ${User_ID ?? ''}`,
    },
  });
  await step?.();
  const answer = await performGraphQLMutation<{ createHandHeldSession?: { result?: HandHeldSession } }>(
    insertHandHeldSessionQuery,
    variables,
  );
  const session = answer.success ? answer.data.createHandHeldSession?.result : undefined;
  if (!session) return false;
  try {
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.Session_ID]: session.Session_ID,
      [ASYNC_STORAGE_CONSTANTS.Session_Key]: session.Session_Key,
    });
    return true;
  } catch (error) {
    printLog('performHandheldSession', error);
    return false;
  }
}

const STATEMENT_FLAGS = [
  'Statements_PrintLogo',
  'StmtPrnt_All_Service_Dates',
  'StmtPrnt_ConflatePayorsPerRes',
  'StmtPrnt_Include_MedRecNum',
  'StmtPrnt_No_Day',
  'StmtPrnt_No_Remit_To',
];

/** Adds defaults for fields that the server leaves empty in a company record. Changes the record in place. */
export function adjustCompanyData<Company extends object | undefined>(company: Company): Company {
  if (!company) return company;
  const record = company as Row;
  for (const flag of STATEMENT_FLAGS) record[flag] ??= false;
  record.Remit_To_Alternate ??= '';
  return company;
}
