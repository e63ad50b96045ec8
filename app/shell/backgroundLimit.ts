import { currentAppState, onAppStateChange } from '../platform/appLifecycle';
import { now } from '../platform/clock';
import { CONFIG } from './constants';

let lastLoginTime: number | undefined;

/** Called at every change of the app's state: from now on the app may rest this long. */
export function logLastLoginTime(): void {
  lastLoginTime = now().getTime() + CONFIG.BACKGROUND_ACTIVE_SESSION;
}

/** Whether the app was away for too long, so that its user must log in again. */
function isShowLogin(): boolean {
  return lastLoginTime !== undefined && now().getTime() >= lastLoginTime;
}

function passStateChange(previous: string, next: string, onExpired: () => void): void {
  if (previous !== 'active' && next === 'active' && isShowLogin()) onExpired();
  // The way from "inactive" to "background" is one absence, not two.
  if (previous !== 'inactive' || next === 'active') logLastLoginTime();
}

/** Counts the app's time away from its user; coming back too late, the user has to show who it is. */
export function watchBackgroundLimit(onExpired: () => void): () => void {
  let previous: string = currentAppState();
  return onAppStateChange((next) => {
    passStateChange(previous, next, onExpired);
    previous = next;
  });
}
