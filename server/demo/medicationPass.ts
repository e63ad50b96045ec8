import { createHash } from 'node:crypto';

import type { Row, Tables } from '../store';
import type { WallTime } from '../wallClock';
import { tablet } from './pictures';

/** Builds a community's orders and their doses. All times are relative to `now`. */
export class MedicationPass {
  private readonly orders: Row[] = [];
  private readonly doses: Row[] = [];
  private readonly counts: Row[] = [];
  private readonly vitals: Row[] = [];
  /** Current time, rounded down to 15 minutes, because doses are planned at such times. */
  private readonly quarter: WallTime;

  constructor(
    readonly now: WallTime,
    private readonly firstOrder: number,
  ) {
    this.quarter = now.startOf(15);
  }

  order(resident: number, name: string, instructions: string, more: Row = {}): Row {
    const Res_Med_ID = this.firstOrder + this.orders.length;
    const order: Row = {
      Res_Med_ID,
      Res_Number: resident,
      Medication: name,
      Instructions: instructions,
      Route: 'Oral',
      Prescription_Number: String(700_000 + Res_Med_ID),
      Specific_Or_Adjustable_Qty: 'Specific',
      Specific_Quantity: 1,
      Last_Received_Qty: 30,
      MedTreat_ID: Res_Med_ID,
      ...more,
    };
    this.orders.push(order);
    return order;
  }

  /** Adds doses, each planned the given number of minutes from now. */
  due(order: Row, ...minutes: readonly number[]): void {
    for (const offset of minutes) this.dose(order, offset);
  }

  dose(order: Row, minutesFromNow: number, more: Row = {}): void {
    const time = this.quarter.plusMinutes(minutesFromNow);
    this.doses.push({
      Res_Med_ID: order.Res_Med_ID,
      Scheduled_Date: time.date(),
      Scheduled_Time: time.clock(),
      ...more,
    });
  }

  /** Adds an as-needed dose that was given some minutes ago. */
  givenAsNeeded(order: Row, minutesAgo: number, more: Row = {}): void {
    this.doses.push({
      Res_Med_ID: order.Res_Med_ID,
      PRN: true,
      PRN_Reason_Given: 'Pain',
      ...this.recorded(minutesAgo, { Given: true }),
      ...more,
    });
  }

  /** Returns the fields of a dose that a colleague recorded some minutes ago. */
  recorded(minutesAgo: number, what: Row): Row {
    const time = this.now.plusMinutes(-minutesAgo);
    return {
      Med_Provider_ID: 1,
      Given_or_Recorded_Date: time.date(),
      Given_or_Recorded_Time: time.clock(),
      Given_or_Recorded_Person_ID: 'E3',
      ...what,
    };
  }

  /** Returns the fields of a dose that a colleague tried to give some minutes ago. */
  attempted(minutesAgo: number): Row {
    const time = this.now.plusMinutes(-minutesAgo);
    return {
      Attempts_Count: 1,
      Attempts_Last_Employee_ID: 'E3',
      Attempts_Last_When: time.when(),
      Attempts_Log: `${time.text()}\tE3\r`,
    };
  }

  /** Adds vital signs that were measured for a dose. Returns their id. */
  measured(values: Row): string {
    const Res_Vitals_UUID = `A${this.vitals.length}`.padStart(32, 'D');
    this.vitals.push({ Res_Vitals_UUID, Source: 'MD', ...values });
    return Res_Vitals_UUID;
  }

  /** Adds a delivery for every drug that isn't controlled. Controlled drugs get theirs along with their orders. */
  supply(): void {
    const drugs = this.orders.filter((order) => !order.Drug_Schedule && !order.Is_Treatment_Other);
    for (const order of drugs) this.count(order, Number(order.Last_Received_Qty));
  }

  /** Adds a delivery for one order. An order can have several supplies, each with its own prescription number. */
  count(order: Row, remaining: number, Rx_Number = order.Prescription_Number): void {
    this.log(order, 600, {
      Rx_Number,
      Action: 'Received',
      Source: 'C',
      Qty_Dispensed: remaining,
      Qty_Remaining: remaining,
    });
  }

  /** Adds a dose of a counted drug that a colleague took out of the supply but didn't give. */
  takenOut(order: Row, minutesFromNow: number, minutesAgo: number, Action: string, more: Row): void {
    const UUID = `B${this.doses.length}`.padStart(32, 'D');
    const { Prescription_Number: Rx_Number, Specific_Quantity: quantity } = order;
    const supply = this.counts.find((entry) => entry.Res_Med_ID === order.Res_Med_ID && entry.Most_Current);
    const Previous_Remaining = Number(supply?.Qty_Remaining);
    const Qty_Remaining = Previous_Remaining - Number(quantity);
    if (supply) supply.Most_Current = false;
    this.log(order, minutesAgo, {
      Rx_Number,
      Action,
      Source: 'MD',
      Med_Delivery_UUID: UUID,
      Emp_ID: 'E3',
      Adjust_Qty: -Number(quantity),
      Previous_Remaining,
      Qty_Remaining,
      Count_Is: 'Correct',
    });
    const NarcCountData = {
      RxCount: 1,
      NarcCount_Presc_var: Rx_Number,
      CountIs_var: 'Correct',
      NC_PrescriptionNum_var: Rx_Number,
      NC_QtyGiven_var: quantity,
      NC_QtyRemain_var: String(Qty_Remaining),
      // A refused dose wasn't wasted, so the tablet is still there.
      ...(Action === 'Not Given' && { Wasted_cb: 0 }),
    };
    this.dose(order, minutesFromNow, { UUID, MoreData_ob: { NarcCountData }, ...more });
  }

  private log(order: Row, minutesAgo: number, entry: Row): void {
    const time = this.now.plusMinutes(-minutesAgo);
    this.counts.push({
      Res_Med_ID: order.Res_Med_ID,
      Group_Res_Med_ID: order.NarcoticCount_Link_Meds ? order.Res_Med_ID : 0,
      Date: time.date(),
      Time: time.clock(),
      When: time.when(),
      When_Display: time.text(),
      Most_Current: true,
      ...entry,
    });
  }

  tables(): Tables {
    const names = [...new Set(this.orders.map((order) => String(order.Medication)))];
    const pictures = new Map(names.map((name) => [name, createHash('md5').update(name).digest('hex').toUpperCase()]));
    const drugs = this.orders.map((order) => ({ order, picture: pictures.get(String(order.Medication)) }));
    return {
      Res_Medications: drugs.map(({ order, picture }) => ({
        Adverse_EffectsAndContraindication: {
          Adverse_Effects: 'Dizziness, nausea.',
          TV_Contraindications: 'Known allergy to the drug.',
          Drug_ImageFilename: picture,
        },
        ...order,
      })),
      Medication_Treatment_Setup: drugs.map(({ order, picture }) => ({
        Unique_ID: order.MedTreat_ID,
        Side_Effects: 'Dizziness, nausea.',
        Contraindications: 'Known allergy to the drug.',
        Image_Hash_MD5: picture,
      })),
      DrugImages: [...pictures.values()].map((FileName, place) => ({ FileName, ImgB64: tablet(place) })),
      Med_Delivery: this.doses,
      Med_Count_Log: this.counts,
      Res_Vitals: this.vitals,
    };
  }
}
