import { currentAppState, onAppStateChange } from '../platform/appLifecycle';
import { now } from '../platform/clock';
import { CONFIG } from './constants';

let loginNeededAt: number | undefined;

/** Restarts the time that the app may spend in the background before the user must log in again. */
export function logLastLoginTime(): void {
  loginNeededAt = now().getTime() + CONFIG.BACKGROUND_ACTIVE_SESSION;
}

/** Whether the app was away for too long, so that its user must log in again. */
function isLoginNeeded(): boolean {
  return loginNeededAt !== undefined && now().getTime() >= loginNeededAt;
}

function passStateChange(previous: string, next: string, onExpired: () => void): void {
  if (previous !== 'active' && next === 'active' && isLoginNeeded()) onExpired();
  // Going from "inactive" to "background" continues the same absence, so the time isn't restarted.
  if (previous !== 'inactive' || next === 'active') logLastLoginTime();
}

/** Calls `onExpired` when the user returns to the app after too long an absence, and must log in again. */
export function watchBackgroundLimit(onExpired: () => void): () => void {
  let previous: string = currentAppState();
  return onAppStateChange((next) => {
    passStateChange(previous, next, onExpired);
    previous = next;
  });
}
