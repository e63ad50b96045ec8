import { unlockSessionData } from '../emar/session/handheldSession';
import type { ShiftProvider } from '../emar/types';
import { getDeletedRecords } from '../emar/session/uploadSelection';
import { now } from '../platform/clock';
import { readTextFile, writeTextFile } from '../platform/textFiles';
import { parseJSON } from '../shell/commonUtils';
import { formatDateTime } from '../shell/dateTexts';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { hasUnsentWork } from './syncCounters';
import { getDataForSync, getServicesDataForSync } from './uploadPackage';

export type SessionDump = Awaited<ReturnType<typeof unlockSessionData>>;

/**
 * Everything that the device has not sent, with what is known of its session: the last trace of it once it is deleted.
 * Fails when a part can't be read, so that nobody deletes what the dump lacks.
 */
export async function unsentWorkDump(): Promise<SessionDump> {
  const provider = parseJSON<ShiftProvider | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA));
  const passed = await getDataForSync(provider);
  const removed = await getDeletedRecords();
  const services = await getServicesDataForSync();
  if (!passed.isComplete || !removed.success || !services.isComplete) {
    throw new Error('the unsent work could not be read');
  }
  return unlockSessionData([{ ...passed.body, recycleBinData: removed.data }], [services.body]);
}

/** Adds a session's unsent work to the file of the day; a file that holds no list any more is begun anew. */
export async function appendSessionDump(dump: SessionDump): Promise<void> {
  const name = `SessionUnlockDump_${formatDateTime(now(), 'YYYY-MM-DD')}.txt`;
  const earlier = parseJSON(await readTextFile(name));
  await writeTextFile(name, JSON.stringify([...(Array.isArray(earlier) ? (earlier as unknown[]) : []), ...dump]));
}

/** Keeps what would be lost with the session in the file of the day. While that fails, nothing may be deleted. */
export async function keepUnsentWork(): Promise<boolean> {
  try {
    if (await hasUnsentWork()) await appendSessionDump(await unsentWorkDump());
    return true;
  } catch (error) {
    printLog('SessionDump: keepUnsentWork', error instanceof Error ? error.message : 'unknown failure');
    return false;
  }
}
