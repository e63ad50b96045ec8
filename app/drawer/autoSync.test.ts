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
  Object.assign(processValues, { fromMedpass: false, isAboutScreen: false, moveFromResidentToMedPass: false });
  Object.assign(screen, { isBusy: false, hasGivenUp: false });
  sync.mockClear();
  await setKeyValue('LastSyncDateTime', getCurrentTimeAsCommunityTimeZone(community));
});
afterEach(() => {
  vi.useRealTimers();
});

const GIVEN_UP = () => (screen.hasGivenUp = true);
it.each<[string, minutes: number, prepare: () => unknown, isDue: boolean]>([
  ['not before the time', 14.9, () => undefined, false],
  ['at the time', 15, () => undefined, true],
  ['long after it', 40, () => undefined, true],
  ['not over a dialog', 15, () => (screen.isBusy = true), false],
  ['not while the list loads', 15, () => (emar.isDownloadingProgress = true), false],
  ['not in a medication pass', 15, () => (processValues.fromMedpass = true), false],
  ['not beside the facts about the app', 15, () => (processValues.isAboutScreen = true), false],
  ['after a closed popup at the next full interval', 29.6, GIVEN_UP, true],
  ['after a closed popup not in between', 40, GIVEN_UP, false],
  [
    'after a closed popup and a medication pass as usual',
    40,
    () => GIVEN_UP() && (processValues.moveFromResidentToMedPass = true),
    true,
  ],
])('syncs %s', async (_name, minutes, prepare, isDue) => {
  prepare();
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  await autoSyncEvery('15').autoSync();
  expect(sync).toHaveBeenCalledTimes(isDue ? 1 : 0);
});

it('begins once the first list is there, and ends with its screen', async () => {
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

it('makes up at once for a time that passed while somebody recorded', async () => {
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
