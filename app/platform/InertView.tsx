import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

export interface InertViewProps {
  /** Whether keyboards and screen readers must ignore the content. It may still be drawn. */
  isInert: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Content that waits outside the visible screen until it is needed. */
export function InertView({ isInert, style, children }: InertViewProps): ReactNode {
  return (
    <View aria-hidden={isInert} style={style}>
      {children}
    </View>
  );
}
