import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { SpokenText } from '../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';

/** Red banner for missing or stale data on the screen. */
export function AlertBanner({ message }: { message: string }): ReactNode {
  return <SpokenText style={styles.banner}>{message}</SpokenText>;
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
