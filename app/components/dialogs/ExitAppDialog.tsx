import { Component, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { closeApp } from '../../platform/backButton';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { EXIT_CONFIRM_DIALOG_MESSAGES } from '../../shell/texts/loginTexts';
import { DialogButton } from './DialogButton';
import { ModalLayer } from './ModalLayer';
import { TopComponent } from './TopComponent';

interface Props {
  isVisible: boolean;
  alertMessage: string;
  onRequestClose: () => void;
  /** Called for "Yes". Closes the app by default. */
  callBackHandler?: () => void;
}

export class ExitAppDialog extends Component<Props> {
  private handleNoPress = (): void => {
    this.props.onRequestClose();
  };

  /** Hides the dialog first. The app may only move to the background, and would still show it when the user returns. */
  private handleYesPress = (): void => {
    const { onRequestClose, callBackHandler = closeApp } = this.props;
    onRequestClose();
    callBackHandler();
  };

  override render(): ReactNode {
    const { DIALOG_TITLE, CANCEL_BUTTON_TEXT, OKAY_BUTTON_TEXT } = EXIT_CONFIRM_DIALOG_MESSAGES;
    return (
      <ModalLayer isVisible={this.props.isVisible} onRequestClose={this.handleNoPress}>
        <View style={styles.box}>
          <TopComponent title={DIALOG_TITLE} />
          <ScrollView style={styles.scroll}>
            <Text style={styles.message}>{this.props.alertMessage}</Text>
          </ScrollView>
          <View style={styles.buttons}>
            <View style={styles.button}>
              <DialogButton
                title={CANCEL_BUTTON_TEXT}
                height={40}
                action={this.handleNoPress}
                faceStyle={styles.no}
                titleStyle={styles.noTitle}
              />
            </View>
            <View style={styles.button}>
              <DialogButton
                height={40}
                title={OKAY_BUTTON_TEXT}
                action={this.handleYesPress}
                isFilled
                titleStyle={styles.title}
              />
            </View>
          </View>
        </View>
      </ModalLayer>
    );
  }
}

const styles = StyleSheet.create({
  box: {
    width: 350,
    maxWidth: '96%',
    maxHeight: '96%',
    minHeight: 200,
    paddingTop: 10,
    paddingBottom: 28,
    paddingHorizontal: 12,
    borderRadius: 5,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  scroll: { marginVertical: 12 },
  message: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 18,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
  buttons: { flexDirection: 'row', gap: 20 },
  button: { flex: 1 },
  no: { borderColor: COLOR.PRIMARY_GREY_9 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
  noTitle: { fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.BLACK_COLOR },
});
