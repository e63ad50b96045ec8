import { Dimensions } from 'react-native';

export interface DeviceFacts {
  readonly system: 'android' | 'ios';
  readonly systemVersion: string;
  readonly isIPad: boolean;
  readonly hasNotch: boolean;
  readonly brand: string;
  readonly model: string;
  /** Manufacturer's model identifier, such as "iPhone12,8". */
  readonly modelId: string;
  readonly name: string;
  readonly appVersion: string;
  readonly buildNumber: string;
}

const SHORT_SIDE_OF_A_TABLET = 600;

const startSize = Dimensions.get('window');

/**
 * Whether to use the tablet layout. Only evaluated at startup, so resizing the window later doesn't change the layout.
 */
export const isTabletWindow = Math.min(startSize.width, startSize.height) >= SHORT_SIDE_OF_A_TABLET;

/** Device height in portrait orientation, regardless of how the device was held at startup. */
export const uprightHeight = Math.max(startSize.width, startSize.height);

export function isWindowLandscape(): boolean {
  const { width, height } = Dimensions.get('window');
  return width > height;
}
