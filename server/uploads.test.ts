import { afterAll, beforeAll, expect, it } from 'vitest';

import { type RunningServer, startServer } from './server';
import type { Row } from './store';
import { Device } from './testing';

let server: RunningServer;
let device: Device;
beforeAll(async () => {
  server = await startServer({ restPort: 0, graphqlPort: 0, now: '2024-03-05 08:00:00' });
  device = await Device.logIn(server.restPort, 'dana', 'maple2026');
});
afterAll(() => server.stop());

const stored = (table: 'Med_Delivery' | 'Schedule', UUID: unknown): Row =>
  server.control.world.store.get(table, UUID) ?? {};
const receivedIn = (answer: Row, table: string): unknown => (answer.data as Row)[table];

const dose = (more: Row): Row => ({
  Res_Vitals_UUID: '',
  Medication: 'Aspirin',
  Med_Provider_ID: 1,
  Facility: 'MAIN',
  Res_Number: 101,
  NDC: '',
  Res_Med_ID: 1001,
  Given: false,
  Note: '',
  LastMod_Stamp: 17_974_560,
  Missed_Held_Update_Reason: '',
  SecondSig_Employee_ID: '',
  SecondSig_When: 0,
  Source: 'VYN',
  MoreData_ob: {},
  Scanned: false,
  ...more,
});
const GIVEN = {
  Given: true,
  Given_or_Recorded_Date: '2024-03-05',
  Given_or_Recorded_Time: '14:05:09',
  Given_or_Recorded_Person_ID: 'E2',
};
const RECORDED = {
  Given_or_Recorded_When: 17_974_925,
  Given_or_Recorded_Date: '03/05/2024',
  Given_or_Recorded_Time: '02:05 PM',
};

it.each<[string, Row, Row]>([
  ['given', GIVEN, RECORDED],
  ['poured', { Poured_When: 17_974_925, Poured_Employee_ID: 'E2' }, { Poured_When_Display: '2024-03-05 14:05:00' }],
  [
    'given as needed, with its result',
    { ...GIVEN, PRN: true, PRN_Results: 'Effective', PRN_Result_Date: '03/05/2024', PRN_Result_Time: '15:00:00' },
    { ...RECORDED, PRN_Result_When_Display: '03/05/2024 03:00 PM' },
  ],
])('calculates the times of a dose that was %s', async (_name, record, expected) => {
  const [known] = server.control.rows('Med_Delivery');
  const uploads = [known?.UUID, 'NEW'].map((UUID) => dose({ UUID, ...record }));
  const { answer } = await device.call('/emarSyncUploadAPI', { medDeliveryUploadData: uploads });
  expect(receivedIn(answer, 'Med_Delivery')).toEqual(uploads.map(({ UUID }) => ({ PK: UUID, saved: true })));
  expect(stored('Med_Delivery', 'NEW')).toMatchObject(expected);
  expect(stored('Med_Delivery', known?.UUID)).toMatchObject({ ...expected, Scheduled_When: known?.Scheduled_When });
  // The device's stamp is in minutes. The server must replace it with its own, because the next download relies on it.
  expect(stored('Med_Delivery', 'NEW').LastMod_Stamp).toBe(receivedIn(answer, 'epochTime'));
});

it('updates the last pass of an order when a dose is uploaded or deleted', async () => {
  const order = () => server.control.world.store.get('Res_Medications', 1002);
  expect(order()).not.toHaveProperty('PrevPass');
  const Res_Vitals_UUID = 'V'.repeat(32);
  server.control.world.store.put('Res_Vitals', { Res_Vitals_UUID, Pulse: '64' });
  // Upload the later dose first: the last pass depends on when a dose was given, not on when it was uploaded.
  const doses = [
    dose({ UUID: 'LAST', Res_Med_ID: 1002, ...GIVEN, Given_or_Recorded_Time: '14:30:00', Res_Vitals_UUID }),
    dose({ UUID: 'EARLIER', Res_Med_ID: 1002, ...GIVEN, Given_or_Recorded_Time: '14:10:00' }),
  ];
  await device.call('/emarSyncUploadAPI', { medDeliveryUploadData: doses });
  expect(order()).toMatchObject({
    PrevPass: { Given_or_Recorded_Date: '03/05/2024', Given_or_Recorded_By: 'SW', Pulse: '64' },
    Most_Recent_Pass_DateTime: '2024-03-05 14:30:00',
    Most_Recent_Pass_MedDel_ID: stored('Med_Delivery', 'LAST').Med_Delivery_ID,
  });
  const takeBack = async (id: string) => {
    await device.ask(`mutation { deleteMedDelivery(id: "${id}") { status } }`);
    return order();
  };
  expect(await takeBack('LAST')).toMatchObject({ Most_Recent_Pass_DateTime: '2024-03-05 14:10:00' });
  expect(await takeBack('EARLIER')).toMatchObject({ PrevPass: null, Most_Recent_Pass_DateTime: '' });
});

it('refuses a row once on demand, and always refuses a refill without its order', async () => {
  const doses = { medDeliveryUploadData: [dose({ UUID: 'A' }), dose({ UUID: 'B' })] };
  const saved = async () => receivedIn((await device.call('/emarSyncUploadAPI', doses)).answer, 'Med_Delivery');
  server.control.refuse(['B']);
  expect(await saved()).toMatchObject([{ saved: true }, { PK: 'B', saved: false }]);
  expect(await saved()).toMatchObject([{ saved: true }, { saved: true }]);
  const refill = { Res_Med_ID: 5, Needs_Refill: true, Last_Update: '', LastMod_Stamp: 1 };
  const { answer } = await device.call('/emarSyncUploadAPI', { resMedicationsUploadData: [refill] });
  expect(receivedIn(answer, 'Res_Medications')).toEqual([{ PK: 5, saved: false }]);
});

const { Scanned, ...incomplete } = dose({ UUID: 'BAD' });
it.each<[string, Row | string, string]>([
  ['broken JSON', '{"medDeliveryUploadData":[', 'no JSON'],
  ['an unknown list', { medDeliveries: [] }, 'no medDeliveries'],
  ['a record instead of a list', { medDeliveryUploadData: {} }, 'is no list'],
  ['a record that lacks a member', { medDeliveryUploadData: [incomplete] }, 'lacks Scanned'],
  ['an unknown member', { medDeliveryUploadData: [dose({ UUID: 'BAD', Is_Synced: true })] }, 'unknown Is_Synced'],
  ['null instead of a number', { medDeliveryUploadData: [dose({ UUID: 'BAD', Res_Med_ID: null })] }, 'Res_Med_ID'],
])('rejects an upload with %s as a whole', async (_name, body, message) => {
  const log = { UUID: 'BAD', Date_Time: '', Description: '', Create_App: '', Employee_ID: '', Mobile_Session_ID: '' };
  const upload = typeof body === 'string' ? body : { medProviderScheduleLog: [log], ...body };
  const { status, answer } = await device.call('/emarSyncUploadAPI', upload);
  expect([status, answer.message]).toEqual([400, expect.stringContaining(message)]);
  expect(server.control.rows('Med_Provider_Sched_Log').some((row) => row.UUID === 'BAD')).toBe(false);
});

const service = (more: Row): Row => ({
  Schedule_ID: -3,
  Service_Plan_ID: 0,
  Res_Number: 102,
  Minutes_of_Service_Actual: 10,
  Canceled_Code: '',
  Service_Type: 'WALK',
  ActualStart_DateTime: '2024-03-05 08:10:00',
  Note: '',
  H4L_Note: '',
  H4L_Type: '',
  Record_Amount: '',
  Record_Site: '',
  Record_Other_Name: '',
  Record_Other_Data: '',
  Record_Other2_Name: '',
  Record_Other2_Data: '',
  Res_Vitals_UUID: '',
  Service_Confirm_Group_ID: '',
  ...more,
});

/** Creates a device session in which a user has opened a provider's schedule of the day. Returns its id. */
function openSchedule(User_ID: string, Provider = 'CARE'): unknown {
  return server.control.world.store.put('HandHeld_Session', { User_ID, Provider, Schedule_Date: '2024-03-05' })
    .Session_ID;
}
async function download(sessionId: unknown, more: Row = {}) {
  const path = '/api/MAPLE/MAIN/vynScheduleDownloadAPI';
  const { answer } = await device.call(path, { providerCode: 'CARE', sessionId, ...more });
  return {
    list: answer.scheduleList as { available: boolean; message: string; Schedule: Row[] },
    epoch: answer.epoch_for_sync,
  };
}

it('returns the services that a device confirmed, even if the upload names an unknown session', async () => {
  const sessionID = openSchedule('E1');
  const first = await download(sessionID);
  const planned = first.list.Schedule.find((entry) => !entry.completed) ?? {};
  const asNeeded = server.control.rows('Service_Plan').find((plan) => plan.PRN) ?? {};
  const records = [
    service({ UUID: planned.UUID, Schedule_ID: planned.Schedule_ID, Service_Plan_ID: planned.Service_Plan_ID }),
    service({ UUID: 'AS NEEDED', Service_Plan_ID: asNeeded.Service_Plan_ID }),
    service({ UUID: 'UNPLANNED' }),
  ];
  const upload = { scheduleUploadData: records, employeeID: 'E1' };
  const { answer } = await device.call('/vynSchedulePutAPI', { ...upload, sessionID: 99 });
  expect(answer.message).toBe('Session ID not found');
  const changed = (await download(sessionID, { epochTime: first.epoch })).list.Schedule;
  const found = (UUID: unknown) => changed.find((entry) => entry.UUID === UUID);
  const received = { Employee_ID: 'E1', Employee_Name: 'Dana Reyes', Minutes_of_Service_Actual: 10 };
  expect(found(planned.UUID)).toMatchObject({ ...planned, completed: true, Service_Received: received });
  expect(found('AS NEEDED')).toMatchObject({ Service_Plan_ID: asNeeded.Service_Plan_ID, completed: true });
  expect(found('UNPLANNED')).toMatchObject({ Service_Date: '2024-03-05', Service_Time_Desc: '8:10 AM' });
  expect(found('UNPLANNED')).not.toHaveProperty('Service_Plan_ID');
});

it('checks out a schedule to only one user, but on any device', async () => {
  expect((await download(openSchedule('E1'))).list.available).toBe(true);
  expect((await download(openSchedule('E1'))).list.available).toBe(true);
  const refused = (await download(openSchedule('E2'))).list;
  expect([refused.available, refused.message]).toEqual([
    false,
    expect.stringContaining('That Schedule has been downloaded'),
  ]);
  expect((await download(99)).list).toMatchObject({ available: false, message: 'Session ID not found' });
  server.control.world.store.put('Companies', { Code: 'MAIN', TVX_Service_ShareSchedule: true });
  expect((await download(openSchedule('E2'))).list.available).toBe(true);
});
