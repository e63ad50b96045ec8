import { beforeEach, expect, it } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import {
  getDeletedRecords,
  getH4LChangeRecCnt,
  getMedCountLogDataToUpload,
  getMedDelChangeRecCnt,
  getResMedChangeRecCnt,
  getSyncFailedRecords,
} from './uploadSelection';

const STATES = {
  downloaded: {},
  waiting: { Is_Changed: true, Is_Res_Med_Changed: true },
  refused: { Is_Changed: true, Is_Res_Med_Changed: true, Sync_Fail: true },
  sent: { Is_Changed: true, Is_Res_Med_Changed: true, Is_Synced: true },
  'refused once, then sent': { Is_Changed: true, Is_Res_Med_Changed: true, Is_Synced: true, Sync_Fail: true },
};

beforeEach(async () => {
  await deleteEntireDatabase();
  const rows = Object.entries(STATES).map(([UUID, flags], place) => ({
    UUID,
    ...flags,
    Res_Med_ID: place + 1,
    Adjust_Qty: 0,
    Specific_Quantity: 0,
    Last_Received_Qty: 0,
    Qty_Dispensed: 0,
    Actual_Remaining: 0,
    Qty_Remaining: 0,
    Previous_Remaining: 0,
    Entered_Remaining: 0,
  }));
  const deletions = rows.filter(({ UUID }) => UUID !== 'downloaded');
  expect([
    await insertInDB('MedDelivery', rows),
    await insertInDB('Res_Medications', rows),
    await insertInDB('Med_Count_Log', rows),
    await insertInDB('Heedwell', deletions),
    await insertInDB('RecycleBin', deletions),
  ]).toEqual([true, true, true, true, true]);
});

it.each([getMedDelChangeRecCnt, getMedCountLogDataToUpload, getH4LChangeRecCnt, getDeletedRecords])(
  'selects the waiting and the rejected rows for upload: %o',
  async (select) => {
    const { success, data } = await select();
    expect([success, ...data.map(({ UUID }) => UUID)]).toEqual([true, 'waiting', 'refused']);
  },
);

it('selects the changed medications, or those that match a condition', async () => {
  expect((await getResMedChangeRecCnt()).data.map(({ Res_Med_ID }) => Res_Med_ID)).toEqual([2, 3]);
  const { data } = await getResMedChangeRecCnt({ where: 'Res_Med_ID = $0', args: ['1'] });
  expect(data.map(({ Res_Med_ID }) => Res_Med_ID)).toEqual([1]);
});

it('returns the rejected rows from the requested tables', async () => {
  expect(await getSyncFailedRecords()).toEqual({});
  const tables = ['RecycleBin', 'Res_Medications', 'Med_Count_Log'] as const;
  const { PRN, MedDelivery, Res_Medications, Med_Count_Log } = await getSyncFailedRecords(tables);
  expect(PRN?.data.map(({ UUID }) => UUID)).toEqual(['refused']);
  expect(Med_Count_Log?.data.map(({ UUID }) => UUID)).toEqual(['refused']);
  expect(MedDelivery).toBeUndefined();
  expect(Res_Medications?.data.map(({ Res_Med_ID }) => Res_Med_ID)).toEqual([3]);
});
