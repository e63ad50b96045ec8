import type { ReactNode } from 'react';
import { processColor, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const SIZE = 24;

/** Whether a color is too light for white text. True for unknown color names because they leave the chip white. */
function isLight(chipColor: string): boolean {
  const code = processColor(chipColor);
  if (typeof code !== 'number') return true;
  const [red, green, blue] = [(code >> 16) & 255, (code >> 8) & 255, code & 255];
  return 0.299 * red + 0.587 * green + 0.114 * blue > 140;
}

interface Props {
  /** One icon per line, with tab-separated fields. The third field is the text, the fourth a color name. */
  photoIcons: string;
}

/** Short alerts that the office adds next to a resident's picture, such as "F" for a fall risk. */
export function PhotoIconChips({ photoIcons }: Props): ReactNode {
  return (
    <View style={styles.chips}>
      {photoIcons.split('\r').map((line) => {
        const [, , text = '', name = ''] = line.split('\t');
        const chipColor = name.toLowerCase();
        return (
          <View key={line} style={[styles.chip, { backgroundColor: chipColor }]}>
            <Text style={[styles.text, isLight(chipColor) && { color: COLOR.BLACK_COLOR }]}>{text}</Text>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 6 },
  chip: {
    minWidth: SIZE,
    minHeight: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 5,
    borderRadius: SIZE / 2,
  },
  text: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.SMALL_14, color: COLOR.PRIMARY_WHITE },
});
