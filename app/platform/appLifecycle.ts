import { AppState, type AppStateStatus } from 'react-native';

/** Reports each new state: "active", "inactive" or "background". Returns a function that removes the listener. */
export function onAppStateChange(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener);
  return () => {
    subscription.remove();
  };
}

export function currentAppState(): AppStateStatus {
  return (AppState.currentState ?? 'active') as AppStateStatus;
}
