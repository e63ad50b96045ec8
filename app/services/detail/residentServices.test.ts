import { beforeEach, expect, it } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import type { ServiceItem } from '../servicesContracts';
import { showVitalsDataForUnfilledCancelledServices } from './residentServices';

beforeEach(async () => {
  await deleteEntireDatabase();
  const plan = { Service_Plan_ID: 4, Record_Pulse: true, Record_INR: true, Record_Other_Name: 'Mood' };
  await insertInDB('Service_Plan', plan);
});

const asked = { Record_INR: true, Record_Other_Name: 'Mood' };

it.each<[name: string, more: Partial<ServiceItem>, opened: Partial<ServiceItem>]>([
  ['an open service keeps its values', { Completed: false }, { ...asked, Record_Pulse: '72', INR: '2' }],
  [
    'an open service without a value asks for one',
    { Completed: false, Record_Pulse: '' },
    { ...asked, Record_Pulse: true },
  ],
  [
    'a canceled service asks for all values again',
    { Completed: true, Canceled_Code: 'OUT' },
    { ...asked, Record_Pulse: true, INR: '', Record_Other_Data: '' },
  ],
  [
    'a confirmed service shows its recorded values',
    { Completed: true, Canceled_Code: '' },
    { Record_Pulse: '72', INR: '2' },
  ],
  [
    'a service whose plan is not on the device is unchanged',
    { Completed: false, Service_Plan_ID: 0 },
    { Record_Pulse: '72', INR: '2' },
  ],
])('%s', async (_name, more, opened) => {
  const service: ServiceItem = { Res_Number: 101, Service_Type: 'VITAL', Service_Plan_ID: 4, ...more };
  const row = { Record_Pulse: '72', INR: '2', Record_Other_Data: 'calm', ...service };
  expect(await showVitalsDataForUnfilledCancelledServices(row)).toMatchObject({ ...row, ...opened });
});
