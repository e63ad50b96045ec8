import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';

const isTablet = isTabletOrIpad();

interface Props {
  /** Tablets only. Ignored on phones. */
  paddingVertical?: number;
  children?: ReactNode;
}

/** Body of a dialog, for anything more complex than a plain message. */
export function CenterComponentContainer({ paddingVertical = 20, children }: Props): ReactNode {
  return (
    <View style={[styles.content, { paddingVertical: isTablet ? paddingVertical : getResponsiveValue(20) }]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ content: { flexShrink: 1, paddingHorizontal: 10 } });
