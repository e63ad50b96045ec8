import * as Application from 'expo-application';
import * as Device from 'expo-device';
import { getCalendars } from 'expo-localization';
import { Platform, StatusBar } from 'react-native';
import { initialWindowMetrics } from 'react-native-safe-area-context';

import type { DeviceFacts } from './deviceKind';

const isIOS = Platform.OS === 'ios';

export const deviceFacts: DeviceFacts = {
  system: isIOS ? 'ios' : 'android',
  systemVersion: String(Platform.Version),
  isIPad: Platform.OS === 'ios' && Platform.isPad,
  hasNotch: isIOS && (initialWindowMetrics?.insets.top ?? 0) > 20,
  brand: Device.brand ?? '',
  model: Device.modelName ?? '',
  modelId: isIOS ? (Device.modelId ?? '') : (Device.designName ?? ''),
  name: Device.deviceName ?? '',
  appVersion: Application.nativeApplicationVersion ?? '',
  buildNumber: Application.nativeBuildVersion ?? '',
};

/** Returns the status bar's height: as reported by Android, or the top inset of the safe area on iOS. */
export function statusBarHeight(): number {
  return StatusBar.currentHeight ?? initialWindowMetrics?.insets.top ?? 0;
}

export function uses24HourClock(): boolean {
  return getCalendars()[0].uses24hourClock ?? false;
}

export async function uniqueDeviceId(): Promise<string> {
  if (isIOS) return (await Application.getIosIdForVendorAsync()) ?? '';
  return Application.getAndroidId();
}
