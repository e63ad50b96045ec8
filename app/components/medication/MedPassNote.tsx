import { type ComponentRef, type ReactNode, useRef } from 'react';
import { StyleSheet, TextInput } from 'react-native';

import { cleanTypedText } from '../../shell/typedText';
import { COLOR } from '../../shell/constants';
import { isIOS, isTabletOrIpad } from '../../shell/deviceUtils';
import { noteStyles } from './noteStyles';

type Field = ComponentRef<typeof TextInput>;

interface Props {
  /** Whose note it is, for who can't see the row. */
  label?: string;
  value: string;
  /** At every keystroke: a dose recorded a moment later takes the note with it. */
  onChangeTextHandler: (text: string) => void;
  /** On a list: whether the row is selected, since only then its note can be written. The record form leaves it out. */
  isMedicationChecked?: boolean;
  /** The field stands in a panel that folds. */
  collapsible?: boolean;
  /** Called when the field takes the focus, to bring it into view. */
  scrollTo?: (field: Field) => void;
}

/** The note of a dose on its list, or of the whole pass in the record form. */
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
