import { BackHandler } from 'react-native';

/** The latest listener is called first. By returning true, it keeps the press from the others. */
export function onBackPress(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
  return () => {
    subscription.remove();
  };
}

export function closeApp(): void {
  BackHandler.exitApp();
}
