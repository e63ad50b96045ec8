import { Component, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';

import { TapCover } from '../../components/TapCover';
import { FormButton } from '../form/FormButton';
import { formPageStyles } from '../form/formPageStyles';
import { FormDialog } from '../form/FormDialog';
import { InfoRow } from '../form/InfoRow';
import type { ClockOption } from '../servicesContracts';
import { isMeasured, leastMinutes } from './clockMinutes';
import { MinutesEntry } from './MinutesEntry';

interface ViewProps {
  /** Renders the form inline instead of in a dialog. The screen is then responsible for closing it. */
  isFromSortByTime?: boolean;
  title: string;
  residentName: string;
  serviceTypeName: string;
  serviceTimeDesc: string;
  /** Planned minutes. */
  estimatedTime: number;
  clockOption: ClockOption;
  /** Current minutes: measured, planned or corrected. */
  actualMinutes: number;
  confirmedMinutesUpdate: (minutes: number) => void;
  handleClockOverrideConfirmButtonPress: () => void;
  onRequestClose: () => void;
}

interface Props extends ViewProps {
  isVisible: boolean;
}

interface State {
  /** Whether the minutes field is empty. The record keeps its previous minutes in the meantime. */
  isEmptied: boolean;
}

class OpenOverride extends Component<ViewProps, State> {
  override state: State = { isEmptied: false };

  /** Minutes measured by the device. Shown for reference while the caregiver corrects them. */
  private readonly clockedMinutes = this.props.actualMinutes;

  private handleMinutesChange = (minutes: number): void => {
    const isEmptied = Number.isNaN(minutes);
    this.setState({ isEmptied });
    if (!isEmptied) this.props.confirmedMinutesUpdate(minutes);
  };

  private handleClose = (): void => {
    if (this.state.isEmptied) this.handleMinutesChange(0);
    this.props.onRequestClose();
  };

  private renderContent(): ReactNode {
    const { clockOption, estimatedTime, actualMinutes, serviceTimeDesc } = this.props;
    const isPlanned = !serviceTimeDesc.includes('Unscheduled');
    return (
      <ScrollView
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets={this.props.isFromSortByTime}
        style={formPageStyles.page}
        contentContainerStyle={formPageStyles.content}
      >
        <InfoRow label="Resident:  " value={this.props.residentName} />
        <InfoRow label="Services: " value={this.props.serviceTypeName} />
        <InfoRow label="Scheduled Time: " value={isPlanned ? serviceTimeDesc : ''} />
        <InfoRow label="Scheduled Minutes: " value={`${estimatedTime} mins`} />
        <InfoRow label="Device Clocked Time: " value={isMeasured(clockOption) ? `${this.clockedMinutes} mins` : ''} />
        <MinutesEntry
          label="Time Spent:"
          minutes={this.state.isEmptied ? Number.NaN : actualMinutes}
          least={leastMinutes(clockOption, estimatedTime)}
          onChange={this.handleMinutesChange}
        />
        <View style={formPageStyles.buttons}>
          <FormButton
            title="Confirm"
            color="green"
            isDisabled={this.state.isEmptied}
            onPress={this.props.handleClockOverrideConfirmButtonPress}
          />
        </View>
      </ScrollView>
    );
  }

  override render(): ReactNode {
    const { isFromSortByTime = false, title } = this.props;
    if (isFromSortByTime) {
      return (
        <View style={formPageStyles.page}>
          {this.renderContent()}
          <TapCover />
        </View>
      );
    }
    return (
      <FormDialog isVisible title={title} onRequestClose={this.handleClose}>
        {this.renderContent()}
      </FormDialog>
    );
  }
}

/** Form for correcting the minutes before a service is confirmed. */
export function ClockOverrideModal({ isVisible, ...view }: Props): ReactNode {
  return isVisible && <OpenOverride {...view} />;
}
