import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { COLOR } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

interface Props {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Frames its content on tablets; phones have no room for a frame. */
export function Card({ style, children }: Props): ReactNode {
  return <View style={[isTabletOrIpad() && styles.card, style]}>{children}</View>;
}

const styles = StyleSheet.create({
  card: {
    marginVertical: 6,
    marginHorizontal: 12,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
});
