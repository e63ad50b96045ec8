import { expect, it } from 'vitest';

import { areFormFieldsValid, RECORD_ITEMS, shownRecordItems, startRecordItems, textOf } from './recordItems';
import { cancelledRecord, recordOfItem, recordOfServiceType } from './serviceRecord';

it.each([
  ['Record_Blood_Pressure', ['120/70', '1200/80'], ['70/120', '120/120', '1/70', '120/', '/70', '120-70', '']],
  ['Record_Pulse', ['72'], ['', '1000', '7.2']],
  ['Record_Respiration', ['18'], ['100']],
  ['Record_Temperature', ['98.', '98.6', '101.2'], ['98.65', '.5', '1012.5', '9a', '-1']],
  ['Record_Blood_Sugar', ['1234'], ['', '12345']],
  ['Record_Site', ['23'], ['']],
  ['Record_O2_Saturation', ['0', '100'], ['101', '9.5', '']],
  ['Record_Amount', [' two '], ['  ', 'x'.repeat(31)]],
  ['Record_Weight', ['1234.5'], ['12345.6', '']],
  ['Record_Bowel_Movement', ['0', 'XL'], ['']],
  ['Record_Height', ['65.5'], ['165.5']],
  ['Record_INR', [' ', '2.5'], ['', '1234567']],
  ['Record_Intake', ['9'.repeat(20)], ['9'.repeat(21)]],
  ['Record_Meal_Intake', ['100'], ['101']],
  ['Record_Output', ['300'], ['']],
  ['Record_Other_Name', ['done'], [' ']],
  ['Record_Other2_Name', ['done'], ['x'.repeat(21)]],
])('%s accepts %j and rejects %j', (flag, right, wrong) => {
  const field = RECORD_ITEMS.find((item) => item.flag === flag)?.field ?? '';
  const isValid = (value: string): boolean => areFormFieldsValid({ [`isVisible_${flag}`]: true, [field]: value });
  expect([right.filter((value) => !isValid(value)), wrong.filter(isValid)]).toEqual([[], []]);
  expect(areFormFieldsValid({ [field]: wrong[0] })).toBe(true);

  const keptByCancelling = (value: string): string => {
    const record = recordOfItem({ Res_Number: 101, Service_Type: 'BATH' }, '2024-03-05 08:00:00');
    const entered = { ...record, [`isVisible_${flag}`]: true, [field]: value };
    const cancelled = cancelledRecord(entered, { Canceled_Code: 'REF', Note: '', minutes: 0 });
    return textOf(cancelled[field as 'Record_Pulse']);
  };
  expect([right.map(keptByCancelling), wrong.map(keptByCancelling)]).toEqual([right, wrong.map(() => '')]);
});

it('shows requested items, fills in recorded values, and hides all other items', () => {
  const start = startRecordItems({
    Record_Pulse: true,
    Record_Weight: 61.5,
    Record_Height: 0,
    Record_INR: true,
    INR: '2.5',
    Intake: '300',
    Record_Temperature: '',
    Record_Site: false,
    Record_Other_Name: 'Mood',
    Record_Other_Data: ' good ',
    Record_Other2_Data: 'a value without its item',
  });
  expect(shownRecordItems(start).map(({ flag, field }) => [flag, start[field]])).toEqual([
    ['Record_Pulse', ''],
    ['Record_Weight', '61.5'],
    ['Record_INR', '2.5'],
    ['Record_Intake', '300'],
    ['Record_Other_Name', 'good'],
  ]);
  expect(areFormFieldsValid(start)).toBe(false);
  expect(areFormFieldsValid({ ...start, Record_Pulse: '72' })).toBe(true);
});

it('reopens a bundle entry with the items that it originally asked for', () => {
  const item = { UUID: 'A', Res_Number: 101, Service_Type: 'BATH', Record_Bowel_Movement: true, Record_Weight: true };
  const cancelled = cancelledRecord(recordOfItem(item, '2024-03-05 08:00:00'), {
    Canceled_Code: 'ASLEEP',
    Note: '',
    minutes: 0,
  });
  const again = recordOfItem(cancelled, '2024-03-05 08:10:00');
  expect(again).toMatchObject({ UUID: 'A', Res_Vitals_UUID: cancelled.Res_Vitals_UUID, Record_Weight: '' });
  expect(shownRecordItems(again).map(({ label }) => label)).toEqual(['Weight', 'BM']);
});

it('shows the items that a service type asks for', () => {
  const type = {
    Code: 'VITALS',
    Description: 'Vital signs',
    Standard_Minutes: 10,
    Record_Pulse: true,
    Record_Other_1: 'Mood',
  };
  const record = recordOfServiceType(type as Parameters<typeof recordOfServiceType>[0], 101, '2024-03-05 08:00:00');
  expect(shownRecordItems(record).map(({ flag }) => flag)).toEqual(['Record_Pulse', 'Record_Other_Name']);
  expect(record).toMatchObject({
    Record_Other_Name: 'Mood',
    Service_Type: 'VITALS',
    Schedule_ID: -3,
    Minutes_Service: 10,
  });
});
