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
 * Stores the employees with their password hashes, so that they can countersign on this device. The user's own hash is
 * removed, because users can't countersign for themselves.
 */
export async function insertIntoEmployeeTable(employees: readonly TableInput<'Employee'>[]): Promise<WriteAnswer> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const rows = serverRows(EmployeeSchema, employees).map((employee) =>
    isSameCode(employee.ID, userId) ? { ...employee, Password_SHA256_1: '' } : employee,
  );
  return storeAll('EmployeeTable: insertIntoEmployeeTable', EmployeeSchema, rows);
}
