import { now } from '../platform/clock';
import {
  ASYNC_STORAGE_CONSTANTS,
  getKeyValue,
  holdKeyValues,
  removeItemKeyValueStore,
  setKeyValue,
} from '../shell/settingsStore';

/**
 * The change stamp from which the next download asks. The upload brings a new one before its changes are merged: until
 * they are, the old one is kept beside it, so that a sync that was cut off asks for the same changes again.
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

/** Everything up to the new stamp is in the local database. */
export function letEpochGo(): Promise<void> {
  return removeItemKeyValueStore(ASYNC_STORAGE_CONSTANTS.UNMERGED_EPOCH);
}

/**
 * A stamp in seconds, put back to the moment at which its download began: what changed while the lists came in is asked
 * for again.
 */
export function stampSince(start: Date, stamp: number | string | undefined): number | undefined {
  const seconds = Math.ceil((now().getTime() - start.getTime()) / 1000);
  return stamp ? Number(stamp) - Math.max(0, seconds) : undefined;
}

export async function startFromEpoch(epoch: string | number | undefined): Promise<void> {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.EPOCH_TIME, epoch);
  await letEpochGo();
}
