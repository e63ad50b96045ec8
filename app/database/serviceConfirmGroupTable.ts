import { storeAll, type WriteAnswer } from './tableAccess';
import { type ServiceConfirmGroupRow, ServiceConfirmGroupSchema } from './types/servicesTypes';

/** Stores the totals of one visit to a resident. The visit's services have the group's ID. */
export function insertIntoServiceConfirmGroupTable(group: Partial<ServiceConfirmGroupRow>): Promise<WriteAnswer> {
  return storeAll('ServiceConfirmGroupTable: insertIntoServiceConfirmGroupTable', ServiceConfirmGroupSchema, [group]);
}
