import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';

import { isForGoneLayer } from './latePresses';

const takeLatePress = ({ nativeEvent }: GestureResponderEvent): boolean =>
  isForGoneLayer(nativeEvent.pageX, nativeEvent.pageY);

/**
 * Wraps the whole app. Swallows the second tap of a double tap on a dialog's button, which would otherwise hit whatever
 * is behind the closed dialog.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  return (
    <View style={{ flex: 1 }} onStartShouldSetResponderCapture={takeLatePress}>
      {children}
    </View>
  );
}
