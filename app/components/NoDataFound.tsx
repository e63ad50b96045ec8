import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

const isTablet = isTabletOrIpad();
const { XL_20, XXL_22 } = FONT_STYLE.FONT_SIZE;

interface Props {
  message: string;
}

/** Placeholder for an empty list. */
export function NoDataFound({ message }: Props): ReactNode {
  return (
    <View style={styles.area}>
      <Text style={styles.message}>{isTablet ? ` ${message}` : message}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  area: {
    alignItems: 'center',
    justifyContent: 'center',
    ...(isTablet ? { height: 100 } : { flex: 1, paddingVertical: 15, paddingHorizontal: 5 }),
  },
  message: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: isTablet ? XXL_22 : XL_20,
    textAlign: 'center',
    // Lightest gray that is still readable on white.
    color: '#757575',
  },
});
