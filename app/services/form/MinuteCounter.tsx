import type { ComponentRef, ReactNode, Ref } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';

import { IconButton } from '../../components/IconButton';
import { AppIcons } from '../../components/icons/appIcons';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

export const MOST_MINUTES = 999;

/** Whether a minutes field accepts the text. It may only contain digits, or be empty. */
export function isMinutesText(text: string): boolean {
  return /^\d*$/.test(text);
}

interface Props {
  label: string;
  /** Current text of the field. */
  text: string;
  isMinusDisabled: boolean;
  isPlusDisabled: boolean;
  onMinusPress: () => void;
  onPlusPress: () => void;
  onChangeText: (text: string) => void;
  onFocus?: () => void;
  onBlur?: () => void;
  fieldRef?: Ref<ComponentRef<typeof TextInput>>;
}

/** Minutes field with minus and plus buttons. The parent holds the value and enforces its limits. */
export function MinuteCounter(props: Props): ReactNode {
  const { label, text, isMinusDisabled, isPlusDisabled, onMinusPress, onPlusPress } = props;
  return (
    <View style={styles.row}>
      <IconButton
        label="Less"
        iconName={AppIcons.minusIconXMLData}
        size={25}
        isDisabled={isMinusDisabled}
        style={isMinusDisabled && styles.disabled}
        onPress={onMinusPress}
      />
      <TextInput
        ref={props.fieldRef}
        aria-label={label}
        keyboardType="number-pad"
        maxLength={3}
        selectTextOnFocus
        value={text}
        style={styles.field}
        onChangeText={props.onChangeText}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
      />
      <IconButton
        label="More"
        iconName={AppIcons.plusIconXMLData}
        size={25}
        isDisabled={isPlusDisabled}
        style={isPlusDisabled && styles.disabled}
        onPress={onPlusPress}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    width: 122,
    height: 42,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 6,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
  },
  field: {
    width: 46,
    height: '100%',
    padding: 0,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 17,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
  disabled: { opacity: 0.5 },
});
