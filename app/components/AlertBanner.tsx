import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';

/** Stands above a list that can't be trusted. */
export function AlertBanner({ message }: { message: string }): ReactNode {
  return (
    <Text role="alert" style={styles.banner}>
      {message}
    </Text>
  );
}

const styles = StyleSheet.create({
  banner: {
    padding: 12,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    textAlign: 'center',
    color: COLOR.PRIMARY_WHITE,
    backgroundColor: COLOR.MONZA_RED,
  },
});
