import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { VITALS } from '../../../server/wireForms';
import { RECORD_ITEMS } from '../../database/databaseConstants';
import { DELIVERY_FIELDS } from '../../network/documents/downloadFields';
import { getKeyValue, setKeyValue } from '../../shell/settingsStore';
import {
  type DownloadedMedication,
  type DownloadedResident,
  formatMedicationRow,
  residentDataFormatter,
} from './residentFormatters';
import { readWall, whenOf } from '../../shell/wallClock';
import {
  type DownloadedDelivery,
  formatDeliveryRows,
  getRecordItemKeys,
  type RecordItemKey,
  timeCodesByName,
} from './deliveryFormatter';

beforeEach(() => {
  // It is 2 AM on the device and 9 PM in the community.
  vi.stubEnv('TZ', 'Pacific/Honolulu');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-05T12:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const COMMUNITY = { communityDT: '2026-03-05 21:00:00' };
const NOW = readWall(COMMUNITY.communityDT);
const CODES = [
  { Name: 'Night', Time_Range_Begin_Alpha: '10:00 PM', Time_Range_End_Alpha: '2:00 AM' },
  { Name: 'Early', Time_Range_Begin_Alpha: '12:00 AM', Time_Range_End_Alpha: '12:30 PM' },
  { Name: 'Early', Time_Range_Begin_Alpha: '3:00 AM', Time_Range_End_Alpha: '4:00 AM' },
  { Name: 'Dawn', Time_Range_Begin_Alpha: '3:00 AM', Time_Range_End_Alpha: '4:00 AM' },
];

function formatDose(dose: DownloadedDelivery, keys: RecordItemKey[] = []) {
  return formatDeliveryRows([{ UUID: 'D1', ...dose }], timeCodesByName(CODES), keys, NOW)[0];
}
const formatOrder = (order: DownloadedMedication, keys: RecordItemKey[] = [], isMilitary = false) =>
  formatMedicationRow(order, { Time_Use_Military_Format: isMilitary }, keys, NOW);

const SCHEDULED = { Scheduled_Date: '03/05/2026', Scheduled_Time: '08:00 AM' };
const GIVEN_AS_NEEDED = { PRN: true, Given: true, Given_or_Recorded_Time: '10:00 PM' };

it.each<[string, DownloadedDelivery, object]>([
  [
    'scheduled for one time',
    { ...SCHEDULED, Pass_Time_Desc: 'Noon' },
    { SchStartDT: '2026-03-05T08:00:00.0Z', SchEndDT: '2026-03-05T08:00:00.0Z' },
  ],
  [
    'scheduled for a range that crosses midnight',
    { ...SCHEDULED, Pass_Time_Desc: 'Night' },
    { SchStartDT: '2026-03-05T22:00:00.0Z', SchEndDT: '2026-03-06T02:00:00.0Z' },
  ],
  [
    'scheduled for a range that starts at midnight, using the first code with that name',
    { ...SCHEDULED, Pass_Time_Desc: 'Early' },
    { SchStartDT: '2026-03-05T00:00:00.0Z', SchEndDT: '2026-03-05T12:30:00.0Z' },
  ],
  [
    'given as needed five minutes ago',
    { ...GIVEN_AS_NEEDED, Given_or_Recorded_Date: '03/05/2026', Given_or_Recorded_Time: '08:55 PM' },
    { WaitingResults: true },
  ],
  [
    'given as needed 23 hours ago, without a result',
    { ...GIVEN_AS_NEEDED, Given_or_Recorded_Date: '03/04/2026' },
    { WaitingResults: true, Given_or_Recorded_DT: '2026-03-04T22:00:00.0Z' },
  ],
  [
    'given as needed 23 hours ago, with a result',
    { ...GIVEN_AS_NEEDED, Given_or_Recorded_Date: '03/04/2026', PRN_Results: 'Effective' },
    { WaitingResults: false },
  ],
  [
    'given as needed 25 hours ago',
    { ...GIVEN_AS_NEEDED, Given_or_Recorded_Date: '03/04/2026', Given_or_Recorded_Time: '08:00 PM' },
    { WaitingResults: false },
  ],
  [
    'given as needed in the hour that repeats in the fall, so that it seems to be in the future',
    { ...GIVEN_AS_NEEDED, Given_or_Recorded_Date: '03/05/2026', Given_or_Recorded_Time: '09:40 PM' },
    { WaitingResults: true },
  ],
  [
    'given as needed, with only the When minutes sent',
    { PRN: true, Given: true, Given_or_Recorded_When: whenOf('03/05/2026 08:55 PM') },
    { WaitingResults: true, Given_or_Recorded_DT: '2026-03-05T20:55:00.0Z' },
  ],
  ['never poured', { Poured_When_Display: '1990-01-01 00:00:00' }, { Is_Poured: false, Is_Ever_Poured: false }],
  [
    'poured',
    { Poured_When_Display: '2026-03-05 06:30:00', Poured_By: { Initials_Display: 'DR' } },
    { Is_Poured: true, Is_Ever_Poured: true, Poured_Initial: 'DR' },
  ],
  [
    'attempted',
    { Attempts_Count: 1, Last_Employee_Attempted_By: { Initials_Display: 'LO' } },
    { Is_Attempted: true, EmployeeInitial: 'LO' },
  ],
  [
    'refused after an attempt',
    {
      Attempts_Count: 1,
      Last_Employee_Attempted_By: { Initials_Display: 'LO' },
      Not_Given_Reason: 'Refused',
      Given_or_Recorded_By: { ID: 'E1', Initials_Display: 'DR' },
    },
    { Is_Not_Given: true, EmployeeInitial: 'DR', Given_or_Recorded_By: '{"ID":"E1","Initials_Display":"DR"}' },
  ],
])('a dose %s', (_name, dose, expected) => {
  expect(formatDose(dose)).toMatchObject(expected);
});

it('derives a missing time of a scheduled dose from its other times', () => {
  const when = (time: string): number => whenOf(`03/05/2026 ${time}`);
  const times = (scheduled: string, earliest: string, latest: string): DownloadedDelivery => ({
    ...{ Scheduled_Date: '03/05/2026', Scheduled_Time: scheduled, Scheduled_When: when(scheduled) },
    ...{ Scheduled_Earliest_When: when(earliest), Scheduled_Latest_When: when(latest) },
    Date_Time_Sort: when(scheduled),
  });
  const single = times('08:00 AM', '07:15 AM', '08:45 AM');
  const range = { ...times('03:30 AM', '03:00 AM', '04:00 AM'), Pass_Time_Desc: 'Dawn' };
  for (const dose of [single, range]) {
    const complete = formatDose(dose);
    for (const field of Object.keys(single)) expect(formatDose({ ...dose, [field]: null }), field).toEqual(complete);
  }
  expect(formatDose(GIVEN_AS_NEEDED)).not.toHaveProperty('Scheduled_When');
});

it('stores the record items that the order requires, keyed by their short names', () => {
  const dose = {
    Med_Delivery_Res_Vitals: { Pulse: '72', Pain: 0, Weight: 150 },
    Site: 'Left arm',
    Record_Other_Name: 'Mood',
    Record_Other_Data: 'calm',
    Record_Other2_Name: 'Skin',
  };
  const keys: RecordItemKey[] = ['Amount', 'Site', 'Pain', 'Pulse', 'Record_Other', 'Record_Other_2'];
  expect(JSON.parse(formatDose(dose, keys)?.Record ?? '')).toEqual({ Site: 'Left arm', P: '72', Mood: 'calm' });
  expect(formatDose({})?.Record).toBe('{}');
});

const NO_PICTURE = '0'.repeat(32);
it.each<[string, DownloadedMedication, object]>([
  [
    'without a picture of its treatment',
    {
      Drug_ImageFilename: 'OWN',
      Adverse_EffectsAndContraindication: { Drug_ImageFilename: NO_PICTURE, Adverse_Effects: 'Nausea' },
    },
    { Drug_ImageFilename: 'OWN', Adverse_Effects: 'Nausea' },
  ],
  [
    'with a picture of its treatment',
    { Drug_ImageFilename: 'OWN', Adverse_EffectsAndContraindication: { Drug_ImageFilename: 'NEW' } },
    { Drug_ImageFilename: 'NEW' },
  ],
  ['every 4 hours', { Scheduling_Details: { Min_Value: 4, Min_Value_Type: 'H' } }, { PRN_Frequency: 240 }],
  [
    'every 6 hours, sent as text',
    { Scheduling_Details: '{"Min_Value":"6","Min_Value_Type":"Hours"}' },
    { PRN_Frequency: 360 },
  ],
  ['every 30 minutes', { Scheduling_Details: { Min_Value: 30, Min_Value_Type: 'M' } }, { PRN_Frequency: 30 }],
  [
    'that ends at a given time',
    { Prescription_End_Date: '03/09/2026', Prescription_End_Time: '11:00 PM' },
    { Prescription_EndDT: '2026-03-09T23:00:00.0Z', Prescription_End_Time: '11:00 PM' },
  ],
  [
    'that ends at the end of a day',
    { Prescription_End_Date: '03/09/2026' },
    { Prescription_EndDT: '2026-03-10T00:00:00.0Z' },
  ],
  [
    'that ends at the end of a day, with zeros sent for the empty time',
    { Prescription_End_Date: '03/09/2026', Prescription_End_Time: '00:00:00' },
    { Prescription_EndDT: '2026-03-10T00:00:00.0Z', Prescription_End_Time: '' },
  ],
  ['without an end', { Prescription_End_Time: '11:00 PM' }, { Prescription_EndDT: '', Prescription_End_Time: '' }],
  ['never passed', { PrevPass: { Given_or_Recorded_By: 'LO' } }, { prevInfo: '', prevRecordItem: '' }],
  [
    'with special conditions, and with interventions that have ended, end today or never end',
    {
      RecordItems_MoreInfo: { 'Pulse (P)': { FromNum: [0] } },
      NonMedication_Intervention: {
        Data: {
          Number: [1, 2, 3],
          Name: ['Massage', 'Music', 'Walk'],
          Description: ['', 'Jazz'],
          StartDate: ['03/01/2026', '03/05/2026', '03/01/2026'],
          EndDate: ['03/04/2026', '03/05/2026', ''],
        },
      },
    },
    {
      RecordItems_MoreInfo: '{"Pulse (P)":{"FromNum":[0]}}',
      // Required by the special condition, although the order itself doesn't ask for it.
      Record_Pulse: true,
      NonMedication_Intervention:
        '[{"Number":2,"Name":"Music","Description":"Jazz"},{"Number":3,"Name":"Walk","Description":""}]',
    },
  ],
])('an order %s', (_name, order, expected) => {
  expect(formatOrder(order)).toMatchObject(expected);
});

it('shows when an order was last passed and what was recorded', () => {
  const PrevPass = {
    Given_or_Recorded_Date: '03/04/2026',
    Given_or_Recorded_Time: '08:05 PM',
    Given_or_Recorded_By: 'LO',
    Not_Given_Reason: 'Refused',
    Pulse: '72',
    Weight: '150',
    Record_Other_Name: 'Mood',
    Record_Other_Data: 'calm',
    Res_PRN_Result: 'Effective',
  };
  const row = formatOrder({ PrevPass }, ['Pulse']);
  expect(row).toMatchObject({ prevInfo: '03/04 8:05 PM LO NOT GIVEN Refused ', Res_PRN_Result: 'Effective' });
  expect(JSON.parse(row.prevRecordItem ?? '')).toEqual({ P: '72', Mood: 'calm' });
  expect(formatOrder({ PrevPass: { ...PrevPass, Not_Given_Reason: '' } }, [], true).prevInfo).toBe('03/04 2005 LO ');
});

it('requests and shows every vital sign that the server stores, both with its dose and as the previous pass', () => {
  const signs = [...VITALS.split(' '), 'Pain'];
  const vitals = Object.fromEntries(signs.map((sign) => [sign, `<${sign}>`]));
  const keys = getRecordItemKeys(Object.fromEntries(Object.keys(RECORD_ITEMS).map((flag) => [flag, true])));
  const dose = formatDose({ Med_Delivery_Res_Vitals: vitals }, keys);
  const order = formatOrder({ PrevPass: { Given_or_Recorded_Date: '03/04/2026', ...vitals } }, keys);
  const missing = (text: string | null | undefined) => signs.filter((sign) => !text?.includes(`<${sign}>`));
  const requested = DELIVERY_FIELDS.split(/\s+/);
  expect(signs.filter((sign) => !requested.includes(sign))).toEqual([]);
  expect([missing(dose?.Record), missing(order.prevRecordItem)]).toEqual([[], []]);
});

const HERE = { Unit_History: { results: [{}] } };
const numbers = async (): Promise<unknown> => JSON.parse((await getKeyValue('resNumbers')) ?? '');

it.each([null, '', '00:00:00'])('lists a resident on their last day if its time is %j', async (Discharge_Time) => {
  const resident = { ...HERE, Res_Number: 101, Discharge_Date: '03/20/2026', Discharge_Time };
  const [row] = await residentDataFormatter({ data: [resident] }, CODES, {}, COMMUNITY);
  expect(row?.Discharge_Date_Time).toBe('2026-03-20 23:59:00');
});

it('splits a downloaded resident into rows', async () => {
  const resident: DownloadedResident = {
    ...HERE,
    Res_Number: 101,
    Physician_Name: 'of the resident',
    Med_Professionals: {
      results: [
        { Medical_Professional: { Display_Name: 'Dr. One', Fax: '1', Work_Phone: '2' } },
        { Medical_Professional: { Display_Name: 'Dr. Two', Work_Phone: '3' } },
      ],
    },
    Picture: { Picture_B64: '', Picture_B64_FULL: 'large' },
    Photo_Icons_Info: 'icons',
    Discharge_Date: '03/20/2026',
    Discharge_Time: '10:00 AM',
    MoreData_ob: { ResBio_text: 'Taught' },
    Res_Pharmacy: { Res_Pharmacy: [{ Unique_ID: 1, Rank: 2, Pharmacy: { Name: 'Corner', Code: 4 } }] },
    Res_Leave_of_Absence: {
      Res_Leave_of_Absence: [
        { Unique_ID: 1, From_Date: '03/04/2026', From_Time: '10:00:00', To_Date: '', To_Time: '' },
      ],
    },
    Res_COVID_Tracker: { Res_COVID_Tracker: [{ ID: '1', Quarantine_Start: '03/01/2026' }] },
    Res_Medications: {
      Res_Medications: [1, 2].map((Res_Med_ID) => ({
        Res_Med_ID,
        Record_Pulse: true,
        Med_Count_Log_Custom_With_Linked: { Med_Count_Log: [{ UUID: `C${Res_Med_ID}` }] },
        Med_Deliveries: {
          Med_Deliveries: [{ UUID: `D${Res_Med_ID}`, Med_Delivery_Res_Vitals: { Pulse: '70', Weight: 150 } }],
        },
      })),
    },
  };
  const [row] = await residentDataFormatter({ data: [resident] }, CODES, {}, COMMUNITY);
  expect(row).toMatchObject({
    Physician_Name: 'Dr. Two',
    Physician_Fax: '',
    Physician_Phone: '3',
    Picture_B64_FULL: '',
    Photo_Icons_Info: '',
    Discharge_Date_Time: '2026-03-20 10:00:00',
    MoreData_ob: '{"ResBio_text":"Taught"}',
    Res_Pharmacy: [{ Unique_ID: 1, Rank: 2, Name: 'Corner', Code: 4 }],
    Res_Leave_of_Absence: [{ Start_Date_Time: '2026-03-04T10:00:00.0Z', End_Date_Time: null }],
    Res_COVID_Tracker: [{ ID: '1' }],
    Res_Medications: [{ Med_Count_Log: [{ UUID: 'C1' }] }, { Med_Count_Log: [{ UUID: 'C2' }] }],
    MedDelivery: [
      { UUID: 'D1', Record: '{"P":"70"}' },
      { UUID: 'D2', Record: '{"P":"70"}' },
    ],
    isEMAR: true,
  });
  const [without] = await residentDataFormatter(
    { data: [{ ...resident, Med_Professionals: { results: [] } }] },
    [],
    {},
    COMMUNITY,
  );
  expect(without?.Physician_Name).toBe('of the resident');
});

it('stores the numbers of residents who have moved in, and appends the numbers of new residents', async () => {
  await setKeyValue('resNumbers', '[7]');
  const data = [
    { ...HERE, Res_Number: 101 },
    { Res_Number: 102, Unit_History: { results: [] } },
    { ...HERE, Res_Number: 103 },
  ];
  expect((await residentDataFormatter({ data }, [], {}, COMMUNITY)).map((row) => row.Res_Number)).toEqual([101, 103]);
  expect(await numbers()).toEqual([101, 103]);
  await residentDataFormatter({ data: [] }, [], {}, COMMUNITY, true);
  expect(await numbers()).toEqual([101, 103]);
  // Added twice, as happens when a sync fails after storing new residents.
  const addition = { data: [{ ...HERE, Res_Number: 104 }] };
  await residentDataFormatter(addition, [], {}, COMMUNITY, true);
  await residentDataFormatter(addition, [], {}, COMMUNITY, true);
  expect(await numbers()).toEqual([101, 103, 104]);
  await residentDataFormatter({ data: [] }, [], {}, COMMUNITY);
  expect(await numbers()).toEqual([]);
});
