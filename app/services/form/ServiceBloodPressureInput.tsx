import { Component, type ComponentRef, createRef, type ReactNode, type RefAttributes } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { RECORD_ITEM_VALIDATION_MESSAGE } from '../../shell/texts/servicesTexts';
import type { FieldColor } from '../record/recordItems';
import { boxStyle, FieldRow } from './FieldRow';

interface Props {
  inputFormHeading: string;
  /** Systolic and diastolic value, such as "120/70". */
  value: string;
  labelColor: FieldColor;
  maxLength?: number | undefined;
  onChangeText: (text: string) => void;
  onEditSubmit: () => void;
}

interface State {
  systolic: string;
  diastolic: string;
  isFocused: boolean;
}

function startOf(value: string): State {
  const [systolic = '', diastolic = ''] = value.split('/');
  return { systolic, diastolic, isFocused: false };
}

/**
 * Separate fields for the systolic and the diastolic value. They hold their own text, because a systolic value alone
 * isn't passed to the form.
 */
export class ServiceBloodPressureInput extends Component<Props, State> {
  override state: State = startOf(this.props.value);

  private readonly diastolicBox = createRef<ComponentRef<typeof TextInput>>();

  private handleFocus = (): void => this.setState({ isFocused: true });
  private handleBlur = (): void => this.setState({ isFocused: false });
  private focusDiastolic = (): void => this.diastolicBox.current?.focus();

  private handleSystolicChange = (systolic: string): void => {
    const { diastolic } = this.state;
    this.setState({ systolic });
    if (diastolic !== '') this.props.onChangeText(`${systolic}/${diastolic}`);
    if (systolic.length > 2) this.focusDiastolic();
  };

  private handleDiastolicChange = (diastolic: string): void => {
    this.setState({ diastolic });
    this.props.onChangeText(`${this.state.systolic}/${diastolic}`);
  };

  private renderBox(label: string, props: TextInputProps & RefAttributes<ComponentRef<typeof TextInput>>): ReactNode {
    const isMissing = this.props.labelColor === 'red';
    return (
      <TextInput
        aria-label={label}
        aria-invalid={isMissing}
        autoCorrect={false}
        keyboardType="decimal-pad"
        returnKeyType="done"
        submitBehavior="submit"
        maxLength={this.props.maxLength}
        style={boxStyle(isMissing)}
        onFocus={this.handleFocus}
        onBlur={this.handleBlur}
        {...props}
      />
    );
  }

  override render(): ReactNode {
    const { inputFormHeading, labelColor, onEditSubmit } = this.props;
    const { systolic, diastolic, isFocused } = this.state;
    return (
      <FieldRow
        label={inputFormHeading}
        isMissing={labelColor === 'red'}
        help={RECORD_ITEM_VALIDATION_MESSAGE.Blood_Pressure_MESSAGE}
        isHelpShown={!isFocused}
        toolTipHt={100}
      >
        {this.renderBox('Systolic', {
          value: systolic,
          onChangeText: this.handleSystolicChange,
          onSubmitEditing: this.focusDiastolic,
        })}
        <Text style={styles.stroke}>/</Text>
        {this.renderBox('Diastolic', {
          ref: this.diastolicBox,
          value: diastolic,
          onChangeText: this.handleDiastolicChange,
          onSubmitEditing: onEditSubmit,
        })}
      </FieldRow>
    );
  }
}

const styles = StyleSheet.create({
  stroke: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 20, color: COLOR.BLACK_COLOR },
});
