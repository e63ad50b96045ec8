import type { Tables } from '../store';
import type { WallTime } from '../wallClock';
import { CANCELLED, CONFIRMED, ServicesDay, serviceTypes } from './servicesDay';

/** Adds a full health check, a plan that is two days old, and an entry whose plan the server doesn't send. */
function addSpecialServices(day: ServicesDay, Res_Number: number, now: WallTime): void {
  day.entry(60, { Service_Plan_ID: day.plan(Res_Number, 'CHECK').Service_Plan_ID });
  const fresh = day.plan(Res_Number, 'GROOM', { Effective_Date: now.plusDays(-2).date() });
  day.entry(90, { Service_Plan_ID: fresh.Service_Plan_ID });
  day.entry(75, { Res_Number, Service_Plan_ID: 1, Service_Type: 'WALK', Minutes_Service: 10 });
}

export interface ServicesCommunity {
  Facility: string;
  provider: string;
  residents: readonly number[];
  /** Resident who gets the services of `addSpecialServices`. */
  special?: number;
  /** Provider with a service that no other provider offers. */
  otherProvider?: string;
}

export function servicesTables(
  { Facility, provider, residents, special, otherProvider }: ServicesCommunity,
  now: WallTime,
): Tables {
  const day = new ServicesDay(now, provider);
  residents.forEach((Res_Number, place) => {
    const [morning, later] = [day.routine(Res_Number, place), day.routine(Res_Number, place + 3)];
    const done = [undefined, CONFIRMED, CANCELLED, undefined][place % 4];
    day.entry(-90 + 15 * (place % 4), { Service_Plan_ID: morning.Service_Plan_ID }, done);
    day.entry(30 + 30 * (place % 3), { Service_Plan_ID: later.Service_Plan_ID });
  });
  const [first, second, third] = residents;
  const hold = { StartDtTm: now.plusDays(-1).text(), EndDtTm: now.plusDays(1).text(), Reason: 'Family visit' };
  if (first) {
    day.plan(first, 'TOILET', { PRN: true });
    day.plan(first, 'SNACK', { PRN: true });
  }
  if (second) day.plan(second, 'SKIN', { PRN: true, On_Hold_List: [hold] });
  if (third) {
    day.entry(-60, { Res_Number: third, Service_Type: 'WALK' }, CONFIRMED);
    const note = { H4L_Type: 'A', H4L_Note: 'More restless than usual.' };
    day.entry(-45, { Res_Number: third, Service_Type: 'H4L' }, note);
  }
  if (special !== undefined) addSpecialServices(day, special, now);
  return {
    ...day.tables(),
    Service_Type: serviceTypes(Facility, otherProvider),
    Service_Cancel_Reason: [
      { Canceled_Code: 'REF', Description: 'Resident refused', Facility },
      { Canceled_Code: 'OUT', Description: 'Resident is out', Facility },
      { Canceled_Code: 'OTH', Description: 'Other reason', Facility, Require_Note_When_Confirming: true },
    ],
  };
}
