import { type ReactNode, useEffect } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';

import { announce } from './announce';

export interface SpokenTextProps {
  /** ARIA role in the browser: an alert interrupts the screen reader, a status waits until it has finished. */
  role?: 'alert' | 'status';
  style?: StyleProp<TextStyle>;
  children: string;
}

/**
 * Text that screen readers announce when it appears or changes. A live region isn't enough: iOS has none, and Android
 * doesn't announce its initial text.
 */
export function SpokenText({ style, children }: SpokenTextProps): ReactNode {
  useEffect(() => {
    if (children !== '') announce(children);
  }, [children]);
  return <Text style={style}>{children}</Text>;
}
