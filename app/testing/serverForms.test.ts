import { beforeAll, beforeEach, expect, it } from 'vitest';

import { FORM_NAMES, isFormName } from '../../server/forms';
import { type RunningServer, startServer } from '../../server/server';
import type { Row } from '../../server/store';
import { resolveLocalhosts } from '../../server/testing';
import { readRows } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import { queryAllergyByResident } from '../database/residentInformation';
import { getAllScheduleOrderByDateTime } from '../database/scheduleTable';
import { readDueResidents } from '../emar/lists/residentReading';
import { getQuarantineIsolationCheck } from '../emar/lists/residentStatus';
import { readStoredSchedule } from '../emar/session/providerLock';
import { getMedicationProviders } from '../login/providerLists';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { cleanKeyValueStore } from '../shell/settingsStore';
import { chooseProvider, Device, firstDownload } from './device';
import { smallCommunity, stubBrowser } from './setup';

const NOW = '2026-03-05 09:00:00';
const TODAY = '03/05/2026';
const CONDITIONS = {
  'Pulse (P)': {
    FromNum: [0, 60],
    ToNum: [59, 0],
    To: [true, false],
    Action: ['Do not give Medication', 'Give Medication'],
    Notify: ['Notify Nurse', 'None'],
  },
};
const COUNT = { NarcCountData: { RxCount: 1 } };
/** Marks an order as ended this morning, before any dose was due. */
const ENDED = { Prescription_End_Date: TODAY, Prescription_End_Time: '08:30 AM' };
const HOLD = { StartDtTm: '2026-03-01 08:00:00', EndDtTm: '2026-03-09 08:00:00', Reason: 'Hospital' };

/** Parses JSON and converts its numbers to strings, since the app accepts both. */
const parsed = (text = '{}'): unknown =>
  JSON.parse(text, (_name, value: unknown) => (typeof value === 'number' ? String(value) : value));

const planned = (time: string) => ({ Scheduled_Date: TODAY, Scheduled_Time: time });
const givenByColleague = (time: string) => ({
  Given: true,
  Not_Given_Reason: '',
  Given_or_Recorded_Person_ID: 'U2',
  Given_or_Recorded_Date: TODAY,
  Given_or_Recorded_Time: time,
});

/**
 * Extends the small community with data that a server may send in other formats: ranges, conditions, counts, holds and
 * readings.
 */
function community(now: Parameters<typeof smallCommunity>[0]) {
  const { tables, ...small } = smallCommunity(now);
  const received = { Employee_ID: 'U2', Res_Vitals_UUID: 'V1', ActualStart_DateTime: '2026-03-05 08:05:00' };
  const [service] = tables.Schedule;
  return {
    ...small,
    tables: {
      ...tables,
      Res_Medications: tables.Res_Medications.map((order) => ({
        ...order,
        RecordItems_MoreInfo: CONDITIONS,
        Scheduling_Details: { Min_Value: 6, Min_Value_Type: 'H' },
        Specific_Or_Adjustable_Qty: 'Specific',
        Specific_Quantity: 1.5,
        ...(order.Res_Med_ID === 6 && ENDED),
      })),
      Med_Delivery: [
        ...tables.Med_Delivery,
        { UUID: 'RANGE', Res_Med_ID: 3, ...planned('09:30 AM'), Pass_Time_Desc: 'Morning' },
        { UUID: 'TRIED', Res_Med_ID: 3, ...planned('09:45 AM'), Attempts_Count: 1, MoreData_ob: COUNT },
        { UUID: 'PAST', Res_Med_ID: 3, ...planned('08:00 AM'), ...givenByColleague('08:05 AM') },
      ],
      Med_Time_Code: [{ Name: 'Morning', Time_Range_Begin_Alpha: '9:00 AM', Time_Range_End_Alpha: '9:00 PM' }],
      Allergies: [{ Res_Number: 1, Allergy: 'Nuts', Status: 'Active' }],
      Res_COVID_Tracker: [{ ID: 'C1', Res_Number: 1, Quarantine_Start: '03/03/2026' }],
      Service_Plan: [
        ...tables.Service_Plan.map((plan) => ({ ...plan, On_Hold_List: [] })),
        { Service_Plan_ID: 2, Res_Number: 1, Service_Type: 'CARE', PRN: true, On_Hold_List: [HOLD] },
      ],
      Schedule: [
        { ...service, UUID: 'AFTERNOON', Service_Time: '01:00 PM' },
        { ...service, UUID: 'DONE', Service_Time: '08:00 AM', completed: true, Service_Received: received },
        ...tables.Schedule,
      ],
      Res_Vitals: [{ Res_Vitals_UUID: 'V1', Pulse: '72', Weight: 150 }],
    },
  };
}

let server: RunningServer;
let cloudHost: string;
beforeAll(() => {
  resolveLocalhosts();
  stubBrowser();
});
beforeEach(async () => {
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  server = await startServer({ restPort: 0, graphqlPort: 0, community, now: NOW, isClockStill: true });
  cloudHost = `http://localhost:${server.restPort}`;
  return server.stop;
});

const sent = (table: 'Med_Delivery' | 'Schedule', key = ''): Row | undefined =>
  server.control.world.store.get(table, key);

async function passMedication() {
  const choice = await chooseProvider(cloudHost, 'ann', 1);
  const { communityData, provider } = choice;
  const time = getCurrentTimeAsCommunityTimeZone(communityData.selectedCommunity);
  const { providers } = await getMedicationProviders(communityData, time);
  const download = await firstDownload(choice);
  const due = provider && (await readDueResidents(communityData, provider));
  const schedule = await readStoredSchedule();
  const device = await Device.start(cloudHost);
  const given = await device.record('given', 'with juice', ([open]) => open);
  const { store } = server.control.world;
  store.put('Med_Delivery', { UUID: 'RANGE', ...givenByColleague('09:00 AM') });
  store.put('Res_Medications', { Res_Med_ID: 3, Dosage: '5 mg' });
  const isSynced = await device.sync();
  const [order] = await readRows('Res_Medications', { where: 'Res_Med_ID = 3' });
  const [range, tried] = await readRows('MedDelivery', { where: 'UUID IN $0', args: [['RANGE', 'TRIED']] });
  return {
    locked: providers.map(({ Locked }) => Locked),
    download: download.kind,
    due: due?.map(({ scheduleMedications }) => scheduleMedications.length),
    isHeld: typeof schedule === 'object' && schedule.Checked_Out,
    isSynced: isSynced && !(await device.hasUnsentWork()),
    sent: sent('Med_Delivery', given),
    left: (await device.balance()).left,
    order,
    conditions: parsed(order?.RecordItems_MoreInfo),
    range,
    tried,
    count: parsed(tried?.MoreData_ob),
    allergies: await queryAllergyByResident(1),
    quarantine: getQuarantineIsolationCheck(await readRows('Res_COVID_Tracker'), communityData.selectedCommunity),
  };
}

async function confirmService() {
  const choice = await chooseProvider(cloudHost, 'ann', 'services');
  const download = await firstDownload(choice);
  const device = await Device.start(cloudHost);
  const listed = await getAllScheduleOrderByDateTime();
  const open = listed.filter(({ Completed }) => !Completed);
  const holds = await readRows('PRN_On_Hold');
  const service = await device.record('service', 'done gladly', ([first]) => first);
  const isSynced = await device.sync();
  return {
    download: download.kind,
    open: open.length,
    latest: open.at(-1),
    done: listed.at(-1),
    holds,
    isSynced: isSynced && !(await device.hasUnsentWork()),
    sent: sent('Schedule', service),
  };
}

it.each(['its own form', ...FORM_NAMES])(
  'can log in and record a dose when the server responds with %s',
  async (form) => {
    server.control.lockProvider(2, 'U2');
    server.control.form = isFormName(form) ? form : undefined;
    expect(await passMedication()).toMatchObject({
      locked: [false, true, false],
      download: 'complete',
      due: [2, 3],
      isHeld: true,
      isSynced: true,
      sent: { Given: true, Note: 'with juice', Given_or_Recorded_Person_ID: 'U1', Given_or_Recorded_Date: TODAY },
      left: 99,
      order: {
        ...{ Dosage: '5 mg', Is_Passed_Elsewhere: false, prevInfo: '03/05 8:05 AM B ' },
        ...{ PRN_Frequency: 360, Specific_Or_Adjustable_Qty: 'Specific', Specific_Quantity: 1.5 },
      },
      conditions: parsed(JSON.stringify(CONDITIONS)),
      range: { Given: true, SchStartDT: '2026-03-05T09:00:00.0Z', SchEndDT: '2026-03-05T21:00:00.0Z' },
      tried: { Given: false, Is_Attempted: true },
      count: parsed(JSON.stringify(COUNT)),
      allergies: { data: 'Nuts' },
      quarantine: { isQuarantine: true, isIsolate: false, quarantineStDate: '03/03/2026' },
    });
  },
);

it.each(['its own form', ...FORM_NAMES])(
  'can log in and confirm a service when the server responds with %s',
  async (form) => {
    server.control.form = isFormName(form) ? form : undefined;
    expect(await confirmService()).toMatchObject({
      download: 'complete',
      open: 31,
      latest: { UUID: 'AFTERNOON' },
      done: { UUID: 'DONE', Record_Pulse: '72', Record_Weight: 150 },
      holds: [{ Service_Plan_ID: 2, Reason: 'Hospital' }],
      isSynced: true,
      sent: { completed: true, Service_Received: { Note: 'done gladly', Employee_ID: 'U1' } },
    });
  },
);
