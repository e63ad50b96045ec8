import type { Row } from './store';

/**
 * Returns the fields that a schedule entry copies from its plan. Others, such as the planned minutes, are only in the
 * plan.
 */
export function ofPlan(plan: Row): Row {
  const { Provider, Service_Plan_ID, Res_Number, Service_Type, Equip_Needed, Location, Instructions } = plan;
  return { Provider, Service_Plan_ID, Res_Number, Service_Type, Equip_Needed, Location, Instructions };
}
