import { getEmployeeListForCommunityQuery } from '../network/documents/sessionDocuments';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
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

const withoutDigest = <Id>(ID: Id) => ({ ID, Password_SHA256_1: '' });

/** The others may countersign here, and their passwords are known by their digests; the user's own signs nothing. */
export async function insertIntoEmployeeTable(employees: readonly TableInput<'Employee'>[]): Promise<WriteAnswer> {
  const userId = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
  const rows = employees.map((employee) =>
    employee.ID === userId ? { ...employee, ...withoutDigest(employee.ID) } : employee,
  );
  return storeAll('EmployeeTable: insertIntoEmployeeTable', EmployeeSchema, rows);
}

/** Takes away what earlier versions of the app have stored of passwords in a session that is still open. */
export async function removeNeedlessDigests(): Promise<void> {
  const user = await readStored<{ ID?: string; Password_CheckSum?: string }>(
    ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA,
  );
  if (user?.Password_CheckSum === undefined || user.ID === undefined) return;
  const { Password_CheckSum, ...kept } = user;
  // Any write lays the table out anew, without the fields that it has no more.
  const { success } = await storeAll('EmployeeTable: removeNeedlessDigests', EmployeeSchema, [withoutDigest(user.ID)]);
  if (success) await setKeyValue(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA, JSON.stringify(kept));
}
