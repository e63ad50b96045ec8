import { storeAll, type WriteAnswer } from './tableAccess';
import { type ServiceConfirmGroupRow, ServiceConfirmGroupSchema } from './types/servicesTypes';

/** Stores the totals of a visit. The visit's services reference it by the group ID. */
export function insertIntoServiceConfirmGroupTable(group: Partial<ServiceConfirmGroupRow>): Promise<WriteAnswer> {
  return storeAll('ServiceConfirmGroupTable: insertIntoServiceConfirmGroupTable', ServiceConfirmGroupSchema, [group]);
}
