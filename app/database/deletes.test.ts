import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, expect, it, vi } from 'vitest';

import { ASYNC_STORAGE_CONSTANTS, cleanKeyValueStore, setKeyValue } from '../shell/settingsStore';
import { getDataDB, insertInDB } from './accessLayer';
import { deleteEntireDatabase } from './deletes';

const place = vi.hoisted(() => ({ folder: '' }));
vi.mock('../platform/sqliteConnection', async (original) => {
  const { openConnection } = await original<typeof import('../platform/sqliteConnection')>();
  return { openConnection: (name: string) => openConnection(`${place.folder}/${name}`) };
});
place.folder = mkdtempSync(join(tmpdir(), 'deletes-'));
afterAll(() => {
  rmSync(place.folder, { recursive: true });
});

/** Counts the occurrences of a text in the device's files. */
function timesOnDevice(text: string): number {
  const files = readdirSync(place.folder).map((name) => readFileSync(join(place.folder, name), 'latin1'));
  return files.join('').split(text).length - 1;
}

it.each([
  ['tables first', [deleteEntireDatabase, cleanKeyValueStore]],
  ['settings first', [cleanKeyValueStore, deleteEntireDatabase]],
])("leaves no readable session data in the device's files when deleting %s", async (_name, steps) => {
  const quantities = { Specific_Quantity: 0, Last_Received_Qty: 0 };
  const orders = Array.from({ length: 500 }, (_, number) => ({
    ...quantities,
    Res_Med_ID: number + 1,
    Medication: 'Warfarin',
  }));
  await insertInDB('Resident', { Res_Number: 7, Res_Medications: orders }, true);
  await insertInDB('Res_Medications', { Res_Med_ID: 3, Medication: 'Warfarin forte' }, true);
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, 'verifier-of-dana');
  expect(timesOnDevice('Warfarin')).toBeGreaterThanOrEqual(500);
  expect(timesOnDevice('verifier-of-dana')).toBeGreaterThan(0);
  for (const step of steps) await step();
  expect([timesOnDevice('Warfarin'), timesOnDevice('verifier-of-dana')]).toEqual([0, 0]);
  expect(await getDataDB('Resident')).toEqual({ success: true, data: [] });
});
