import type { CommunityFile } from '../community';
import type { WallTime } from '../wallClock';
import { companyRow, joined } from './demoCommunity';
import { MedicationPass } from './medicationPass';
import { residentTables } from './residents';
import { staffTables, USERS } from './staff';

const RESIDENTS = 150;
const ORDERS = 20;
const DAY = 24 * 60;

/** A community of the size that measurements need: 150 residents, 20 orders each, a week of doses. */
export function largeCommunity(now: WallTime): CommunityFile {
  const people = Array.from(
    { length: RESIDENTS },
    (_, index) => [1000 + index, `Resident${index}`, 'Pat', String(index + 1), 'Female', '01/01/1940'] as const,
  );
  const pass = new MedicationPass(now, 'LARGE', 1);
  const week = Array.from({ length: 7 }, (_, day) => (day - 5) * DAY);
  for (const [resident] of people) {
    for (let order = 0; order < ORDERS; order += 1) {
      const doses = week.map((start) => start + 30 * order - 300);
      pass.order({ resident, name: `Medication ${order + 1} 10 mg`, instructions: 'Take 1 tablet.', doses });
    }
  }
  const tables = joined(staffTables(['LARGE']), residentTables(people, 'LARGE', now), {
    Companies: [companyRow('LARGE', 'Large Community')],
    Med_Provider: [
      {
        Med_Provider_ID: 1,
        Name: 'Everyone',
        Facility: 'LARGE',
        Shift_Start: now.hour().plusMinutes(-240).clock(),
        Shift_End: now.hour().plusMinutes(300).clock(),
        Units: 'All',
        residents: people.map(([number]) => number),
      },
    ],
    Res_Medications: pass.orders,
    Med_Delivery: pass.doses,
  });
  return { company: 'LARGE', users: USERS, tables };
}
