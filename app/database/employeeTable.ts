import { getEmployeeListForCommunityQuery } from '../network/documents/sessionDocuments';
import { isSameCode } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import type { TableInput } from './databaseOption';
import { serverRows } from './serverRow';
import { type Failure, requestList, storeAll, type WriteAnswer } from './tableAccess';
import { EmployeeSchema } from './types/sessionTypes';

export async function getEmployeeList(
  community: string,
): Promise<{ success: true; data: TableInput<'Employee'>[] } | Failure> {
  const variables = { communities: community };
  const answer = await requestList<TableInput<'Employee'>>(
    '@getEmployeeList',
    getEmployeeListForCommunityQuery,
    variables,
    'getVYNEMAREmployees',
  );
  if ('rows' in answer) return { success: true, data: answer.rows };
  return 'errors' in answer ? { success: false, data: answer.errors } : { success: false, error: answer.failure };
}

/**
 * Stores the employees. The digests of their passwords let them countersign here; users can't countersign for
 * themselves.
 */
export async function insertIntoEmployeeTable(employees: readonly TableInput<'Employee'>[]): Promise<WriteAnswer> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const rows = serverRows(EmployeeSchema, employees).map((employee) =>
    isSameCode(employee.ID, userId) ? { ...employee, Password_SHA256_1: '' } : employee,
  );
  return storeAll('EmployeeTable: insertIntoEmployeeTable', EmployeeSchema, rows);
}
