import { type ClockCommunity, getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { readDate } from '../shell/dateFormat';
import { failure, type SingleAnswer, withDatabase } from './tableAccess';
import { type PRNOnHoldRow, PRNOnHoldSchema } from './types/servicesTypes';

/** The holds that are in force on the community's clock, of the given plans or, without any, of all. */
export function queryPRNOnHoldForServicePlan(
  plans: readonly { Service_Plan_ID: number }[],
  community: ClockCommunity = {},
): Promise<SingleAnswer<PRNOnHoldRow[]>> {
  return withDatabase<SingleAnswer<PRNOnHoldRow[]>>(
    'PRNOnHoldTable: queryPRNOnHoldForServicePlan',
    async (database) => {
      const clock = readDate(getCurrentTimeAsCommunityTimeZone(community), 'utc');
      const ofPlans = plans.length > 0 ? ' AND Service_Plan_ID IN $1' : '';
      const data = await database.read(PRNOnHoldSchema, {
        where: `Start_Date_Time <= $0 AND End_Date_Time >= $0${ofPlans}`,
        args: [clock, plans.map((plan) => plan.Service_Plan_ID)],
      });
      return data.length > 0 ? { success: true, data } : failure('No PRN on hold data found');
    },
    failure,
  );
}
