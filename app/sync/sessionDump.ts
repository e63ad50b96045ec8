import { unlockSessionData } from '../emar/handheldSession';
import type { ShiftProvider } from '../emar/types';
import { getDeletedRecords } from '../emar/uploadSelection';
import { now } from '../platform/clock';
import { readTextFile, writeTextFile } from '../platform/textFiles';
import { parseJSON } from '../shell/commonUtils';
import { formatDateTime } from '../shell/dateTexts';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { getDataForSync, getServicesDataForSync } from './uploadPackage';

export type SessionDump = Awaited<ReturnType<typeof unlockSessionData>>;

/** Everything that the device has not sent, with what is known of its session: the last trace of it once it is deleted. */
export async function unsentWorkDump(): Promise<SessionDump> {
  const provider = parseJSON<ShiftProvider | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA));
  const { body } = await getDataForSync(provider);
  const removed = await getDeletedRecords();
  return unlockSessionData([{ ...body, recycleBinData: removed.data }], [await getServicesDataForSync()]);
}

/** Adds a session's unsent work to the file of the day; a file that holds no list any more is begun anew. */
export async function appendSessionDump(dump: SessionDump): Promise<void> {
  const name = `SessionUnlockDump_${formatDateTime(now(), 'YYYY-MM-DD')}.txt`;
  const earlier = parseJSON(await readTextFile(name));
  await writeTextFile(name, JSON.stringify([...(Array.isArray(earlier) ? (earlier as unknown[]) : []), ...dump]));
}
