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

function passStateChange(previous: string, next: string, onExpired: () => void): void {
  if (previous !== 'active' && next === 'active' && isLoginNeeded()) onExpired();
  // Don't reset the timeout between "inactive" and "background", which belong to the same absence.
  if (previous !== 'inactive' || next === 'active') logLastLoginTime();
}

/** Calls `onExpired` when the user returns to the app after too long and must log in again. */
export function watchBackgroundLimit(onExpired: () => void): () => void {
  let previous: string = currentAppState();
  return onAppStateChange((next) => {
    passStateChange(previous, next, onExpired);
    previous = next;
  });
}
