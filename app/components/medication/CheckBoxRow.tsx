import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';

import { RadioMark } from '../RadioMark';
import { noteStyles } from './noteStyles';

interface Props {
  selectedValue: boolean;
  label: string;
  toggleRadioButton: (label: string) => void;
}

export function CheckBoxRow({ selectedValue, label, toggleRadioButton }: Props): ReactNode {
  return (
    <Pressable role="radio" aria-checked={selectedValue} style={styles.row} onPress={() => toggleRadioButton(label)}>
      <RadioMark isChosen={selectedValue} />
      <Text style={[noteStyles.text, styles.label]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  label: { flexShrink: 1 },
});
