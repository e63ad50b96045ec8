import type { ReactNode } from 'react';
import { type DimensionValue, StyleSheet, Text, TextInput, View } from 'react-native';

import { OverlayPopupHeader } from '../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../components/dialogs/RNModal';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isIOS, isTabletOrIpad } from '../shell/deviceUtils';

const isTablet = isTabletOrIpad();

interface Props {
  visible: boolean;
  title: string;
  buttonName: string;
  isDisable: boolean;
  closeChoiceListOtherPopup: () => void;
  onSaveHandler: () => void;
  textHandler: (text: string) => void;
  dialogHeight?: DimensionValue;
  dialogWidth?: DimensionValue;
}

/** The words of a choice that has none of its own. */
export function ChoiceListOtherOption(props: Props): ReactNode {
  return (
    <RNModal
      visible={props.visible}
      dialogWidth={props.dialogWidth}
      dialogHeight={props.dialogHeight}
      isKeyboardAvoidingViewEnable={isIOS}
      onRequestClose={props.closeChoiceListOtherPopup}
    >
      <OverlayPopupHeader
        centerTitle={props.title}
        centerTitleTextColor={COLOR.BLACK_COLOR}
        leftIconColor={COLOR.PRIMARY_GREY_6}
        leftIconTextColor={COLOR.BLACK_COLOR}
        headerBackgroundColor={COLOR.PRIMARY_GREY_F2}
        rightButtonTitle={props.buttonName}
        isActive={props.isDisable}
        closeAction={props.closeChoiceListOtherPopup}
        saveAction={props.onSaveHandler}
      />
      <View style={styles.form}>
        <Text style={styles.label}>Specify</Text>
        {props.visible && (
          <TextInput
            multiline
            autoFocus
            aria-label="Specify"
            style={[styles.label, styles.input]}
            onChangeText={props.textHandler}
          />
        )}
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
    width: '85%',
    height: isTablet ? 46 : 90,
    padding: 8,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
    textAlignVertical: 'top',
  },
});
