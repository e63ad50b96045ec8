import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { FONT_STYLE } from '../../shell/constants';
import { residentInfoStyles } from './residentInfoStyles';

interface Props {
  /** Heading above the rows. Omit it on the Services screens, which have their own. */
  heading?: string;
  rows: readonly ReactNode[];
  isBulleted?: boolean;
}

/** Lists facts about a resident, one row per entry. */
export function ResidentRows({ heading, rows, isBulleted = true }: Props): ReactNode {
  return (
    <View style={heading !== undefined && residentInfoStyles.section}>
      {heading !== undefined && (
        <Text role="heading" style={residentInfoStyles.heading}>
          {heading}
        </Text>
      )}
      <ScrollView role="list" bounces={false} persistentScrollbar>
        {Object.entries(rows).map(([position, row]) => (
          <View key={position} role="listitem" style={styles.row}>
            {isBulleted && <View style={styles.bullet} />}
            <Text style={residentInfoStyles.text}>{row}</Text>
          </View>
        ))}
      </ScrollView>
    </View>
  );
}

const BULLET = 6;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingVertical: 2 },
  bullet: {
    width: BULLET,
    height: BULLET,
    marginTop: FONT_STYLE.FONT_SIZE.MEDIUM_16 / 2,
    marginRight: 8,
    borderRadius: BULLET / 2,
    backgroundColor: '#808080',
  },
});
