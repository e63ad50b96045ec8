import { expect, it } from 'vitest';

import { deviceFile } from '../platform/installation';
import { ObjectDatabase } from '../platform/objectDatabase';
import { recordType } from '../platform/recordType';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../shell/settingsStore';
import { getDataDB, insertInDB } from './accessLayer';
import { WAITING } from './changeFlags';
import { adoptEarlierSession } from './earlierSession';
import { insertIntoEmployeeTable } from './employeeTable';
import { EmployeeSchema } from './types/sessionTypes';

it('only keeps the password hashes that are needed for countersigning, also after an update', async () => {
  const file = await deviceFile();
  const EarlierEmployee = recordType({
    ...EmployeeSchema,
    fields: { ...EmployeeSchema.fields, Password_SHA256_2: 'text' },
  });
  const earlier = await ObjectDatabase.open(file, [EarlierEmployee], 1);
  await earlier.write((transaction) => {
    for (const ID of ['U1', 'U2']) {
      transaction.merge(EarlierEmployee, { ID, Password_SHA256_1: `first ${ID}`, Password_SHA256_2: `second ${ID}` });
    }
  });
  const user = { ID: 'U1', First_Name: 'Ann', Password_CheckSum: 'sum' };
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.USER_ID]: 'U1',
    [ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA]: JSON.stringify(user),
  });
  const stored = async (): Promise<unknown> => {
    const rows = await file.query('SELECT body FROM row');
    const texts = JSON.stringify([rows, await getKeyValue(ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA)]);
    return texts.match(/first U\d|second U\d|sum|Ann/g);
  };
  await adoptEarlierSession();
  expect(await stored()).toEqual(['first U2', 'Ann']);

  await insertIntoEmployeeTable(['U1', 'U2'].map((ID) => ({ ID, Password_SHA256_1: `first ${ID}` })));
  expect(await stored()).toEqual(['first U2', 'Ann']);
});

it("doesn't upload readings again after an update, unless their service is waiting for upload", async () => {
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.LOGGED_IN_USER_DATA]: JSON.stringify({ ID: 'U1', Password_CheckSum: 'sum' }),
  });
  for (const UUID of ['sent', 'waits']) {
    await insertInDB('Schedule', { UUID, Res_Vitals_UUID: UUID, Is_Changed: true, Is_Synced: UUID === 'sent' });
    await insertInDB('Vitals', { Res_Vitals_UUID: UUID, Pulse: '72' });
  }
  const waiting = async (): Promise<string[]> =>
    (await getDataDB('Vitals', { where: WAITING.Vitals })).data.map((row) => row.Res_Vitals_UUID);
  await adoptEarlierSession();
  expect(await waiting()).toEqual(['waits']);
  // Readings are only marked as uploaded on the first start after the update.
  await insertInDB('Vitals', { Res_Vitals_UUID: 'sent', Pulse: '74', Is_Synced: false }, true);
  await adoptEarlierSession();
  expect(await waiting()).toEqual(['sent', 'waits']);
});
