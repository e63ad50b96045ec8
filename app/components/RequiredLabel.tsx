import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../shell/constants';

interface Props {
  text: string;
  /** Whether the field is still empty or invalid. */
  isMissing: boolean;
}

/** Label of a field, with a red asterisk until the field has a valid value. */
export function RequiredLabel({ text, isMissing }: Props): ReactNode {
  return (
    <Text style={styles.label}>
      {text}
      {isMissing && <Text style={styles.star}>*</Text>}
    </Text>
  );
}

const styles = StyleSheet.create({
  label: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.PRIMARY_GREY_3 },
  star: { color: COLOR.RED_COLOR },
});
