import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';

import { isForGoneLayer } from './latePresses';

const takeLatePress = ({ nativeEvent }: GestureResponderEvent): boolean =>
  isForGoneLayer(nativeEvent.pageX, nativeEvent.pageY);

/**
 * Belongs around the whole app. The second tap of a double tap on a dialog's button still means the dialog: what has come
 * to light there doesn't get it.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  return (
    <View style={{ flex: 1 }} onStartShouldSetResponderCapture={takeLatePress}>
      {children}
    </View>
  );
}
