import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { generateUUID } from '../../shell/commonUtils';
import { COLOR } from '../../shell/constants';
import { formatDate, parseDate } from '../../shell/dateFormat';
import { getCurrentDateTime, getTodaysDateTime } from '../../shell/dateUtils';
import { processValues } from '../../shell/processValues';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { ArrivalCover } from '../ArrivalCover';
import type { AppState } from '../createAppStore';
import { ServiceDetailHeader } from '../detail/ServiceDetailHeader';
import { onFrontBackPress } from '../frontBackPress';
import { reportWrite } from '../record/reportWrite';
import { recordOfNote } from '../record/serviceRecord';
import { writeService } from '../record/writeService';
import { observationNoteActions } from '../servicesActions';
import type { ServicesScreenProps } from '../servicesContracts';
import { readServicesSession, type ServicesSession, startBundle } from '../servicesSession';
import { ObservationNoteForm } from './ObservationNoteForm';

/** Gives the loader time to appear before the work starts, in ms. */
const LOADER_DELAY = 100;

const connector = connect((state: AppState) => state.heedwellServiceDetailProvider, observationNoteActions);

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'CreateHeedwellService'>;

interface State {
  session?: ServicesSession;
  isSaving: boolean;
  isDiscardShown: boolean;
}

/** Returns the current time in the format of `Service_Time_Desc`. */
async function serviceTimeNow(): Promise<string> {
  const [, time = ''] = (await getCurrentDateTime()).split('$');
  return processValues.Time_Use_Military_Format ? formatDate(parseDate(time, 'h:mm A'), 'HHmm') : time;
}

/** Screen for creating an observation note for a resident. */
class CreateHeedwellServiceScreen extends Component<Props, State> {
  override state: State = { isSaving: false, isDiscardShown: false };

  /** These three values are set when the screen opens. They don't change if the note is confirmed later or retried. */
  private readonly UUID = generateUUID();
  private ActualStart_DateTime = '';
  private Service_Time_Desc = '';
  private stopListening?: () => void;

  override componentDidMount(): void {
    const { navigation } = this.props;
    this.stopListening = onFrontBackPress(navigation, this.handleDeviceBackPress);
    // Swiping back would skip the question about unsaved entries.
    navigation.setOptions({ gestureEnabled: false });
    void this.open();
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private async open(): Promise<void> {
    const { setLocation, setH4LType, setH4LNote, route } = this.props;
    setLocation(route.params.item.Unit_Number);
    setH4LType('');
    setH4LNote('');
    const session = await readServicesSession();
    this.ActualStart_DateTime = await getTodaysDateTime();
    this.Service_Time_Desc = await serviceTimeNow();
    this.setState({ session });
  }

  private handleBackPress = (): void => {
    const { h4lType, h4lNote } = this.props;
    if (this.state.isSaving) return;
    if (h4lType || h4lNote) this.setState({ isDiscardShown: true });
    else this.leave();
  };

  private handleDeviceBackPress = (): boolean => {
    this.handleBackPress();
    return true;
  };

  private leave = (): void => this.props.navigation.goBack();

  private handleDiscardClose = (): void => this.setState({ isDiscardShown: false });

  private handleConfirmPress = (): void => {
    const { session, isSaving } = this.state;
    if (!session || isSaving) return;
    this.setState({ isSaving: true });
    setTimeout(() => void this.confirm(session), LOADER_DELAY);
  };

  private async confirm(session: ServicesSession): Promise<void> {
    const { h4lType, h4lNote, route, navigation } = this.props;
    const { UUID, ActualStart_DateTime, Service_Time_Desc } = this;
    const record = recordOfNote({
      UUID,
      Res_Number: route.params.item.Res_Number,
      H4L_Type: h4lType,
      H4L_Note: h4lNote,
      ActualStart_DateTime,
      Service_Time_Desc,
    });
    if (session.bundleEnabled) {
      this.setState({ isSaving: false });
      startBundle(navigation, route.params.item, record, {
        ...session,
        isHeedwellIncludeNotes: this.isNoteRequired(session),
      });
      return;
    }
    const isStored = reportWrite(await writeService(record, false));
    this.setState({ isSaving: false });
    if (!isStored) return;
    route.params.refresh(UUID, -1);
    navigation.goBack();
  }

  private isNoteRequired({ isHeedwellIncludeNotes }: ServicesSession): boolean {
    return isHeedwellIncludeNotes || this.props.route.params.isHeedwellIncludeNotes === true;
  }

  override render(): ReactNode {
    const { h4lType, h4lNote, setH4LType, setH4LNote, route } = this.props;
    const { session, isSaving, isDiscardShown } = this.state;
    return (
      <View style={styles.screen}>
        <ServiceDetailHeader title="Service" onBackPress={this.handleBackPress} />
        {session && (
          <ObservationNoteForm
            resident={route.params.item}
            h4lType={h4lType}
            h4lNote={h4lNote}
            isNoteRequired={this.isNoteRequired(session)}
            onTypeChange={setH4LType}
            onNoteChange={setH4LNote}
            onConfirmPress={this.handleConfirmPress}
          />
        )}
        <ArrivalCover navigation={this.props.navigation} />
        <ExitAppDialog
          isVisible={isDiscardShown}
          alertMessage={ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.leave}
        />
        <LoaderOverlay isVisible={isSaving} />
      </View>
    );
  }
}

export const CreateHeedwellService = connector(CreateHeedwellServiceScreen);

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE } });
