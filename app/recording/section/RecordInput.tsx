import { type ReactNode, use } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import { DoseContext, type FieldChain, FrameContext } from './fieldChain';
import { fieldStyles, MAX_FONT_SCALE } from './FieldFrame';

interface Props extends Pick<TextInputProps, 'value' | 'maxLength' | 'placeholder' | 'onBlur' | 'onFocus'> {
  label: string;
  /** Key of the field in `chain`. */
  name: string;
  chain: FieldChain;
  isText?: boolean;
  isLocked?: boolean;
  isFaulty?: boolean;
  /** Shown after the value. */
  unit?: string | undefined;
  onChangeText: (text: string) => void;
}

/** Text field of the record form. "Next" on the keyboard moves the focus to the following one. */
export function RecordInput(props: Props): ReactNode {
  const { label, name, chain, isText = false, isLocked = false, isFaulty = false, unit, ...input } = props;
  const frame = use(FrameContext);
  const dose = use(DoseContext);
  // Screen readers read the name of the dose after the label: from the hint on devices, from its title in the browser.
  const spokenDose = dose && { accessibilityHint: dose.name, 'aria-describedby': dose.titleId };
  const handleSubmit = (): void => chain.next(name);
  return (
    <View style={styles.row}>
      <TextInput
        ref={chain.bind(name, !isLocked, frame)}
        aria-label={label}
        aria-invalid={isFaulty}
        {...spokenDose}
        editable={!isLocked}
        autoCorrect={false}
        keyboardType={isText ? (isIOS ? 'ascii-capable' : 'visible-password') : 'decimal-pad'}
        returnKeyType="next"
        submitBehavior="submit"
        selectTextOnFocus={!isText}
        maxFontSizeMultiplier={MAX_FONT_SCALE}
        style={[fieldStyles.box, styles.input, isLocked && fieldStyles.locked, isFaulty && fieldStyles.faulty]}
        {...input}
        onSubmitEditing={handleSubmit}
      />
      {Boolean(unit) && <Text style={styles.unit}>{unit}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  input: { flex: 1, minWidth: 50 },
  unit: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, color: COLOR.PRIMARY_GREY_6 },
});
