import { vi } from 'vitest';

/** Community clock, which the server passes to the function that creates the community. */
interface WallTime {
  date(): string;
  clock(): string;
  isoDate(): string;
  plusMinutes(minutes: number): WallTime;
}

/** Supply shared by the first two orders. */
const SUPPLY = {
  ...{ Res_Med_ID: 1, Group_Res_Med_ID: 1, Rx_Number: 'RX', Most_Current: true },
  ...{ Adjust_Qty: 100, Previous_Remaining: 0, Qty_Remaining: 100 },
  ...{ Qty_Dispensed: 0, Actual_Remaining: 0, Entered_Remaining: 0 },
};

/**
 * Creates a community with two residents, three medication providers who all look after them, and a service provider.
 */
export function smallCommunity(now: WallTime) {
  const orders = [1, 2, 3, 4, 5, 6].map((Res_Med_ID) => ({
    Res_Med_ID,
    Res_Number: (Res_Med_ID % 2) + 1,
    Medication: `M${Res_Med_ID}`,
    Record_Pulse: true,
    NarcoticCount_Link_Meds: Res_Med_ID === SUPPLY.Res_Med_ID,
    NarcoticCount_Linked_ResMedID: Res_Med_ID === 2 ? SUPPLY.Res_Med_ID : 0,
  }));
  return {
    company: 'OAK',
    users: ['ann', 'ben', 'cleo'].map((userName) => ({ userName, password: 'acorn' })),
    tables: {
      Resident: [1, 2].map((Res_Number) => ({ Res_Number, Last_Name: `R${Res_Number}`, Unit_Number: '1' })),
      Res_Medications: orders,
      Med_Count_Log: [SUPPLY],
      Med_Delivery: orders.flatMap(({ Res_Med_ID }) =>
        Array.from({ length: 10 }, (_, place) => now.plusMinutes(place * 5)).map((time) => ({
          Res_Med_ID,
          Scheduled_Date: time.date(),
          Scheduled_Time: time.clock(),
        })),
      ),
      Med_Provider: [1, 2, 3].map((Med_Provider_ID) => ({ Med_Provider_ID, Name: `P${Med_Provider_ID}` })),
      Service_Plan: [{ Service_Plan_ID: 1, Res_Number: 1, Service_Type: 'CARE' }],
      Schedule: Array.from({ length: 30 }, (_, place) => ({
        Service_Plan_ID: 1,
        Service_Date: now.isoDate(),
        Service_Time: now.plusMinutes(place).clock(),
      })),
    },
  };
}

/** Stubs the browser APIs that the platform layer needs. */
export function stubBrowser(): void {
  const items = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => items.get(name) ?? null,
    setItem: (name: string, value: string) => items.set(name, value),
  });
  vi.stubGlobal('navigator', { onLine: true, userAgent: 'test' });
}
