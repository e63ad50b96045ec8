import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { COLOR } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

interface Props {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Adds a frame around its content on tablets. Phones have no room for one. */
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
