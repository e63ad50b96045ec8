import { readFlag } from '../shell/commonUtils';
import { printLog } from '../shell/logger';
import { isPasswordOf } from '../shell/passwordVerifier';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { PATIENCE } from './post';
import { getURL, postForm } from './serverAddresses';
import { SessionValues } from './sessionValues';

async function sessionFields(): Promise<{ wSessionID: string | null; uiSessionID: string | null }> {
  return {
    wSessionID: await SessionValues.getServerSessionID(),
    uiSessionID: await SessionValues.getUISessionID(),
  };
}

function logFailure(operation: string, error: unknown): void {
  printLog(`SliderEntry: ${operation}`, `ERROR = ${error instanceof Error ? error.message : 'no answer'}`);
}

/** Ends the session on the server. Returns whether the server confirmed it. */
export async function logout(): Promise<boolean> {
  const url = await getURL('/logout');
  if (url === '') return false;
  try {
    const { success } = await postForm<{ success?: boolean }>(url, await sessionFields());
    return Boolean(success);
  } catch (error) {
    logFailure('logout', error);
    return false;
  }
}

/** "unknown" means that there was no clear response, for example from a captive portal. It doesn't end the session. */
export type SessionState = 'valid' | 'ended' | 'unknown';

/** Parses a flag in the response. Returns undefined if it is missing or empty, which doesn't end the session. */
function flagOf(flag: unknown): boolean | undefined {
  const isSaid = typeof flag === 'boolean' || typeof flag === 'number' || (typeof flag === 'string' && flag !== '');
  return isSaid ? readFlag(flag) : undefined;
}

/** Asks the server whether the session is still valid. */
export async function validateToken(): Promise<SessionState> {
  const url = await getURL('/validateSession');
  if (url === '') return 'unknown';
  const mobileSessionID = await getKeyValue(ASYNC_STORAGE_CONSTANTS.Session_ID);
  try {
    const fields = { ...(await sessionFields()), ...(mobileSessionID && { mobileSessionID }) };
    // Use the short timeout, because the user may be waiting. Without a response, the session just continues.
    const answer = await postForm<{ active?: unknown; exists?: unknown } | null>(url, fields, PATIENCE.LOGIN);
    const flags = [answer?.active, answer?.exists].map(flagOf);
    if (flags.includes(false)) return 'ended';
    return flags.includes(undefined) ? 'unknown' : 'valid';
  } catch (error) {
    logFailure('validateToken', error);
    return 'unknown';
  }
}

export interface MedicationImage {
  FileName: string;
  ImgB64: string;
}

export type MedicationImagesAnswer =
  { status: true; medImg?: Readonly<Record<string, MedicationImage>> } | { status: false; message: unknown };

export async function getMedImage(names: readonly string[], url: string): Promise<MedicationImagesAnswer> {
  if (names.length === 0) return { status: true };
  try {
    const { wSessionID, uiSessionID } = await sessionFields();
    const fields = {
      Med_fileName: JSON.stringify(names),
      uiSessionID,
      wSessionID,
      userName: await SessionValues.getUserName(),
      employeeID: await SessionValues.getUserID(),
    };
    const answer = await postForm<{
      status?: boolean;
      error?: string;
      medImg?: Readonly<Record<string, MedicationImage>>;
    }>(url, fields, PATIENCE.TRANSFER);
    return answer.status ? { ...answer, status: true } : { status: false, message: answer.error };
  } catch (error) {
    return { status: false, message: error };
  }
}

/** Whether a locked session on this device may be reopened without asking the server. */
export async function loginWithExistingSession(
  credentials: { company: string; userName: string; password: string },
  sessions: readonly unknown[],
): Promise<boolean> {
  const verifier = await getKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD);
  return (
    (await SessionValues.getCompany()) === credentials.company &&
    (await SessionValues.getUserName()) === credentials.userName &&
    sessions.length > 0 &&
    (await isPasswordOf(verifier, credentials.password))
  );
}
