import { currentAppState, onAppStateChange } from '../platform/appLifecycle';
import { isShowLogin, logLastLoginTime } from './restCalls';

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
