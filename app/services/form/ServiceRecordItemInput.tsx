import { Component, type ComponentRef, type ReactNode, type Ref } from 'react';
import { TextInput, type TextInputProps } from 'react-native';

import { COLOR } from '../../shell/constants';
import type { FieldColor } from '../record/recordItems';
import { boxStyle, FieldRow } from './FieldRow';

interface Props extends Pick<TextInputProps, 'keyboardType' | 'maxLength' | 'placeholder'> {
  inputFormHeading: string;
  value: string;
  labelColor: FieldColor;
  /** Help text about valid values. */
  validatStateMessage: string;
  /** Lets the form focus this field. */
  reference: Ref<ComponentRef<typeof TextInput>>;
  onChangeText: (text: string) => void;
  onSubmitEditing: () => void;
}

interface State {
  isFocused: boolean;
}

/** Record item with a single text field. */
export class ServiceRecordItemInput extends Component<Props, State> {
  override state: State = { isFocused: false };

  private handleFocus = (): void => this.setState({ isFocused: true });
  private handleBlur = (): void => this.setState({ isFocused: false });

  override render(): ReactNode {
    const { inputFormHeading, labelColor, validatStateMessage, reference, ...input } = this.props;
    const isMissing = labelColor === 'red';
    return (
      <FieldRow
        label={inputFormHeading}
        isMissing={isMissing}
        help={validatStateMessage}
        isHelpShown={!this.state.isFocused}
      >
        <TextInput
          ref={reference}
          aria-label={inputFormHeading}
          aria-invalid={isMissing}
          autoCorrect={false}
          placeholderTextColor={COLOR.PRIMARY_GREY_6}
          returnKeyType="done"
          submitBehavior="submit"
          style={boxStyle(isMissing)}
          onFocus={this.handleFocus}
          onBlur={this.handleBlur}
          {...input}
        />
      </FieldRow>
    );
  }
}
