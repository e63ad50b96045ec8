import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import type { ResidentRow } from '../../database/types/residentTypes';
import { generateUUID } from '../../shell/commonUtils';
import { getTodaysDateTime } from '../../shell/dateUtils';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { FormDialog } from '../form/FormDialog';
import { reportWrite } from '../record/reportWrite';
import { recordOfNote, timeDone } from '../record/serviceRecord';
import { writeService } from '../record/writeService';
import type { ServiceItem, ServiceReceiver, ServiceRecord } from '../servicesContracts';
import { ObservationNoteForm } from './ObservationNoteForm';

/** Gives the loader time to appear before the work starts, in ms. */
const LOADER_DELAY = 100;

interface FormProps {
  /** Renders the form inline, in place of a service's card, instead of in a dialog. */
  isFromSortByTime?: boolean;
  currentResidentDetail: Pick<ResidentRow, 'Res_Number' | 'First_Name' | 'Last_Name'>;
  /** Existing note to edit. Omit it to create a new one. */
  item?: ServiceItem;
  /** Whether the note requires a text in addition to the category. */
  isHeedwellIncludeNotes: boolean;
  /** Receives the note. If omitted, the form stores the note itself. */
  handleConfirmButtonPress?: ServiceReceiver['handleConfirmButtonPress'];
  onStored?: (UUID: string, isNew: boolean) => void;
  /** Called whenever the caregiver enters something. */
  onEntry?: () => void;
  onRequestClose: () => void;
}

interface Props extends FormProps {
  isVisible: boolean;
}

interface State {
  h4lType: string;
  h4lNote: string;
  isSaving: boolean;
  isDiscardShown: boolean;
}

/** Mounted only while the form is open, so that its state is reset each time. */
class OpenNote extends Component<FormProps, State> {
  private readonly existingNote = this.props.item?.Completed ? this.props.item : undefined;
  /** Generated once, so that retrying a failed save doesn't create a second note. */
  private readonly UUID = this.existingNote?.UUID || generateUUID();

  override state: State = {
    h4lType: this.existingNote?.H4L_Type ?? '',
    h4lNote: this.existingNote?.H4L_Note ?? '',
    isSaving: false,
    isDiscardShown: false,
  };

  private handleTypeChange = (h4lType: string): void => {
    this.props.onEntry?.();
    this.setState({ h4lType });
  };

  private handleNoteChange = (h4lNote: string): void => {
    this.props.onEntry?.();
    this.setState({ h4lNote });
  };

  private handleConfirmPress = (): void => {
    if (this.state.isSaving) return;
    this.setState({ isSaving: true });
    setTimeout(() => void this.confirm(), LOADER_DELAY);
  };

  private handleRequestClose = (): void => {
    if (this.state.isSaving) return;
    if (this.isEntered()) this.setState({ isDiscardShown: true });
    else this.props.onRequestClose();
  };

  private handleDiscardClose = (): void => this.setState({ isDiscardShown: false });

  private isEntered(): boolean {
    const { h4lType, h4lNote } = this.state;
    return h4lType !== (this.existingNote?.H4L_Type ?? '') || h4lNote !== (this.existingNote?.H4L_Note ?? '');
  }

  private async confirm(): Promise<void> {
    const { h4lType, h4lNote } = this.state;
    const record = recordOfNote({
      Res_Number: this.props.currentResidentDetail.Res_Number,
      H4L_Type: h4lType,
      H4L_Note: h4lNote,
      ActualStart_DateTime: timeDone(this.existingNote ?? {}) || (await getTodaysDateTime()),
      UUID: this.UUID,
    });
    const isTaken = await this.handOver(record);
    this.setState({ isSaving: false });
    if (isTaken) this.props.onRequestClose();
  }

  private async handOver(record: ServiceRecord): Promise<boolean> {
    const { handleConfirmButtonPress, onStored } = this.props;
    if (handleConfirmButtonPress) return handleConfirmButtonPress(record, 0, record.UUID);
    const isStored = reportWrite(await writeService(record, false));
    if (isStored) onStored?.(record.UUID, !this.existingNote);
    return isStored;
  }

  override render(): ReactNode {
    const { isFromSortByTime = false, currentResidentDetail, isHeedwellIncludeNotes } = this.props;
    const { h4lType, h4lNote, isSaving } = this.state;
    const content = (
      <>
        <ObservationNoteForm
          resident={currentResidentDetail}
          h4lType={h4lType}
          h4lNote={h4lNote}
          isNoteRequired={isHeedwellIncludeNotes}
          onTypeChange={this.handleTypeChange}
          onNoteChange={this.handleNoteChange}
          onConfirmPress={this.handleConfirmPress}
        />
        <LoaderOverlay isVisible={isSaving} />
      </>
    );
    if (isFromSortByTime) return <View style={styles.inPlace}>{content}</View>;
    return (
      <FormDialog isVisible title="Service" onRequestClose={this.handleRequestClose}>
        {content}
        <ExitAppDialog
          isVisible={this.state.isDiscardShown}
          alertMessage={ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.props.onRequestClose}
        />
      </FormDialog>
    );
  }
}

/** Form for creating or editing an observation note for the current resident. */
export function HeedwellModal({ isVisible, ...form }: Props): ReactNode {
  return isVisible && <OpenNote {...form} />;
}

const styles = StyleSheet.create({ inPlace: { flex: 1 } });
