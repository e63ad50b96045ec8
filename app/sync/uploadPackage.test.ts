import { beforeEach, expect, it } from 'vitest';

import { insertInDB } from '../database/accessLayer';
import type { TableInput } from '../database/databaseOption';
import { deleteEntireDatabase } from '../database/deletes';
import { getDataForSync } from './uploadPackage';

beforeEach(deleteEntireDatabase);

const GIVEN = {
  Given: true,
  Given_or_Recorded_DT: '2026-07-03T13:30:00.0Z',
  Given_or_Recorded_Person_ID: 'E1',
};
const GIVEN_FIELDS = {
  Given_or_Recorded_Person_ID: 'E1',
  Given_or_Recorded_Time: '13:30:00',
  Given_or_Recorded_Date: '2026-07-03',
  Not_Given_Reason: '',
};
const AS_NEEDED_FIELDS = {
  PRN: true,
  Create_Date: '2026-07-03',
  Create_Time: '13:30:00',
  PRN_Reason_Given: '',
  PRN_Person_Recording_Result: '',
  PRN_Result_Date: '',
  PRN_Result_Time: '',
  PRN_Result_When: 0,
  PRN_Results: '',
  Pain_Results: '',
  NonMed_Intervention_Numbers: '',
};
const ATTEMPTED = { Attempts_Count: 2, Attempts_Last_Employee_ID: 'E2', Attempts_Last_When: 9, Attempts_Log: 'log' };
const POURED = { Poured_When: 8, Poured_Employee_ID: 'E3' };
const ITEMS = '{"P":{"Value":"72"},"Site":{"Value":"4"},"Mood":{"Value":"calm"}}';

const ASKS_NOTHING = 1;
const ASKS_VITALS = 2;
const ASKS_OWN_ITEMS = 3;
const UNKNOWN = 4;

async function packageOf(dose: TableInput<'MedDelivery'>) {
  const needed = { Specific_Quantity: 0, Last_Received_Qty: 0 };
  await insertInDB('Res_Medications', [
    { Res_Med_ID: ASKS_NOTHING, ...needed },
    { Res_Med_ID: ASKS_VITALS, Record_Pulse: true, Record_Weight: true, Record_Pain_Scale: true, ...needed },
    { Res_Med_ID: ASKS_OWN_ITEMS, Record_Amount: true, Record_Site: true, Record_Other_2: 'Mood', ...needed },
  ]);
  await insertInDB('MedDelivery', { UUID: 'D', Res_Med_ID: ASKS_NOTHING, Is_Changed: true, ...dose });
  const { body, isComplete } = await getDataForSync({ Med_Provider_ID: 1 });
  expect(isComplete).toBe(true);
  return body;
}

it.each<[string, TableInput<'MedDelivery'>, object]>([
  ['poured', { Is_Poured: true, ...POURED }, POURED],
  [
    'poured and then attempted, before the pour was uploaded',
    { ...POURED, Is_Attempted: true, ...ATTEMPTED },
    { ...ATTEMPTED, ...POURED },
  ],
  [
    'poured for another attempt before a colleague attempted it',
    { Is_Poured: true, ...POURED, Is_Attempted: true, ...ATTEMPTED },
    { ...ATTEMPTED, ...POURED },
  ],
  ['given after an attempt', { Is_Poured: true, ...POURED, ...ATTEMPTED, ...GIVEN }, { ...ATTEMPTED, ...GIVEN_FIELDS }],
  [
    'not given',
    { ...GIVEN, Given: false, Is_Not_Given: true, Not_Given_Reason: 'Refused' },
    { ...GIVEN_FIELDS, Not_Given_Reason: 'Refused' },
  ],
  [
    'poured for another attempt after it was refused',
    { ...GIVEN, Given: false, Is_Not_Given: true, Not_Given_Reason: 'Refused', Is_Poured: true, ...POURED },
    { ...GIVEN_FIELDS, Not_Given_Reason: 'Refused', ...POURED },
  ],
  ['given as needed', { ...GIVEN, PRN: true }, { ...GIVEN_FIELDS, ...AS_NEEDED_FIELDS }],
  [
    'given as needed, with its result',
    { ...GIVEN, PRN: true, PRN_Result_When_Display: '07/03/2026 02:05:09 PM', PainResult: '3' },
    { ...GIVEN_FIELDS, ...AS_NEEDED_FIELDS, PRN_Result_Time: '14:05:09', Pain_Results: '3' },
  ],
  [
    'given, with the record items of its order',
    { ...GIVEN, Res_Med_ID: ASKS_OWN_ITEMS, Record_Items: ITEMS },
    { ...GIVEN_FIELDS, Amount: '', Site: '4', Record_Other2_Name: 'Mood', Record_Other2_Data: 'calm' },
  ],
  [
    'given before its order was deleted, with the recorded items',
    { ...GIVEN, Res_Med_ID: UNKNOWN, Record_Items: ITEMS },
    { ...GIVEN_FIELDS, Site: '4', Record_Other_Name: 'Mood', Record_Other_Data: 'calm' },
  ],
])('uploads exactly the required fields of a dose that was %s', async (_name, dose, expected) => {
  const [unrecorded] = (await packageOf({})).medDeliveryUploadData;
  await deleteEntireDatabase();
  const [recorded = {}] = (await packageOf(dose)).medDeliveryUploadData;
  const added = Object.entries(recorded).filter(([name]) => !Object.hasOwn(unrecorded ?? {}, name));
  expect(Object.fromEntries(added)).toStrictEqual(expected);
});

it.each<[string, TableInput<'MedDelivery'>, object[]]>([
  [
    'the requested ones, empty if not recorded',
    { ...GIVEN, PRN: true, PainResult: '3', Res_Med_ID: ASKS_VITALS, Record_Items: ITEMS },
    [
      {
        Res_Vitals_UUID: '',
        Facility: '',
        Res_Number: 0,
        Date: '07/03/26',
        Time: '13:30:00',
        Create_DateTime: '2026-07-03 13:30:00',
        Create_By: 'E1',
        When: (Date.UTC(2026, 6, 3, 13, 30) - Date.UTC(1990, 0, 1)) / 60_000,
        LastMod_Stamp: new Date(2026, 6, 3, 13, 30).getTime() / 1000,
        Source: 'MD',
        Pain_Result: '3',
        Pain: '',
        Pulse: '72',
        Weight: 0,
      },
    ],
  ],
  ["none if the order doesn't ask for them", { ...GIVEN, Record_Items: ITEMS }, []],
  ['none if nothing was recorded', { ...GIVEN, Res_Med_ID: ASKS_VITALS, Record_Items: '{}' }, []],
  ['none without a time', { Is_Poured: true, Res_Med_ID: ASKS_VITALS, Record_Items: ITEMS }, []],
])('uploads vital signs: %s', async (_name, dose, expected) => {
  expect((await packageOf(dose)).vitalsUploadData).toStrictEqual(expected);
});

it('uploads the vital signs of a dose whose order was deleted', async () => {
  const { vitalsUploadData } = await packageOf({ ...GIVEN, Res_Med_ID: UNKNOWN, Record_Items: ITEMS });
  expect(vitalsUploadData).toMatchObject([{ Pulse: '72', Time: '13:30:00' }]);
});

it.each([
  ['{"NarcCountData":{"RxCount":1}}', { NarcCountData: { RxCount: 1 } }],
  ['', {}],
  ['torn {', {}],
])('parses the extra data %j before the upload', async (MoreData_ob, expected) => {
  const { medDeliveryUploadData } = await packageOf({ MoreData_ob });
  expect(medDeliveryUploadData).toMatchObject([{ MoreData_ob: expected, Med_Provider_ID: 1 }]);
});
