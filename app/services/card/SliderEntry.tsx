import { Component, type ReactNode } from 'react';
import { Dimensions, type EventSubscription, Keyboard, StyleSheet, View } from 'react-native';

import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { TapCover } from '../../components/TapCover';
import { queryServiceCancelReason } from '../../database/serviceCancelReasonTable';
import { getServiceTypeName, getSpecificServiceTypeFromDB } from '../../database/serviceTypeTable';
import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import { showOneButtonAlert } from '../../platform/alert';
import { getTodaysDateTime } from '../../shell/dateUtils';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { showToast } from '../../shell/toastUtil';
import { CancelServiceModal } from '../cancel/CancelServiceModal';
import { areMinutesEditable, isMeasured, refusedMinutes, startMinutes } from '../clocks/clockMinutes';
import { ClockOverrideModal } from '../clocks/ClockOverrideModal';
import { FormDialog } from '../form/FormDialog';
import {
  type Cancellation,
  cancelledRecord,
  confirmedRecord,
  isConfirmed,
  recordOfItem,
} from '../record/serviceRecord';
import type { ServiceItem, ServiceReceiver, ServiceRecord } from '../servicesContracts';
import { readServicesSession } from '../servicesSession';
import { CardBody } from './CardBody';
import { draftOf, isCardValid, isPlanned, nameOnCard, type Opened } from './cardRules';

const NO_REASONS = 'There are no Service Cancel Reasons configured.\n\nPlease tell your system administrator.';

interface Props {
  item: ServiceItem;
  residentName: string;
  preferredName?: string | undefined;
  /** Renders the card and its forms inline instead of in dialogs. */
  isFromSortByTime?: boolean;
  bundleEnabled: boolean;
  receiver: ServiceReceiver;
  /** Values that override those of `item`: the last draft passed to `updateCarouselData`, or a complete new record. */
  draft?: Partial<ServiceRecord> | undefined;
  /** Called whenever the caregiver enters something. */
  onEntry?: () => void;
  /** Rendered on top of the card, such as a dialog. */
  children?: ReactNode;
}

interface State {
  opened: Opened | null;
  reasons: readonly ServiceCancelReasonRow[];
  /** Whether the record was passed to the receiver, which closes the card once the record is stored. */
  isHandedOver: boolean;
  /** Form that is open in place of the card. */
  form?: 'minutes' | 'cancellation' | undefined;
}

/** Card for confirming or canceling a service. Passes the record to its receiver instead of storing it. */
export class SliderEntry extends Component<Props, State> {
  override state: State = { opened: null, reasons: [], isHandedOver: false };

  private windowWidth = Dimensions.get('window').width;
  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', this.handleWindowChange);
    void this.open();
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private async open(): Promise<void> {
    const { item, draft } = this.props;
    const { clockOption, isNoteRequired } = await readServicesSession();
    const type = await getServiceTypeName(item.Service_Type);
    const record = { ...recordOfItem(item, await getTodaysDateTime()), ...draft };
    // Ignore the minutes of a canceled attempt. They don't count toward the service.
    const hasMinutes = draft !== undefined || !item.Canceled_Code;
    record.Minutes_of_Service_Actual = startMinutes({
      clockOption,
      scheduledMinutes: record.Minutes_Service ?? 0,
      ownMinutes: hasMinutes ? (record.Minutes_of_Service_Actual ?? 0) : 0,
      isScheduleCompleted: isConfirmed(record),
    });
    const title = item.H4L_Type || (type.success ? type.data : '');
    const printNote = type.success ? type.Schedule_Print_Note : '';
    this.setState({ opened: { record, clockOption, isNoteRequired, title, printNote } });
  }

  /** Dismisses the keyboard on rotation. Compares only the width, because the keyboard itself changes the height. */
  private handleWindowChange = (): void => {
    const { width } = Dimensions.get('window');
    if (width !== this.windowWidth) Keyboard.dismiss();
    this.windowWidth = width;
  };

  private change = (values: Partial<ServiceRecord>, done?: () => void): void => {
    this.setState(({ opened }) => ({ opened: opened && { ...opened, record: { ...opened.record, ...values } } }), done);
  };

  private handleEntry = (values: Partial<ServiceRecord>): void => {
    this.props.onEntry?.();
    this.change(values);
  };

  private setNotes = (Note: string): void => this.handleEntry({ Note });

  private confirmedMinutesUpdate = (minutes: number): void => {
    this.change({ Minutes_of_Service_Actual: minutes }, this.keepDraft);
  };

  private keepDraft = (): void => {
    const { opened } = this.state;
    if (opened) this.props.receiver.updateCarouselData(0, draftOf(opened.record));
  };

  /** Returns to the card if one of its forms is open. Returns whether one was. */
  closeForm = (): boolean => {
    const isOpen = this.state.form !== undefined;
    this.setState({ form: undefined });
    return isOpen;
  };

  private handleClose = (): void => {
    if (this.state.isHandedOver) return;
    this.keepDraft();
    this.props.receiver.dismissCurrentPage();
  };

  private handleConfirmPress = (): void => {
    const { opened } = this.state;
    Keyboard.dismiss();
    if (!opened) return;
    if (!isCardValid(opened)) showToast(SERVICE_MESSAGES.INVALID_FIELDS);
    else if (!this.props.bundleEnabled && areMinutesEditable(opened.clockOption)) this.setState({ form: 'minutes' });
    else this.handOverConfirmed(opened.record);
  };

  private handleClockOverrideConfirmButtonPress = (): void => {
    const { opened } = this.state;
    if (!opened) return;
    const { record, clockOption } = opened;
    // The minutes can still be 0 here, because the field applies its minimum only on blur.
    const minutes = record.Minutes_of_Service_Actual || (isMeasured(clockOption) ? 1 : 0);
    // A confirmed service may keep its minutes, even if more minutes are planned by now.
    const isAsRecorded = isConfirmed(this.props.item) && minutes === this.props.item.Minutes_of_Service_Actual;
    const alertMessage = refusedMinutes(clockOption, minutes, isAsRecorded ? minutes : (record.Minutes_Service ?? 0));
    if (alertMessage) showOneButtonAlert('Alert', alertMessage, 'Ok');
    else this.handOverConfirmed({ ...record, Minutes_of_Service_Actual: minutes });
  };

  private handOverConfirmed(record: ServiceRecord): void {
    const confirmed = confirmedRecord(record, record.Minutes_of_Service_Actual ?? 0);
    void this.handOver(confirmed, this.props.receiver.handleConfirmButtonPress);
  }

  private handleCancelButtonPress = (cancellation: Cancellation): void => {
    const { opened } = this.state;
    if (!opened) return;
    void this.handOver(cancelledRecord(opened.record, cancellation), this.props.receiver.handleCancelButtonPress);
  };

  /** Passes a record to the receiver. If the receiver can't store it, the card stays open for another try. */
  private async handOver(record: ServiceRecord, take: ServiceReceiver['handleConfirmButtonPress']): Promise<void> {
    if (this.state.isHandedOver) return;
    this.setState({ isHandedOver: true });
    const serviceTypeDetail = await getSpecificServiceTypeFromDB(record.Service_Type);
    const isTaken = await take({ ...record, serviceTypeDetail }, 0, record.UUID);
    if (!isTaken) this.setState({ isHandedOver: false });
  }

  private handleCancelPress = (): void => {
    Keyboard.dismiss();
    void this.openCancellation();
  };

  private async openCancellation(): Promise<void> {
    const reasons = await queryServiceCancelReason();
    if (!reasons.success) {
      showOneButtonAlert('Alert', SERVICE_MESSAGES.NOT_READ, 'Ok');
      return;
    }
    this.setState({ reasons: reasons.data });
    if (reasons.data.length > 0) this.setState({ form: 'cancellation' });
    else showOneButtonAlert('Alert', NO_REASONS, 'Ok');
  }

  private renderOpened(opened: Opened): ReactNode {
    const { item, preferredName, isFromSortByTime = false, bundleEnabled } = this.props;
    const { form, reasons } = this.state;
    const { record, clockOption, title } = opened;
    const residentName = nameOnCard(this.props.residentName, preferredName);
    return (
      <>
        <View style={[styles.card, form && styles.hidden]}>
          <CardBody
            item={item}
            opened={opened}
            residentName={residentName}
            bundleEnabled={bundleEnabled}
            isFromSortByTime={isFromSortByTime}
            isReviewing={form === 'minutes'}
            onChange={this.handleEntry}
            confirmedMinutesUpdate={this.confirmedMinutesUpdate}
            onCancelPress={this.handleCancelPress}
            onConfirmPress={this.handleConfirmPress}
          />
        </View>
        <ClockOverrideModal
          isVisible={form === 'minutes'}
          isFromSortByTime={isFromSortByTime}
          title={title}
          residentName={residentName}
          serviceTypeName={item.Service_Type_Name ?? title}
          serviceTimeDesc={(isPlanned(item) && item.Service_Time_Desc) || ''}
          estimatedTime={record.Minutes_Service ?? 0}
          clockOption={clockOption}
          actualMinutes={record.Minutes_of_Service_Actual ?? 0}
          confirmedMinutesUpdate={this.confirmedMinutesUpdate}
          handleClockOverrideConfirmButtonPress={this.handleClockOverrideConfirmButtonPress}
          onRequestClose={this.closeForm}
        />
        <CancelServiceModal
          isVisible={form === 'cancellation'}
          isFromSortByTime={isFromSortByTime}
          reasons={reasons}
          bundleEnabled={bundleEnabled}
          cancelNotes={record.Note ?? ''}
          setNotes={this.setNotes}
          handleCancelButtonPress={this.handleCancelButtonPress}
          dismissCancelServiceModal={this.closeForm}
        />
        <TapCover />
      </>
    );
  }

  override render(): ReactNode {
    const { opened, isHandedOver } = this.state;
    const { isFromSortByTime, children } = this.props;
    const content = (
      <>
        {opened && this.renderOpened(opened)}
        {children}
      </>
    );
    return (
      <>
        {isFromSortByTime ? (
          content
        ) : (
          <FormDialog isVisible title={opened?.title ?? ''} onRequestClose={this.handleClose}>
            {content}
          </FormDialog>
        )}
        {/* A sibling of the dialog, because both open at the same time. As a child, it would appear underneath. */}
        <LoaderOverlay isVisible={!opened || isHandedOver} />
      </>
    );
  }
}

const styles = StyleSheet.create({ card: { flex: 1 }, hidden: { display: 'none' } });
