import type { CommunityFile } from '../community';
import type { WallTime } from '../wallClock';
import { MedicationPass } from './medicationPass';
import { CONFIRMED, ServicesDay, serviceTypes, shiftEnd, shiftStart } from './servicesDay';

const RESIDENTS = 150;
const ORDERS = 20;
const SERVICES = 12;
const DAY = 24 * 60;
/** Days with doses, relative to today. */
const WEEK = [-5, -4, -3, -2, -1, 0, 1];

/**
 * Creates a large community for benchmarks: 150 residents, 20 orders each with a week of doses, and a day of services.
 */
export function largeCommunity(now: WallTime): CommunityFile {
  const pass = new MedicationPass(now, 1);
  const residents = Array.from({ length: RESIDENTS }, (_, place) => ({
    Res_Number: 1001 + place,
    First_Name: 'Pat',
    Last_Name: `Resident ${place + 1}`,
    Unit_Number: String(place + 1),
  }));
  for (const { Res_Number } of residents) {
    for (let number = 0; number < ORDERS; number += 1) {
      const order = pass.order(Res_Number, `Medication ${number + 1}`, 'Take 1 tablet');
      pass.due(order, ...WEEK.map((day) => day * DAY + 30 * number - 300));
    }
  }
  const services = new ServicesDay(now, 'CARE');
  for (const { Res_Number } of residents) {
    for (let hour = 0; hour < SERVICES; hour += 1) {
      const { Service_Plan_ID } = services.routine(Res_Number, hour);
      services.entry(60 * hour - 240, { Service_Plan_ID }, hour < 3 ? CONFIRMED : undefined);
    }
  }
  return {
    company: 'LARGE',
    users: [{ userName: 'dana', password: 'maple2026' }],
    tables: {
      Resident: residents,
      ...pass.tables(),
      ...services.tables(),
      Service_Type: serviceTypes('MAIN'),
      Service_Provider: [
        {
          Code: 'CARE',
          Name: 'care team',
          Shift_Begin_Time: shiftStart(now).clock(),
          Shift_End_Time: shiftEnd(now).clock(),
        },
      ],
    },
  };
}
