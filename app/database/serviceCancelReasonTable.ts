import { DOWNLOAD_LIMIT } from '../network/listFilters';
import { serverRows } from './serverRow';
import {
  type Failure,
  failure,
  type ListAnswer,
  listOf,
  requestList,
  storeAll,
  withDatabase,
  type WriteAnswer,
} from './tableAccess';
import { type ServiceCancelReasonRow, ServiceCancelReasonSchema } from './types/servicesTypes';

const ListCancelReasonQuery = `
query listServiceCancelReasons($filters: Service_Cancel_Reason_List_Filters) {
  listServiceCancelReasons(filters: $filters) {
    totalCount
    results { Canceled_Code Description Inactive Require_Note_When_Confirming }
  }
}`;

function getCancelReasonList(communities: string | readonly string[]) {
  const tests = [{ Facility: { values: communities } }, { Inactive: { value: false } }];
  return { filters: { limit: DOWNLOAD_LIMIT, compoundAll: [{ all: tests }] } };
}

/** Downloads the community's reasons for canceling a service. */
export async function getServiceCancelReason(
  communities: string | readonly string[],
): Promise<{ success: true; data: ServiceCancelReasonRow[] } | Failure> {
  const answer = await requestList<ServiceCancelReasonRow>(
    '@getServiceCancelReason',
    ListCancelReasonQuery,
    getCancelReasonList(communities),
    'listServiceCancelReasons',
  );
  if ('rows' in answer) return { success: true, data: serverRows(ServiceCancelReasonSchema, answer.rows) };
  return 'errors' in answer ? { success: false, data: answer.errors } : failure(answer.failure);
}

export function insertIntoServiceCancelReasonTable(reasons: readonly ServiceCancelReasonRow[]): Promise<WriteAnswer> {
  return storeAll('ServiceCancelReasonTable: insertIntoServiceCancelReasonTable', ServiceCancelReasonSchema, reasons);
}

export function queryServiceCancelReason(): Promise<ListAnswer<ServiceCancelReasonRow>> {
  return withDatabase<ListAnswer<ServiceCancelReasonRow>>(
    'ServiceCancelReasonTable: queryServiceCancelReason',
    async (database) => listOf(await database.read(ServiceCancelReasonSchema)),
    failure,
  );
}
