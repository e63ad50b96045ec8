import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import type { Row } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import { getDataDB, insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { login } from '../network/restLogin';
import { CONFIG } from '../shell/constants';
import { getKeyValue, setKeyValue } from '../shell/settingsStore';
import { createProvSchLogSyncData } from './scheduleLogRows';
import { uploadEMARServicesDataToServer, uploadEMARUnlockLogDataToServer } from './uploadSenders';

const MEDICATION = { medProviderSelected: true, serviceProviderSelected: false };
const SERVICES = { medProviderSelected: false, serviceProviderSelected: true };
const PROVIDER = { Med_Provider_ID: 1 };
const DOSE = 'A'.repeat(32);
const VITALS = 'B'.repeat(32);
const COUNT = 'C'.repeat(32);
const CHANGED = { Is_Changed: true, Is_Synced: false };

let server: RunningServer;
beforeAll(async () => {
  resolveLocalhosts();
  server = await startServer({ restPort: 0, graphqlPort: 0 });
  CONFIG.cloudHost = `http://localhost:${server.restPort}`;
  await login({ company: 'MAPLE', userName: 'dana', password: 'maple2026' });
});
afterAll(() => server.stop());

beforeEach(async () => {
  await deleteEntireDatabase();
  server.control.clearFaults();
  await insertInDB('Res_Medications', {
    Res_Med_ID: 1001,
    Medication: 'Metoprolol',
    Record_Pulse: true,
    Record_Weight: true,
    Record_Other: 'Mood',
    Specific_Quantity: 1,
    Last_Received_Qty: 1,
  });
  await insertInDB('MedDelivery', {
    UUID: DOSE,
    Res_Med_ID: 1001,
    Res_Number: 101,
    Facility: 'MAIN',
    Medication: 'Metoprolol',
    Given: true,
    PRN: true,
    Given_or_Recorded_DT: '2026-07-03T14:05:09.000Z',
    Given_or_Recorded_Person_ID: 'E1',
    Res_Vitals_UUID: VITALS,
    Record_Items: '{"P":{"Value":"72"},"Mood":{"Value":"calm"}}',
    MoreData_ob: '{"NarcCountData":{"RxCount":1}}',
    ...CHANGED,
  });
  await insertInDB('Med_Count_Log', {
    UUID: COUNT,
    Res_Med_ID: 1001,
    Rx_Number: 'R1',
    Adjust_Qty: -1,
    Qty_Dispensed: 0,
    Actual_Remaining: 0,
    Qty_Remaining: 9,
    Previous_Remaining: 10,
    Entered_Remaining: 0,
    MoreData_ob: '{}',
    ...CHANGED,
  });
});

const onServer = (table: Parameters<typeof server.control.rows>[0], key: string, value: string): Row[] =>
  server.control.rows(table).filter((row) => row[key] === value);
const local = async () => (await getDataDB('MedDelivery', { where: 'UUID = $0', args: [DOSE] })).data[0];
const upload = async (storeEpoch = false) =>
  uploadEMARServicesDataToServer(PROVIDER, [await createProvSchLogSyncData({})], storeEpoch, MEDICATION);

it('puts a dose with its vitals and its count on the server', async () => {
  await setKeyValue('Epoch_Time', '7');
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(await getKeyValue('Epoch_Time')).toBe('7');
  expect(onServer('Med_Delivery', 'UUID', DOSE)).toMatchObject([
    {
      Med_Provider_ID: 1,
      Given_or_Recorded_Time: '02:05 PM',
      Create_Date: '2026-07-03',
      Record_Other_Name: 'Mood',
      Record_Other_Data: 'calm',
      MoreData_ob: { NarcCountData: { RxCount: 1 } },
      Source: 'VYN',
    },
  ]);
  expect(onServer('Res_Vitals', 'Res_Vitals_UUID', VITALS)).toMatchObject([
    { Pulse: '72', Weight: 0, Date: '07/03/26', Source: 'MD' },
  ]);
  expect(onServer('Med_Count_Log', 'UUID', COUNT)).toHaveLength(1);
  expect(await local()).toMatchObject({ Is_Synced: true, Sync_Fail: false });
  expect(await upload(true)).toEqual({ isEMARSuccess: true });
  expect(Number(await getKeyValue('Epoch_Time'))).toBeGreaterThan(7);
});

it.each([
  ['a lost answer', { lost: true }],
  ['no connection', { silent: true, status: 500 }],
  ['an error page', { status: 502, broken: true }],
])('after %s everything still waits, and is there once after the next upload', async (_name, fault) => {
  const doses = server.control.rows('Med_Delivery').length;
  server.control.fail({ kind: '/emarSyncUploadAPI', ...fault, ...('silent' in fault && { silent: false }) });
  expect(await upload()).toEqual({ isEMARSuccess: false });
  expect(await local()).toMatchObject({ Is_Synced: false });
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(onServer('Med_Delivery', 'UUID', DOSE)).toHaveLength(1);
  expect(server.control.rows('Med_Delivery').length - doses).toBeLessThanOrEqual(1);
});

it('marks what the server refuses, and sends it again', async () => {
  server.control.refuse([DOSE]);
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(await local()).toMatchObject({ Is_Synced: false, Sync_Fail: true });
  expect(await upload()).toEqual({ isEMARSuccess: true });
  expect(await local()).toMatchObject({ Is_Synced: true });
});

it('keeps waiting what is recorded while the upload runs', async () => {
  server.control.fail({ kind: '/emarSyncUploadAPI', delay: 100 });
  const running = upload();
  await new Promise((resolve) => setTimeout(resolve, 60));
  await insertInDB('MedDelivery', { UUID: DOSE, Note: 'second thought', ...CHANGED }, true);
  expect(await running).toEqual({ isEMARSuccess: true });
  expect(await local()).toMatchObject({ Is_Synced: false, Note: 'second thought' });
  await upload();
  expect(onServer('Med_Delivery', 'UUID', DOSE)).toMatchObject([{ Note: 'second thought' }]);
});

it('deletes what was removed here, and tries again where that fails', async () => {
  await upload();
  await insertInDB('RecycleBin', { UUID: 'R1', Table_Name: 'MedDelivery', Record: JSON.stringify({ UUID: DOSE }) });
  await insertInDB('RecycleBin', { UUID: 'R2', Table_Name: 'MedDelivery', Record: 'torn' });
  server.control.fail({ kind: 'DeleteMedDelivery', status: 500 });
  await upload();
  expect(onServer('Med_Delivery', 'UUID', DOSE)).toHaveLength(1);
  await upload();
  expect(onServer('Med_Delivery', 'UUID', DOSE)).toHaveLength(0);
  const removed = await getDataDB('RecycleBin');
  expect(removed.data.map((row) => row.Is_Synced)).toEqual([true, false]);
});

it('sends confirmed services, and the log of an unlocked schedule alone', async () => {
  await insertInDB('Schedule', {
    UUID: 'S1',
    Res_Number: 101,
    Service_Type: 'BATH',
    Completed: true,
    ...CHANGED,
  });
  expect(await uploadEMARServicesDataToServer(undefined, [], false, SERVICES)).toEqual({ isServicesSuccess: true });
  const { data } = await getDataDB('Schedule');
  expect(data).toMatchObject([{ Is_Synced: true }]);
  expect(await uploadEMARUnlockLogDataToServer([])).toEqual({ isEMARSuccess: true });
});
