import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

export interface InertViewProps {
  /** Whether to hide the content from keyboard focus and screen readers. It is still rendered. */
  isInert: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Wraps content that is kept off-screen until it is needed. */
export function InertView({ isInert, style, children }: InertViewProps): ReactNode {
  return (
    // If this view were collapsable, React Native would only create it once it is inert, and then move all its content
    // into it. On Android, that closes any open dialog inside.
    <View collapsable={false} aria-hidden={isInert} style={style}>
      {children}
    </View>
  );
}
