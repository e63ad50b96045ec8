import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

export interface InertViewProps {
  /** Can be neither used nor read, though it may still be drawn. */
  isInert: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Content that lies beside the screen until it is called for. */
export function InertView({ isInert, style, children }: InertViewProps): ReactNode {
  return (
    <View aria-hidden={isInert} style={style}>
      {children}
    </View>
  );
}
