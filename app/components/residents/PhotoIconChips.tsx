import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';

const SIZE = 24;
const LIGHT_COLOURS = ['Yellow', 'Aqua', 'Lime'];

interface Props {
  /** One a line; its third field is the text, its fourth a colour name. */
  photoIcons: string;
}

/** The short alerts that the office puts beside a resident's picture, such as "F" for a risk of falls. */
export function PhotoIconChips({ photoIcons }: Props): ReactNode {
  return (
    <View style={styles.chips}>
      {photoIcons.split('\r').map((line) => {
        const [, , text = '', colour = ''] = line.split('\t');
        return (
          <View key={line} style={[styles.chip, { backgroundColor: colour.toLowerCase() }]}>
            <Text style={[styles.text, LIGHT_COLOURS.includes(colour) && { color: COLOR.BLACK_COLOR }]}>{text}</Text>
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
