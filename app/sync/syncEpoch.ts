import { now } from '../platform/clock';
import {
  ASYNC_STORAGE_CONSTANTS,
  getKeyValue,
  holdKeyValues,
  removeItemKeyValueStore,
  setKeyValue,
} from '../shell/settingsStore';

/**
 * Returns the change stamp that the next download starts from.
 *
 * An upload returns a new stamp, but the changes up to it still have to be merged. Until then, the old stamp is kept as
 * well, so that the sync after an interrupted one requests the same changes again.
 */
export async function startingEpoch(): Promise<string> {
  const kept = await getKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
  if (kept === null) return (await getKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME)) ?? '';
  await holdKeyValues({ [ASYNC_STORAGE_CONSTANTS.EPOCH_TIME]: kept });
  return kept;
}

/** Returns the same stamp as `startingEpoch`, but doesn't change what is stored. Returns undefined if there is none. */
export async function storedEpoch(): Promise<number | undefined> {
  const kept = await getKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
  const epoch = Number.parseInt(kept ?? (await getKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME)) ?? '', 10);
  return Number.isNaN(epoch) ? undefined : epoch;
}

export function keepEpoch(epoch: string): Promise<void> {
  return setKeyValue(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH, epoch);
}

/** Deletes the old change stamp. Call this after all changes up to the new stamp have been merged. */
export function letEpochGo(): Promise<void> {
  return removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
}

/**
 * Moves a change stamp (in seconds) back by the time that has passed since `start`, when the download began. The next
 * sync then also requests changes made during the download.
 */
export function stampSince(start: Date, stamp: number | string | undefined): number | undefined {
  const seconds = Math.ceil((now().getTime() - start.getTime()) / 1000);
  return stamp ? Number(stamp) - Math.max(0, seconds) : undefined;
}

export async function startFromEpoch(epoch: string | number | undefined): Promise<void> {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, epoch);
  await letEpochGo();
}
