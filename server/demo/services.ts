import type { Row, Tables } from '../store';
import type { WallTime } from '../wallClock';

interface Service {
  name: string;
  category: string;
  minutes: number;
  /** What a caregiver records with it. */
  items?: Row;
}

const SERVICES: Readonly<Record<string, Service>> = {
  BATH: { name: 'Shower assistance', category: 'Bathing', minutes: 30 },
  DRESS: { name: 'Help with dressing', category: 'Dressing', minutes: 15 },
  WALK: { name: 'Escort to meals', category: 'Mobility', minutes: 10 },
  VITAL: {
    name: 'Vital signs',
    category: 'Health Monitoring',
    minutes: 10,
    items: { Record_Pulse: true, Record_Blood_Pressure: true, Record_Weight: true },
  },
  SNACK: { name: 'Snack', category: 'Dietary', minutes: 5, items: { Record_Meal_Intake: true } },
  TOILET: { name: 'Toileting reminder', category: 'Toileting', minutes: 10, items: { Record_Bowel_Movement: true } },
  GROOM: { name: 'Shaving and hair care', category: 'Grooming', minutes: 15 },
  SKIN: { name: 'Skin care', category: 'Treatment', minutes: 10, items: { Record_Site: true } },
};
const CODES = Object.keys(SERVICES);

/** How a colleague dealt with an entry before. */
const CONFIRMED = { Canceled_Code: '', Minutes_of_Service_Actual: 12, Note: 'Went well.' };
const CANCELLED = { Canceled_Code: 'REF', Minutes_of_Service_Actual: 5, Note: 'Would rather rest.' };

/** The services of a community's residents around the time now; some are done, some come when they are needed. */
class ServicesDay {
  private readonly plans: Row[] = [];
  private readonly entries: Row[] = [];
  private readonly hour: WallTime;

  constructor(
    private readonly now: WallTime,
    private readonly Provider: string,
  ) {
    this.hour = now.startOf();
  }

  plan(Res_Number: number, place: number, more: Row = {}): Row {
    const code = CODES[place % CODES.length] ?? '';
    const service = SERVICES[code];
    const plan = {
      Service_Plan_ID: 1000 * Res_Number + this.plans.length,
      Res_Number,
      Service_Type: code,
      Minutes_Service: service?.minutes,
      Location: 'Room',
      Instructions: 'Knock and introduce yourself.',
      Provider: this.Provider,
      ...service?.items,
      ...more,
    };
    this.plans.push(plan);
    return plan;
  }

  /** An entry so many minutes from now; it belongs to the day on which the shift started. */
  entry(minutesFromNow: number, fields: Row, done?: Row): void {
    const time = this.hour.plusMinutes(minutesFromNow);
    const started = time.plusMinutes(5).text();
    this.entries.push({
      Provider: this.Provider,
      Service_Date: time.isoDate(),
      Service_Time: time.text().slice(11),
      Schedule_Date: shiftStart(this.now).isoDate(),
      Schedule_ID: this.entries.length + 1,
      ...fields,
      ...(done && {
        completed: true,
        Service_Received: { Employee_ID: 'E3', Employee_Name: 'Lee Okafor', ActualStart_DateTime: started, ...done },
      }),
    });
  }

  tables(): Tables {
    return { Service_Plan: this.plans, Schedule: this.entries };
  }
}

/** Shifts last twelve hours, of which four are over. */
export const shiftStart = (now: WallTime): WallTime => now.startOf().plusMinutes(-4 * 60);
export const shiftEnd = (now: WallTime): WallTime => now.startOf().plusMinutes(8 * 60);

export function servicesTables(
  Facility: string,
  provider: string,
  residents: readonly number[],
  now: WallTime,
): Tables {
  const day = new ServicesDay(now, provider);
  residents.forEach((Res_Number, place) => {
    const [morning, later] = [day.plan(Res_Number, place), day.plan(Res_Number, place + 3)];
    const done = [undefined, CONFIRMED, CANCELLED, undefined][place % 4];
    day.entry(-90 + 15 * (place % 4), { Service_Plan_ID: morning.Service_Plan_ID }, done);
    day.entry(30 + 30 * (place % 3), { Service_Plan_ID: later.Service_Plan_ID });
  });
  const [first, second, third] = residents;
  const hold = { StartDtTm: now.plusDays(-1).text(), EndDtTm: now.plusDays(1).text(), Reason: 'Family visit' };
  if (first) day.plan(first, 5, { PRN: true });
  if (second) day.plan(second, 7, { PRN: true, On_Hold_List: [hold] });
  if (third) {
    day.entry(-60, { Res_Number: third, Service_Type: 'WALK' }, CONFIRMED);
    const note = { H4L_Type: 'A', H4L_Note: 'More restless than usual.' };
    day.entry(-45, { Res_Number: third, Service_Type: 'H4L' }, note);
  }
  return {
    ...day.tables(),
    Service_Type: Object.entries(SERVICES).map(([Service_Code, { name, category, minutes, items }]) => ({
      Service_Code,
      Facility,
      Service_Type: { Description: name, Standardized_Type: category },
      Service_Type_Rate_Histories: [{ Standard_Minutes: minutes, Schedule_Print_Note: '' }],
      ...items,
    })),
    Service_Cancel_Reason: [
      { Canceled_Code: 'REF', Description: 'Resident refused', Facility },
      { Canceled_Code: 'OUT', Description: 'Resident is out', Facility },
      { Canceled_Code: 'OTH', Description: 'Other reason', Facility, Require_Note_When_Confirming: true },
    ],
  };
}
