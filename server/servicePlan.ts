import type { Row } from './store';

/** What an entry of the schedule takes from its plan. */
export function ofPlan(plan: Row): Row {
  const {
    Provider,
    Service_Plan_ID,
    Res_Number,
    Service_Type,
    PRN = false,
    Minutes_Service,
    Equip_Needed,
    Location,
    Instructions,
  } = plan;
  return {
    Provider,
    Service_Plan_ID,
    Res_Number,
    Service_Type,
    PRN,
    Minutes_Service,
    Equip_Needed,
    Location,
    Instructions,
  };
}
