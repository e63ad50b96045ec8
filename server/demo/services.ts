import type { Row, Table } from '../store';
import type { WallTime } from '../wallClock';
import { demoId } from './medicationPass';

const TYPES: readonly (readonly [code: string, name: string, category: string, minutes: number, items?: Row])[] = [
  ['BATH', 'Shower assistance', 'Bathing', 30],
  ['DRESS', 'Help with dressing', 'Dressing', 15],
  ['WALK', 'Escort to meals', 'Mobility', 10],
  ['VITAL', 'Weekly vital signs', 'Health Monitoring', 10, { Record_Pulse: true, Record_Blood_Pressure: true }],
  ['LAUND', 'Personal laundry', 'Laundry', 20],
  ['SNACK', 'Evening snack', 'Dietary', 5],
];

/** The catalogue, the providers around the time now, and each resident's services of the day. */
export function serviceTables(
  facility: string,
  provider: string,
  residents: readonly number[],
  now: WallTime,
): Partial<Record<Table, Row[]>> {
  const hour = now.hour();
  const plans: Row[] = [];
  const schedules: Row[] = [];
  residents.forEach((Res_Number, position) => {
    for (const offset of [0, 1, 2]) {
      const [code = '', , , minutes = 0, items = {}] = TYPES[(position + offset) % TYPES.length] ?? [];
      const Service_Plan_ID = 1000 * Res_Number + offset;
      const isAsNeeded = offset === 2 && position % 2 === 0;
      plans.push({
        Service_Plan_ID,
        Res_Number,
        Service_Type: code,
        PRN: isAsNeeded,
        Minutes_Service: minutes,
        Effective_Date: now.plusDays(position === 0 ? -2 : -90).date(),
        Effective_Time: '08:00 AM',
        Location: 'Room',
        Instructions: 'Knock and introduce yourself.',
        Provider: provider,
        ...items,
      });
      if (isAsNeeded) continue;
      const time = hour.plusMinutes(60 * (offset - 1) + 15 * (position % 4));
      schedules.push({
        UUID: demoId(),
        Schedule_ID: Service_Plan_ID,
        Service_Plan_ID,
        Res_Number,
        Service_Type: code,
        PRN: false,
        Minutes_Service: minutes,
        Service_Date: now.isoDate(),
        Service_Time: time.text().slice(11),
        Service_Time_Desc: time.clock(),
        completed: false,
        note: '',
        Provider: provider,
        ...items,
      });
    }
  });
  const first = plans.find((plan) => plan.PRN);
  if (first) {
    const [start, end] = [now.plusDays(-1), now.plusDays(1)].map((time) => time.text());
    first.On_Hold_List = [{ StartDtTm: start, EndDtTm: end, Reason: 'Family visit' }];
  }
  return {
    Service_Type: TYPES.map(([code, name, category, minutes, items]) => ({
      Unique_ID: `${facility}.${code}`,
      Service_Code: code,
      Facility: facility,
      Service_Type: { Description: name, Standardized_Type: category },
      Rates: [{ Standard_Minutes: minutes, Schedule_Print_Note: '' }],
      Provider_Codes: `${provider}\rALL`,
      ...items,
    })),
    Service_Provider: [
      {
        Code: provider,
        Name: 'Care Team',
        Facility: facility,
        Inactive: false,
        NO_Print_On_Sched: false,
        Shift_Begin_Time: hour.plusMinutes(-240).clock(),
        Shift_End_Time: hour.plusMinutes(300).clock(),
        Units: '1A to 7B',
      },
    ],
    Service_Cancel_Reason: [
      {
        Unique_ID: `${facility}.1`,
        Canceled_Code: 'REF',
        Description: 'Resident refused',
        Facility: facility,
        Inactive: false,
      },
      {
        Unique_ID: `${facility}.2`,
        Canceled_Code: 'OUT',
        Description: 'Resident is out',
        Facility: facility,
        Inactive: false,
      },
      {
        Unique_ID: `${facility}.3`,
        Canceled_Code: 'OTH',
        Description: 'Other reason',
        Facility: facility,
        Inactive: false,
        Require_Note_When_Confirming: true,
      },
    ],
    Service_Plan: plans,
    Schedule: schedules,
  };
}
