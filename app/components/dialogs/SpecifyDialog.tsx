import type { ReactNode } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isIOS, isTabletOrIpad } from '../../shell/deviceUtils';
import { OverlayPopupHeader } from './OverlayPopupHeader';
import { popupWidth } from './popupWidth';
import { RNModal } from './RNModal';

const isTablet = isTabletOrIpad();

interface Props {
  isVisible: boolean;
  title: string;
  words: string;
  onType: (words: string) => void;
  onApply: () => void;
  onClose: () => void;
}

/** Asks for details when the selected choice, such as "Other", isn't specific enough. */
export function SpecifyDialog({ isVisible, title, words, onType, onApply, onClose }: Props): ReactNode {
  return (
    <RNModal
      visible={isVisible}
      dialogWidth={popupWidth(500)}
      dialogHeight={isTablet ? 200 : 250}
      isKeyboardAvoidingViewEnable={isIOS}
      onRequestClose={onClose}
    >
      <OverlayPopupHeader
        centerTitle={title}
        centerTitleTextColor={COLOR.BLACK_COLOR}
        leftIconColor={COLOR.PRIMARY_GREY_6}
        leftIconTextColor={COLOR.BLACK_COLOR}
        headerBackgroundColor={COLOR.PRIMARY_GREY_F2}
        rightButtonTitle="Apply"
        isActive={words.trim() === ''}
        closeAction={onClose}
        saveAction={onApply}
      />
      <View style={styles.form}>
        <Text style={styles.label}>Specify</Text>
        <TextInput
          multiline
          autoFocus
          aria-label="Specify"
          value={words}
          style={[styles.label, styles.input]}
          onChangeText={onType}
        />
      </View>
    </RNModal>
  );
}

const styles = StyleSheet.create({
  form: { padding: 16, gap: 10, ...(isTablet && { flexDirection: 'row', alignItems: 'center' }) },
  label: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  input: {
    flexShrink: 1,
    width: isTablet ? '85%' : '100%',
    height: isTablet ? 46 : 90,
    padding: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    textAlignVertical: 'top',
  },
});
