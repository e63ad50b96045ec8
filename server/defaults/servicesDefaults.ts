import { ofPlan } from '../servicePlan';
import { type Row, type Tables, textOf } from '../store';
import { WallTime } from '../wallClock';
import { type Basis, WHOLE_DAY } from './basis';

const USUAL_SERVICE = {
  Service_Code: 'CARE',
  Service_Type: { Description: 'Personal care', Standardized_Type: 'Grooming' },
  Service_Type_Rate_Histories: [{ Standard_Minutes: 15 }],
};

export function servicesDefaults(basis: Basis): Tables {
  const providers = basis.ofCommunities('Service_Provider', { Name: 'Care team' }).map((provider): Row => ({
    Code: `${textOf(provider.Facility)} CARE`,
    Shift_Begin_Time: WHOLE_DAY,
    Shift_End_Time: WHOLE_DAY,
    Units: 'All',
    ...provider,
  }));
  const codesIn = (community: unknown): string[] =>
    providers.filter((provider) => provider.Facility === community).map((provider) => textOf(provider.Code));
  const plans = basis.ofResidents('Service_Plan').map((plan): Row => ({
    Provider: codesIn(plan.Facility)[0],
    Effective_Date: basis.longAgo,
    Effective_Time: '8:00 AM',
    ...plan,
  }));
  const planOf = new Map(plans.map((plan) => [textOf(plan.Service_Plan_ID), plan]));
  return {
    Service_Provider: providers,
    Service_Type: basis
      .ofCommunities('Service_Type', USUAL_SERVICE)
      .map((type) => ({ Provider_Codes: codesIn(type.Facility).join('\r'), ...type })),
    Service_Cancel_Reason: basis.ofCommunities('Service_Cancel_Reason', {
      Canceled_Code: 'REF',
      Description: 'Resident refused',
    }),
    Service_Plan: plans,
    Schedule: basis.rows('Schedule').map((entry) => {
      const plan = planOf.get(textOf(entry.Service_Plan_ID));
      return {
        Provider: codesIn(basis.inCommunity(entry).Facility)[0],
        ...(plan && ofPlan(plan)),
        Schedule_Date: entry.Service_Date,
        Service_Time_Desc: WallTime.of(entry.Service_Date, entry.Service_Time)?.shortClock(),
        completed: false,
        ...entry,
      };
    }),
  };
}
