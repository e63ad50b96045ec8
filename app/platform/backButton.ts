import { BackHandler } from 'react-native';

/** Adds a listener for the back button. The latest one is called first. If it returns true, the others are skipped. */
export function onBackPress(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
  return () => {
    subscription.remove();
  };
}

export function closeApp(): void {
  BackHandler.exitApp();
}
