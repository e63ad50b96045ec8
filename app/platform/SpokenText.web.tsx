import type { ReactNode } from 'react';
import { Text } from 'react-native';

import type { SpokenTextProps } from './SpokenText';

/** In the browser, the role is enough to have the text announced. */
export function SpokenText({ role = 'alert', style, children }: SpokenTextProps): ReactNode {
  return (
    <Text role={role} style={style}>
      {children}
    </Text>
  );
}
