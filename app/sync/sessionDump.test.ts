import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../database/accessLayer';
import type { TableName } from '../database/databaseOption';
import { deleteEntireDatabase } from '../database/deletes';
import { localDatabase } from '../database/localDatabase';
import { readTextFile, writeTextFile } from '../platform/textFiles';
import { appendSessionDump, keepUnsentWork, type SessionDump, unsentWorkDump } from './sessionDump';
import { hasUnsentWork } from './syncCounters';

beforeEach(deleteEntireDatabase);
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("appends each session to the current day's file, and replaces a corrupt file", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 15, 23, 30) });
  const file = 'SessionUnlockDump_2024-03-15.txt';
  const dump = (UserId: string) => [{ LoggedIn_User_Details: { UserId } }] as unknown as SessionDump;
  await appendSessionDump(dump('E1'));
  await appendSessionDump(dump('E2'));
  expect(JSON.parse((await readTextFile(file)) ?? '')).toEqual([...dump('E1'), ...dump('E2')]);
  await writeTextFile(file, '[{"Logged');
  await appendSessionDump(dump('E3'));
  expect(JSON.parse((await readTextFile(file)) ?? '')).toEqual(dump('E3'));
});

const CHANGED = { UUID: 'A', Is_Changed: true };
const NEEDED = { Specific_Quantity: 0, Last_Received_Qty: 0 };
const COUNT = { Adjust_Qty: 0, Qty_Remaining: 0, Previous_Remaining: 0, Qty_Dispensed: 0, Actual_Remaining: 0 };

it.each<[string, TableName, object, isUnsent: boolean]>([
  ['a recorded dose', 'MedDelivery', CHANGED, true],
  ['an uploaded dose', 'MedDelivery', { ...CHANGED, Is_Synced: true }, false],
  ['a downloaded dose', 'MedDelivery', { UUID: 'A' }, false],
  ['a refused dose', 'MedDelivery', { ...CHANGED, Sync_Fail: true }, true],
  ['a refill', 'Res_Medications', { Res_Med_ID: 1, Is_Res_Med_Changed: true, ...NEEDED }, true],
  ['a count', 'Med_Count_Log', { ...CHANGED, ...COUNT, Entered_Remaining: 0 }, true],
  ['a note', 'Heedwell', { UUID: 'A' }, true],
  ['a confirmed service', 'Schedule', { ...CHANGED, Completed: true }, true],
  ['a reopened service', 'Schedule', CHANGED, false],
  ['a removal', 'RecycleBin', { UUID: 'A', Table_Name: 'Vitals', Record: '{"UUID":"B"}' }, true],
  ['an unreadable removal', 'RecycleBin', { UUID: 'A', Table_Name: 'Vitals', Record: '{"UU' }, false],
  [
    "a removal from a table that isn't uploaded",
    'RecycleBin',
    { UUID: 'A', Table_Name: 'Allergies', Record: '{"UUID":"B"}' },
    false,
  ],
])('detects whether a record is unsent: %s', async (_name, table, row, isUnsent) => {
  expect(await insertInDB(table, row as never)).toBe(true);
  expect(await hasUnsentWork()).toBe(isUnsent);
});

it.each(['MedDelivery', 'Heedwell', 'RecycleBin', 'Schedule', 'Vitals'])(
  "throws if the rows of %s can't be read",
  async (table) => {
    await insertInDB('MedDelivery', CHANGED);
    expect(JSON.stringify(await unsentWorkDump())).toContain('"UUID":"A"');
    const database = await localDatabase();
    const read = database.read.bind(database);
    vi.spyOn(database, 'read').mockImplementation((type, query) =>
      type.name === table ? Promise.reject(new Error('disk I/O error')) : read(type, query),
    );
    await expect(unsentWorkDump()).rejects.toThrow();
    expect(await keepUnsentWork()).toBe(false);
    if (table !== 'Vitals') expect(await hasUnsentWork()).toBe(true);
    expect((await getDataDB('MedDelivery')).success).toBe(table !== 'MedDelivery');
  },
);
