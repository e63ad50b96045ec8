import { Dimensions } from 'react-native';

export interface DeviceFacts {
  readonly system: 'android' | 'ios';
  readonly systemVersion: string;
  readonly isIPad: boolean;
  readonly hasNotch: boolean;
  readonly brand: string;
  readonly model: string;
  /** The maker's identifier of the model, such as "iPhone12,8". */
  readonly modelId: string;
  readonly name: string;
  readonly appVersion: string;
  readonly buildNumber: string;
}

const SHORT_SIDE_OF_A_TABLET = 600;

const startSize = Dimensions.get('window');

/** Decided once: a window that is made smaller later does not change its layout. */
export const isTabletWindow = Math.min(startSize.width, startSize.height) >= SHORT_SIDE_OF_A_TABLET;

/** The device's height in portrait orientation, however it was held at the start. */
export const uprightHeight = Math.max(startSize.width, startSize.height);

export function isWindowLandscape(): boolean {
  const { width, height } = Dimensions.get('window');
  return width > height;
}
