import { Picker } from '@react-native-picker/picker';
import { Component, type ReactNode } from 'react';
import { Platform, StyleSheet, View } from 'react-native';

import { DialogHeader } from '../../components/dialogs/DialogHeader';
import { ModalLayer } from '../../components/dialogs/ModalLayer';
import { TwoButtons } from '../../components/dialogs/TwoButtons';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import type { WheelOption } from './wheelOptions';

interface Props {
  title: string;
  options: readonly WheelOption[];
  /** Index of the initially selected option. */
  startIndex: number;
  onConfirm: (option: WheelOption) => void;
  onCancel: () => void;
}

interface State {
  index: number;
}

/** Wheel for selecting one of many options. Mount it only while it is open. */
export class WheelPicker extends Component<Props, State> {
  override state: State = { index: this.props.startIndex };

  private handleValueChange = (_value: number, index: number): void => {
    this.setState({ index });
  };

  private handleConfirmPress = (): void => {
    const option = this.props.options[this.state.index];
    if (option) this.props.onConfirm(option);
  };

  override render(): ReactNode {
    const { title, options, onCancel } = this.props;
    const { index } = this.state;
    // On Android, screen readers announce this label instead of the selected option, so include the option in it.
    const name = Platform.OS === 'android' ? `${title}: ${options[index]?.value ?? ''}` : title;
    return (
      <ModalLayer isVisible onRequestClose={onCancel}>
        <View style={styles.box}>
          <DialogHeader title={title} titleLines={1} sideWidth={0} style={styles.header} titleStyle={styles.title} />
          <Picker<number>
            accessibilityLabel={name}
            selectedValue={index}
            style={styles.wheel}
            onValueChange={this.handleValueChange}
          >
            {options.map((option, position) => (
              <Picker.Item key={option.key} label={option.value} value={position} />
            ))}
          </Picker>
          <TwoButtons
            title1="Cancel"
            title2="OK"
            filled="second"
            spacerWidth={16}
            minWidth={110}
            action1={onCancel}
            action2={this.handleConfirmPress}
          />
        </View>
      </ModalLayer>
    );
  }
}

const styles = StyleSheet.create({
  box: {
    width: 420,
    maxWidth: '90%',
    paddingBottom: 8,
    borderRadius: 5,
    overflow: 'hidden',
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  header: { minHeight: 50, backgroundColor: COLOR.BACKGROUND_COLOR },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 18, color: COLOR.PRIMARY_WHITE },
  wheel: { minHeight: 50, margin: 16, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.BLACK_COLOR },
});
