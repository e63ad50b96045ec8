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
  /** Makes a screen reader read the message when the dialog opens. Otherwise it reads only the title. */
  isAlert?: boolean;
}

/** A message too long for the screen scrolls, so that the buttons below it stay in reach. */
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
      ? // On the largest tablets the text needs more than the usual line height.
        { fontSize: MEDIUM_16, lineHeight: Math.max(19, MEDIUM_16 + 2), color: COLOR.PRIMARY_GREY_3 }
      : { fontSize: LARGE_18, lineHeight: getResponsiveValue(20), color: COLOR.PRIMARY_GREY_6 }),
  },
});
