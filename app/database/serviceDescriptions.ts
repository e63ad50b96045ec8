import { getServiceTypeCategoryIconSVG, OBSERVATION_NOTE } from '../shell/servicesHelpers';
import { getEffectiveWhenForServicePlanList } from './servicePlanTable';
import {
  codeOfDetail,
  getServiceTypeName,
  getServiceTypeNameListForResident,
  type WithServiceType,
} from './serviceTypeTable';

interface DescribedRecord extends WithServiceType {
  Service_Plan_ID: number;
  Completed?: boolean;
  Service_Type_Name?: string | undefined;
  Standardized_Type?: string;
  Effective_When?: string;
  isStoredInDatabaseAndIsConfirmed?: boolean;
}

/** Adds the service name and the plan's effective date to each record. Modifies the records in place. */
export async function getScheduleDataWithServiceTypeAndEffectiveDate<Item extends DescribedRecord>(
  records: Item[] | null | undefined,
): Promise<Item[]> {
  if (!records?.length) return [];
  const types = await getServiceTypeNameListForResident(records);
  const typeOf = new Map((types.success ? types.data : []).map((type) => [type.Code, type]));
  const plans = new Map(
    (await getEffectiveWhenForServicePlanList(records)).map((plan) => [plan.Service_Plan_ID, plan]),
  );
  for (const record of records) {
    const type = typeOf.get(codeOfDetail(record) ?? '');
    const plan = plans.get(record.Service_Plan_ID);
    record.Service_Type_Name = type?.Description;
    record.Standardized_Type = type?.Standardized_Type ?? '';
    record.Effective_When = plan?.Effective_When ?? '';
    record.Service_Plan_ID = plan?.Service_Plan_ID ?? 0;
    record.isStoredInDatabaseAndIsConfirmed = record.Completed === true;
  }
  return records;
}

export interface ServiceTypeDescription {
  serviceTypeName?: string;
  standardized_Type?: string;
  serviceTypeCategoryIcon?: string | undefined;
}

export async function getServiceTypeDescription(code: string): Promise<ServiceTypeDescription> {
  const name = await getServiceTypeName(code);
  if (!name.success) return {};
  return {
    serviceTypeName: name.data,
    standardized_Type: name.standardized_Type,
    serviceTypeCategoryIcon: getServiceTypeCategoryIconSVG(name.standardized_Type, code === OBSERVATION_NOTE),
  };
}
