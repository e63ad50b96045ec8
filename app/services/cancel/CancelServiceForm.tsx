import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';

import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { showOneButtonAlert } from '../../platform/alert';
import { isAndroid } from '../../shell/deviceUtils';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { showToast } from '../../shell/toastUtil';
import { MinutesEntry } from '../clocks/MinutesEntry';
import { FormButton } from '../form/FormButton';
import { formPageStyles } from '../form/formPageStyles';
import { NoteField } from '../form/NoteField';
import type { Cancellation } from '../record/serviceRecord';
import { ReasonField } from './ReasonField';

const KEYBOARD_OPEN_DELAY = isAndroid ? 200 : 0;

interface Props {
  isFromSortByTime: boolean;
  reasons: readonly ServiceCancelReasonRow[];
  reason: ServiceCancelReasonRow | undefined;
  onReasonChange: (reason: ServiceCancelReasonRow) => void;
  /** Hides the minutes field. In a bundle, minutes are entered once for the whole visit. */
  bundleEnabled: boolean;
  cancelNotes: string;
  setNotes: (text: string) => void;
  handleCancelButtonPress: (cancellation: Cancellation) => void;
}

interface State {
  /** Duration of the attempt. NaN while the field is empty. */
  minutes: number;
}

/** Fields for canceling a service. Mounted only while the form is open, so that the minutes start at 0 each time. */
export class CancelServiceForm extends Component<Props, State> {
  override state: State = { minutes: 0 };

  private readonly scroll = createRef<ComponentRef<typeof ScrollView>>();

  private handleMinutesChange = (minutes: number): void => this.setState({ minutes });

  private handleNoteFocus = (): void => {
    setTimeout(() => this.scroll.current?.scrollToEnd(), KEYBOARD_OPEN_DELAY);
  };

  private isNoteRequired(): boolean {
    return this.props.reason?.Require_Note_When_Confirming === true;
  }

  /** Returns a message about the first missing field, or an empty string if the form is complete. */
  private missing(): string {
    if (!this.props.reason) return 'Please select service cancellation reason first';
    return this.isNoteRequired() && this.props.cancelNotes.trim() === '' ? 'Notes cannot be left blank' : '';
  }

  private handleCancelPress = (): void => {
    const { reason, cancelNotes, bundleEnabled } = this.props;
    const minutes = bundleEnabled ? 0 : this.state.minutes;
    const missing = this.missing();
    if (!reason || missing) showToast(missing);
    else if (!(minutes >= 0)) showOneButtonAlert('Alert', SERVICE_MESSAGES.NEGATIVE_MINUTES, 'OK');
    else this.props.handleCancelButtonPress({ Canceled_Code: reason.Canceled_Code, Note: cancelNotes, minutes });
  };

  override render(): ReactNode {
    const { reasons, reason, onReasonChange, bundleEnabled, cancelNotes, setNotes } = this.props;
    return (
      <ScrollView
        ref={this.scroll}
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets={this.props.isFromSortByTime}
        style={formPageStyles.page}
        contentContainerStyle={formPageStyles.content}
      >
        <ReasonField reasons={reasons} reason={reason} onChange={onReasonChange} />
        {!bundleEnabled && (
          <MinutesEntry
            label="Attempt Time: (in mins)"
            minutes={this.state.minutes}
            onChange={this.handleMinutesChange}
          />
        )}
        <NoteField
          label="Note: "
          value={cancelNotes}
          isRequired={this.isNoteRequired()}
          onChangeText={setNotes}
          onFocus={this.handleNoteFocus}
        />
        <View style={formPageStyles.buttons}>
          <FormButton
            title="Cancel Service"
            color="red"
            isDisabled={this.missing() !== ''}
            onPress={this.handleCancelPress}
          />
        </View>
      </ScrollView>
    );
  }
}
