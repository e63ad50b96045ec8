import { beforeEach, expect, it } from 'vitest';

import { insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import type { CommunityData } from '../emar/types';
import { getSyncFailData } from './syncFailures';

const REFUSED = { Is_Changed: true, Is_Synced: false, Sync_Fail: true };
const QUANTITIES = {
  Adjust_Qty: -1,
  Qty_Dispensed: 0,
  Actual_Remaining: 0,
  Qty_Remaining: 9,
  Previous_Remaining: 10,
  Entered_Remaining: 0,
};
const community = { selectedCommunity: { id: 'MAIN', name: 'Main' } } as CommunityData;

beforeEach(deleteEntireDatabase);

it('lists a medication with a refused count only once, in the list where the caregiver finds its dose', async () => {
  const dose = (UUID: string, more: object) => ({ UUID, Medication: `dose ${UUID}`, Res_Med_ID: 1, ...more });
  await insertInDB('Res_Medications', {
    Res_Med_ID: 1,
    Medication: 'order',
    Specific_Quantity: 1,
    Last_Received_Qty: 1,
  });
  await insertInDB('MedDelivery', [
    dose('as needed', { PRN: true, Is_Synced: true }),
    dose('missed', { Scheduled_Latest_When: 1, Is_Synced: true }),
    dose('refused too', { PRN: true, ...REFUSED }),
  ]);
  const counts = ['as needed', 'missed', 'refused too', 'removed since'].map((Med_Delivery_UUID) => ({
    UUID: `count of ${Med_Delivery_UUID}`,
    Res_Med_ID: 1,
    Med_Delivery_UUID,
    ...QUANTITIES,
    ...REFUSED,
  }));
  expect(await insertInDB('Med_Count_Log', counts)).toBe(true);

  expect(await getSyncFailData(community)).toEqual({
    notSynced: 5,
    syncFailMedications: {
      PRN: ['dose refused too', 'dose as needed'],
      missedHeld: ['dose missed'],
      scheduled: ['order'],
    },
  });
});
