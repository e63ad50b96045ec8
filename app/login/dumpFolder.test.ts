import { afterAll, beforeEach, expect, it, vi } from 'vitest';

import { listTextFiles, writeTextFile } from '../platform/textFiles';
import { deleteDump, downloadDump, listDumpFiles, noteClosed } from './dumpFolder';

const device = vi.hoisted(() => ({ isIOS: false, downloads: [] as string[] }));
vi.mock('../shell/deviceUtils', async (original) => ({
  ...(await original<object>()),
  get isIOS() {
    return device.isIOS;
  },
}));
vi.mock('../platform/textFiles', async (original) => ({
  ...(await original<object>()),
  listDownloads: () => Promise.resolve(device.downloads),
  copyToDownloads: (_name: string, target: string) => Promise.resolve(device.downloads.push(target)),
}));

const NOW = Date.parse('2024-03-15T12:00:00Z');
const DUMP = 'SessionUnlockDump_2024-03-15.txt';

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  Object.assign(device, { isIOS: false, downloads: [] });
  for (const { name } of await listTextFiles()) await deleteDump(name);
  await writeTextFile(DUMP, '[]');
  vi.setSystemTime(NOW + 1000);
  await writeTextFile('notes.txt.old', 'later');
  await writeTextFile('.txt', 'no name');
});
afterAll(() => vi.useRealTimers());

const listed = async () => (await listDumpFiles()).map(({ name, canDelete }) => [name, canDelete]);

it('lists all text files, newest first, and allows deleting only the copied ones', async () => {
  expect(await listed()).toEqual([
    ['notes.txt.old', false],
    [DUMP, false],
  ]);
  const [, dump] = await listDumpFiles();
  for (let copy = 0; copy < 3; copy += 1) await downloadDump(dump ?? { name: '', time: 0 });
  expect(device.downloads).toEqual([DUMP, 'SessionUnlockDump_2024-03-15 1.txt', 'SessionUnlockDump_2024-03-15 2.txt']);
  await noteClosed();
  expect(await listed()).toEqual([
    ['notes.txt.old', false],
    [DUMP, true],
  ]);

  // The file has changed since it was copied.
  await writeTextFile(DUMP, '[1]');
  expect(Object.fromEntries(await listed())).toMatchObject({ [DUMP]: false });
});

it('allows deleting a file on iOS after the list was closed, because there is no record of viewing it', async () => {
  device.isIOS = true;
  expect(Object.fromEntries(await listed())).toMatchObject({ [DUMP]: false });
  vi.setSystemTime(NOW + 2000);
  await noteClosed();
  expect(Object.fromEntries(await listed())).toMatchObject({ [DUMP]: true });
});

it('finds an unused name for a file with spaces in its name', async () => {
  device.downloads = ['notes of June.txt'];
  expect(await downloadDump({ name: 'notes of June.txt', time: 1 })).toMatch(/^notes.* 1\.txt$/);
});

it('lists the files even if the record of copies is corrupt', async () => {
  await writeTextFile('fileRecord.json', '{"lastTime');
  expect(await listed()).toHaveLength(2);
});
