import { type ReactNode, useEffect } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';

import { announce } from './announce';

export interface SpokenTextProps {
  /** The role in the browser: an alert interrupts the screen reader, a status waits until it has finished. */
  role?: 'alert' | 'status';
  style?: StyleProp<TextStyle>;
  children: string;
}

/**
 * A text that a screen reader reads out when it appears or changes. A live region isn't enough: iOS has none, and those
 * of Android don't read the text that they start with.
 */
export function SpokenText({ style, children }: SpokenTextProps): ReactNode {
  useEffect(() => {
    if (children !== '') announce(children);
  }, [children]);
  return <Text style={style}>{children}</Text>;
}
