import { insertIntoResLeaveOfAbsenceTable, type LeaveRecord } from '../../database/leaveOfAbsenceTable';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import type { ServiceItem } from '../servicesContracts';
import { readResidentCards } from './readResidentCards';
import { filterScheduleByTimeList, readSavedService, readServices, servicesToGive } from './readServices';
import { withRecordedRow } from './serviceRows';

/** Noon in the community, regardless of the device's time zone. */
const community = { communityDT: '2026-03-05 12:00:00' };
const dayOf = (time: string) => `2026-03-05T${time}:00.000Z`;

const schedule = (UUID: string, Res_Number: number, time: string, more: object = {}) => ({
  UUID,
  Res_Number,
  Service_Type: 'BATH',
  Service_Plan_ID: 1,
  DateTime: `2026-03-05 ${time}:00`,
  Service_Time_Desc: time,
  ...more,
});

beforeEach(async () => {
  process.env.TZ = 'Asia/Tokyo';
  vi.useFakeTimers({ now: new Date('2026-03-05T18:00:00Z'), toFake: ['Date'] });
  await deleteEntireDatabase();
  await insertInDB('Service_Type', { Code: 'BATH', Description: 'Bathing', Standardized_Type: 'Bathing' });
  await insertInDB('Resident', [
    { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Preferred_Name: 'Rue', Unit_Number: '9' },
    { Res_Number: 102, First_Name: 'Ben', Last_Name: 'Pine', Unit_Number: '10' },
    { Res_Number: 103, Last_Name: 'Quill', Unit_Number: '11' },
  ]);
  await insertInDB('Service_Plan', [
    { Service_Plan_ID: 1, Res_Number: 101, Service_Type: 'BATH', Effective_When: '03/01/2026 08:00:00' },
    { Service_Plan_ID: 5, Res_Number: 101, Service_Type: 'BATH', PRN: true },
    { Service_Plan_ID: 6, Res_Number: 103, Service_Type: 'BATH', PRN: true },
  ]);
  await insertInDB('PRN_On_Hold', [
    { Service_Plan_ID: 5, Start_Date_Time: dayOf('08:00'), End_Date_Time: dayOf('11:00') },
    { Service_Plan_ID: 6, Start_Date_Time: dayOf('11:00') },
  ]);
  await insertInDB('Schedule', [
    schedule('NINE', 101, '09:00'),
    schedule('EIGHT', 101, '08:00'),
    schedule('DONE', 102, '07:00', { Completed: true }),
    schedule('HELD', 103, '06:00', { Completed: true, Service_Plan_ID: 6, DateTime: '' }),
    schedule('LOST', 102, '10:00', { Service_Plan_ID: 77 }),
  ]);
});
afterEach(() => {
  vi.useRealTimers();
});

const idsOf = (services: readonly ServiceItem[]) => services.map((row) => row.UUID ?? row.Service_Plan_ID);

it('lists open services by time, then as-needed ones, then completed ones', async () => {
  const { services, residentDetailData, ...pauses } = await readServices(community);
  expect(idsOf(services)).toEqual(['EIGHT', 'NINE', 'LOST', 5, 6, 'HELD', 'DONE']);
  expect(services[2]).toMatchObject({ Service_Plan_ID: 0, Effective_When: '', Service_Type_Name: 'Bathing' });
  expect(idsOf(servicesToGive(services, pauses, community))).toEqual(['EIGHT', 'NINE', 'LOST', 5, 'DONE']);
  const find = (text: string) => idsOf(filterScheduleByTimeList(services, residentDetailData, text));
  expect(find('BATH')).toHaveLength(7);
  expect(find('"rue" oak')).toEqual(['EIGHT', 'NINE', 5]);
  expect(find('ben p')).toEqual(['LOST', 'DONE']);
});

it("hides services that are planned for a time during the resident's current leave", async () => {
  const leave = { Res_Number: 101, Start_Date_Time: dayOf('08:30'), End_Date_Time: dayOf('12:30') };
  await insertInDB('Res_Leave_of_Absence', { Unique_ID: 1, ...leave });
  const { services, ...pauses } = await readServices(community);
  expect(idsOf(servicesToGive(services, pauses, community))).toEqual(['EIGHT', 'LOST', 5, 'DONE']);

  vi.setSystemTime(new Date('2026-03-05T19:00:00Z'));
  const later = await readServices({ ...community, selectedAt: Date.parse('2026-03-05T18:00:00Z') });
  expect(later.onLeaveArray).toEqual([]);
});

it("a leave that begins after midnight doesn't hide the evening's services from the night shift", async () => {
  const leave = { From_Date: '03/05/2026', From_Time: '08:30:00', To_Date: '03/08/2026' };
  await insertIntoResLeaveOfAbsenceTable([{ ...leave, Unique_ID: 1, Res_Number: 101 }]);
  await insertInDB('Schedule', schedule('EVENING', 101, '23:00', { DateTime: '2026-03-04 23:00' }));
  const { services, ...pauses } = await readServices(community);
  expect(idsOf(servicesToGive(services, pauses, community))).toEqual(['EVENING', 'EIGHT', 'LOST', 5, 'DONE']);
});

it.each<[string, LeaveRecord, isAway: boolean]>([
  ['begins today without a time', { From_Date: '03/05/2026', To_Date: '03/08/2026' }, false],
  [
    'begins today without a time, but written with a midnight',
    { From_Date: '03/05/2026 00:00:00', To_Date: '03/08/2026' },
    false,
  ],
  [
    'begins today without a time, written as an ISO day',
    { From_Date: '2026-03-05T00:00:00.000Z', From_Time: '' },
    false,
  ],
  [
    'begins today at a blank time',
    { From_Date: '03/05/2026', From_Time: '  ', To_Date: '03/08/2026', To_Time: '  ' },
    false,
  ],
  [
    'begins today at a time of zeros',
    { From_Date: '03/05/2026', From_Time: '00:00:00', To_Date: '03/08/2026', To_Time: '00:00:00' },
    false,
  ],
  ['began yesterday without a time', { From_Date: '03/04/2026', To_Date: '03/08/2026' }, true],
  ['has no beginning', { To_Date: '03/08/2026' }, false],
  [
    'lasts all day, from its first minute to its last',
    { From_Date: '03/05/2026', From_Time: '00:00:00', To_Date: '03/05/2026', To_Time: '23:59:00' },
    true,
  ],
])('knows whether a resident is away on a leave that %s', async (_name, leave, isAway) => {
  await insertIntoResLeaveOfAbsenceTable([{ ...leave, Unique_ID: 1, Res_Number: 101 }]);
  const { services, ...pauses } = await readServices(community);
  const units = (await readResidentCards(community)).map((card) => card.Unit_Number);
  const shown = [idsOf(servicesToGive(services, pauses, community)).includes('NINE'), units.includes('9')];
  expect(shown).toEqual([!isAway, !isAway]);
});

it("a leave that began yesterday without a time hides today's services at midnight and those without a time", async () => {
  const leave = { From_Date: '03/04/2026', To_Date: '03/08/2026' };
  await insertIntoResLeaveOfAbsenceTable([{ ...leave, Unique_ID: 1, Res_Number: 101 }]);
  await insertInDB('Schedule', [
    schedule('MIDNIGHT', 101, '00:00'),
    schedule('ANY', 101, '', { DateTime: '2026-03-05 ' }),
  ]);
  const { services, ...pauses } = await readServices(community);
  expect(idsOf(servicesToGive(services, pauses, community))).toEqual(['LOST', 5, 'DONE']);
});

it('a saved service replaces its own row, regardless of its position', async () => {
  const { services } = await readServices(community);
  await insertInDB('Schedule', schedule('NEW', 102, '', { Service_Plan_ID: 0, Completed: true }));
  const saved = await readSavedService('NINE');
  const added = await readSavedService('NEW');
  if (!saved || !added) throw new Error('both are stored');
  const list = withRecordedRow(withRecordedRow(services, saved.service), added.service);
  expect(idsOf(list)).toEqual(['EIGHT', 'LOST', 5, 6, 'HELD', 'DONE', 'NINE', 'NEW']);
  expect(added.residents.get(102)?.residentDetailData.Last_Name).toBe('Pine');
  expect(await readSavedService('')).toBeUndefined();
});

it('counts the open services of each resident, ordered by unit, and omits residents who are away', async () => {
  const summary = async () =>
    (await readResidentCards(community)).map((card) => [
      card.Unit_Number,
      card.incompleteServiceCount,
      card.scheduleServiceCount,
      card.prnServiceCount,
      card.timing,
    ]);
  // Units are sorted as text, so "10" comes before "9".
  expect(await summary()).toEqual([
    ['10', 1, 2, 0, '10:00'],
    ['11', 0, 1, 0, ''],
    ['9', 2, 2, 1, '08:00,09:00'],
  ]);
  await insertInDB('Res_Leave_of_Absence', [
    { Unique_ID: 1, Res_Number: 101, Start_Date_Time: dayOf('11:00') },
    { Unique_ID: 2, Res_Number: 102, Start_Date_Time: dayOf('13:00') },
  ]);
  expect((await summary()).map(([unit]) => unit)).toEqual(['10', '11']);
});
