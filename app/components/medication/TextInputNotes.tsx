import type { ReactNode } from 'react';
import { StyleSheet, TextInput } from 'react-native';

import { COLOR } from '../../shell/constants';
import { scaledSize } from '../../shell/responsiveSize';
import { noteStyles } from './noteStyles';

interface Props {
  value: string;
  onChangeText: (text: string) => void;
  onFocus?: () => void;
  /** Accessibility label of the text field. */
  label?: string;
}

export function TextInputNotes({ value, onChangeText, onFocus, label = 'Note' }: Props): ReactNode {
  return (
    <TextInput
      aria-label={label}
      multiline
      autoCorrect={false}
      value={value}
      style={[noteStyles.text, noteStyles.box, styles.field]}
      onChangeText={onChangeText}
      onFocus={() => onFocus?.()}
    />
  );
}

const styles = StyleSheet.create({
  field: {
    width: '100%',
    height: scaledSize(100),
    borderWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_9,
    textAlignVertical: 'top',
  },
});
