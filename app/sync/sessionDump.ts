import { getLoggedOffMessage, type HandHeldSessionAnswer, unlockSessionData } from '../emar/session/handheldSession';
import type { ShiftProvider } from '../emar/types';
import { getDeletedRecords } from '../emar/session/uploadSelection';
import { now } from '../platform/clock';
import { readTextFile, writeTextFile } from '../platform/textFiles';
import { parseJSON, readStored } from '../shell/commonUtils';
import { formatDateTime } from '../shell/dateTexts';
import { printLog } from '../shell/logger';
import { ASYNC_STORAGE_CONSTANTS } from '../shell/settingsStore';
import { LOGIN_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { getRemainingSyncRec, getRemainingSyncRecServices, hasUnsentWork } from './syncCounters';
import { getDataForSync, getServicesDataForSync } from './uploadPackage';

export type SessionDump = Awaited<ReturnType<typeof unlockSessionData>>;

/**
 * Collects everything that this device hasn't uploaded, along with details of the session. After the session is
 * deleted, this is the only copy. So it throws if anything can't be read, and the session must then be kept.
 */
export async function unsentWorkDump(): Promise<SessionDump> {
  const provider = await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA);
  // This also sends the pending deletions to the server. Afterwards, read the ones that are left.
  const passed = await getDataForSync(provider);
  const removed = await getDeletedRecords();
  const services = await getServicesDataForSync();
  if (!passed.isComplete || !removed.success || !services.isComplete) {
    throw new Error('the unsent work could not be read');
  }
  return unlockSessionData([{ ...passed.body, recycleBinData: removed.data }], [services.body]);
}

/** Appends a session's unsent data to the dump file of the current day. If the file is corrupt, it is replaced. */
export async function appendSessionDump(dump: SessionDump): Promise<void> {
  const name = `SessionUnlockDump_${formatDateTime(now(), 'YYYY-MM-DD')}.txt`;
  const earlier = parseJSON(await readTextFile(name));
  await writeTextFile(name, JSON.stringify([...(Array.isArray(earlier) ? (earlier as unknown[]) : []), ...dump]));
}

/** Saves the session's unsent data to a file on this device. If it returns false, the session must not be deleted. */
export async function keepUnsentWork(): Promise<boolean> {
  try {
    if (await hasUnsentWork()) await appendSessionDump(await unsentWorkDump());
    return true;
  } catch (error) {
    printLog('SessionDump: keepUnsentWork', error instanceof Error ? error.message : 'unknown failure');
    return false;
  }
}

async function changeCount(): Promise<string> {
  return `Total change count: ${(await getRemainingSyncRec()) + (await getRemainingSyncRecServices())}\n`;
}

/** Returns the question that the user must confirm before the session is discarded. */
export async function unlockQuestion(): Promise<string> {
  if (!(await hasUnsentWork())) return LOGIN_SCREEN_TEXT.UNLOCK_SESSION_BLANK;
  return LOGIN_SCREEN_TEXT.UNLOCK_SESSION + (await changeCount());
}

const KEPT_IN_FILE = LOGIN_SCREEN_TEXT.UNLOCK_SESSION.slice(
  LOGIN_SCREEN_TEXT.UNLOCK_SESSION.indexOf('If you proceed, this data will be recorded in logs'),
);

/**
 * Returns the message that the server has ended the session. If there is unsent data, the message also says where it is
 * saved.
 */
export async function loggedOffMessage(session: HandHeldSessionAnswer | ''): Promise<string> {
  const message = await getLoggedOffMessage(session);
  return (await hasUnsentWork()) ? `${message}\n\n${KEPT_IN_FILE}${await changeCount()}` : message;
}
