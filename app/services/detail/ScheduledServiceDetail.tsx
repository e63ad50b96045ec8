import { Component, createRef, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { AlertBanner } from '../../components/AlertBanner';
import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { COLOR } from '../../shell/constants';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { SliderEntry } from '../card/SliderEntry';
import { ArrivalCover } from '../ArrivalCover';
import type { AppState } from '../createAppStore';
import { onFrontBackPress } from '../frontBackPress';
import { TabRow } from '../form/TabRow';
import { HeedwellModal } from '../notes/HeedwellModal';
import { reportWrite } from '../record/reportWrite';
import { writeService } from '../record/writeService';
import { loadResidentInformation, NOTHING_SHOWN, type ShownInformation } from '../residents/loadResidentInformation';
import { ResidentInfoTab } from '../residents/ResidentInfoTab';
import { scheduledDetailActions } from '../servicesActions';
import type { ServiceReceiver, ServiceRecord, ServicesScreenProps } from '../servicesContracts';
import { readOpenedService } from './openedService';
import { ServiceDetailHeader } from './ServiceDetailHeader';

const TABS = ['Services', 'Resident Info'];
const SERVICES = 0;

const connector = connect((state: AppState) => state.scheduledServiceDetailProvider, {
  ...scheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduledServiceDetail'>;

interface State {
  /** Index of the selected tab. */
  index: number;
  isLoading: boolean;
  isNotRead: boolean;
  shown: ShownInformation;
  isDiscardShown: boolean;
}

/** Screen for confirming or canceling a service that was selected in the list by time. */
class ScheduledServiceDetailScreen extends Component<Props, State> {
  override state: State = {
    index: SERVICES,
    isLoading: true,
    isNotRead: false,
    shown: NOTHING_SHOWN,
    isDiscardShown: false,
  };

  private readonly card = createRef<SliderEntry>();
  private isLeft = false;
  private hasEntries = false;
  private stopListening?: () => void;

  override componentDidMount(): void {
    const { navigation } = this.props;
    this.props.resetAllCurrentData();
    this.props.showHeedwellModal(false);
    // Swiping back would skip the question about unsaved entries.
    navigation.setOptions({ gestureEnabled: false });
    this.stopListening = onFrontBackPress(navigation, this.handleDeviceBackPress);
    void this.loadResident();
    void this.openService();
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    this.stopListening?.();
  }

  private async loadResident(): Promise<void> {
    const { item, selectedCommunity } = this.props.route.params;
    this.setState({ shown: await this.props.loadResidentInformation(item.Res_Number, selectedCommunity) });
  }

  private async openService(): Promise<void> {
    const { item } = this.props.route.params;
    const isNote = item.Service_Type === OBSERVATION_NOTE;
    const service = isNote ? undefined : await readOpenedService(item);
    // If this screen was closed in the meantime, the shared store already belongs to the next service.
    if (this.isLeft) return;
    if (isNote) this.props.showHeedwellModal(true);
    if (service) {
      this.props.setCarouselListData([service]);
      this.props.showCarouselModal(true);
    }
    this.setState({ isLoading: false, isNotRead: !isNote && !service });
  }

  private closeCarousel = (): void => {
    this.props.showCarouselModal(false);
  };

  private closeNote = (): void => {
    this.props.showHeedwellModal(false);
  };

  private handleIndexChange = (index: number): void => this.setState({ index });

  private handleEntry = (): void => {
    this.hasEntries = true;
  };

  private handleDeviceBackPress = (): boolean => {
    this.handleBackPress();
    return true;
  };

  private handleBackPress = (): void => {
    if (this.state.index === SERVICES && this.card.current?.closeForm()) return;
    if (this.hasEntries) this.setState({ isDiscardShown: true });
    else this.leave();
  };

  private handleDiscardClose = (): void => this.setState({ isDiscardShown: false });

  /** Ignores the second tap of a double tap on "Yes", because the dialog is already closed by then. */
  private handleDiscard = (): void => {
    if (this.state.isDiscardShown) this.leave();
  };

  private leave(): void {
    this.props.navigation.goBack();
  }

  /** Refreshes the list behind this screen. `isNew` adds a row, as the plan of an as-needed service stays listed. */
  private refreshList(UUID: string, isNew: boolean): void {
    const { refresh, index } = this.props.route.params;
    refresh(UUID, isNew ? -1 : index);
  }

  private finish({ UUID, PRN }: ServiceRecord): void {
    this.closeCarousel();
    this.refreshList(UUID, PRN && this.props.route.params.mobileScheduleID === undefined);
    this.leave();
  }

  private handleConfirmButtonPress = async (record: ServiceRecord): Promise<boolean> => {
    const isStored = reportWrite(await writeService(record, true));
    if (isStored) this.finish(record);
    return isStored;
  };

  private handleCancelButtonPress = async (record: ServiceRecord): Promise<boolean> => {
    const result = await writeService(record, true);
    if (reportWrite(result) && result === 'stored') this.finish(record);
    // The card stays open until the vital signs are stored, but the list behind it must already show the cancellation.
    if (result === 'no vitals') this.refreshList(record.UUID, false);
    return result === 'stored';
  };

  private readonly receiver: ServiceReceiver = {
    handleConfirmButtonPress: this.handleConfirmButtonPress,
    handleCancelButtonPress: this.handleCancelButtonPress,
    // No-op: the card stays mounted as long as this screen and keeps its own draft.
    updateCarouselData: () => undefined,
    dismissCurrentPage: this.closeCarousel,
  };

  private handleNoteStored = (UUID: string, isNew: boolean): void => {
    this.refreshList(UUID, isNew);
    this.leave();
  };

  private renderNote(): ReactNode {
    const { item, residentData, isHeedwellIncludeNotes = false } = this.props.route.params;
    const { Res_Number } = item;
    return (
      <HeedwellModal
        isVisible
        isFromSortByTime
        currentResidentDetail={residentData?.residentDetailData ?? { Res_Number, First_Name: '', Last_Name: '' }}
        item={item}
        isHeedwellIncludeNotes={isHeedwellIncludeNotes}
        onStored={this.handleNoteStored}
        onEntry={this.handleEntry}
        onRequestClose={this.closeNote}
      />
    );
  }

  private renderService(): ReactNode {
    const { isHeedwellModal, isCarouselModal, scheduledCarouselListData, route } = this.props;
    const [service] = scheduledCarouselListData;
    if (this.state.isNotRead) return <AlertBanner message={SERVICE_MESSAGES.NOT_READ} />;
    if (isHeedwellModal) return this.renderNote();
    if (!isCarouselModal || !service) return null;
    return (
      <SliderEntry
        ref={this.card}
        item={service}
        isFromSortByTime
        residentName={this.residentName()}
        preferredName={route.params.residentData?.residentDetailData.Preferred_Name}
        bundleEnabled={route.params.bundleEnabled ?? false}
        receiver={this.receiver}
        onEntry={this.handleEntry}
      />
    );
  }

  private residentName(): string {
    const { First_Name = '', Last_Name = '' } = this.props.route.params.residentData?.residentDetailData ?? {};
    return `${First_Name} ${Last_Name}`;
  }

  private renderResident(): ReactNode {
    const { residentDetailData, pictureData = '', Picture_B64_FULL = '' } = this.props.route.params.residentData ?? {};
    const resident = { ...residentDetailData, Picture_Data: pictureData, Picture_B64_FULL };
    return <ResidentInfoTab resident={resident} slice={this.props} shown={this.state.shown} />;
  }

  override render(): ReactNode {
    const { index, isLoading, isDiscardShown } = this.state;
    const isInformationShown = this.props.route.params.selectedCommunity?.excludeResidentInfo !== true;
    return (
      <View style={styles.screen}>
        <ServiceDetailHeader title={this.residentName()} onBackPress={this.handleBackPress} />
        {isInformationShown && <TabRow labels={TABS} index={index} onIndexChange={this.handleIndexChange} />}
        <View style={[styles.services, index !== SERVICES && styles.hidden]}>{!isLoading && this.renderService()}</View>
        {index !== SERVICES && this.renderResident()}
        <ArrivalCover navigation={this.props.navigation} />
        <ExitAppDialog
          isVisible={isDiscardShown}
          alertMessage={ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.handleDiscard}
        />
        <LoaderOverlay isVisible={isLoading} />
      </View>
    );
  }
}

export const ScheduledServiceDetail = connector(ScheduledServiceDetailScreen);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  services: { flex: 1 },
  hidden: { display: 'none' },
});
