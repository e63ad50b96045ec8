import { serverRows } from './serverRow';
import { failure, type ListAnswer, listOf, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { type ServiceCancelReasonRow, ServiceCancelReasonSchema } from './types/servicesTypes';

export function insertIntoServiceCancelReasonTable(reasons: readonly ServiceCancelReasonRow[]): Promise<WriteAnswer> {
  const rows = serverRows(ServiceCancelReasonSchema, reasons);
  return storeAll('ServiceCancelReasonTable: insertIntoServiceCancelReasonTable', ServiceCancelReasonSchema, rows);
}

export function queryServiceCancelReason(): Promise<ListAnswer<ServiceCancelReasonRow>> {
  return withDatabase<ListAnswer<ServiceCancelReasonRow>>(
    'ServiceCancelReasonTable: queryServiceCancelReason',
    async (database) => listOf(await database.read(ServiceCancelReasonSchema)),
    failure,
  );
}
