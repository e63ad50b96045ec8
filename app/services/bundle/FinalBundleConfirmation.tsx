import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { Keyboard, ScrollView, StyleSheet, type TextInput, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { AlertModal } from '../../shell/AlertModal';
import { generateUUID } from '../../shell/commonUtils';
import { COLOR } from '../../shell/constants';
import { formatDateTime } from '../../shell/dateTexts';
import { getTodaysDateTime } from '../../shell/dateUtils';
import { CLOCK_OPTIONS, HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { ArrivalCover } from '../ArrivalCover';
import { areMinutesEditable, leastMinutes } from '../clocks/clockMinutes';
import type { AppState } from '../createAppStore';
import { MinuteCounter, MOST_MINUTES } from '../form/MinuteCounter';
import { scheduledDetailActions } from '../servicesActions';
import {
  type ClockOption,
  returnToResidents,
  type ServiceRecord,
  type ServicesScreenProps,
} from '../servicesContracts';
import { readServicesSession } from '../servicesSession';
import { ConfirmationRow, ConfirmationSection, MinutesBox } from './ConfirmationSection';
import { FinalConfirmationHeader } from './FinalConfirmationHeader';
import { withChangedEntries } from './residentBundle';
import { splitAttemptMinutes, splitConfirmedMinutes } from './splitMinutes';
import { storeVisit } from './storeVisit';
import { refusedVisit, startingMinutes, wholeMinutes } from './visitMinutes';

const withoutLeadingZeros = (text: string): string => text.replace(/^0+(?=\d)/, '');

const connector = connect(
  ({ scheduledServiceDetailSortByUnitProvider: { sectionListData } }: AppState) => ({ sectionListData }),
  { setSectionListData: scheduledDetailActions.setSectionListData },
);

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'FinalBundleConfirmation'>;

interface State {
  clockOption: ClockOption;
  timePattern: string;
  /** Time when the screen opened, in the community's time zone. */
  currentTime: string;
  /** Text of the two minutes fields, as typed. */
  confirmedMinutes: string;
  attemptMinutes: string;
  alertMessage: string;
  isSaving: boolean;
}

/** Summary of a visit, where the caregiver enters the total minutes. The visit is stored only after "Confirm". */
class FinalBundleConfirmationScreen extends Component<Props, State> {
  override state: State = {
    clockOption: CLOCK_OPTIONS.ALLOW_OVERRIDE_CLOCKED_MINUTES,
    timePattern: '',
    currentTime: '',
    confirmedMinutes: '0',
    attemptMinutes: '0',
    alertMessage: '',
    isSaving: false,
  };

  /** Generated once, so that retrying a failed save doesn't create a second confirmation group. */
  private readonly groupId = generateUUID();
  private readonly attemptField = createRef<ComponentRef<typeof TextInput>>();

  override componentDidMount(): void {
    void this.open();
  }

  private async open(): Promise<void> {
    const { params } = this.props.route;
    const { clockOption, is24HourFormat } = await readServicesSession();
    const currentTime = await getTodaysDateTime();
    const confirmedMinutes = String(startingMinutes(params, clockOption, currentTime));
    this.setState({ clockOption, currentTime, confirmedMinutes, timePattern: is24HourFormat ? 'H:mm' : 'h:mm A' });
  }

  private totalMinutes(): number {
    return wholeMinutes(this.state.confirmedMinutes) + wholeMinutes(this.state.attemptMinutes);
  }

  private countConfirmed(step: number): void {
    this.setState(({ confirmedMinutes }) => ({ confirmedMinutes: String(wholeMinutes(confirmedMinutes) + step) }));
  }

  private handleLessConfirmed = (): void => this.countConfirmed(-1);
  private handleMoreConfirmed = (): void => this.countConfirmed(1);

  private handleConfirmedChange = (text: string): void => {
    this.setState({ confirmedMinutes: wholeMinutes(text) > 0 ? withoutLeadingZeros(text) : '0' });
  };

  private handleLessAttempt = (): void => this.attempt(wholeMinutes(this.state.attemptMinutes) - 1);

  private handleMoreAttempt = (): void => {
    const minutes = wholeMinutes(this.state.attemptMinutes);
    if (minutes < this.props.route.params.cancelledScheduledMinutes) this.attempt(minutes + 1);
    else this.refuseAttempt();
  };

  private attempt(minutes: number): void {
    this.setState({ attemptMinutes: String(minutes) });
  }

  private handleAttemptChange = (text: string): void => {
    if (Number(text) > this.props.route.params.cancelledScheduledMinutes) {
      this.attempt(0);
      this.refuseAttempt();
    } else {
      this.setState({ attemptMinutes: Number(text) > 0 ? withoutLeadingZeros(text) : '0' });
    }
  };

  private refuseAttempt(): void {
    const { cancelledScheduledMinutes } = this.props.route.params;
    this.attemptField.current?.blur();
    this.setState({
      alertMessage: `The Attempt Time (minutes) is too high:\nThe cancelled services scheduled time was only ${cancelledScheduledMinutes} minutes.`,
    });
  }

  private handleAlertClose = (): void => {
    this.setState({ alertMessage: '', attemptMinutes: '0' }, () => this.attemptField.current?.focus());
  };

  private handleBackPress = (): void => {
    if (!this.state.isSaving) this.props.navigation.goBack();
  };

  private handleConfirmButtonPress = (): void => {
    const { clockOption, confirmedMinutes, attemptMinutes, isSaving } = this.state;
    if (isSaving) return;
    Keyboard.dismiss();
    const alertMessage = refusedVisit(this.props.route.params, clockOption, confirmedMinutes, attemptMinutes);
    if (alertMessage) this.setState({ alertMessage });
    else void this.store();
  };

  /** Returns the confirmed and canceled services, with the entered minutes distributed among them. */
  private sharedServices(): ServiceRecord[] {
    const { confirmedScheduleList, cancelledServiceList } = this.props.route.params;
    return [
      ...splitConfirmedMinutes(confirmedScheduleList, wholeMinutes(this.state.confirmedMinutes)),
      ...splitAttemptMinutes(cancelledServiceList, wholeMinutes(this.state.attemptMinutes)),
    ].map((service) => ({ ...service, Service_Confirm_Group_ID: this.groupId }));
  }

  private async store(): Promise<void> {
    const { navigation, route, sectionListData, setSectionListData } = this.props;
    const services = this.sharedServices();
    this.setState({ isSaving: true });
    setSectionListData(withChangedEntries(sectionListData, services));
    const isStored = await storeVisit({
      groupId: this.groupId,
      startTime: route.params.startTime,
      totalMinutes: this.totalMinutes(),
      attemptMinutes: wholeMinutes(this.state.attemptMinutes),
      notes: route.params.h4lScheduleList,
      services,
    });
    this.setState({ isSaving: false });
    if (isStored) returnToResidents(navigation);
  }

  private renderVisit(): ReactNode {
    const { currentTime, timePattern } = this.state;
    const { residentName, startTime } = this.props.route.params;
    return (
      <>
        <ConfirmationRow label="Resident:">{residentName}</ConfirmationRow>
        <ConfirmationRow label="Start Time:">{timePattern && formatDateTime(startTime, timePattern)}</ConfirmationRow>
        <ConfirmationRow label="Current Time:">
          {timePattern && formatDateTime(currentTime, timePattern)}
        </ConfirmationRow>
        <ConfirmationRow label="Total Minutes:">
          <MinutesBox minutes={this.totalMinutes()} />
        </ConfirmationRow>
      </>
    );
  }

  private renderConfirmedMinutes(): ReactNode {
    const { clockOption, confirmedMinutes } = this.state;
    const minutes = wholeMinutes(confirmedMinutes);
    if (!areMinutesEditable(clockOption)) return <MinutesBox minutes={minutes} />;
    return (
      <MinuteCounter
        label="Minutes"
        text={confirmedMinutes}
        isMinusDisabled={minutes <= leastMinutes(clockOption, this.props.route.params.confirmedServiceMinutes)}
        isPlusDisabled={minutes >= MOST_MINUTES}
        onMinusPress={this.handleLessConfirmed}
        onPlusPress={this.handleMoreConfirmed}
        onChangeText={this.handleConfirmedChange}
      />
    );
  }

  private renderAttemptMinutes(): ReactNode {
    const { attemptMinutes } = this.state;
    return (
      <MinuteCounter
        fieldRef={this.attemptField}
        label="Attempt Time"
        text={attemptMinutes}
        isMinusDisabled={wholeMinutes(attemptMinutes) === 0}
        isPlusDisabled={false}
        onMinusPress={this.handleLessAttempt}
        onPlusPress={this.handleMoreAttempt}
        onChangeText={this.handleAttemptChange}
      />
    );
  }

  private renderServices(): ReactNode {
    const { completedServiceCount, h4LServiceCount, cancelledServiceCount } = this.props.route.params;
    return (
      <>
        <ConfirmationSection title="Confirmed Services">
          <ConfirmationRow label="Count:">{completedServiceCount}</ConfirmationRow>
          {completedServiceCount > 0 && (
            <ConfirmationRow label="Minutes:">{this.renderConfirmedMinutes()}</ConfirmationRow>
          )}
        </ConfirmationSection>
        <ConfirmationSection title={`${HEEDWELL_STRINGS.HEEDWELL} Observations`}>
          <ConfirmationRow label="Count:">{h4LServiceCount}</ConfirmationRow>
        </ConfirmationSection>
        <ConfirmationSection title="Cancelled Services">
          <ConfirmationRow label="Count:">{cancelledServiceCount}</ConfirmationRow>
          {cancelledServiceCount > 0 && (
            <ConfirmationRow label="Attempt Time:">{this.renderAttemptMinutes()}</ConfirmationRow>
          )}
        </ConfirmationSection>
      </>
    );
  }

  override render(): ReactNode {
    const { alertMessage, isSaving, timePattern } = this.state;
    return (
      <View style={styles.screen}>
        <FinalConfirmationHeader
          isConfirmDisabled={timePattern === ''}
          onBackPress={this.handleBackPress}
          onConfirmPress={this.handleConfirmButtonPress}
        />
        <ScrollView
          keyboardShouldPersistTaps="handled"
          automaticallyAdjustKeyboardInsets
          contentContainerStyle={styles.content}
        >
          {this.renderVisit()}
          {this.renderServices()}
        </ScrollView>
        <ArrivalCover navigation={this.props.navigation} />
        <AlertModal
          isVisible={alertMessage !== ''}
          alertMessage={alertMessage}
          onRequestClose={this.handleAlertClose}
        />
        <LoaderOverlay isVisible={isSaving} />
      </View>
    );
  }
}

export const FinalBundleConfirmation = connector(FinalBundleConfirmationScreen);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  content: { paddingTop: 6, paddingBottom: 30 },
});
