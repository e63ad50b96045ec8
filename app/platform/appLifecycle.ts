import { AppState, type AppStateStatus } from 'react-native';

/** Calls the listener with each new state: "active", "inactive" or "background". Returns a function that removes it. */
export function onAppStateChange(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener);
  return () => {
    subscription.remove();
  };
}

export function currentAppState(): AppStateStatus {
  return (AppState.currentState ?? 'active') as AppStateStatus;
}
