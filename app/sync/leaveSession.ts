import { deleteEntireDatabase, deleteLimitedDB } from '../database/deletes';
import { createHandHeldSessionLogoutData } from '../emar/session/handheldSession';
import { updateProviderSchOnAutoLogout, updateServiceScheduledStatus } from '../emar/session/providerLock';
import type { CommunityData, PrePour, ProviderSelection } from '../emar/types';
import { logout } from '../network/restCalls';
import { updateHandHeldSession } from '../network/graphqlCalls';
import { emptyDamagedFiles } from '../platform/installation';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, cleanKeyValueStore, isStored, setKeyValue } from '../shell/settingsStore';
import { COMMUNITY_SCREEN_TEXT, ROUTE_NAMES } from '../shell/texts/systemTables';
import { lockProvider } from './medDownload';

/** Releases the session's schedule on the server. If this returns false, the session must not be deleted. */
export async function releaseSchedule(selection: ProviderSelection): Promise<boolean> {
  if (selection.medProviderSelected) return updateProviderSchOnAutoLogout(true);
  return !selection.serviceProviderSelected || (await updateServiceScheduledStatus({ isFromLogout: true })).success;
}

/** Stores whether the user has chosen the medication pass or pre-pour. */
async function storePrePour(prePour: PrePour): Promise<void> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  if (data) await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify({ ...data, prePour }));
}

export const MED_PASS: PrePour = {
  isPrePourSelected: false,
  medPassOrPrePour: COMMUNITY_SCREEN_TEXT.COMMUNITY_SELECTION_POPUP.MED_PASS,
};

/**
 * Deletes the session from this device. Clears the database first, because its session row would lock the next login.
 */
export async function clearDevice(): Promise<boolean> {
  const isEmpty = await deleteEntireDatabase();
  return (await isStored(cleanKeyValueStore())) && isEmpty;
}

/** Deletes a session after everything was uploaded. Also deletes damaged database files from earlier sessions. */
export async function clearSentSession(): Promise<boolean> {
  if (!(await clearDevice())) return false;
  await isStored(emptyDamagedFiles());
  return true;
}

/** Deletes the session's data, but keeps what is needed to select the next provider or community. */
async function clearSession(route: string): Promise<boolean> {
  return (await isStored(storePrePour(MED_PASS))) && (await deleteLimitedDB(route === ROUTE_NAMES.COMMUNITY_LIST));
}

/**
 * Result of leaving a session.
 *
 * "not released": the schedule couldn't be released. The session is kept, because otherwise the schedule would stay
 * locked with nobody working on it.
 *
 * "not cleared": the session's data couldn't be deleted from this device. Don't open another provider, because it would
 * show these residents.
 */
export type LeaveOutcome = 'left' | 'not released' | 'not cleared';

/**
 * Releases the session's schedule and deletes its data before the given route is opened. Only call this after
 * everything was uploaded.
 */
export async function leaveSessionFor(route: string, selection: ProviderSelection): Promise<LeaveOutcome> {
  const session = route === ROUTE_NAMES.LOGIN ? await createHandHeldSessionLogoutData() : null;
  if (!(await releaseSchedule(selection))) return 'not released';
  if (route === ROUTE_NAMES.LOGIN) {
    if (session) await updateHandHeldSession(session);
    await logout();
    return (await clearSentSession()) ? 'left' : 'not cleared';
  }
  if (await clearSession(route)) return 'left';
  // The caregiver stays in this session. Lock the schedule again, so that a colleague doesn't give the same doses.
  if (selection.medProviderSelected) await lockProvider();
  return 'not cleared';
}
