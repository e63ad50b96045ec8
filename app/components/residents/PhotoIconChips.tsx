import type { ReactNode } from 'react';
import { processColor, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const SIZE = 24;

/** Whether white text is hard to read on this color. An unknown color name leaves the chip white. */
function isLight(chipColor: string): boolean {
  const code = processColor(chipColor);
  if (typeof code !== 'number') return true;
  const [red, green, blue] = [(code >> 16) & 255, (code >> 8) & 255, code & 255];
  return 0.299 * red + 0.587 * green + 0.114 * blue > 140;
}

interface Props {
  /** One icon per line, its fields separated by tabs. The third field is the text, the fourth a color name. */
  photoIcons: string;
}

/** The short alerts that the office puts beside a resident's picture, such as "F" for a risk of falls. */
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
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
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
