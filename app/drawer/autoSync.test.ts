import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CommunityData } from '../emar/types';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { emar, processValues } from '../shell/processValues';
import { setKeyValue } from '../shell/settingsStore';
import { AutoSync } from './autoSync';

const MINUTE = 60_000;
const community = { id: 'MAIN', name: 'Main', communityDT: '2026-03-05 07:45:00', DateTimeOnSelection: '' };
const sync = vi.fn(() => Promise.resolve());
const screen = { isBusy: false, hasGivenUp: false };

function autoSyncEvery(minutes: string | number): AutoSync {
  const settings = { Mobile_Auto_Sync_Minutes: minutes };
  return new AutoSync(
    { selectedCommunity: community, selectedCommunitySetting: settings } as unknown as CommunityData,
    {
      isBusy: () => screen.isBusy,
      hasGivenUp: () => screen.hasGivenUp,
      sync,
    },
  );
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 8, 0) });
  community.DateTimeOnSelection = '03/05/2026 08:00:00';
  Object.assign(emar, { enableAutoSync: true, isDownloadingProgress: false, isAutoSyncPassed: false });
  processValues.moveFromResidentToMedPass = false;
  Object.assign(screen, { isBusy: false, hasGivenUp: false });
  sync.mockClear();
  await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(community));
});
afterEach(() => {
  vi.useRealTimers();
});

const GIVEN_UP = () => (screen.hasGivenUp = true);
it.each<[string, minutes: number, prepare: () => unknown, isDue: boolean]>([
  ['does not run before the interval has passed', 14.9, () => undefined, false],
  ['runs once the interval has passed', 15, () => undefined, true],
  ['runs long after the interval has passed', 40, () => undefined, true],
  ['does not run while a dialog is open', 15, () => (screen.isBusy = true), false],
  ['does not run while the list is loading', 15, () => (emar.isDownloadingProgress = true), false],
  ['does not run on a page that must not be interrupted', 15, () => (emar.enableAutoSync = false), false],
  ['runs at the next full interval after its popup was closed', 29.6, GIVEN_UP, true],
  ['does not run between full intervals after its popup was closed', 40, GIVEN_UP, false],
  ['does not run immediately after a sync that failed', 0.4, GIVEN_UP, false],
  [
    'runs as usual after its popup was closed and a resident was opened',
    40,
    () => GIVEN_UP() && (processValues.moveFromResidentToMedPass = true),
    true,
  ],
])('%s', async (_name, minutes, prepare, isDue) => {
  prepare();
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  await autoSyncEvery('15').autoSync();
  expect(sync).toHaveBeenCalledTimes(isDue ? 1 : 0);
});

it('starts once the first list is loaded, and runs until it is stopped', async () => {
  emar.isDownloadingProgress = true;
  const clock = autoSyncEvery(1);
  clock.start();
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  expect(sync).not.toHaveBeenCalled();
  emar.isDownloadingProgress = false;
  await vi.advanceTimersByTimeAsync(31_000);
  expect(sync).toHaveBeenCalledTimes(1);
  clock.stop();
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  expect(sync).toHaveBeenCalledTimes(1);
  autoSyncEvery('').start();
  expect(vi.getTimerCount()).toBe(0);
});

it('runs immediately after a recording if a sync was due in the meantime', async () => {
  const clock = autoSyncEvery(1);
  clock.start();
  emar.enableAutoSync = false;
  await vi.advanceTimersByTimeAsync(3 * MINUTE);
  expect(sync).not.toHaveBeenCalled();
  emar.enableAutoSync = true;
  clock.syncUpdateHandler();
  clock.syncUpdateHandler();
  await vi.advanceTimersByTimeAsync(0);
  expect(sync).toHaveBeenCalledTimes(1);
  clock.stop();
});
