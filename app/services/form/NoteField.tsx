import type { ComponentRef, ReactNode, Ref } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';

import { RequiredLabel } from '../../components/RequiredLabel';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

interface Props {
  label: string;
  value: string;
  isRequired: boolean;
  onChangeText: (text: string) => void;
  onFocus?: () => void;
  /** Lets the form focus this field after the last record item. */
  fieldRef?: Ref<ComponentRef<typeof TextInput>>;
}

export function NoteField({ label, value, isRequired, onChangeText, onFocus, fieldRef }: Props): ReactNode {
  const isMissing = isRequired && value.trim() === '';
  return (
    <View style={styles.area}>
      <RequiredLabel text={label} isMissing={isMissing} />
      <TextInput
        ref={fieldRef}
        aria-label={label.replace(/: *$/, '')}
        multiline
        autoCorrect={false}
        value={value}
        style={[styles.field, isMissing && styles.missing]}
        onChangeText={onChangeText}
        onFocus={onFocus}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  area: { gap: 4, paddingVertical: 8 },
  field: {
    height: 90,
    paddingVertical: 4,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.BLACK_COLOR,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 17,
    textAlignVertical: 'top',
    color: COLOR.BLACK_COLOR,
  },
  missing: { borderColor: COLOR.RED_COLOR },
});
