import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { noteStyles } from './noteStyles';

/** The label of a field that must be filled in. */
export function HeedwellLabel({ label }: { label: string }): ReactNode {
  return (
    <Text style={noteStyles.label}>
      {label}
      <Text style={styles.star}>*</Text>
    </Text>
  );
}

const styles = StyleSheet.create({ star: { fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.RED_COLOR } });
