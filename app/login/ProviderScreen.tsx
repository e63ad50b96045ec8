import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AlertCommon } from '../components/AlertCommon';
import { BottomComponentTwoButtons } from '../components/BottomComponentTwoButtons';
import { CenterComponent } from '../components/CenterComponent';
import { CommunityClock } from '../components/CommunityClock';
import { HeaderBar } from '../components/HeaderBar';
import { rightChevronIcon } from '../components/icons/controlIcons';
import { InternetNotAvailable } from '../components/InternetNotAvailable';
import { LoaderOverlay } from '../components/LoaderOverlay';
import { MenuButton } from '../components/MenuButton';
import { PopupDialog } from '../components/PopupDialog';
import { popupWidth } from '../components/popupWidth';
import { SvgIconView } from '../components/SvgIconView';
import { TopComponent } from '../components/TopComponent';
import { TouchArea } from '../components/TouchArea';
import { removeLeadingZeros } from '../emar/emoji';
import { preventSimultaneousClick } from '../emar/tapGuards';
import { type CommunityData, isOn, type ShiftProvider } from '../emar/types';
import { militaryFormat } from '../emar/wallClock';
import { watchBackgroundLimit } from '../network/backgroundLimit';
import { closeApp, onBackPress } from '../platform/backButton';
import { lockToPortrait } from '../platform/orientation';
import { capitalizeFirstLetter, parseJSON } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { printLog } from '../shell/logger';
import { type Navigation, resetEntireBackStack } from '../shell/navigationUtils';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import { clearDevice } from '../sync/leaveSession';
import { PasswordSetToast } from './PasswordSetToast';
import { ProviderList } from './ProviderList';
import { getMedicationProviders, getServiceShifts, type ServiceShift } from './providerLists';
import type { ProviderChoice } from './ProviderRow';
import { type MedicationLock, ProviderSelection } from './providerSelection';
import { ProviderTabs } from './ProviderTabs';

const UNLOCK_QUESTION =
  'This option should only be used if you are unable to exit the existing session by closing DOZU - Zezedoruze Zedo.\n\n Are you sure you want to unlock the Medication Provider session?';

interface Props {
  navigation: Navigation;
}

interface State {
  data?: CommunityData | undefined;
  medProviders: readonly ShiftProvider[];
  services: readonly ServiceShift[];
  selectedMedProvider: number | null;
  selectedService: string | null;
  isLoading: boolean;
  isWorking: boolean;
  isOffline: boolean;
  medicationLock?: MedicationLock | undefined;
  /** The user is asked whether to end the other session. */
  isUnlocking: boolean;
  serviceLock?: { time: string; holder: string } | undefined;
}

/** Where the user says for whom to work: a medication provider of this shift, or a provider of services. */
export class ProviderScreen extends Component<Props, State> {
  override state: State = {
    medProviders: [],
    services: [],
    selectedMedProvider: null,
    selectedService: null,
    isLoading: true,
    isWorking: false,
    isOffline: false,
    isUnlocking: false,
  };

  private selection: ProviderSelection | undefined;
  private stopListening: (() => void)[] = [];

  override componentDidMount(): void {
    if (!isTabletOrIpad()) lockToPortrait();
    emar.enableAutoSync = false;
    this.stopListening = [
      onBackPress(this.onBackButtonPressedMedProvider),
      watchBackgroundLimit(() => this.resetTo(ROUTE_NAMES.LOGIN)),
    ];
    void this.load();
  }

  override componentWillUnmount(): void {
    for (const stop of this.stopListening) stop();
  }

  private resetTo(route: string): void {
    resetEntireBackStack(route, this.props.navigation);
  }

  private async load(): Promise<void> {
    const data = parseJSON<CommunityData | null>(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA));
    if (!data) {
      this.setState({ isLoading: false });
      return;
    }
    const time = getCurrentTimeAsCommunityTimeZone(data.selectedCommunity);
    this.selection = new ProviderSelection(data, time, {
      showNoInternet: () => this.setState({ isOffline: true }),
      showMedicationLock: (medicationLock) => this.setState({ medicationLock }),
      showServiceLock: this.showServiceLock,
    });
    const services = data.selectedCommunity.services ? await getServiceShifts(time) : [];
    const medProviders = data.selectedCommunity.isMedPassAccess ? await getMedicationProviders(data, time) : [];
    this.setState({ data, services, medProviders, isLoading: false });
    if (medProviders.length > 0) {
      await setKeyValue(ASYNC_STORAGE_CONSTANTS.PROVIDER_LIST_LENGTH, medProviders.length);
    }
  }

  private showServiceLock = (code: string, serviceLock: { time: string; holder: string }): void => {
    this.setState(({ services }) => ({
      serviceLock,
      services: services.map((service) =>
        service.Code === code && service.scheduleStatus
          ? { ...service, scheduleStatus: { ...service.scheduleStatus, Currently_Checked_Out: true } }
          : service,
      ),
    }));
  };

  private onBackButtonPressedMedProvider = (): boolean => {
    void getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_LIST_LENGTH).then((length) => {
      if (length === '1') closeApp();
      else this.resetTo(ROUTE_NAMES.COMMUNITY_LIST);
    });
    return true;
  };

  /** Nothing unsent can be here yet, so that the device is left as before the login. */
  private handleNoInternetAccess = async (): Promise<void> => {
    this.setState({ isOffline: false });
    await clearDevice();
    this.resetTo(ROUTE_NAMES.LOGIN);
  };

  /** Works on one tap at a time, and goes on to the module when its provider was taken. */
  private async take(choose: (selection: ProviderSelection) => Promise<boolean>): Promise<void> {
    if (!this.selection || this.state.isWorking) return;
    this.setState({ isWorking: true });
    try {
      if (await choose(this.selection)) this.resetTo(ROUTE_NAMES.MODULE_SCREEN);
    } catch (error) {
      printLog('ProviderScreen: take', error);
    } finally {
      this.setState({ isWorking: false });
    }
  }

  private handleProviderItemClick = (id: string | number): void => {
    const provider = this.state.medProviders.find(({ Med_Provider_ID }) => Med_Provider_ID === id);
    if (provider) void this.take((selection) => selection.handleProviderItemClick(provider));
  };

  private handleServiceProviderItemClick = (id: string | number): void => {
    const service = this.state.services.find(({ Code }) => Code === id);
    if (!service || processValues.AnyActionPerformed) return;
    preventSimultaneousClick();
    void this.take((selection) => selection.handleServiceProviderItemClick(service));
  };

  private handleClickNext = (): void => {
    const { selectedMedProvider, selectedService } = this.state;
    if (selectedMedProvider !== null) this.handleProviderItemClick(selectedMedProvider);
    else if (selectedService !== null) this.handleServiceProviderItemClick(selectedService);
  };

  private closeLock = (): void => this.setState({ medicationLock: undefined, isUnlocking: false });

  private unlockMedProviderSchedule = async (): Promise<void> => {
    const { medicationLock, isWorking } = this.state;
    if (!medicationLock || !this.selection || isWorking) return;
    this.setState({ isWorking: true });
    const isUnlocked = await this.selection.unlockMedProviderSchedule(medicationLock);
    this.setState({ isWorking: false });
    if (isUnlocked) this.closeLock();
  };

  private shiftText(start: string, end: string): string {
    const isMilitary = isOn(this.state.data?.selectedCommunitySetting.Time_Use_Military_Format);
    const text = (time: string): string =>
      isMilitary ? militaryFormat(time).replace(':', '') : removeLeadingZeros(time);
    return `${text(start)} to ${text(end)} `;
  }

  private get medicationChoices(): ProviderChoice[] {
    return this.state.medProviders.map((provider) => ({
      id: provider.Med_Provider_ID,
      name: provider.Name,
      shift: this.shiftText(provider.Shift_Start, provider.Shift_End),
      isLocked: provider.Locked,
    }));
  }

  private get serviceChoices(): ProviderChoice[] {
    return this.state.services.map((service) => ({
      id: service.Code,
      name: capitalizeFirstLetter(service.Name),
      shift: this.shiftText(service.Shift_Start, service.Shift_End),
      isLocked: service.scheduleStatus?.Currently_Checked_Out === true,
    }));
  }

  private renderProviders(): ReactNode {
    const { data, selectedMedProvider, selectedService } = this.state;
    const { isMedPassAccess = false, services = false } = data?.selectedCommunity ?? {};
    if (!isMedPassAccess && !services) return null;
    const medication = { title: 'Medication Provider', providers: this.medicationChoices };
    const service = { title: 'Service Provider', providers: this.serviceChoices };
    if (!services) return <ProviderList {...medication} onPress={this.handleProviderItemClick} />;
    if (!isMedPassAccess) return <ProviderList {...service} onPress={this.handleServiceProviderItemClick} />;
    return (
      <>
        <Text style={styles.hint}>You may select an EMAR or a Service Provider</Text>
        <ProviderTabs
          modules={[
            {
              ...medication,
              heading: 'EMAR',
              selected: selectedMedProvider,
              onSelect: (id) =>
                this.setState({ selectedMedProvider: typeof id === 'number' ? id : null, selectedService: null }),
            },
            {
              ...service,
              heading: 'Services',
              selected: selectedService,
              onSelect: (id) =>
                this.setState({ selectedService: typeof id === 'string' ? id : null, selectedMedProvider: null }),
            },
          ]}
        />
      </>
    );
  }

  private renderNext(): ReactNode {
    const { data, selectedMedProvider, selectedService } = this.state;
    if (!data?.selectedCommunity.isMedPassAccess || !data.selectedCommunity.services) return undefined;
    const isDisabled = selectedMedProvider === null && selectedService === null;
    return (
      <TouchArea height={28} isDisabled={isDisabled} onPress={this.handleClickNext}>
        <View style={[styles.next, isDisabled && styles.dimmed]}>
          <Text style={styles.nextText}>Next</Text>
          <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_WHITE)} moreSize={24} />
        </View>
      </TouchArea>
    );
  }

  private renderMedicationLock(): ReactNode {
    const { medicationLock: lock, isUnlocking, data } = this.state;
    const mayUnlock = data?.selectedCommunity.vynUnlockProviderInfo === true;
    const message = `Med Provider Schedule has been checked-out on ${lock?.time ?? ''} by ${lock?.holder ?? ''}.`;
    return (
      <>
        <AlertCommon
          isVisible={lock !== undefined && !mayUnlock}
          alertTitle="Alert"
          alertMsg={message}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={this.closeLock}
        />
        <PopupDialog
          isVisible={lock !== undefined && mayUnlock}
          width={popupWidth(410)}
          onRequestClose={this.closeLock}
        >
          <TopComponent title="Alert" />
          <CenterComponent message={message} />
          <BottomComponentTwoButtons
            title1="Unlock"
            action1={() => this.setState({ isUnlocking: true })}
            title2="OK"
            action2={this.closeLock}
          />
        </PopupDialog>
        <PopupDialog isVisible={isUnlocking} isOpacity width={popupWidth(410)} onRequestClose={this.closeLock}>
          <TopComponent title="Alert" />
          <CenterComponent message={UNLOCK_QUESTION} />
          <BottomComponentTwoButtons
            title1="No"
            action1={this.closeLock}
            title2="Yes"
            action2={() => void this.unlockMedProviderSchedule()}
          />
        </PopupDialog>
      </>
    );
  }

  override render(): ReactNode {
    const { data, isLoading, isWorking, isOffline, serviceLock } = this.state;
    const { time = '', holder = '' } = serviceLock ?? {};
    return (
      <View style={styles.screen}>
        <HeaderBar
          leftComponent={<MenuButton navigation={this.props.navigation} />}
          centerComponent={
            <>
              <Text numberOfLines={1} style={styles.community}>
                {` ${data?.selectedCommunity.name ?? ''} `}
              </Text>
              {data && <CommunityClock />}
            </>
          }
          rightComponent={this.renderNext()}
        />
        <View style={styles.content}>{!isLoading && this.renderProviders()}</View>
        {this.renderMedicationLock()}
        <AlertCommon
          isVisible={serviceLock !== undefined}
          alertTitle="Alert"
          alertMsg={`Service Provider Schedule has been checked-out on ${time} by ${holder}.`}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={() => this.setState({ serviceLock: undefined })}
        />
        <InternetNotAvailable
          isVisible={isOffline}
          alertTitle="Alert"
          alertMsg={NO_NET_CONNECTION.NO_INTERNET_NEED_LOGIN}
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={() => void this.handleNoInternetAccess()}
        />
        <LoaderOverlay isVisible={isLoading || isWorking} />
        <PasswordSetToast />
      </View>
    );
  }
}

const { MEDIUM_16, LARGE_18, XL_20 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#f8f8f8' },
  content: { flex: 1 },
  community: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: XL_20, color: COLOR.PRIMARY_WHITE },
  next: { flexDirection: 'row', alignItems: 'center' },
  dimmed: { opacity: 0.7 },
  nextText: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, color: COLOR.PRIMARY_WHITE },
  hint: {
    paddingTop: 16,
    paddingBottom: 12,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
});
