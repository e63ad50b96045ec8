import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, type TextStyle } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';

const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

interface Props {
  message?: string;
  messageAlign?: TextStyle['textAlign'];
}

/** A message too long for the screen scrolls, so that the buttons below it stay in reach. */
export function CenterComponent({ message = '', messageAlign = 'center' }: Props): ReactNode {
  return (
    <ScrollView style={styles.area} contentContainerStyle={styles.content}>
      <Text style={[styles.message, { textAlign: messageAlign }]}>{message}</Text>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  area: { flexGrow: 0 },
  content: { paddingVertical: 14, paddingHorizontal: 10 },
  message: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    ...(isTabletOrIpad()
      ? // On the largest tablets the text outgrows its usual line.
        { fontSize: MEDIUM_16, lineHeight: Math.max(19, MEDIUM_16 + 2), color: COLOR.PRIMARY_GREY_3 }
      : { fontSize: LARGE_18, lineHeight: getResponsiveValue(20), color: COLOR.PRIMARY_GREY_6 }),
  },
});
