import { queryPRNOnHoldForServicePlan } from '../../database/prnOnHoldTable';
import {
  getAllScheduleForResidentOrderByDateTime,
  getRefreshedScheduleDataFromUUID,
} from '../../database/scheduleTable';
import { getScheduleDataWithServiceTypeAndEffectiveDate } from '../../database/serviceDescriptions';
import { getServicePlanForResident, getServicePlanFromServicePlanId } from '../../database/servicePlanTable';
import { stateOf } from '../../database/serviceState';
import { getSpecificServiceTypeFromDB } from '../../database/serviceTypeTable';
import { sortByField } from '../../shell/commonUtils';
import type { ClockCommunity } from '../../shell/communityClock';
import { RECORD_ITEM_FLAGS } from '../../shell/servicesHelpers';
import { communityNow } from '../../shell/wallClock';
import { sectionsOf } from '../bundle/residentBundle';
import { NO_RECORD_ITEMS } from '../record/recordItems';
import type { ServiceItem, ServiceRecord, ServiceSection } from '../servicesContracts';

/** Reads a resident's services, open ones first, and the as-needed services that are currently available. */
export async function readResidentServices(
  Res_Number: number,
  community: ClockCommunity | undefined,
): Promise<ServiceSection[]> {
  const schedules = sortByField(
    await getAllScheduleForResidentOrderByDateTime(Res_Number),
    'DateTime',
    'Service_Time_Desc',
  );
  const ordered = [...schedules.filter((row) => !row.Completed), ...schedules.filter((row) => row.Completed)];
  const plans = await getServicePlanForResident(Res_Number, communityNow(community));
  const held = new Set((await queryPRNOnHoldForServicePlan(plans, community)).map((hold) => hold.Service_Plan_ID));
  return sectionsOf(
    await getScheduleDataWithServiceTypeAndEffectiveDate(ordered),
    await getScheduleDataWithServiceTypeAndEffectiveDate(plans.filter((plan) => !held.has(plan.Service_Plan_ID))),
  );
}

/** Reads the stored version of a service. */
export async function readStoredService(UUID: string): Promise<ServiceItem | undefined> {
  const rows = await getRefreshedScheduleDataFromUUID(UUID);
  return (await getScheduleDataWithServiceTypeAndEffectiveDate(rows))[0];
}

/** Prepares a record for the list of services and marks it as not stored yet. It is stored when the visit ends. */
export async function bundleEntryOf(record: ServiceRecord): Promise<ServiceRecord> {
  const serviceTypeDetail = record.serviceTypeDetail ?? (await getSpecificServiceTypeFromDB(record.Service_Type));
  const entry = { ...record, serviceTypeDetail };
  await getScheduleDataWithServiceTypeAndEffectiveDate([entry]);
  return { ...entry, isStoredInDatabaseAndIsConfirmed: false };
}

/**
 * Prepares the service of a row for its form, including the record items that its plan asks for. A canceled service
 * starts without values, an open one keeps its values, and a confirmed one is returned unchanged.
 */
export async function showVitalsDataForUnfilledCancelledServices(service: ServiceItem): Promise<ServiceItem> {
  const isCancelled = stateOf(service) === 'canceled';
  if (service.Completed !== false && !isCancelled) return service;
  const plan = await getServicePlanFromServicePlanId(service.Service_Plan_ID ?? 0);
  if (!plan) return service;
  const { Record_Other_Name, Record_Other2_Name } = plan;
  const kept = isCancelled ? { ...service, ...NO_RECORD_ITEMS } : service;
  const asked = RECORD_ITEM_FLAGS.filter((flag) => plan[flag]).map((flag) => [flag, kept[flag] || true]);
  return {
    ...kept,
    ...(Object.fromEntries(asked) as Partial<ServiceItem>),
    ...(Record_Other_Name && { Record_Other_Name }),
    ...(Record_Other2_Name && { Record_Other2_Name }),
  };
}
