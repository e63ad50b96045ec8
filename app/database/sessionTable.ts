import { getListCompaniesQuery } from '../network/documents/sessionDocuments';
import { performGraphQLFetch } from '../network/graphqlClient';
import { DOWNLOAD_LIMIT, equals, getListCompaniesFilter } from '../network/listFilters';
import type { TableInput } from './databaseOption';
import { failure, type SingleAnswer, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { SessionLoginSchema, type SessionRow, SessionSchema } from './types/sessionTypes';

const getEmployeeListForCompaniesQuery = `
query listCompanies($filters: Company_List_Filters, $filter: Employee_Company_List_Filters) {
  listCompanies(filters: $filters) {
    totalCount
    results {
      PDA_ServiceClockOpt Schedule_Order TVX_SendPRNs EMAR_PrePour EMAR_PrePour_PreHours TimeZone
      Employee_Companies_List(filters: $filter) {
        results { Employee_ID Access_EMar Assessments Can_Be_On_Schedule }
      }
    }
  }
}`;

function getListEmployeeCompaniesFilter(community: string, employeeId: string) {
  const having = (field: string, value: string) => ({
    limit: DOWNLOAD_LIMIT,
    compoundAll: [{ all: [equals(field, value)] }],
  });
  return { filters: having('Code', community), filter: having('Employee_ID', employeeId) };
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

interface CompanyList<Row> {
  listCompanies?: { results?: Row[] | null } | null;
}

export function getListEmployeeCompanies(community: string, employeeId: string) {
  return performGraphQLFetch<CompanyList<EmployeeCompanyRow>>(
    getEmployeeListForCompaniesQuery,
    getListEmployeeCompaniesFilter(community, employeeId),
  );
}

export function getListCompanies(communities: string | readonly string[]) {
  const codes = typeof communities === 'string' ? [communities] : communities;
  return performGraphQLFetch<CompanyList<Record<string, unknown>>>(
    getListCompaniesQuery,
    getListCompaniesFilter(codes),
  );
}

export function insertIntoSessionTable(session: TableInput<'Session'>): Promise<WriteAnswer> {
  const row = { ...session, Session_ID: session.Session_ID ?? '' };
  return storeAll('@SessionTable - insertIntoSessionTable', SessionSchema, [row]);
}

export function querySessionDataFromDB(): Promise<SingleAnswer<SessionRow>> {
  return withDatabase<SingleAnswer<SessionRow>>(
    'SessionTable: querySessionDataFromDB',
    async (database) => {
      const [data] = await database.read(SessionSchema);
      return data ? { success: true, data } : { success: false };
    },
    failure,
  );
}

/** Whether there is an open session on this device. */
export function doesUserSessionExist(): Promise<{ success: boolean; error?: unknown }> {
  return withDatabase<{ success: boolean; error?: unknown }>(
    'SessionLoginTable: doesUserSessionExist',
    async (database) => ({ success: (await database.count(SessionLoginSchema)) > 0 }),
    failure,
  );
}
