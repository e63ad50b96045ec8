import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { SvgIconView } from '../SvgIconView';
import { PAIN_FACES } from './painFaces';

const FACE_SIZE = isTabletOrIpad() ? 50 : 45;
/** Caps the device's font scaling so "Moderate" fits under its face on phones. */
const MAX_FONT_SCALE = 1.2;

/** Faces of the legend, each with its number on the 0-5 scale and on the 0-10 scale. */
const STEPS = [
  { icon: PAIN_FACES.no_pain, label: 'No Pain', toFive: '0', toTen: '0' },
  { icon: PAIN_FACES.mild, label: 'Mild', toFive: '1', toTen: '1-2' },
  { icon: PAIN_FACES.moderate, label: 'Moderate', toFive: '2', toTen: '3-4' },
  { icon: PAIN_FACES.severe, label: 'Severe', toFive: '3', toTen: '5-6' },
  { icon: PAIN_FACES.very_severe, label: 'Very Severe', toFive: '4', toTen: '7-8' },
  { icon: PAIN_FACES.worst_possible, label: 'Worst Possible', toFive: '5', toTen: '9-10' },
] as const;

interface Props {
  /** The community's `EMAR_PainScale`: 10 for the 0-10 scale, anything else for the 0-5 scale. */
  size: number | string | null | undefined;
}

/** Legend that explains the numbers of the pain scale. */
export function PainScale({ size }: Props): ReactNode {
  return (
    <View style={styles.row}>
      {STEPS.map(({ icon, label, toFive, toTen }) => (
        <View key={label} style={styles.step}>
          <SvgIconView iconName={icon} moreSize={FACE_SIZE} />
          <Text maxFontSizeMultiplier={MAX_FONT_SCALE} style={[styles.text, styles.number]}>
            {Number(size) === 10 ? toTen : toFive}
          </Text>
          <Text maxFontSizeMultiplier={MAX_FONT_SCALE} style={styles.text}>
            {label}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingVertical: 16 },
  step: { flex: 1, alignItems: 'center', gap: 4 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: isTabletOrIpad() ? FONT_STYLE.FONT_SIZE.MEDIUM_16 : FONT_STYLE.FONT_SIZE.MINI_12,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  number: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
});
