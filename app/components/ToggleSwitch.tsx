import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';

const KNOB = 20;

interface Props {
  label: string;
  isToggled: boolean;
  onToggle: () => void;
}

export function ToggleSwitch({ label, isToggled, onToggle }: Props): ReactNode {
  return (
    <Pressable role="switch" aria-checked={isToggled} style={styles.area} onPress={onToggle}>
      <View style={[styles.track, isToggled && styles.on]}>
        <View style={styles.knob} />
      </View>
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44 },
  track: {
    flexDirection: 'row',
    width: 2 * KNOB + 4,
    padding: 2,
    borderRadius: KNOB,
    backgroundColor: COLOR.PRIMARY_GREY_9,
  },
  on: { justifyContent: 'flex-end', backgroundColor: COLOR.PRIMARY_BLUE },
  knob: { width: KNOB, height: KNOB, borderRadius: KNOB / 2, backgroundColor: COLOR.PRIMARY_WHITE },
  label: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
});
