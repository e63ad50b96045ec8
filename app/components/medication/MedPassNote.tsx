import { type ComponentRef, type ReactNode, useRef } from 'react';
import { StyleSheet, TextInput } from 'react-native';

import { cleanTypedText } from '../../shell/typedText';
import { COLOR } from '../../shell/constants';
import { isIOS, isTabletOrIpad } from '../../shell/deviceUtils';
import { noteStyles } from './noteStyles';

type Field = ComponentRef<typeof TextInput>;

interface Props {
  /** Which medication the note is for, for screen readers. */
  label?: string;
  value: string;
  /** Called at every keystroke, so that a dose recorded right after typing includes the whole note. */
  onChangeTextHandler: (text: string) => void;
  /** On a list: whether the row is selected. Only then can the note be edited. The record form leaves this out. */
  isMedicationChecked?: boolean;
  /** Whether the field is in a panel that can be closed. */
  collapsible?: boolean;
  /** Called when the field gets the focus, to scroll it into view. */
  scrollTo?: (field: Field) => void;
}

/** The field for a note: about one dose on a list, or about the whole medication pass in the record form. */
export function MedPassNote({
  label = 'Note',
  value,
  onChangeTextHandler,
  isMedicationChecked,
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
