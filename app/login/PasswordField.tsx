import { type ReactNode, type Ref, useState } from 'react';
import { StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';

import { crossedEyeIcon, eyeIcon } from '../components/icons/controlIcons';
import { IconButton } from '../components/IconButton';
import { NO_AUTOFILL } from '../components/noAutofill';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';

interface Props {
  label: string;
  value: string;
  ref?: Ref<TextInputInstance>;
  returnKeyType?: 'next' | 'done';
  onChangeText: (text: string) => void;
  onSubmitEditing?: () => void;
}

export function PasswordField({ label, returnKeyType = 'next', ...field }: Props): ReactNode {
  const [isMasked, setIsMasked] = useState(true);
  return (
    <View style={styles.field}>
      <Text style={styles.label}>{label}</Text>
      <View style={styles.box}>
        <TextInput
          aria-label={label}
          secureTextEntry={isMasked}
          autoCorrect={false}
          autoCapitalize="none"
          {...NO_AUTOFILL}
          submitBehavior="submit"
          returnKeyType={returnKeyType}
          style={styles.input}
          {...field}
        />
        <View style={styles.eye}>
          <IconButton
            label={`${isMasked ? 'Show' : 'Hide'} ${label}`}
            iconName={isMasked ? eyeIcon : crossedEyeIcon}
            size={24}
            onPress={() => setIsMasked(!isMasked)}
          />
        </View>
      </View>
    </View>
  );
}

const text = { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 };

const styles = StyleSheet.create({
  field: { gap: 4 },
  label: { ...text, color: COLOR.PRIMARY_GREY_6 },
  box: { justifyContent: 'center' },
  input: {
    ...text,
    height: 46,
    paddingLeft: 12,
    paddingRight: 46,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    color: COLOR.BLACK_COLOR,
  },
  eye: { position: 'absolute', right: 12 },
});
