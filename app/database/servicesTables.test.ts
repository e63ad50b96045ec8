import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { deviceFile } from '../platform/installation';
import { generateUUID } from '../shell/commonUtils';
import { formatDate } from '../shell/dateFormat';
import { processValues } from '../shell/processValues';
import { getH4LCode, getH4LType } from '../shell/servicesHelpers';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { getDataDB, insertInDB } from './accessLayer';
import { deleteEntireDatabase } from './deletes';
import { insertIntoResLeaveOfAbsenceTable, queryResidentLeaveOfAbsence } from './leaveOfAbsenceTable';
import { queryPRNOnHoldForServicePlan } from './prnOnHoldTable';
import { queryResidentsFromDB } from './residentTable';
import { insertIntoServicePlanTable } from './scheduleDownload';
import {
  confirmSchedule,
  deleteLocalTransactionForSchedule,
  getAllScheduleOrderByDateTime,
  getScheduleDataForSync,
} from './scheduleTable';
import { getServicePlanForResident } from './servicePlanTable';
import { getApplicableProviderServiceTypeList } from './serviceTypeTable';
import { confirmScheduleVitals, getResVitalsDataForSync, markServicesSent } from './vitalsTable';

beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, '{}');
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID, '7');
});
afterEach(() => {
  vi.useRealTimers();
  processValues.Time_Use_Military_Format = undefined;
});

const schedules = async () => (await getDataDB('Schedule')).data;
const scheduled = (UUID: string, more: object = {}) => ({
  UUID,
  Service_Plan_ID: 4,
  Res_Number: 101,
  Service_Type: 'BATH',
  Service_Date: '2024-03-05',
  Service_Time: '08:00',
  Service_Time_Desc: '8:00 AM',
  ...more,
});

describe('a schedule download', () => {
  const plan = {
    Service_Plan_ID: 4,
    Res_Number: 101,
    PRN: true,
    Minutes_Service: 15,
    Record_Pulse: 1,
    Service_Type: 'BATH',
  };

  it('adds the details of the plan and the confirmation to each entry', async () => {
    await insertInDB('Service_Type', { Code: 'WALK', Standard_Minutes: 20 });
    processValues.Time_Use_Military_Format = true;
    const { Service_Plan_ID, ...unplanned } = scheduled('U', { Service_Type: 'WALK' });
    const confirmation = { H4L_Type: 'W', Note: 'lost weight', Res_Vitals_UUID: 'V', Employee_ID: '7' };
    const answer = await insertIntoServicePlanTable(
      [{ ...plan, Effective_Date: '03/01/2024', Effective_Time: '8:00 PM' }],
      [
        scheduled('A', { Service_Time_Desc: '8:00 PM', note: 'old', completed: true, Service_Received: confirmation }),
        unplanned,
      ],
      { V: { Pulse: '72', Weight: 61.5 } },
    );
    expect(answer).toEqual({ success: true });
    expect(await schedules()).toMatchObject([
      {
        PRN: true,
        Minutes_Service: 15,
        Service_Time_Desc: '2000',
        DateTime: '2024-03-05 08:00',
        Completed: true,
        Note: 'lost weight',
        H4L_Type: 'Weight Change (W)',
        Record_Pulse: '72',
        Record_Weight: 61.5,
        Confirmed_By_Emp_ID: '7',
        Is_Changed: false,
      },
      { PRN: false, Minutes_Service: 20, Service_Plan_ID: 0 },
    ]);
    expect((await getDataDB('Service_Plan')).data).toMatchObject([
      { Record_Pulse: true, Record_INR: false, Effective_When: '03/01/2024 20:00:00' },
    ]);
  });

  it('applies the stored plan to entries downloaded later, and a changed plan to existing open entries', async () => {
    const received = { Minutes_of_Service_Actual: 12 };
    await insertIntoServicePlanTable([plan], [scheduled('A'), scheduled('B', { completed: true, ...received })]);
    await insertIntoServicePlanTable([], [scheduled('C')]);
    await insertIntoServicePlanTable([{ ...plan, PRN: false, Minutes_Service: 40 }], []);
    expect((await schedules()).map((row) => [row.UUID, row.PRN, row.Minutes_Service])).toEqual([
      ['A', false, 40],
      ['B', true, 15],
      ['C', false, 40],
    ]);
  });

  it('discards the confirmation of an entry that the office has reopened', async () => {
    const Service_Received = { Res_Vitals_UUID: 'V', Minutes_of_Service_Actual: 12, Note: 'fine', Record_Site: '4' };
    const done = scheduled('A', { Location: 'Room', completed: true, Service_Received });
    await insertIntoServicePlanTable([plan], [done], { V: { Pulse: '27' } });
    await insertIntoServicePlanTable([], [{ ...done, completed: false }], { V: { Pulse: '27' } });
    const nothing = { Completed: false, Record_Pulse: '', Record_Site: '', Res_Vitals_UUID: '', Note: '' };
    expect(await schedules()).toMatchObject([{ ...nothing, Minutes_of_Service_Actual: 0, Location: 'Room' }]);
  });

  it("doesn't overwrite a confirmation that is waiting for upload", async () => {
    await insertIntoServicePlanTable([plan], [scheduled('A')]);
    await confirmSchedule({ UUID: 'A', Completed: true, Note: 'done' });
    const canceledByColleague = { completed: true, Service_Received: { Canceled_Code: 'OUT', Employee_ID: '9' } };
    // The server has received the confirmation, but its response was lost.
    const own = { completed: true, Service_Received: { Employee_ID: '7' } };
    for (const later of [{ completed: false, note: '' }, canceledByColleague, own]) {
      await insertIntoServicePlanTable([plan], [scheduled('A', later)]);
      expect(await schedules()).toMatchObject([{ Completed: true, Canceled_Code: '', Note: 'done' }]);
    }
  });

  it("returns a failure if a record can't be stored, but still stores the others", async () => {
    const { UUID, ...nameless } = scheduled('B');
    const others = Array.from({ length: 100 }, (_entry, number) => scheduled(`A${number}`));
    expect(await insertIntoServicePlanTable([plan], [nameless, ...others])).toEqual({ success: false });
    expect(await schedules()).toHaveLength(others.length);
  });

  it('stores the same values regardless of the format that the server uses', async () => {
    const held = { ...plan, Record_INR: false, Effective_Date: '03/01/2024' };
    const holds = [{ Reason: 'flu', StartDtTm: '2024-03-10 09:00:00' }];
    const received = { Employee_ID: '7', Minutes_of_Service_Actual: 12, Res_Vitals_UUID: 'V', Canceled_Code: '' };
    const more = { debug: { H4L_Note: 'thinner' } };
    const stored = async (...rows: unknown[]) => {
      await deleteEntireDatabase();
      const answer = await insertIntoServicePlanTable(...(rows as Parameters<typeof insertIntoServicePlanTable>));
      expect(answer).toEqual({ success: true });
      const entries = (await getAllScheduleOrderByDateTime()).map(({ serviceTypeDetail, ...entry }) => entry);
      const tables = ['Service_Plan', 'PRN_On_Hold', 'Vitals'] as const;
      return [entries, ...(await Promise.all(tables.map(async (table) => (await getDataDB(table)).data)))];
    };
    const asDeclared = await stored(
      [
        { ...held, On_Hold_List: holds },
        ...[5, 6, 7].map((id) => ({ ...plan, Service_Plan_ID: id, On_Hold_List: [] })),
      ],
      [
        scheduled('AFTERNOON', { Service_Time: '14:30', completed: false }),
        scheduled('MORNING', { Service_Time: '09:30', completed: false }),
        scheduled('DONE', { Service_Time: '', completed: true, Service_Received: received }),
        scheduled('NOTE', {
          Service_Type: 'H4L',
          completed: true,
          Service_Received: { ...received, H4L_Type: 'W', MoreData_ob: more },
        }),
      ],
      { V: { Pulse: '72', Weight: 150 } },
    );
    const otherwise = await stored(
      [
        { ...held, PRN: 'True', Record_INR: 'false', Effective_Time: 'soon', On_Hold_List: JSON.stringify(holds) },
        ...['', {}, null].map((none, place) => ({ ...plan, Service_Plan_ID: String(place + 5), On_Hold_List: none })),
      ],
      [
        scheduled('AFTERNOON', { Service_Time: '02:30:00 pm', completed: 'false' }),
        scheduled('MORNING', { Service_Time: '9:30 AM', completed: 0 }),
        scheduled('DONE', {
          Service_Time: null,
          completed: 'True',
          Service_Received: { ...received, Employee_ID: 7, Minutes_of_Service_Actual: '12', Canceled_Code: '  ' },
        }),
        scheduled('NOTE', {
          Service_Type: 'h4l ',
          completed: 1,
          Service_Received: JSON.stringify({ ...received, H4L_Type: 'w', MoreData_ob: JSON.stringify(more) }),
        }),
      ],
      { v: { Pulse: 72, Weight: '150' } },
    );
    expect(otherwise).toEqual(asDeclared);
    expect(otherwise[0]).toMatchObject([{ UUID: 'MORNING' }, { UUID: 'AFTERNOON' }, { Record_Pulse: '72' }, {}]);
  });

  it('treats null as an empty list', async () => {
    expect(await insertIntoServicePlanTable([plan], null, null)).toEqual({ success: true });
    expect(await insertIntoServicePlanTable(null, [scheduled('A')])).toEqual({ success: true });
    expect(await schedules()).toHaveLength(1);
  });

  it('replaces the holds of a plan, even with an empty list', async () => {
    const holds = async () => (await getDataDB('PRN_On_Hold')).data.map((hold) => [hold.Service_Plan_ID, hold.Reason]);
    const held = (Service_Plan_ID: number, ...reasons: string[]) => ({
      ...plan,
      Service_Plan_ID,
      On_Hold_List: reasons.map((Reason) => ({ Reason, StartDtTm: '2024-03-10 09:00:00' })),
    });
    await insertIntoServicePlanTable([held(4, 'flu', 'trip'), held(5, 'fall')], []);
    await insertIntoServicePlanTable([held(4, 'trip')], []);
    expect(await holds()).toEqual([
      [5, 'fall'],
      [4, 'trip'],
    ]);
    const unreadable = { ...held(5), On_Hold_List: [{ Reason: 'x', StartDtTm: 'soon' }] };
    expect(await insertIntoServicePlanTable([held(4), unreadable], [])).toEqual({ success: true });
    expect(await holds()).toEqual([[5, 'x']]);
  });

  it("only excludes independent-living residents if the community's settings say so", async () => {
    const others = [{ Res_Number: 102 }, { Res_Number: 103, Unit_Product_Type: 'il' }];
    await insertInDB('Resident', [{ Res_Number: 101, Unit_Product_Type: 'IL' }, ...others]);
    for (const flag of ['true', '"True"']) {
      await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, `{"TVX_Exclude_IL_Residents":${flag}}`);
      await insertIntoServicePlanTable([plan], [scheduled('A')]);
      expect(await schedules()).toEqual([]);
      expect(await queryResidentsFromDB()).toMatchObject({ totalCount: 2 });
    }
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, 'null');
    await insertIntoServicePlanTable([plan], [scheduled('A')]);
    expect(await schedules()).toHaveLength(1);
    expect(await queryResidentsFromDB()).toMatchObject({ totalCount: 3 });
  });
});

describe.each(['America/New_York', 'Asia/Tokyo'])('on a device in %s', (zone) => {
  const community = (communityDT: string) => ({
    communityDT,
    DateTimeOnSelection: formatDate(new Date(), 'MM/DD/YYYY HH:mm:ss'),
  });
  beforeEach(() => {
    process.env.TZ = zone;
    vi.useFakeTimers({ now: new Date('2024-03-10T07:00:00Z'), toFake: ['Date'] });
  });

  it.each([
    ['08:59:59', 0],
    ['09:00:00', 1],
    ['17:00:00', 1],
    ['17:00:01', 0],
  ])('at %s, %d holds from 9 to 5 apply; a hold without an end applies from 5 on', async (time, count) => {
    const On_Hold_List = [{ StartDtTm: '2024-03-10 09:00:00', EndDtTm: '03/10/2024 17:00:00', Reason: 'x' }];
    const endless = { Service_Plan_ID: 5, On_Hold_List: [{ StartDtTm: '2024-03-10 17:00:00', EndDtTm: '' }] };
    await insertIntoServicePlanTable([{ Service_Plan_ID: 4, Res_Number: 101, On_Hold_List }, endless], []);
    const holds = (Service_Plan_ID: number, text: string) =>
      queryPRNOnHoldForServicePlan([{ Service_Plan_ID }], community(text));
    expect(await holds(4, `2024-03-10 ${time}`)).toHaveLength(count);
    expect(await holds(5, `2024-03-10 ${time}`)).toHaveLength(time < '17' ? 0 : 1);
    expect(await holds(5, '2025-03-10 00:00')).toHaveLength(1);
  });

  it.each([false, true])('an as-needed service is offered until its plan ends (24-hour clock: %s)', async (is24) => {
    processValues.Time_Use_Military_Format = is24;
    const PRN = { PRN: true, Res_Number: 101 };
    const ends = [{}, { End_Date: '03/10/2024', End_Time: '2:30 PM' }, { End_Date: '03/10/2024' }];
    const plans = ends.map((end, place) => ({ ...PRN, ...end, Service_Plan_ID: place + 1 }));
    await insertIntoServicePlanTable(plans, []);
    const offeredAt = async (text: string) =>
      (await getServicePlanForResident(101, new Date(`${text}Z`))).map((row) => row.Service_Plan_ID);
    expect(await offeredAt('2024-03-10T14:29:59')).toEqual([1, 2, 3]);
    expect(await offeredAt('2024-03-10T14:30:00')).toEqual([1, 3]);
    expect(await offeredAt('2024-03-11T00:00:00')).toEqual([1]);
    await insertIntoServicePlanTable([{ ...PRN, Service_Plan_ID: 2, End_Date: null, End_Time: null }], []);
    expect(await offeredAt('2024-03-11T00:00:00')).toEqual([1, 2]);
  });

  it("a leave runs from its start to its end, in the community's time", async () => {
    const begun = { From_Date: '03/10/2024', From_Time: '02:30:00' };
    await insertIntoResLeaveOfAbsenceTable([
      { ...begun, Unique_ID: 1, To_Date: '03/11/2024', To_Time: '09:00:00' },
      { ...begun, Unique_ID: 2, To_Date: '', To_Time: '' },
      { ...begun, Unique_ID: 3, To_Date: '03/11/2024', To_Time: '' },
      { ...begun, Unique_ID: 4, To_Date: '03/11/2024', To_Time: '24:00:00' },
      { Unique_ID: 5, From_Date: '03/11/2024', To_Date: '03/12/2024' },
    ]);
    const runAt = async (text: string) =>
      (await queryResidentLeaveOfAbsence(new Date(`${text}Z`))).map((leave) => leave.Unique_ID);
    expect(await runAt('2024-03-10T02:29:59')).toEqual([]);
    expect(await runAt('2024-03-10T02:30:00')).toEqual([1, 3, 4]);
    expect(await runAt('2024-03-11T00:00:01')).toEqual([1, 5]);
    expect(await runAt('2024-03-11T09:00:01')).toEqual([5]);
  });
});

describe('confirming services', () => {
  const Res_Number = 101;

  it("numbers as-needed entries so that they don't overwrite each other", async () => {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID, 0);
    const entry = (Res_Number: number, Mobile_Schedule_ID: number, Note = '') => ({
      UUID: generateUUID(),
      PRN: true,
      Res_Number,
      Mobile_Schedule_ID,
      Note,
    });
    const first = entry(101, 1, 'first');
    expect(await confirmSchedule(first)).toEqual({ success: true });
    expect(await getKeyValue(ASYNC_STORAGE_CONSTANTS.Mobile_Schedule_ID)).toBe('1');

    const again = { ...entry(101, 1, 'again') };
    await confirmSchedule(again);
    expect(again.UUID).toBe(first.UUID);

    // Numbering restarts with each login. The same number for another resident is a different entry.
    await confirmSchedule(entry(102, 1, 'other resident'));
    expect((await schedules()).map((row) => [row.Res_Number, row.Note])).toEqual([
      [101, 'again'],
      [102, 'other resident'],
    ]);
    expect(await confirmSchedule(entry(0, 1))).toEqual({ success: false, error: 'Invalid Res_Number: 0' });
  });

  it.each([
    { UUID: 'A', Completed: true },
    { UUID: '', Res_Number, Completed: true },
    { UUID: 'A', PRN: true, Mobile_Schedule_ID: 99 },
    { UUID: '', PRN: true, Mobile_Schedule_ID: 99, Res_Number },
  ])('rejects a new service without a resident or an ID: %j', async (confirmation) => {
    expect(await confirmSchedule(confirmation)).toMatchObject({ success: false });
    expect(await schedules()).toEqual([]);
  });

  it('keeps the plan, the resident and the readings if a later confirmation omits them', async () => {
    const vitals = { Res_Vitals_UUID: 'V', Res_Number };
    await confirmSchedule({ UUID: 'A', Res_Number, Service_Plan_ID: 4, Record_Weight: '61 kg', Completed: true });
    await confirmScheduleVitals({ ...vitals, Weight: '61 kg' });
    // Screens use plan ID 0 if the plan isn't on the device.
    const corrected = { UUID: 'A', Service_Plan_ID: 0, Record_Height: '', Note: 'second thought' };
    await confirmSchedule(corrected);
    await confirmScheduleVitals({ ...vitals, Pulse: '72' });
    expect(corrected).toMatchObject({ Service_Plan_ID: 0, Record_Height: 0 });
    expect(await schedules()).toMatchObject([
      { Res_Number, Service_Plan_ID: 4, Record_Weight: 61, Note: 'second thought' },
    ]);
    expect((await getDataDB('Vitals')).data).toMatchObject([{ Weight: 61, Pulse: '72' }]);
  });

  it("only marks entries that were uploaded and haven't changed since", async () => {
    await confirmSchedule({
      UUID: 'A',
      Res_Number,
      Completed: true,
      Record_Weight: '72.5 lbs',
      Service_Type: 'H4L',
      H4L_Type: 'Weight Change (W)',
    });
    await confirmSchedule({ UUID: 'B', Res_Number, Completed: true });
    await confirmSchedule({ UUID: 'C', Res_Number, Completed: false });
    const sent = await getScheduleDataForSync();
    expect(sent).toMatchObject([
      { UUID: 'A', H4L_Type: 'W' },
      { UUID: 'B', H4L_Type: '' },
    ]);
    await confirmSchedule({ UUID: 'B', Completed: true, Note: 'changed meanwhile' });
    await confirmSchedule({ UUID: 'D', Res_Number, Completed: true });
    expect(await markServicesSent(sent, [])).toBe(true);
    expect((await getScheduleDataForSync()).map((record) => record.UUID)).toEqual(['B', 'D']);
    expect((await schedules())[0]).toMatchObject({ Record_Weight: 72.5, Is_Changed: true, Is_Synced: true });
  });

  it('marks services and their readings in one transaction', async () => {
    await insertInDB('Session_Login', { Facility_Code: 'MAIN' });
    await confirmSchedule({ UUID: 'A', Res_Number, Completed: true }, { Res_Vitals_UUID: 'V', Pulse: '72' });
    const waiting = async () => [await getScheduleDataForSync(), await getResVitalsDataForSync()] as const;
    const sent = await waiting();
    vi.spyOn(await deviceFile(), 'commit').mockRejectedValueOnce(new Error('database or disk is full'));
    expect(await markServicesSent(...sent)).toBe(false);
    expect(await waiting()).toEqual(sent);
    expect(await markServicesSent(...sent)).toBe(true);
    expect(await waiting()).toEqual([[], []]);
  });

  it("only discards data that wasn't uploaded", async () => {
    await confirmSchedule({ UUID: 'planned', Res_Number, Service_Plan_ID: 4, Completed: true, Note: 'x' });
    await confirmSchedule({ UUID: 'unplanned', Res_Number, Completed: true });
    const asNeeded = { PRN: true, Mobile_Schedule_ID: 1, Service_Plan_ID: 4 };
    await confirmSchedule({ UUID: 'as needed', Res_Number, ...asNeeded, Completed: true });
    await confirmSchedule({ UUID: 'sent', Res_Number, Completed: true, Note: 'kept' });
    await insertInDB('Schedule', { UUID: 'sent', Is_Synced: true }, true);
    await confirmSchedule({ UUID: 'corrected', Res_Number, Completed: true });
    await insertInDB('Schedule', { UUID: 'corrected', Is_Synced: true }, true);
    await confirmSchedule({ UUID: 'corrected', Completed: true, Canceled_Code: 'REF' });
    await confirmScheduleVitals({ Res_Vitals_UUID: 'V', Height: 'tall', Weight: '61 kg' });
    await insertInDB('Session_Login', { Facility_Code: 'MAIN' });
    expect(await getResVitalsDataForSync()).toMatchObject([{ Height: 0, Weight: 61, Facility: 'MAIN', Source: 'S' }]);
    expect(await deleteLocalTransactionForSchedule()).toBe(true);
    const left = (await getAllScheduleOrderByDateTime()).map((row) => [
      row.UUID,
      row.Completed && !row.Canceled_Code,
      row.Note,
    ]);
    expect(left).toEqual([
      ['planned', false, ''],
      ['sent', true, 'kept'],
      ['corrected', true, ''],
    ]);
    expect(await getScheduleDataForSync()).toEqual([]);
    expect(await getResVitalsDataForSync()).toEqual([]);
  });
});

it("only offers services with the provider's exact code", async () => {
  await insertInDB('Service_Type', [
    { Code: 'A', Provider_Codes: 'PM\ram ' },
    { Code: 'B', Provider_Codes: 'AM2' },
    { Code: 'C', Provider_Codes: 'AM', Inactive: true },
  ]);
  processValues.selectedServiceProviderCode = 'AM';
  expect(await getApplicableProviderServiceTypeList()).toMatchObject([{ Code: 'A' }]);
  processValues.selectedServiceProviderCode = '';
  expect(await getApplicableProviderServiceTypeList()).toEqual([]);
});

it('looks up the category of an observation by its exact label', () => {
  expect([getH4LCode('Agitation/ Mood (A)'), getH4LCode('Agitation/Mood (A)')]).toEqual(['A', '']);
  expect([getH4LType('D'), getH4LType('d'), getH4LType('')]).toEqual(['Differences-Other (D)', '', '']);
});
