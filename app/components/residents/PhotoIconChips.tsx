import type { ReactNode } from 'react';
import { processColor, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const SIZE = 24;

/** Whether white can't be read on it; a name that is no colour leaves the page's white. */
function isLight(colour: string): boolean {
  const code = processColor(colour);
  if (typeof code !== 'number') return true;
  const [red, green, blue] = [(code >> 16) & 255, (code >> 8) & 255, code & 255];
  return 0.299 * red + 0.587 * green + 0.114 * blue > 140;
}

interface Props {
  /** One a line; its third field is the text, its fourth a colour name. */
  photoIcons: string;
}

/** The short alerts that the office puts beside a resident's picture, such as "F" for a risk of falls. */
export function PhotoIconChips({ photoIcons }: Props): ReactNode {
  return (
    <View style={styles.chips}>
      {photoIcons.split('\r').map((line) => {
        const [, , text = '', name = ''] = line.split('\t');
        const colour = name.toLowerCase();
        return (
          <View key={line} style={[styles.chip, { backgroundColor: colour }]}>
            <Text style={[styles.text, isLight(colour) && { color: COLOR.BLACK_COLOR }]}>{text}</Text>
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
