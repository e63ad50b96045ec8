import type { ReactNode } from 'react';
import { type GestureResponderEvent, Keyboard, TextInput, View } from 'react-native';

import { forgetField, isForGoneLayer, isForMovedField } from './latePresses';

function takeLatePress({ nativeEvent: { pageX, pageY }, target }: GestureResponderEvent): boolean {
  const focused = TextInput.State.currentlyFocusedInput();
  const isForField = isForMovedField(pageX, pageY, target, focused, Keyboard.isVisible());
  return isForGoneLayer(pageX, pageY) || isForField;
}

/** Notices typing in any text field. Spread into the `View`, because its types don't include this prop. */
const TYPING = { onChangeCapture: forgetField };

/**
 * Wraps the whole app. Swallows the second tap of a double tap on a dialog's button or a text field, which would
 * otherwise hit whatever is there after the dialog has closed or the keyboard has moved the field.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  return (
    <View {...TYPING} style={{ flex: 1 }} onStartShouldSetResponderCapture={takeLatePress}>
      {children}
    </View>
  );
}
