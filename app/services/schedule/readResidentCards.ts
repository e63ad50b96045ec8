import { fromDayAfter } from '../../database/leaveOfAbsenceTable';
import { readRows } from '../../database/accessLayer';
import { queryResidentPictureListData } from '../../database/picturesTable';
import { queryResidentsSortByUnitFromDB } from '../../database/residentTable';
import {
  getAllScheduleForResidentOrderByDateTimeList,
  getScheduledAndIncompleteServicesListForResident,
  getScheduleTimes,
} from '../../database/scheduleTable';
import { queryPRNOnHoldForServicePlan } from '../../database/prnOnHoldTable';
import { getServicePlanForResidentList } from '../../database/servicePlanTable';
import { sortByField } from '../../shell/commonUtils';
import { leaveOfAbsenceFormatter } from '../../emar/lists/residentStatus';
import type { ClockCommunity } from '../../shell/communityClock';
import { communityNow } from '../../shell/wallClock';
import { listedResidents } from '../residents/listedResidents';
import type { ResidentCard } from '../servicesContracts';

type OfResident<Row> = (Res_Number: number) => Row[];

function byResident<Row extends { Res_Number: number }>(rows: readonly Row[]): OfResident<Row> {
  const groups = new Map<number, Row[]>();
  for (const row of rows) {
    const group = groups.get(row.Res_Number);
    if (group) group.push(row);
    else groups.set(row.Res_Number, [row]);
  }
  return (Res_Number) => groups.get(Res_Number) ?? [];
}

/** Returns a card for each resident who has services and isn't away, ordered by unit. */
export async function readResidentCards(community: ClockCommunity = {}): Promise<ResidentCard[]> {
  const answer = await queryResidentsSortByUnitFromDB();
  if (!answer.success) throw new Error("the residents can't be read");
  const residents = answer.data;
  if (residents.length === 0) return [];
  const plans = await getServicePlanForResidentList(residents, communityNow(community));
  const onHold = new Set((await queryPRNOnHoldForServicePlan(plans, community)).map((hold) => hold.Service_Plan_ID));
  const pictures = await queryResidentPictureListData(residents);
  const plansOf = byResident(plans.filter((plan) => !onHold.has(plan.Service_Plan_ID)));
  const schedulesOf = byResident(await getAllScheduleForResidentOrderByDateTimeList(residents));
  const openSchedulesOf = byResident(await getScheduledAndIncompleteServicesListForResident(residents));
  // If only the Services were downloaded, the residents' own rows don't include their leaves, so read this table too.
  const leavesOf = byResident(await readRows('Res_Leave_of_Absence'));

  return listedResidents(residents, pictures.success ? pictures.data : [])
    .filter(({ Res_Number, Res_Leave_of_Absence }) => {
      const leaves = [...Res_Leave_of_Absence, ...leavesOf(Res_Number)];
      return leaveOfAbsenceFormatter(leaves.map(fromDayAfter), community).length === 0;
    })
    .map((resident) => {
      const open = sortByField(openSchedulesOf(resident.Res_Number), 'DateTime', 'Service_Time_Desc');
      return {
        ...resident,
        scheduleServiceCount: schedulesOf(resident.Res_Number).length,
        prnServiceCount: plansOf(resident.Res_Number).length,
        incompleteServiceCount: open.length,
        timing: getScheduleTimes(open),
      };
    })
    .filter((card) => card.prnServiceCount > 0 || card.scheduleServiceCount > 0);
}
