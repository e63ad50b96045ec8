import type { Query } from '../platform/objectDatabase';
import { serviceTypeDetails, type WithServiceType } from './serviceTypeTable';
import { failure, type ListAnswer, listOf, passOn, type SingleAnswer, withDatabase } from './tableAccess';
import { type ScheduleRow, ScheduleSchema, type ServicePlanRow, ServicePlanSchema } from './types/servicesTypes';

const TAG = 'ServicePlanTable: ';

function readPlans(operation: string, query: Query<typeof ServicePlanSchema>): Promise<ServicePlanRow[]> {
  return withDatabase(TAG + operation, (database) => database.read(ServicePlanSchema, query), passOn);
}

export type PlanWithDetail = ServicePlanRow & WithServiceType & { residentDetail?: Record<string, never> };

async function withServiceTypes(plans: readonly ServicePlanRow[]): Promise<PlanWithDetail[]> {
  const detailOf = await serviceTypeDetails();
  return plans.map((plan) => ({ ...plan, serviceTypeDetail: detailOf(plan.Service_Type) }));
}

/** Every plan for services as needed. */
export async function getAllServicePlan(): Promise<PlanWithDetail[]> {
  const plans = await withServiceTypes(await readPlans('getAllServicePlan', { where: 'PRN = true' }));
  return plans.map((plan) => ({ ...plan, residentDetail: {} }));
}

export async function getServicePlanForResident(Res_Number: number): Promise<PlanWithDetail[]> {
  const where = 'PRN = true AND Res_Number = $0';
  return withServiceTypes(await readPlans('getServicePlanForResident', { where, args: [Res_Number] }));
}

export function getServicePlanForResidentList(residents: readonly { Res_Number: number }[]): Promise<ServicePlanRow[]> {
  const numbers = residents.map((resident) => resident.Res_Number);
  return readPlans('getServicePlanForResidentList', { where: 'PRN = true AND Res_Number IN $0', args: [numbers] });
}

export function getEffectiveWhenForServicePlanList(
  records: readonly { Service_Plan_ID: number }[],
): Promise<ServicePlanRow[]> {
  const numbers = records.map((record) => record.Service_Plan_ID);
  const query = { where: 'Service_Plan_ID IN $0', args: [numbers] };
  return readPlans('getEffectiveWhenForServicePlanList', query).catch(() => []);
}

export function getServicePlanFromServicePlanId(
  Service_Plan_ID: number,
): Promise<SingleAnswer<ServicePlanRow> & { totalCount?: number }> {
  return withDatabase<SingleAnswer<ServicePlanRow> & { totalCount?: number }>(
    `${TAG}getServicePlanFromServicePlanId`,
    async (database) => {
      const [data] = await database.read(ServicePlanSchema, {
        where: 'Service_Plan_ID = $0',
        args: [Service_Plan_ID],
      });
      return data ? { success: true, data, totalCount: 1 } : failure('No service plan found');
    },
    failure,
  );
}

/** What the detail of a service that isn't completed yet shows: its plan, or the resident's unplanned entries. */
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
