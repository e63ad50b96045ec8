import { afterEach, expect, it, vi } from 'vitest';

import { stateOf } from '../../database/serviceState';
import { processValues } from '../../shell/processValues';
import type { ServiceItem } from '../servicesContracts';
import { compareEffectiveDateAndCurrentDate, confirmationTime, serviceLabel, STATE_MARKS } from './serviceRows';

afterEach(() => {
  vi.useRealTimers();
  processValues.Time_Use_Military_Format = undefined;
});

it.each<[string, Partial<ServiceItem>]>([
  ['8:00 AM', { Service_Time_Desc: '8:00 AM', Service_Plan_ID: 4, PRN: false }],
  ['After lunch', { Service_Time_Desc: 'After lunch', Service_Plan_ID: 4 }],
  ['PRN', { PRN: true, Service_Time_Desc: '8:00 AM', Service_Plan_ID: 4 }],
  ['H4L', { H4L_Type: 'Weight Change (W)', Service_Type: 'H4L', Service_Plan_ID: 0, PRN: false }],
  ['Unsch', { Service_Plan_ID: 0, Service_Time_Desc: '8:00 AM' }],
])('a row is labeled %s', (label, item) => {
  expect(serviceLabel({ Res_Number: 101, Service_Type: 'BATH', ...item })).toBe(label);
});

it.each(['America/New_York', 'Asia/Tokyo'])('marks plans from the last seven days as new on a device in %s', (zone) => {
  process.env.TZ = zone;
  vi.useFakeTimers({ now: new Date('2024-03-12T12:00:30Z'), toFake: ['Date'] });
  const community = { communityDT: '2024-03-12 08:00:30' };
  const isNew = (text: string): boolean => compareEffectiveDateAndCurrentDate(text, community) !== undefined;
  expect(['03/05/2024 08:00:00', '2024-03-05 08:00 AM', '03/20/2024 08:00:00'].filter(isNew)).toHaveLength(3);
  expect(['03/05/2024 07:59:00', '', 'soon'].filter(isNew)).toEqual([]);
});

it("distinguishes confirmed from canceled services, and shows times in the community's format", () => {
  const iconOf = (service: Partial<ServiceItem>): string | undefined => STATE_MARKS[stateOf(service)].icon;
  expect(iconOf({ Completed: false, Canceled_Code: 'ASLEEP' })).toBeUndefined();
  expect(iconOf({ Completed: true })).not.toBe(iconOf({ Completed: true, Canceled_Code: 'ASLEEP' }));
  const item = { Res_Number: 101, Service_Type: 'BATH', ActualStart_DateTime: '2024-03-05 14:05:00' };
  expect(confirmationTime(item)).toBe('02:05 PM');
  processValues.Time_Use_Military_Format = true;
  expect(confirmationTime(item)).toBe('1405');
  // 2:05 AM doesn't exist on the device's clock that day, because daylight saving time begins.
  process.env.TZ = 'America/New_York';
  expect(confirmationTime({ ...item, ActualStart_DateTime: '2024-03-10 02:05:00' })).toBe('0205');
});
