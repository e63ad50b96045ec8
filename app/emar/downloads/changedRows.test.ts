import { expect, it } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { ordersOfProvider } from './changedRows';

const BOUNDS = { recentDCStart: '2026-02-26', administeredBy: 'Regular', facilityID: 'MAIN' } as const;

it.each<[before: string, wasElsewhere: boolean, now: string, isElsewhere: boolean]>([
  ['Regular', false, 'REGULAR', false],
  ['Care staff', false, 'Care staff', false],
  ['Regular', false, 'Nurse', true],
  ['Nurse', true, 'NURSE ', true],
  ['Nurse', true, '', true],
  ['Nurse', true, 'regular', false],
])(
  'detects if an order is now passed by other providers: stored as %j (elsewhere: %j), changed to %j',
  async (before, wasElsewhere, now, isElsewhere) => {
    const order = { Res_Med_ID: 1, Res_Number: 101, Facility: 'MAIN', Specific_Quantity: 0, Last_Received_Qty: 0 };
    await insertInDB('Res_Medications', { ...order, Admin_By: before, Is_Passed_Elsewhere: wasElsewhere }, true);
    const { orders } = await ordersOfProvider([{ ...order, Admin_By: now }], BOUNDS);
    expect(orders).toMatchObject([{ Res_Med_ID: 1, Is_Passed_Elsewhere: isElsewhere }]);
  },
);
