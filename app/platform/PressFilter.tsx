import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';

import { isForGoneLayer } from './latePresses';

const takeLatePress = ({ nativeEvent }: GestureResponderEvent): boolean =>
  isForGoneLayer(nativeEvent.pageX, nativeEvent.pageY);

/**
 * Put this around the whole app. It holds back the second tap of a double tap on a dialog's button: once the dialog has
 * closed, that tap would press whatever lies behind it.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  return (
    <View style={{ flex: 1 }} onStartShouldSetResponderCapture={takeLatePress}>
      {children}
    </View>
  );
}
