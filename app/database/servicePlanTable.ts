import type { Query } from '../platform/objectDatabase';
import { readWall } from '../shell/wallClock';
import { serviceTypeDetails, type WithServiceType } from './serviceTypeTable';
import { failure, type ListAnswer, listOf, passOn, withDatabase } from './tableAccess';
import { type ScheduleRow, ScheduleSchema, type ServicePlanRow, ServicePlanSchema } from './types/servicesTypes';

const TAG = 'ServicePlanTable: ';

function readPlans(operation: string, query: Query<typeof ServicePlanSchema>): Promise<ServicePlanRow[]> {
  return withDatabase(TAG + operation, (database) => database.read(ServicePlanSchema, query), passOn);
}

/** Returns the plans for as-needed services that haven't ended at `now`, which is the community's local time. */
async function readOffered(operation: string, now: Date, residents?: readonly number[]): Promise<ServicePlanRow[]> {
  const ofResidents = residents ? { where: 'PRN = true AND Res_Number IN $0', args: [residents] } : undefined;
  const plans = await readPlans(operation, ofResidents ?? { where: 'PRN = true' });
  return plans.filter((plan) => !(readWall(plan.End_When_Future) <= now));
}

export type PlanWithDetail = ServicePlanRow & WithServiceType & { residentDetail?: Record<string, never> };

async function withServiceTypes(plans: readonly ServicePlanRow[]): Promise<PlanWithDetail[]> {
  const detailOf = await serviceTypeDetails();
  return plans.map((plan) => ({ ...plan, serviceTypeDetail: detailOf(plan.Service_Type) }));
}

/** Returns the plans for as-needed services of all residents. */
export async function getAllServicePlan(now: Date): Promise<PlanWithDetail[]> {
  const plans = await withServiceTypes(await readOffered('getAllServicePlan', now));
  return plans.map((plan) => ({ ...plan, residentDetail: {} }));
}

export async function getServicePlanForResident(Res_Number: number, now: Date): Promise<PlanWithDetail[]> {
  return withServiceTypes(await readOffered('getServicePlanForResident', now, [Res_Number]));
}

export function getServicePlanForResidentList(
  residents: readonly { Res_Number: number }[],
  now: Date,
): Promise<ServicePlanRow[]> {
  const numbers = residents.map((resident) => resident.Res_Number);
  return readOffered('getServicePlanForResidentList', now, numbers);
}

export function getEffectiveWhenForServicePlanList(
  records: readonly { Service_Plan_ID: number }[],
): Promise<ServicePlanRow[]> {
  const numbers = records.map((record) => record.Service_Plan_ID);
  return readPlans('getEffectiveWhenForServicePlanList', { where: 'Service_Plan_ID IN $0', args: [numbers] });
}

/** Returns undefined if the plan isn't on this device. */
export async function getServicePlanFromServicePlanId(Service_Plan_ID: number): Promise<ServicePlanRow | undefined> {
  const query = { where: 'Service_Plan_ID = $0', args: [Service_Plan_ID] };
  return (await readPlans('getServicePlanFromServicePlanId', query))[0];
}

/**
 * Returns the data for the details of an open service: its plan or, for an unplanned service, the resident's schedule
 * entries.
 */
export function queryServicePlanByResidentId(
  entry: Pick<ScheduleRow, 'UUID' | 'Res_Number' | 'PRN' | 'Service_Plan_ID'>,
): Promise<ListAnswer<ServicePlanRow | ScheduleRow>> {
  const { UUID, Res_Number, PRN, Service_Plan_ID } = entry;
  return withDatabase<ListAnswer<ServicePlanRow | ScheduleRow>>(
    `${TAG}queryServicePlanByResidentId`,
    async (database) => {
      const ofResident = { where: 'Res_Number = $0', args: [Res_Number] };
      if (Service_Plan_ID === 0) return listOf(await database.read(ScheduleSchema, ofResident));
      const ofPlan = { where: 'Res_Number = $0 AND Service_Plan_ID = $1', args: [Res_Number, Service_Plan_ID] };
      const plans = await database.read(ServicePlanSchema, ofPlan);
      if (PRN) return listOf(plans);
      const [plan] = plans;
      const schedules = await database.read(ScheduleSchema, ofPlan);
      const schedule = schedules.find((row) => row.UUID === UUID);
      if (!schedule) return listOf([]);
      if (!plan) return failure('No service plan found');
      return listOf([{ ...plan, Service_Time_Desc: schedule.Service_Time_Desc, UUID }]);
    },
    failure,
  );
}
