import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { Layer } from '../platform/Layer';
import { SpokenText } from '../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE } from './constants';
import { isTabletOrIpad } from './deviceUtils';

interface Props {
  isVisible: boolean;
  alertTitle?: string;
  alertMessage: string;
  onRequestClose: () => void;
  callBackHandler?: () => void;
}

/** Message dialog with a single button. The parent must hide it in `onRequestClose`. */
export class AlertModal extends Component<Props> {
  private handleOkPress = (): void => {
    this.props.onRequestClose();
    this.props.callBackHandler?.();
  };

  override render(): ReactNode {
    const { isVisible, alertTitle = 'Alert', alertMessage, onRequestClose } = this.props;
    return (
      <Layer isVisible={isVisible} aria-label={alertTitle} onRequestClose={onRequestClose}>
        <View style={styles.backdrop}>
          <View style={styles.box}>
            <Text style={styles.title}>{alertTitle}</Text>
            <SpokenText style={styles.message}>{alertMessage}</SpokenText>
            <Pressable role="button" style={styles.button} onPress={this.handleOkPress}>
              <Text style={styles.buttonText}>Ok</Text>
            </Pressable>
          </View>
        </View>
      </Layer>
    );
  }
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#00000077' },
  box: {
    width: isTabletOrIpad() ? 400 : '85%',
    borderRadius: 5,
    paddingTop: 10,
    alignItems: 'center',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  title: {
    minHeight: 30,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: 18,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
  message: {
    marginTop: 10,
    marginHorizontal: 15,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 16,
    textAlign: 'center',
    color: COLOR.BLACK_COLOR,
  },
  button: {
    marginVertical: 14,
    paddingVertical: 8,
    paddingHorizontal: 50,
    borderRadius: 5,
    backgroundColor: COLOR.ACCENT_COLOR,
  },
  buttonText: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 18, color: COLOR.PRIMARY_WHITE },
});
