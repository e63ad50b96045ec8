import { withTimes } from '../doseTimes';
import { type Row, type Tables, textOf } from '../store';
import { type Basis, OPEN_END, WHOLE_DAY } from './basis';

export function medicationDefaults(basis: Basis): Tables {
  const doses = basis.rows('Med_Delivery');
  const scheduled = new Set(doses.map((dose) => !dose.PRN && textOf(dose.Res_Med_ID)));
  const orders = basis.ofResidents('Res_Medications').map((order): Row => ({
    Admin_By: 'Regular',
    Effective_Date: basis.longAgo,
    Effective_Time: '08:00 AM',
    End_Date_Future: OPEN_END,
    PRN_Scheduled: !scheduled.has(textOf(order.Res_Med_ID)),
    ...order,
  }));
  const orderOf = new Map(orders.map((order) => [textOf(order.Res_Med_ID), order]));
  return {
    Res_Medications: orders,
    Med_Delivery: doses.map((dose, place) => {
      const { Res_Number, Medication } = orderOf.get(textOf(dose.Res_Med_ID)) ?? {};
      const own = { Res_Number, Medication, Med_Delivery_ID: place + 1, MoreData_ob: {} };
      return withTimes(basis.inCommunity({ ...own, ...dose }));
    }),
    Med_Provider: basis.ofCommunities('Med_Provider', { Name: 'Everyone' }).map((provider) => ({
      Shift_Start: WHOLE_DAY,
      Shift_End: WHOLE_DAY,
      Units: 'All',
      Res_Med_Providers: basis.residents.filter((resident) => resident.Facility === provider.Facility),
      ...provider,
    })),
    Med_Time_Code: basis.ofResidents('Med_Time_Code'),
  };
}
