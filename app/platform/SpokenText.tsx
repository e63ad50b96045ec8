import { type ReactNode, useEffect } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';

import { announce } from './announce';

export interface SpokenTextProps {
  /** Of the browser's text: an alert interrupts what is being read, a status waits for its end. */
  role?: 'alert' | 'status';
  style?: StyleProp<TextStyle>;
  children: string;
}

/**
 * A text that a screen reader says as soon as it shows or changes. iOS has no live regions, and those of Android keep
 * silent about the text that they come with.
 */
export function SpokenText({ style, children }: SpokenTextProps): ReactNode {
  useEffect(() => {
    if (children !== '') announce(children);
  }, [children]);
  return <Text style={style}>{children}</Text>;
}
