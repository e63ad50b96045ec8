import { storeAll, type WriteAnswer } from './tableAccess';
import { type ServiceConfirmGroupRow, ServiceConfirmGroupSchema } from './types/servicesTypes';

/** Keeps what one visit to a resident came to; its services carry the group's id. */
export function insertIntoServiceConfirmGroupTable(group: Partial<ServiceConfirmGroupRow>): Promise<WriteAnswer> {
  return storeAll('ServiceConfirmGroupTable: insertIntoServiceConfirmGroupTable', ServiceConfirmGroupSchema, [group]);
}
