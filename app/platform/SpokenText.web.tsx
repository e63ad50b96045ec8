import type { ReactNode } from 'react';
import { Text } from 'react-native';

import type { SpokenTextProps } from './SpokenText';

/** The browser tells the screen reader by itself. */
export function SpokenText({ role = 'alert', style, children }: SpokenTextProps): ReactNode {
  return (
    <Text role={role} style={style}>
      {children}
    </Text>
  );
}
