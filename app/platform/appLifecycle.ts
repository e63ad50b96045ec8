import { AppState, type AppStateStatus } from 'react-native';

/** Calls with the state the app is in now, "active", "inactive" or "background"; answers how to stop listening. */
export function onAppStateChange(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener);
  return () => {
    subscription.remove();
  };
}

export function currentAppState(): AppStateStatus {
  return (AppState.currentState ?? 'active') as AppStateStatus;
}
