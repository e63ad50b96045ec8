import { writeDB } from '../database/accessLayer';
import { deleteEntireDatabase, deleteLimitedDB } from '../database/deletes';
import { VitalsSchema } from '../database/types/servicesTypes';
import { createHandHeldSessionLogoutData } from '../emar/session/handheldSession';
import { updateProviderSchOnAutoLogout, updateServiceScheduledStatus } from '../emar/session/providerLock';
import type { CommunityData, PrePour } from '../emar/types';
import { logout } from '../network/restCalls';
import { updateHandHeldSession } from '../network/serviceCalls';
import { emptyDamagedFiles } from '../platform/installation';
import { readStored } from '../shell/commonUtils';
import { ASYNC_STORAGE_CONSTANTS, cleanKeyValueStore, isStored, setKeyValue } from '../shell/settingsStore';
import { COMMUNITY_SCREEN_TEXT, ROUTE_NAMES } from '../shell/texts/systemTables';
import { lockProvider } from './medDownload';

export interface HeldSchedules {
  hasMedProvider: boolean;
  hasServiceProvider: boolean;
}

/** Gives back what the session holds on the server; the first failure ends it, and the session must stay. */
export async function releaseSchedules({ hasMedProvider, hasServiceProvider }: HeldSchedules): Promise<boolean> {
  if (hasMedProvider && !(await updateProviderSchOnAutoLogout(true))) return false;
  return !hasServiceProvider || (await updateServiceScheduledStatus({ isFromLogout: true })).success;
}

/** Puts the choice between medication pass and pre-pour on the stored community. */
async function storePrePour(prePour: PrePour): Promise<void> {
  const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  if (data) await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify({ ...data, prePour }));
}

export const MED_PASS: PrePour = {
  isPrePourSelected: false,
  medPassOrPrePour: COMMUNITY_SCREEN_TEXT.COMMUNITY_SELECTION_POPUP.MED_PASS,
};

/** Services vitals carry no community of their own: kept, they would be filed under the next one. */
function deleteVitals(): Promise<boolean> {
  return writeDB('Vitals', 'deleteVitals ===> schema = Vitals', (transaction) => transaction.delete(VitalsSchema));
}

/** The local end of a session; the database goes first, since its session row would lock the next login. */
export async function clearDevice(): Promise<boolean> {
  const isEmpty = await deleteEntireDatabase();
  return (await isStored(cleanKeyValueStore())) && isEmpty;
}

/** The local end of a session of which the server has everything; what earlier ones have left in damaged files goes too. */
export async function clearSentSession(): Promise<boolean> {
  if (!(await clearDevice())) return false;
  await isStored(emptyDamagedFiles());
  return true;
}

/** Leaves what the choice of the next provider or community needs. */
async function clearSession(route: string): Promise<boolean> {
  return (
    (await isStored(storePrePour(MED_PASS))) &&
    (await deleteVitals()) &&
    (await deleteLimitedDB(route === ROUTE_NAMES.COMMUNITY_LIST))
  );
}

/**
 * "not released": a schedule could not be given back, and nothing has changed: it would stay locked with nobody on it.
 * "not cleared": the session's rows are still here, and the next provider would open with this one's residents.
 */
export type LeaveOutcome = 'left' | 'not released' | 'not cleared';

/** Gives back what the session holds on the server, and leaves the device ready for the route. Everything is synced. */
export async function leaveSessionFor(route: string, held: HeldSchedules): Promise<LeaveOutcome> {
  const session = route === ROUTE_NAMES.LOGIN ? await createHandHeldSessionLogoutData() : null;
  if (!(await releaseSchedules(held))) return 'not released';
  if (route === ROUTE_NAMES.LOGIN) {
    if (session) await updateHandHeldSession(session);
    await logout();
    return (await clearSentSession()) ? 'left' : 'not cleared';
  }
  if (await clearSession(route)) return 'left';
  // The caregiver goes on here: a colleague must not take the same doses meanwhile.
  if (held.hasMedProvider) await lockProvider();
  return 'not cleared';
}
