import { type ComponentRef, type ReactNode, useRef } from 'react';
import { StyleSheet, TextInput } from 'react-native';

import { cleanTypedText } from '../../shell/typedText';
import { COLOR } from '../../shell/constants';
import { isIOS, isTabletOrIpad } from '../../shell/deviceUtils';
import { noteStyles } from './noteStyles';

type Field = ComponentRef<typeof TextInput>;

interface Props {
  /** Accessibility label that names the medication. */
  label?: string;
  value: string;
  /** Called on every keystroke, not on blur, so a dose recorded right after typing includes the whole note. */
  onChangeTextHandler: (text: string) => void;
  /** Whether the note's row in a list is selected. If not, the note is read-only. Omit this in the record form. */
  isMedicationChecked?: boolean;
  placeholder?: string | undefined;
  /** Whether the field is in a collapsible panel, which needs less space above it. */
  collapsible?: boolean;
  /** Called on focus, to scroll the field into view. */
  scrollTo?: (field: Field) => void;
}

/** Note field, used for a single dose in a list and for the whole medication pass in the record form. */
export function MedPassNote({
  label = 'Note',
  value,
  onChangeTextHandler,
  isMedicationChecked,
  placeholder,
  collapsible = false,
  scrollTo,
}: Props): ReactNode {
  const fieldRef = useRef<Field>(null);
  const isOnList = isMedicationChecked !== undefined;
  return (
    <TextInput
      ref={fieldRef}
      aria-label={label}
      multiline
      autoCorrect={false}
      spellCheck={false}
      keyboardType={isIOS ? 'ascii-capable' : 'visible-password'}
      maxLength={isOnList ? 255 : 1000}
      editable={isMedicationChecked ?? true}
      placeholder={placeholder}
      placeholderTextColor={COLOR.PRIMARY_GREY_6}
      value={value}
      style={[
        noteStyles.text,
        noteStyles.box,
        styles.field,
        isOnList ? styles.onList : styles.inForm,
        isMedicationChecked === false && styles.locked,
        { marginTop: collapsible ? 3 : 10 },
      ]}
      onChangeText={(text) => onChangeTextHandler(cleanTypedText(text))}
      onFocus={() => fieldRef.current && scrollTo?.(fieldRef.current)}
    />
  );
}

const styles = StyleSheet.create({
  field: {
    borderWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
    textAlignVertical: 'top',
  },
  onList: { width: isTabletOrIpad() ? 160 : '100%', height: 95 },
  inForm: { width: '95%', height: 70 },
  locked: { backgroundColor: 'rgba(240, 240, 240, 1)' },
});
