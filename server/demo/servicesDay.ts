import type { Row, Tables } from '../store';
import type { WallTime } from '../wallClock';
import { everyRecordItem } from './everyRecordItem';

interface Service {
  name: string;
  category: string;
  minutes: number;
  /** Flags for the items that the caregiver records with the service. */
  items?: Row;
  /** Names of two custom items to record. */
  others?: readonly [string, string];
  printNote?: string;
  equipment?: string;
}

const ROUTINE: Readonly<Record<string, Service>> = {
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
const ROUTINE_CODES = Object.keys(ROUTINE);

const SERVICES: Readonly<Record<string, Service>> = {
  ...ROUTINE,
  CHECK: {
    name: 'Full health check',
    category: 'Health Monitoring',
    minutes: 20,
    items: everyRecordItem('Service_Type_Facility'),
    others: ['Ankle swelling', 'Mood'],
    printNote: 'Let the resident rest for five minutes first.',
    equipment: 'Cuff, thermometer, scale',
  },
};
/** Service that only one provider of a community offers. */
const LINEN: Service = { name: 'Linen change', category: 'Housekeeping', minutes: 15 };

/** Fields of an entry that a colleague has already confirmed. */
export const CONFIRMED = { Canceled_Code: '', Minutes_of_Service_Actual: 12, Note: 'Went well.' };
export const CANCELLED = { Canceled_Code: 'REF', Minutes_of_Service_Actual: 5, Note: 'Would rather rest.' };

/** Builds the planned services for a community's residents. All times are relative to `now`. */
export class ServicesDay {
  private readonly plans: Row[] = [];
  private readonly entries: Row[] = [];
  private readonly hour: WallTime;

  constructor(
    private readonly now: WallTime,
    private readonly Provider: string,
  ) {
    this.hour = now.startOf();
  }

  /** Adds a plan for one of the routine services, selected by `place`. */
  routine(Res_Number: number, place: number): Row {
    return this.plan(Res_Number, ROUTINE_CODES[place % ROUTINE_CODES.length] ?? '');
  }

  plan(Res_Number: number, code: string, more: Row = {}): Row {
    const service = SERVICES[code];
    const [Record_Other, Record_Other_2] = service?.others ?? [];
    const plan = {
      Service_Plan_ID: 1000 * Res_Number + this.plans.length,
      Res_Number,
      Service_Type: code,
      Minutes_Service: service?.minutes,
      Equip_Needed: service?.equipment,
      Location: 'Room',
      Instructions: 'Knock and introduce yourself.',
      Provider: this.Provider,
      Record_Other,
      Record_Other_2,
      ...service?.items,
      ...more,
    };
    this.plans.push(plan);
    return plan;
  }

  /**
   * Adds a schedule entry that is planned this many minutes from now. It belongs to the day on which the shift started.
   */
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

/** Shifts last twelve hours. The current one started four hours ago. */
export const shiftStart = (now: WallTime): WallTime => now.startOf().plusMinutes(-4 * 60);
export const shiftEnd = (now: WallTime): WallTime => now.startOf().plusMinutes(8 * 60);

function serviceType(Service_Code: string, service: Service, more: Row = {}): Row {
  const [Record_Other_1, Record_Other_2] = service.others ?? [];
  return {
    Service_Code,
    Service_Type: { Description: service.name, Standardized_Type: service.category },
    Service_Type_Rate_Histories: [{ Standard_Minutes: service.minutes, Schedule_Print_Note: service.printNote ?? '' }],
    Equipment_Needed: service.equipment,
    Record_Other_1,
    Record_Other_2,
    ...service.items,
    ...more,
  };
}

/** Returns a community's service types. If there is another provider, only that one offers the linen change. */
export function serviceTypes(Facility: string, otherProvider?: string): Row[] {
  return [
    ...Object.entries(SERVICES).map(([code, service]) => serviceType(code, service, { Facility })),
    ...(otherProvider ? [serviceType('LINEN', LINEN, { Facility, Provider_Codes: otherProvider })] : []),
  ];
}
