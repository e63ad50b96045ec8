import { isSameCode } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import type { TableInput } from './databaseOption';
import { serverRows } from './serverRow';
import { storeAll, type WriteAnswer } from './tableAccess';
import { EmployeeSchema } from './types/sessionTypes';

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
