import type { ClockCommunity } from '../shell/communityClock';
import { communityNow } from '../shell/wallClock';
import { passOn, withDatabase } from './tableAccess';
import { type PRNOnHoldRow, PRNOnHoldSchema } from './types/servicesTypes';

/**
 * Returns the holds that apply at the community's current time. If no plans are given, returns the holds of all plans.
 * A hold without an end applies until further notice.
 */
export function queryPRNOnHoldForServicePlan(
  plans: readonly { Service_Plan_ID: number }[],
  community: ClockCommunity = {},
): Promise<PRNOnHoldRow[]> {
  const ofPlans = plans.length > 0 ? ' AND Service_Plan_ID IN $2' : '';
  return withDatabase(
    'PRNOnHoldTable: queryPRNOnHoldForServicePlan',
    (database) =>
      database.read(PRNOnHoldSchema, {
        where: `Start_Date_Time <= $0 AND (End_Date_Time >= $0 OR End_Date_Time = $1)${ofPlans}`,
        args: [communityNow(community), null, plans.map((plan) => plan.Service_Plan_ID)],
      }),
    passOn,
  );
}
