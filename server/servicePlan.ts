import type { Row } from './store';

/** What an entry of the schedule takes from its plan. Its planned minutes, and whether it is as needed, come with the plan alone. */
export function ofPlan(plan: Row): Row {
  const { Provider, Service_Plan_ID, Res_Number, Service_Type, Equip_Needed, Location, Instructions } = plan;
  return { Provider, Service_Plan_ID, Res_Number, Service_Type, Equip_Needed, Location, Instructions };
}
