import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { DeviceFile } from './deviceFile';

const place = vi.hoisted(() => ({ folder: '' }));
vi.mock('./sqliteConnection', async (original) => {
  const { deleteDatabase, openConnection } = await original<typeof import('./sqliteConnection')>();
  return {
    deleteDatabase: (name: string) => deleteDatabase(`${place.folder}/${name}`),
    openConnection: (name: string) => openConnection(`${place.folder}/${name}`),
  };
});

beforeEach(() => {
  place.folder = mkdtempSync(join(tmpdir(), 'installation-'));
});
afterEach(() => {
  rmSync(place.folder, { recursive: true });
});

/** Simulates a restart of the app. */
async function start(): Promise<DeviceFile> {
  vi.resetModules();
  const { deviceFile } = await import('./installation');
  return deviceFile();
}

async function storedIn(file: DeviceFile): Promise<unknown[]> {
  await file.commit([['CREATE TABLE IF NOT EXISTS row (id INTEGER PRIMARY KEY, body TEXT)', []]]);
  return file.query('SELECT id FROM row');
}

const PAGE = 65_536;

it.each<[string, (bytes: Buffer) => Buffer]>([
  ['is no longer a database', (bytes) => bytes.fill('x', 0, 100)],
  ['has lost a page of its rows', (bytes) => bytes.fill(0, 3 * PAGE, 4 * PAGE)],
])('replaces a file that %s, and opens the replacement after a restart', async (_name, damage) => {
  const first = await start();
  await storedIn(first);
  await first.commit(Array.from({ length: 400 }, () => ['INSERT INTO row (body) VALUES (?)', ['x'.repeat(1_000)]]));
  await first.close();
  const damaged = join(place.folder, 'vyncourt');
  const bytes = damage(readFileSync(damaged));
  writeFileSync(damaged, bytes);

  const second = await start();
  expect(await storedIn(second)).toEqual([]);
  await second.commit([['INSERT INTO row (id) VALUES (7)', []]]);
  await second.close();
  const third = await start();
  expect(await storedIn(third)).toEqual([{ id: 7 }]);
  expect(readFileSync(damaged).equals(bytes)).toBe(true);

  // The app calls this once nothing in the damaged file needs to be saved anymore.
  const { emptyDamagedFiles } = await import('./installation');
  await emptyDamagedFiles();
  await third.close();
  expect(readFileSync(damaged).includes('xxx')).toBe(false);
  const fourth = await start();
  expect(await storedIn(fourth)).toEqual([{ id: 7 }]);
  await fourth.close();
});
