import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { noteStyles } from './noteStyles';

/** Label of a required field. */
export function HeedwellLabel({ label }: { label: string }): ReactNode {
  return (
    <Text style={noteStyles.label}>
      {label}
      <Text style={styles.star}>*</Text>
    </Text>
  );
}

const styles = StyleSheet.create({ star: { fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.RED_COLOR } });
