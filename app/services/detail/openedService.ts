import { querySchedulePlanByResidentId } from '../../database/scheduleTable';
import { getServiceTypeDescription } from '../../database/serviceDescriptions';
import { queryServicePlanByResidentId } from '../../database/servicePlanTable';
import { RECORD_ITEMS } from '../record/recordItems';
import type { ServiceItem } from '../servicesContracts';

/** Fields of an open service that its card gets. All others come from the plan, or are missing. */
const ENTERED = [
  'Canceled_Code',
  'Completed',
  'Minutes_of_Service_Actual',
  'Note',
  'Record_Other_Name',
  'Record_Other2_Name',
  ...RECORD_ITEMS.map(({ field }) => field),
] as const;

function withEntered(plan: ServiceItem, item: ServiceItem): ServiceItem {
  const entered = ENTERED.filter((field) => Boolean(item[field])).map((field) => [field, item[field]]);
  return { ...plan, ...(Object.fromEntries(entered) as Partial<ServiceItem>) };
}

async function readService(item: ServiceItem): Promise<ServiceItem | undefined> {
  const { UUID = '', Res_Number, PRN = false, Service_Plan_ID = 0 } = item;
  if (item.Completed) {
    const entries = await querySchedulePlanByResidentId({ UUID });
    return entries.success ? entries.data[0] : undefined;
  }
  // If the plan isn't on the device, the entry is the only source.
  if (Service_Plan_ID === 0) return item;
  const plans = await queryServicePlanByResidentId({ UUID, Res_Number, PRN, Service_Plan_ID });
  const plan: ServiceItem | undefined = plans.success ? plans.data[0] : undefined;
  return plan && withEntered(plan, item);
}

/** Loads the details that a card needs for a row in the list by time. Returns undefined if they can't be read. */
export async function readOpenedService(item: ServiceItem): Promise<ServiceItem | undefined> {
  const service = await readService(item);
  if (!service) return undefined;
  const { serviceTypeName } = await getServiceTypeDescription(service.Service_Type);
  return { ...service, Service_Type_Name: serviceTypeName };
}
