import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';

interface Props {
  label: string;
  /** If the value is empty, the row is hidden. */
  value: ReactNode;
}

/** Read-only row with a label and a value, such as "Location". */
export function InfoRow({ label, value }: Props): ReactNode {
  if (value === undefined || value === null || value === '') return null;
  return (
    <View style={styles.row}>
      <Text style={styles.label}>{label}</Text>
      <Text style={styles.value}>{value}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // With a large font, the value wraps below the label.
  row: { flexDirection: 'row', flexWrap: 'wrap', paddingVertical: 4 },
  label: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 17,
    color: COLOR.PRIMARY_GREY_6,
    ...(isTabletOrIpad() && { width: '25%' }),
  },
  value: { flex: 1, minWidth: 125, fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 17, color: COLOR.BLACK_COLOR },
});
