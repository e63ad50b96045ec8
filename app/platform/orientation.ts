import { lockAsync, OrientationLock } from 'expo-screen-orientation';
import { Dimensions } from 'react-native';

import { isWindowLandscape } from './deviceKind';

// Browsers and some tablets can't lock the orientation. Ignore the error, since all screens work in both orientations.
const ignoreRefusal = (): undefined => undefined;

export function lockToPortrait(): void {
  lockAsync(OrientationLock.PORTRAIT_UP).catch(ignoreRefusal);
}

export function onOrientationChange(listener: (orientation: 'landscape' | 'portrait') => void): () => void {
  const subscription = Dimensions.addEventListener('change', () => {
    listener(isWindowLandscape() ? 'landscape' : 'portrait');
  });
  return () => {
    subscription.remove();
  };
}
