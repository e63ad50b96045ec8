import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

const SIZE = 22;

interface Props {
  /** The badge is hidden if this is empty. */
  text: string;
  color?: string;
  textColor?: string;
}

export function CountBadge({ text, color = '#bee0fc', textColor = '#00518f' }: Props): ReactNode {
  if (text === '') return null;
  return (
    <View style={[styles.badge, { backgroundColor: color }]}>
      <Text maxFontSizeMultiplier={1.3} style={[styles.text, { color: textColor }]}>
        {text}
      </Text>
    </View>
  );
}

/** Shows the number of active allergies. */
export function AllergyBadge({ count }: { count: number }): ReactNode {
  return (
    <CountBadge text={count > 0 ? String(count) : ''} color={COLOR.PRIMARY_ORANGE} textColor={COLOR.BLACK_COLOR} />
  );
}

const styles = StyleSheet.create({
  badge: {
    minWidth: SIZE,
    minHeight: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: SIZE / 2,
  },
  text: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 13 },
});
