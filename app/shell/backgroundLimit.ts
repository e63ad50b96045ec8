import { currentAppState, onAppStateChange } from '../platform/appLifecycle';
import { now } from '../platform/clock';
import { CONFIG } from './constants';

let loginNeededAt: number | undefined;

/** Resets the timeout after which an app in the background requires a new login. */
export function logLastLoginTime(): void {
  loginNeededAt = now().getTime() + CONFIG.BACKGROUND_ACTIVE_SESSION;
}

/** Whether the app was in the background for so long that the user must log in again. */
function isLoginNeeded(): boolean {
  return loginNeededAt !== undefined && now().getTime() >= loginNeededAt;
}

/**
 * Calls `onExpired` when the user returns to the app after too long and must log in again. Only `App` watches, and
 * closes all pages. A second watcher would never be called, because the first one has already reset the timeout.
 */
export function watchBackgroundLimit(onExpired: () => void): () => void {
  let previous: string = currentAppState();
  return onAppStateChange((next) => {
    if (previous !== 'active' && next === 'active' && isLoginNeeded()) onExpired();
    // Don't reset the timeout between "inactive" and "background", which belong to the same absence.
    if (previous !== 'inactive' || next === 'active') logLastLoginTime();
    previous = next;
  });
}
