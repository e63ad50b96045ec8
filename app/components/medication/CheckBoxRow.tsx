import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { COLOR } from '../../shell/constants';
import { noteStyles } from './noteStyles';

interface Props {
  selectedValue: boolean;
  label: string;
  toggleRadioButton: (label: string) => void;
}

export function CheckBoxRow({ selectedValue, label, toggleRadioButton }: Props): ReactNode {
  return (
    <Pressable role="radio" aria-checked={selectedValue} style={styles.row} onPress={() => toggleRadioButton(label)}>
      <View style={styles.circle}>{selectedValue && <View style={styles.dot} />}</View>
      <Text style={[noteStyles.text, styles.label]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  circle: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 11,
    borderColor: COLOR.PRIMARY_BLUE,
  },
  dot: { width: 12, height: 12, borderRadius: 6, backgroundColor: COLOR.PRIMARY_BLUE },
  label: { flexShrink: 1 },
});
