import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, type TextStyle } from 'react-native';

import { SpokenText } from '../../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { getResponsiveValue } from '../../shell/responsiveSize';

const { LARGE_18, MEDIUM_16 } = FONT_STYLE.FONT_SIZE;

interface Props {
  message?: string;
  messageAlign?: TextStyle['textAlign'];
  /** Announces the message to screen readers when the dialog opens. Otherwise they read only the title. */
  isAlert?: boolean;
}

/** Message of a dialog. Scrolls if it is too long for the screen, so the buttons below it stay visible. */
export function CenterComponent({ message = '', messageAlign = 'center', isAlert = false }: Props): ReactNode {
  const Message = isAlert ? SpokenText : Text;
  return (
    <ScrollView style={styles.area} contentContainerStyle={styles.content}>
      <Message style={[styles.message, { textAlign: messageAlign }]}>{message}</Message>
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
