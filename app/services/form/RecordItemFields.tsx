import { Component, type ComponentRef, type ReactNode } from 'react';
import { Keyboard, StyleSheet, type TextInput, View } from 'react-native';

import { isIOS } from '../../shell/deviceUtils';
import { withPoint } from '../../shell/typedText';
import { RECORD_ITEM_VALIDATION_MESSAGE } from '../../shell/texts/servicesTexts';
import { labelOf, type RecordItem, shownRecordItems, textOf } from '../record/recordItems';
import type { ServiceRecord } from '../servicesContracts';
import { loadHeightAndWeightSettings, type RecordItemUnits, unitsOf } from './recordItemUnits';
import { ServiceBloodPressureInput } from './ServiceBloodPressureInput';
import { ServiceRecordItemInput } from './ServiceRecordItemInput';
import { ServiceBowelMovementPicker, ServiceSitePicker } from './WheelField';

/** Keyboard type without suggestions. */
const TEXT_KEYBOARD = isIOS ? 'ascii-capable' : 'visible-password';
const WHEEL_CLOSE_DELAY = 20;

interface Props {
  record: Partial<ServiceRecord>;
  onChange: (values: Partial<ServiceRecord>) => void;
  /** Called after the last field is submitted, so that the form can focus the note. */
  onEnd: () => void;
}

interface State {
  units: RecordItemUnits;
}

const isTyped = ({ entry }: RecordItem): boolean => entry === 'digits' || entry === 'text';

/** Input fields for the record items that a service asks for, such as vital signs. */
export class RecordItemFields extends Component<Props, State> {
  override state: State = { units: unitsOf('', '') };

  private readonly inputs = new Map<string, ComponentRef<typeof TextInput>>();

  override componentDidMount(): void {
    void this.loadUnits();
  }

  private async loadUnits(): Promise<void> {
    this.setState({ units: await loadHeightAndWeightSettings() });
  }

  /** Focuses the next text field, or the first one if `item` is omitted. Skips items that are selected on a wheel. */
  private focusAfter(item?: RecordItem): void {
    const typed = shownRecordItems(this.props.record).filter(isTyped);
    const next = typed[item ? typed.findIndex(({ flag }) => flag === item.flag) + 1 : 0];
    if (next) this.inputs.get(next.flag)?.focus();
    else this.props.onEnd();
  }

  /** Hides the keyboard, which reopens because closing the wheel returns the focus to the previous text field. */
  private handleWheelClose = (): void => {
    setTimeout(() => Keyboard.dismiss(), WHEEL_CLOSE_DELAY);
  };

  private renderItem = (item: RecordItem): ReactNode => {
    const { record, onChange } = this.props;
    const { flag, field, entry } = item;
    const value = textOf(record[field]);
    // Intake and output can exceed 1,000 ml. There, a comma is a thousands separator and not a decimal point.
    const hasDecimals = entry === 'digits' && field !== 'Intake' && field !== 'Output';
    const handleChange = (text: string): void => onChange({ [field]: hasDecimals ? withPoint(text) : text });
    if (entry === 'site' || entry === 'bowelMovement') {
      const Wheel = entry === 'site' ? ServiceSitePicker : ServiceBowelMovementPicker;
      return <Wheel key={flag} defaultValue={value} getSelectedItem={handleChange} onClose={this.handleWheelClose} />;
    }
    const shared = {
      inputFormHeading: labelOf(item, record),
      value,
      labelColor: item.colorOf?.(value) ?? 'black',
      maxLength: item.maxLength,
      onChangeText: handleChange,
    };
    if (entry === 'pressure') {
      return <ServiceBloodPressureInput key={flag} {...shared} onEditSubmit={() => this.focusAfter()} />;
    }
    const measured = field === 'Record_Height' || field === 'Record_Weight' ? this.state.units[field] : undefined;
    return (
      <ServiceRecordItemInput
        key={flag}
        {...shared}
        placeholder={measured?.placeholder}
        validatStateMessage={measured?.help ?? RECORD_ITEM_VALIDATION_MESSAGE[item.tip]}
        keyboardType={entry === 'digits' ? 'decimal-pad' : TEXT_KEYBOARD}
        reference={(input) => {
          if (input) this.inputs.set(flag, input);
          else this.inputs.delete(flag);
        }}
        onSubmitEditing={() => this.focusAfter(item)}
      />
    );
  };

  override render(): ReactNode {
    const items = shownRecordItems(this.props.record);
    return items.length > 0 && <View style={styles.items}>{items.map(this.renderItem)}</View>;
  }
}

const styles = StyleSheet.create({
  items: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', paddingVertical: 8 },
});
