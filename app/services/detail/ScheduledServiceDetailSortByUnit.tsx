import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ConnectedProps, legacy_connect as connect } from 'react-redux';

import { AlertBanner } from '../../components/AlertBanner';
import { ExitAppDialog } from '../../components/dialogs/ExitAppDialog';
import { LoaderOverlay } from '../../components/dialogs/LoaderOverlay';
import { TapCover } from '../../components/TapCover';
import { SessionValues } from '../../network/sessionValues';
import { isLayerInFront } from '../../platform/layersInFront';
import { COLOR } from '../../shell/constants';
import { getTodaysDateTime } from '../../shell/dateUtils';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { ALERT_MESSAGES } from '../../shell/texts/syncTexts';
import { bundleEntries, bundleTotals, settledEntry, withChangedEntries, withRecorded } from '../bundle/residentBundle';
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
import { serviceKey, serviceLabel } from '../schedule/serviceRows';
import { scheduledDetailActions } from '../servicesActions';
import {
  openServicesScreen,
  returnToResidents,
  type ServiceItem,
  type ServiceReceiver,
  type ServiceRecord,
  type ServicesScreenProps,
} from '../servicesContracts';
import { readServicesSession, type ServicesSession } from '../servicesSession';
import { readServiceTypeEntries } from '../unscheduled/serviceTypeEntries';
import { QuickAddMenu } from './QuickAddMenu';
import {
  bundleEntryOf,
  showVitalsDataForUnfilledCancelledServices,
  readResidentServices,
  readStoredService,
} from './residentServices';
import { ResidentServicesList } from './ResidentServicesList';
import { ServiceDetailHeader } from './ServiceDetailHeader';

const TABS = ['Services', 'Resident Info'];
const SERVICES = 0;

const connector = connect((state: AppState) => state.scheduledServiceDetailSortByUnitProvider, {
  ...scheduledDetailActions,
  loadResidentInformation,
});

type Props = ConnectedProps<typeof connector> & ServicesScreenProps<'ScheduledServiceDetailSortByUnit'>;

interface State {
  /** Index of the selected tab. */
  index: number;
  isLoading: boolean;
  /** Whether the services couldn't be read from the device. */
  isNotRead: boolean;
  /** Undefined until loaded. */
  session: ServicesSession | undefined;
  shown: ShownInformation;
  /**
   * What the caregiver is asked to discard: the whole bundle, or unconfirmed entries on closed cards. The latter are
   * called "drafts" when leaving the screen and "unconfirmed" when ending the visit.
   */
  discarding: 'nothing' | 'bundle' | 'drafts' | 'unconfirmed';
}

/** Shows all services of a resident. They are stored one by one or, in a bundle, together at the end of the visit. */
class ScheduledServiceDetailSortByUnitScreen extends Component<Props, State> {
  override state: State = {
    index: SERVICES,
    isLoading: true,
    isNotRead: false,
    session: undefined,
    shown: NOTHING_SHOWN,
    discarding: 'nothing',
  };

  private startTime = '';
  private isLeft = false;
  private stopListening?: () => void;
  /** Drafts of cards that were closed without confirming, keyed by `serviceKey`. */
  private readonly drafts = new Map<string, Partial<ServiceRecord>>();
  /** Keys (`serviceKey`) of services with entries that haven't been recorded yet. */
  private readonly entered = new Set<string>();

  override componentDidMount(): void {
    const { navigation } = this.props;
    this.props.resetAllCurrentData();
    this.props.showHeedwellModal(false);
    // Swiping back would skip the question about unsaved entries, and wouldn't refresh the previous list.
    navigation.setOptions({ gestureEnabled: false });
    this.stopListening = onFrontBackPress(navigation, this.handleDeviceBackPress);
    void this.open();
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    this.stopListening?.();
  }

  private async open(): Promise<void> {
    this.startTime = await getTodaysDateTime();
    const session = await readServicesSession();
    this.setState({ session });
    void this.loadResident(session);
    void this.loadServiceTypes();
    await this.loadSchedulesForResident(session);
    this.setState({ isLoading: false });
  }

  private async loadResident({ selectedCommunity }: ServicesSession): Promise<void> {
    const { Res_Number } = this.props.route.params.item;
    this.setState({ shown: await this.props.loadResidentInformation(Res_Number, selectedCommunity) });
  }

  private async loadServiceTypes(): Promise<void> {
    const types = await readServiceTypeEntries().catch(() => null);
    if (this.isLeft) return;
    if (!types) this.setState({ isNotRead: true });
    this.props.setServiceTypeList(types?.all ?? []);
    this.props.setApplicableProviderServiceTypeList(types?.ofProvider ?? []);
  }

  private async loadSchedulesForResident({ selectedCommunity }: ServicesSession): Promise<void> {
    const { item, confirmedSchedule } = this.props.route.params;
    const read = await readResidentServices(item.Res_Number, selectedCommunity).catch(() => null);
    if (!read) this.setState({ isNotRead: true });
    const sections = read ?? [];
    const first = this.isInBundle() && confirmedSchedule && (await bundleEntryOf(confirmedSchedule));
    // If this screen was closed in the meantime, the shared store already belongs to the next resident.
    if (!this.isLeft) this.props.setSectionListData(first ? withRecorded(sections, first) : sections);
  }

  private isInBundle(): boolean {
    return this.props.route.params.bundleEnabled === true;
  }

  /** Whether the bundle has entries. The screen can't be left until they are stored or discarded. */
  private isBundlePending(): boolean {
    return this.isInBundle() && bundleEntries(this.props.sectionListData).length > 0;
  }

  private handleDeviceBackPress = (): boolean => {
    if (!this.isBundlePending()) this.handleBackPress();
    return true;
  };

  private handleBackPress = (): void => {
    if (this.entered.size > 0) this.setState({ discarding: 'drafts' });
    else this.leave();
  };

  private leave(): void {
    const { refresh, index } = this.props.route.params;
    refresh(index);
    this.props.navigation.goBack();
  }

  private handleIndexChange = (index: number): void => this.setState({ index });

  private closeCarousel = (): void => {
    this.props.showCarouselModal(false);
    this.props.showHeedwellModal(false);
    this.props.setCarouselListData([]);
  };

  private handleScheduleServicesItemClick = (service: ServiceItem): void => {
    void this.openService(service);
  };

  private async openService(service: ServiceItem): Promise<void> {
    const opened = await showVitalsDataForUnfilledCancelledServices(service).catch(() => null);
    // The visit summary may have opened in the meantime. Anything entered on a card now would no longer be stored.
    if (this.isLeft || !this.props.navigation.isFocused()) return;
    if (!opened) {
      this.setState({ isNotRead: true });
      return;
    }
    this.props.setCarouselListData([opened]);
    if (service.Service_Type === OBSERVATION_NOTE) this.props.showHeedwellModal(true);
    else this.props.showCarouselModal(true);
  }

  private handleConfirmButtonPress = (record: ServiceRecord): Promise<boolean> =>
    this.take(record, record.Service_Type !== OBSERVATION_NOTE);

  private handleCancelButtonPress = (record: ServiceRecord): Promise<boolean> => this.take(record, false);

  private async take(record: ServiceRecord, hasVitals: boolean): Promise<boolean> {
    const isTaken = this.isInBundle()
      ? await this.modifyLocalScheduleList(record)
      : await this.storeService(record, hasVitals);
    if (isTaken && !this.isLeft) this.performConfirmationOrCancellation();
    return isTaken;
  }

  private async storeService(record: ServiceRecord, hasVitals: boolean): Promise<boolean> {
    const isStored = reportWrite(await writeService(record, hasVitals));
    if (isStored) await this.refreshScheduledListData(record.UUID);
    return isStored;
  }

  private async refreshScheduledListData(UUID: string): Promise<void> {
    const stored = await readStoredService(UUID).catch(() => null);
    if (stored) this.showRecorded(stored);
    else this.setState({ isNotRead: true });
  }

  /** Adds the record to the bundle. Nothing is stored until the visit ends. */
  private async modifyLocalScheduleList(record: ServiceRecord): Promise<boolean> {
    const Employee_ID = await SessionValues.getUserID();
    if (!Employee_ID) return reportWrite('failed');
    this.showRecorded(await bundleEntryOf({ ...record, Employee_ID }));
    return true;
  }

  private showRecorded(recorded: ServiceItem): void {
    if (!this.isLeft) this.props.setSectionListData(withRecorded(this.props.sectionListData, recorded));
  }

  private performConfirmationOrCancellation(): void {
    const [opened] = this.props.scheduledCarouselListData;
    if (opened) {
      this.drafts.delete(serviceKey(opened));
      this.entered.delete(serviceKey(opened));
    }
    this.closeCarousel();
    this.setState({ index: SERVICES });
  }

  private updateCarouselData = (_index: 0, values: Partial<ServiceRecord>): void => {
    const [opened] = this.props.scheduledCarouselListData;
    if (opened) this.drafts.set(serviceKey(opened), values);
  };

  private handleEntry = (): void => {
    const [opened] = this.props.scheduledCarouselListData;
    if (opened) this.entered.add(serviceKey(opened));
  };

  private readonly receiver: ServiceReceiver = {
    handleConfirmButtonPress: this.handleConfirmButtonPress,
    handleCancelButtonPress: this.handleCancelButtonPress,
    updateCarouselData: this.updateCarouselData,
    dismissCurrentPage: this.closeCarousel,
  };

  /** Ends the visit. Only the bundle's entries will be stored, so ask first if closed cards have unconfirmed ones. */
  private handleConfirmPress = (): void => {
    // A card may have just opened. Its entries would be missing from the visit summary and wouldn't be stored.
    if (isLayerInFront()) return;
    if (this.entered.size > 0) this.setState({ discarding: 'unconfirmed' });
    else this.showFinalConfirmationPage();
  };

  private showFinalConfirmationPage(): void {
    const { navigation, sectionListData, setSectionListData } = this.props;
    const { session } = this.state;
    if (!session) return;
    const entries = bundleEntries(sectionListData).map(settledEntry);
    setSectionListData(withChangedEntries(sectionListData, entries));
    openServicesScreen(navigation, 'FinalBundleConfirmation', {
      residentName: this.residentName(),
      startTime: this.startTime,
      ...bundleTotals(entries, session.clockOption),
    });
  }

  private handleResetPress = (): void => this.setState({ discarding: 'bundle' });
  private handleDiscardClose = (): void => this.setState({ discarding: 'nothing' });

  /** Ignores the second tap of a double tap on "Yes", because the dialog is already closed by then. */
  private handleDiscard = (): void => {
    const { discarding } = this.state;
    if (discarding === 'bundle') this.performBundleDeletion();
    if (discarding === 'drafts') this.leave();
    if (discarding === 'unconfirmed') this.showFinalConfirmationPage();
  };

  /** Lists the services with unconfirmed entries, so that the caregiver knows which cards to reopen. */
  private discardMessage(): string {
    const question = ALERT_MESSAGES.DISCARD_CONFIRMATION_MESSAGE;
    if (this.entered.size === 0 || this.state.discarding === 'bundle') return question;
    const services = this.props.sectionListData
      .flatMap(({ data }) => data)
      .filter((service) => this.entered.has(serviceKey(service)))
      .map((service) => `${serviceLabel(service)} ${service.Service_Type_Name ?? ''}`);
    return `Entered but not confirmed:\n${services.join('\n')}\n\n${question}`;
  }

  private performBundleDeletion(): void {
    this.props.setSectionListData([]);
    returnToResidents(this.props.navigation);
  }

  private residentName(): string {
    const { First_Name, Last_Name } = this.props.route.params.item;
    return `${First_Name} ${Last_Name}`;
  }

  /**
   * Key that remounts the `TapCover` when a form opens or closes or a row is added. Otherwise the second tap of a
   * double tap could hit another row.
   */
  private tapCoverKey(): string {
    const { isCarouselModal, isHeedwellModal, sectionListData } = this.props;
    const rows = sectionListData.reduce((sum, { data }) => sum + data.length, 0);
    return `${isCarouselModal || isHeedwellModal} ${rows}`;
  }

  private renderHeader(): ReactNode {
    const { item, isHeedwellEnabled = false, isHeedwellIncludeNotes = false } = this.props.route.params;
    return (
      <ServiceDetailHeader
        title={this.residentName()}
        isBackButtonDisabled={this.isBundlePending()}
        onBackPress={this.handleBackPress}
      >
        <QuickAddMenu
          resident={item}
          serviceTypeList={this.props.scheduledServiceTypeList}
          applicableProviderServiceTypeList={this.props.applicableProviderServiceTypeList}
          isHeedwellEnabled={isHeedwellEnabled}
          isHeedwellIncludeNotes={isHeedwellIncludeNotes}
          handleConfirmButtonPress={this.handleConfirmButtonPress}
        />
      </ServiceDetailHeader>
    );
  }

  private renderOpened(): ReactNode {
    const { isCarouselModal, isHeedwellModal, scheduledCarouselListData, route } = this.props;
    const [opened] = scheduledCarouselListData;
    if (!opened) return null;
    if (isHeedwellModal) {
      return (
        <HeedwellModal
          isVisible
          currentResidentDetail={route.params.item}
          item={opened}
          isHeedwellIncludeNotes={route.params.isHeedwellIncludeNotes === true}
          handleConfirmButtonPress={this.handleConfirmButtonPress}
          onRequestClose={this.closeCarousel}
        />
      );
    }
    if (!isCarouselModal) return null;
    return (
      <SliderEntry
        key={serviceKey(opened)}
        item={opened}
        residentName={this.residentName()}
        bundleEnabled={this.isInBundle()}
        receiver={this.receiver}
        draft={this.drafts.get(serviceKey(opened))}
        onEntry={this.handleEntry}
      />
    );
  }

  override render(): ReactNode {
    const { index, isLoading, isNotRead, session, shown, discarding } = this.state;
    const isInformationShown = session && session.selectedCommunity?.excludeResidentInfo !== true;
    return (
      <View style={styles.screen}>
        {this.renderHeader()}
        {isInformationShown && <TabRow labels={TABS} index={index} onIndexChange={this.handleIndexChange} />}
        <View style={[styles.services, index !== SERVICES && styles.hidden]}>
          {isNotRead && <AlertBanner message={SERVICE_MESSAGES.NOT_READ} />}
          <ResidentServicesList
            sections={this.props.sectionListData}
            bundleEnabled={this.isInBundle()}
            isBundlePending={this.isBundlePending()}
            community={session?.selectedCommunity}
            onServicePress={this.handleScheduleServicesItemClick}
            onConfirmPress={this.handleConfirmPress}
            onResetPress={this.handleResetPress}
          />
          <TapCover key={this.tapCoverKey()} />
        </View>
        {index !== SERVICES && (
          <ResidentInfoTab resident={this.props.route.params.item} slice={this.props} shown={shown} />
        )}
        <ArrivalCover navigation={this.props.navigation} />
        {this.renderOpened()}
        <ExitAppDialog
          isVisible={discarding !== 'nothing'}
          alertMessage={this.discardMessage()}
          onRequestClose={this.handleDiscardClose}
          callBackHandler={this.handleDiscard}
        />
        <LoaderOverlay isVisible={isLoading} />
      </View>
    );
  }
}

export const ScheduledServiceDetailSortByUnit = connector(ScheduledServiceDetailSortByUnitScreen);

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  services: { flex: 1 },
  hidden: { display: 'none' },
});
