import { now } from '../platform/clock';
import {
  ASYNC_STORAGE_CONSTANTS,
  getKeyValue,
  holdKeyValues,
  removeItemKeyValueStore,
  setKeyValue,
} from '../shell/settingsStore';

/**
 * The change stamp from which the next download starts. An upload returns a new stamp before the changes up to it are
 * merged. Until they are, the old stamp is also kept, so that a sync after an interrupted one requests the same changes
 * again.
 */
export async function startingEpoch(): Promise<string> {
  const kept = await getKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
  if (kept === null) return (await getKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME)) ?? '';
  await holdKeyValues({ [ASYNC_STORAGE_CONSTANTS.EPOCH_TIME]: kept });
  return kept;
}

export function keepEpoch(epoch: string): Promise<void> {
  return setKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH, epoch);
}

/** Drops the old change stamp. Call this once everything up to the new stamp is in the local database. */
export function letEpochGo(): Promise<void> {
  return removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
}

/**
 * Moves a change stamp (in seconds) back by the time since `start`, when the download began. The next sync then
 * requests the changes made during the download.
 */
export function stampSince(start: Date, stamp: number | string | undefined): number | undefined {
  const seconds = Math.ceil((now().getTime() - start.getTime()) / 1000);
  return stamp ? Number(stamp) - Math.max(0, seconds) : undefined;
}

export async function startFromEpoch(epoch: string | number | undefined): Promise<void> {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, epoch);
  await letEpochGo();
}
