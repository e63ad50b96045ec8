import { Component, type ReactNode } from 'react';
import { Keyboard, Pressable, StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isAndroid } from '../../shell/deviceUtils';
import { getBowelMovementIndex, getSiteSelectedIndex } from '../../shell/servicesHelpers';
import { RECORD_ITEM_VALIDATION_MESSAGE } from '../../shell/texts/servicesTexts';
import { boxStyle, FieldRow } from './FieldRow';
import { bmOptionListData, siteOptionListData, storedValueOf, type WheelOption } from './wheelOptions';
import { WheelPicker } from './WheelPicker';

/** Gives the keyboard time to close, in ms. Otherwise the wheel would open above the keyboard and then jump. */
const KEYBOARD_CLOSE_DELAY = isAndroid ? 150 : 0;

interface FieldProps {
  /** Stored value, or an empty string if nothing has been selected yet. */
  defaultValue: string;
  getSelectedItem: (value: string) => void;
  /** Called after both "OK" and "Cancel". */
  onClose?: () => void;
}

interface Props extends FieldProps {
  label: string;
  help: string;
  options: readonly WheelOption[];
  positionOf: (value: string) => number;
}

interface State {
  isOpen: boolean;
}

class WheelField extends Component<Props, State> {
  override state: State = { isOpen: false };

  private opening?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.opening);
  }

  private handlePress = (): void => {
    Keyboard.dismiss();
    clearTimeout(this.opening);
    this.opening = setTimeout(() => this.setState({ isOpen: true }), KEYBOARD_CLOSE_DELAY);
  };

  private handleClose = (): void => {
    this.setState({ isOpen: false });
    this.props.onClose?.();
  };

  private handleConfirm = (option: WheelOption): void => {
    this.props.getSelectedItem(storedValueOf(option));
    this.handleClose();
  };

  override render(): ReactNode {
    const { label, help, options, positionOf, defaultValue } = this.props;
    const isMissing = defaultValue === '';
    const shown = defaultValue || 'Choose';
    return (
      <FieldRow label={label} isMissing={isMissing} help={help}>
        <Pressable
          role="button"
          aria-label={`${label}: ${shown}`}
          style={[boxStyle(isMissing), styles.box]}
          onPress={this.handlePress}
        >
          <Text style={styles.value}>{shown}</Text>
        </Pressable>
        {this.state.isOpen && (
          <WheelPicker
            title={label}
            options={options}
            startIndex={positionOf(defaultValue)}
            onConfirm={this.handleConfirm}
            onCancel={this.handleClose}
          />
        )}
      </FieldRow>
    );
  }
}

/** Lets the caregiver select one of the numbered body sites. */
export function ServiceSitePicker(props: FieldProps): ReactNode {
  return (
    <WheelField
      {...props}
      label="Site"
      help={RECORD_ITEM_VALIDATION_MESSAGE.Site_MESSAGE}
      options={siteOptionListData}
      positionOf={getSiteSelectedIndex}
    />
  );
}

export function ServiceBowelMovementPicker(props: FieldProps): ReactNode {
  return (
    <WheelField
      {...props}
      label="BM"
      help={RECORD_ITEM_VALIDATION_MESSAGE.Bowel_Movement_MESSAGE}
      options={bmOptionListData}
      positionOf={getBowelMovementIndex}
    />
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center' },
  value: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.PRIMARY_GREY_3 },
});
