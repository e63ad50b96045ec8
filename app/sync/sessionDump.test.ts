import { afterEach, expect, it, vi } from 'vitest';

import { readTextFile, writeTextFile } from '../platform/textFiles';
import { appendSessionDump, type SessionDump } from './sessionDump';

afterEach(() => vi.useRealTimers());

it('adds one session after the other to the file of the day, and begins a spoilt one anew', async () => {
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
