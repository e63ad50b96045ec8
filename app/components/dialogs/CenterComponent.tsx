import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, type TextStyle } from 'react-native';

import { SpokenText } from '../../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';

const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

interface Props {
  message?: string;
  messageAlign?: TextStyle['textAlign'];
}

/**
 * Message of a dialog. Scrolls if it is too long for the screen, so the buttons below it stay visible. Announced when
 * the dialog opens, because screen readers would otherwise read only the title and the first button.
 */
export function CenterComponent({ message = '', messageAlign = 'center' }: Props): ReactNode {
  return (
    <ScrollView style={styles.area} contentContainerStyle={styles.content}>
      <SpokenText style={[styles.message, { textAlign: messageAlign }]}>{message}</SpokenText>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  area: { flexGrow: 0 },
  content: { paddingVertical: 14, paddingHorizontal: 10 },
  message: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    ...(isTabletOrIpad()
      ? // On the largest tablets, the text needs a taller line height.
        { fontSize: MEDIUM_16, lineHeight: Math.max(19, MEDIUM_16 + 2), color: COLOR.PRIMARY_GREY_3 }
      : { fontSize: LARGE_18, lineHeight: getResponsiveValue(20), color: COLOR.PRIMARY_GREY_6 }),
  },
});
