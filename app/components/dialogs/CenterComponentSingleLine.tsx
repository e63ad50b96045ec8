import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

interface Props {
  message?: string;
}

export function CenterComponentSingleLine({ message = '' }: Props): ReactNode {
  return (
    <View style={styles.row}>
      <Text style={styles.message}>{message}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', paddingVertical: 14, paddingHorizontal: 10 },
  message: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    lineHeight: 24,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
});
