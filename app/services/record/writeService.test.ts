import { beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { insertIntoServiceConfirmGroupTable } from '../../database/serviceConfirmGroupTable';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import type { ServiceItem } from '../servicesContracts';
import { cancelledRecord, confirmedRecord, recordOfItem, recordOfNote } from './serviceRecord';
import { writeNotes, writeService } from './writeService';

const { USER_ID, Mobile_Schedule_ID, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;
const EIGHT = '2024-03-05 08:00:00';

beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [Mobile_Schedule_ID]: 0, [UNCONFIRMED_VITALS]: null });
});

const services = async () => (await getDataDB('Schedule')).data;
const vitals = async () => (await getDataDB('Vitals')).data;
const bath = { UUID: 'BATH', Schedule_ID: 7, Service_Plan_ID: 4, Res_Number: 101, Service_Type: 'BATH' };
const asNeeded: ServiceItem = { Service_Plan_ID: 5, Res_Number: 101, Service_Type: 'WALK', PRN: true };

it('links a service to its vital signs by a shared ID', async () => {
  await insertInDB('Schedule', { ...bath, DateTime: '2024-03-05 08:00', Location: 'Room' });
  const record = recordOfItem({ ...bath, Record_Pulse: true, Record_Weight: true }, EIGHT);
  const filled = { ...record, Record_Pulse: '72', Record_Respiration: '16', Record_Weight: '61.', Note: 'fine' };
  expect(await writeService(confirmedRecord(filled, 20), true)).toBe('stored');
  const [stored] = await services();
  expect(stored).toMatchObject({
    Schedule_ID: 7,
    Location: 'Room',
    Completed: true,
    Minutes_of_Service_Actual: 20,
    Record_Weight: 61,
    Note: 'fine',
    Is_Changed: true,
    Is_Synced: false,
  });
  const taken = { Date: '2024-03-05', Time: '08:00:00', Pulse: '72', Respiration: '16', Weight: 61, Height: 0 };
  expect(await vitals()).toMatchObject([{ Res_Vitals_UUID: stored?.Res_Vitals_UUID, Res_Number: 101, ...taken }]);
});

it.each([false, true])('stores a service and its vital signs in a single write; as needed: %s', async (PRN) => {
  const write = vi.spyOn(await localDatabase(), 'write');
  const record = recordOfItem({ ...bath, PRN, Record_Pulse: true }, EIGHT);
  expect(await writeService(confirmedRecord({ ...record, Record_Pulse: '72' }, 5), true)).toBe('stored');
  expect(write).toHaveBeenCalledOnce();
  write.mockRestore();
  expect([await services(), await vitals()]).toMatchObject([[{ Completed: true }], [{ Pulse: '72' }]]);
});

it('gives as-needed services different numbers even if both were open, and keeps the number on correction', async () => {
  const [first, second] = [recordOfItem(asNeeded, EIGHT), recordOfItem(asNeeded, '2024-03-05 08:01:00')];
  expect(
    await Promise.all([
      writeService(confirmedRecord({ ...first, Record_Pulse: '70' }, 5), true),
      writeService(confirmedRecord({ ...second, Record_Pulse: '80' }, 6), true),
    ]),
  ).toEqual(['stored', 'stored']);
  expect((await vitals()).map((row) => row.Pulse)).toEqual(['70', '80']);

  // Numbering restarts after another login.
  await setKeyValue(Mobile_Schedule_ID, 0);
  const [stored] = await services();
  const reopened = recordOfItem(stored as ServiceItem, '2024-03-05 09:00:00');
  expect(await writeService(confirmedRecord({ ...reopened, Record_Pulse: '71' }, 15), true)).toBe('stored');
  expect((await vitals()).map((row) => row.Pulse)).toEqual(['71', '80']);
  expect(await services()).toMatchObject([
    // A correction keeps the original time.
    { UUID: first.UUID, Mobile_Schedule_ID: 1, Minutes_of_Service_Actual: 15, ActualStart_DateTime: EIGHT },
    { UUID: second.UUID, Mobile_Schedule_ID: 2, Minutes_of_Service_Actual: 6 },
  ]);
});

it('keeps the original time when correcting a downloaded service', async () => {
  const done = { ...bath, Completed: true, Record_Pulse: '27', ActualStart_DateTime: '2024-03-05T08:00:00' };
  const record = { ...recordOfItem(done, '2024-03-05 09:00:00'), Record_Pulse: '72' };
  expect(await writeService(confirmedRecord(record, 20), true)).toBe('stored');
  expect([await services(), await vitals()]).toMatchObject([
    [{ ActualStart_DateTime: EIGHT }],
    [{ Date: '2024-03-05', Time: '08:00:00', Pulse: '72' }],
  ]);
});

it('does not renumber a stored service if its entry can’t be read', async () => {
  const record = recordOfItem(asNeeded, EIGHT);
  expect(await writeService(confirmedRecord({ ...record }, 5), false)).toBe('stored');
  vi.spyOn(await localDatabase(), 'read').mockRejectedValueOnce(new Error('disk I/O error'));
  expect(await writeService(confirmedRecord({ ...record }, 15), false)).toBe('failed');
  expect(await services()).toMatchObject([{ Mobile_Schedule_ID: 1, Minutes_of_Service_Actual: 5 }]);
});

it('merges the vital signs of the same resident and time, but no others', async () => {
  const taken = async (item: Partial<ServiceItem>, values: object, time = EIGHT) =>
    writeService(confirmedRecord({ ...recordOfItem({ ...bath, ...item }, time), ...values }, 1), true);
  await taken({ UUID: 'A' }, { Record_Pulse: '70', Record_Weight: '61' });
  await taken({ UUID: 'B' }, { Record_Pulse: '72', Record_Weight: 0, Record_Temperature: '98.6' });
  await taken({ UUID: 'C', Res_Number: 102 }, {});
  await taken({ UUID: 'D' }, {}, '2024-03-05 08:05:00');
  expect((await vitals()).map((row) => [row.Res_Number, row.Time, row.Pulse, row.Weight, row.Temperature])).toEqual([
    [101, '08:00:00', '72', 61, '98.6'],
    [102, '08:00:00', '', 0, ''],
    [101, '08:05:00', '', 0, ''],
  ]);
  const [a, b] = await services();
  expect(a?.Res_Vitals_UUID).toBe(b?.Res_Vitals_UUID);
});

it("keeps a service's plan ID even if the plan is not on the device, and cancels without vital signs", async () => {
  await insertInDB('Schedule', bath);
  const record = recordOfItem({ ...bath, Service_Plan_ID: 0 }, EIGHT);
  const reason = { Canceled_Code: 'ASLEEP', Note: 'later', minutes: 3 };
  expect(await writeService(cancelledRecord(record, reason), false)).toBe('stored');
  expect(await services()).toMatchObject([
    { Service_Plan_ID: 4, Completed: true, Canceled_Code: 'ASLEEP', Note: 'later', Minutes_of_Service_Actual: 3 },
  ]);
  expect(await vitals()).toEqual([]);
});

it('reports whether the vital signs or the whole service could not be stored', async () => {
  const record = confirmedRecord(recordOfItem(bath, EIGHT), 5);
  expect(await writeService({ ...record, ActualStart_DateTime: '' }, true)).toBe('no vitals');
  expect(await services()).toHaveLength(1);
  const refused = { ...record, UUID: 'OTHER', Record_Pulse: true as unknown as string };
  expect(await writeService(refused, true)).toBe('failed');
  await setKeyValue(USER_ID, '');
  expect(await writeService({ ...record, UUID: 'OTHER' }, true)).toBe('failed');
  expect(await services()).toHaveLength(1);
  expect(await vitals()).toEqual([]);
});

it("stores a bundle's notes together, and its totals only once even if it is confirmed repeatedly", async () => {
  const note = {
    Res_Number: 101,
    H4L_Type: 'Weight Change (W)',
    H4L_Note: ' lost weight ',
    ActualStart_DateTime: EIGHT,
  };
  const [first, second] = [recordOfNote(note), recordOfNote({ ...note, UUID: 'NOTE' })];
  expect(await writeNotes([first, { ...second, H4L_Note: true as unknown as string }])).toBe(false);
  expect(await services()).toEqual([]);
  expect(await writeNotes([first, second])).toBe(true);
  expect((await services()).map((row) => [row.UUID, row.H4L_Note])).toEqual([
    [first.UUID, ' lost weight '],
    ['NOTE', ' lost weight '],
  ]);

  const group = { Service_Confirm_Group_ID: 'G', Created_on_TVX: true };
  await insertIntoServiceConfirmGroupTable({ ...group, Total_Minutes: 20 });
  expect(await insertIntoServiceConfirmGroupTable({ ...group, Total_Minutes: 30 })).toEqual({ success: true });
  expect((await getDataDB('Service_Confirm_Group')).data).toMatchObject([
    { ...group, Total_Minutes: 30, Refused_Minutes: 0 },
  ]);
});
