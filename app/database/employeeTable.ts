import { getEmployeeListForCommunityQuery } from '../network/documents/sessionDocuments';
import type { TableInput } from './databaseOption';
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

export function insertIntoEmployeeTable(employees: readonly TableInput<'Employee'>[]): Promise<WriteAnswer> {
  return storeAll('EmployeeTable: insertIntoEmployeeTable', EmployeeSchema, employees);
}
