import { type ReactNode, use } from 'react';
import { View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { deviceHasNotch, isTabletOrIpad } from '../../shell/deviceUtils';

const PHONE_HEIGHT = deviceHasNotch() ? 30 : 0;
const HEIGHT = isTabletOrIpad() ? 10 : PHONE_HEIGHT;

/** Spacer above a search bar to keep it clear of the status bar and the camera. */
export function SearchBarStrip(): ReactNode {
  const top = use(SafeAreaInsetsContext)?.top ?? 0;
  return <View style={{ height: Math.max(HEIGHT, top), backgroundColor: '#e6e6e6' }} />;
}
