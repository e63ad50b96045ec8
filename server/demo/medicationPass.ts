import type { Row } from '../store';
import { WallTime } from '../wallClock';

export const FAR_FUTURE = '01/01/2099';

let lastNumber = 0;
/** 32 hexadecimal digits, another each time. */
export function demoId(): string {
  lastNumber += 1;
  return `DE${lastNumber.toString(16).toUpperCase().padStart(30, '0')}`;
}

export interface Order {
  resident: number;
  name: string;
  instructions: string;
  /** Minutes from now of the doses; an order as needed has none. */
  doses?: readonly number[];
  more?: Row;
}

/** Half an hour on either side of its time a dose may be passed. */
const WINDOW = 30;

export class MedicationPass {
  readonly orders: Row[] = [];
  readonly doses: Row[] = [];
  readonly counts: Row[] = [];

  constructor(
    private readonly now: WallTime,
    private readonly facility: string,
    private readonly firstOrder: number,
  ) {}

  order({ resident, name, instructions, doses = [], more = {} }: Order): Row {
    const Res_Med_ID = this.firstOrder + this.orders.length;
    const order: Row = {
      Res_Med_ID,
      Res_Number: resident,
      Facility: this.facility,
      Medication: name,
      Instructions: instructions,
      Admin_By: 'Regular',
      Route: 'Oral',
      Effective_Date: this.now.plusDays(-60).date(),
      Effective_Time: '08:00 AM',
      End_Date_Future: FAR_FUTURE,
      Prescription_Number: String(700_000 + Res_Med_ID),
      Specific_Quantity: 1,
      Last_Received_Qty: 30,
      PRN_Scheduled: doses.length === 0,
      MedTreat_ID: Res_Med_ID,
      Adverse_EffectsAndContraindication: {
        Adverse_Effects: 'Dizziness, nausea.',
        TV_Contraindications: 'Known allergy to the drug.',
        Drug_ImageFilename: '',
      },
      ...more,
    };
    this.orders.push(order);
    for (const minutes of doses) this.dose(order, minutes);
    return order;
  }

  /** A scheduled dose of an order; with a named pass time its window is that range. */
  dose(order: Row, minutesFromNow: number, more: Row = {}): Row {
    const time = this.now.plusMinutes(minutesFromNow);
    const when = time.when();
    return this.add(order, {
      Scheduled_Date: time.date(),
      Scheduled_Time: time.clock(),
      Pass_Time_Desc: time.clock(),
      Scheduled_When: when,
      Scheduled_When_Display: time.text(),
      Scheduled_Earliest_When: when - WINDOW,
      Scheduled_Earliest_When_Display: WallTime.fromWhen(when - WINDOW).text(),
      Scheduled_Latest_When: when + WINDOW,
      Scheduled_Latest_When_Display: WallTime.fromWhen(when + WINDOW).text(),
      Date_Time_Sort: when,
      ...more,
    });
  }

  /** A dose as needed that was given some minutes ago. */
  givenAsNeeded(order: Row, minutesAgo: number, employeeId: string, more: Row = {}): Row {
    return this.add(order, {
      ...this.recorded(-minutesAgo, employeeId),
      Given: true,
      PRN: true,
      PRN_Reason_Given: 'Pain',
      PRN_Person_Recording_Result: '',
      ...more,
    });
  }

  recorded(minutesFromNow: number, employeeId: string): Row {
    const time = this.now.plusMinutes(minutesFromNow);
    return {
      Given_or_Recorded_Date: time.date(),
      Given_or_Recorded_Time: time.clock(),
      Given_or_Recorded_When: time.when(),
      Given_or_Recorded_When_Display: time.text(),
      Given_or_Recorded_Person_ID: employeeId,
    };
  }

  /** The current count of a controlled drug's prescription. */
  count(order: Row, remaining: number, group = 0): void {
    const time = this.now.plusMinutes(-600);
    this.counts.push({
      UUID: demoId(),
      Res_Med_ID: order.Res_Med_ID,
      Group_Res_Med_ID: group,
      Rx_Number: order.Prescription_Number,
      Community_Code: this.facility,
      Action: 'Received',
      Source: 'MD',
      Date: time.date(),
      Time: time.clock(),
      When: time.when(),
      When_Display: time.text(),
      Previous_Remaining: 0,
      Qty_Dispensed: remaining,
      Qty_Remaining: remaining,
      Most_Current: true,
    });
  }

  private add(order: Row, fields: Row): Row {
    const dose = {
      UUID: demoId(),
      Med_Delivery_ID: 10 * this.firstOrder + this.doses.length,
      Res_Med_ID: order.Res_Med_ID,
      Res_Number: order.Res_Number,
      Medication: order.Medication,
      Facility: this.facility,
      Source: 'Server',
      Poured_When_Display: '1990-01-01 00:00:00',
      ...fields,
    };
    this.doses.push(dose);
    return dose;
  }
}

/** Ranges in which a recorded value decides what is given. */
export function specialCondition(
  rules: readonly [from: number, to: number, action: string, notify: string, quantity: string][],
  parts?: readonly string[],
): Row {
  return {
    FromNum: rules.map(([from]) => from),
    ToNum: rules.map(([, to]) => to),
    To: rules.map(() => true),
    Action: rules.map(([, , action]) => action),
    Notify: rules.map(([, , , notify]) => notify),
    Quantity: rules.map(([, , , , quantity]) => quantity),
    ...(parts && { SysDia: parts }),
  };
}
