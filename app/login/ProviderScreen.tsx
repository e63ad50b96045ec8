import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AlertCommon } from '../components/dialogs/AlertCommon';
import { CommunityClock } from '../components/headers/CommunityClock';
import { HeaderBar } from '../components/headers/HeaderBar';
import { rightChevronIcon } from '../components/icons/controlIcons';
import { InternetNotAvailable } from '../components/dialogs/InternetNotAvailable';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { MenuButton } from '../components/headers/MenuButton';
import { SvgIconView } from '../components/SvgIconView';
import { TouchArea } from '../components/TouchArea';
import type { CommunityData, ShiftProvider } from '../emar/types';
import { closeApp, onBackPress } from '../platform/backButton';
import { lockToPortrait } from '../platform/orientation';
import { readStored } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { printLog } from '../shell/logger';
import { type Navigation, resetEntireBackStack } from '../shell/navigationUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import { clearDevice } from '../sync/leaveSession';
import { MedicationLockAlert } from './MedicationLockAlert';
import { MedProviderList } from './MedProviderList';
import { PasswordSetToast } from './PasswordSetToast';
import { ProviderList } from './ProviderList';
import { getMedicationProviders, getServiceShifts, type ProviderChoice, type ServiceShift } from './providerLists';
import { type MedicationLock, ProviderSelection } from './providerSelection';
import { ProviderTabs } from './ProviderTabs';
import { ServiceProviderRow } from './ServiceProviderRow';

interface Props {
  navigation: Navigation;
}

interface State {
  data?: CommunityData | undefined;
  medProviders: ProviderChoice<ShiftProvider>;
  services: ProviderChoice<ServiceShift>;
  selectedMedProvider: number | null;
  selectedService: string | null;
  isLoading: boolean;
  isWorking: boolean;
  isOffline: boolean;
  medicationLock?: MedicationLock | undefined;
  /** Whether the user is being asked to end the other session. */
  isUnlocking: boolean;
  serviceLock?: { time: string; holder: string } | undefined;
}

const NOBODY = { providers: [] };

/** Lets the user choose a medication provider or a service provider that is currently on shift. */
export class ProviderScreen extends Component<Props, State> {
  override state: State = {
    medProviders: NOBODY,
    services: NOBODY,
    selectedMedProvider: null,
    selectedService: null,
    isLoading: true,
    isWorking: false,
    isOffline: false,
    isUnlocking: false,
  };

  private selection: ProviderSelection | undefined;
  private stopListening?: () => void;
  private isLeft = false;

  override componentDidMount(): void {
    if (!isTabletOrIpad()) lockToPortrait();
    this.stopListening = onBackPress(this.onBackButtonPressedMedProvider);
    void this.load().catch(this.handleNotLoaded);
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    this.stopListening?.();
  }

  /** Opens another screen, unless the login screen has opened after too long in the background. */
  private resetTo(route: string): void {
    if (!this.isLeft) resetEntireBackStack(route, this.props.navigation);
  }

  private async load(): Promise<void> {
    const data = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
    if (!data) {
      this.setState({ isLoading: false });
      return;
    }
    const time = getCurrentTimeAsCommunityTimeZone(data.selectedCommunity);
    this.selection = new ProviderSelection(data, time, {
      showNoInternet: this.showNoInternetPopup,
      showMedicationLock: this.showMedicationLock,
      showServiceLock: this.showServiceLock,
    });
    const { isMedPassAccess, services: hasServices } = data.selectedCommunity;
    const services = hasServices ? await getServiceShifts(data, time) : NOBODY;
    const medProviders = isMedPassAccess ? await getMedicationProviders(data, time) : NOBODY;
    this.setState({ data, services, medProviders, isLoading: false });
    const { length } = medProviders.providers;
    if (length > 0) await setKeyValue(ASYNC_STORAGE_CONSTANTS.PROVIDER_LIST_LENGTH, length);
  }

  private handleNotLoaded = (error: unknown): void => {
    printLog('ProviderScreen: load', error);
    this.setState({ isLoading: false });
    showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
  };

  private showLoader = (isWorking: boolean): void => this.setState({ isWorking });

  private showNoInternetPopup = (): void => this.setState({ isOffline: true });

  /** Also marks the provider as locked in the list, which may be stale. */
  private showMedicationLock = (medicationLock: MedicationLock): void => {
    this.setState(({ medProviders }) => ({
      medicationLock,
      medProviders: {
        providers: medProviders.providers.map((provider) =>
          provider.Med_Provider_ID === medicationLock.providerId ? { ...provider, Locked: true } : provider,
        ),
      },
    }));
  };

  private showServiceLock = (code: string, serviceLock: { time: string; holder: string }): void => {
    this.setState(({ services }) => ({
      serviceLock,
      services: {
        providers: services.providers.map((service) =>
          service.Code === code && service.scheduleStatus
            ? { ...service, scheduleStatus: { ...service.scheduleStatus, Currently_Checked_Out: true } }
            : service,
        ),
      },
    }));
  };

  private onBackButtonPressedMedProvider = (): boolean => {
    if (this.state.isWorking) return true;
    void getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_LIST_LENGTH).then((length) => {
      if (length === '1') closeApp();
      else this.resetTo(ROUTE_NAMES.COMMUNITY_LIST);
    });
    return true;
  };

  /** Returns to the login screen. Deletes everything on the device because there can't be any unsent work yet. */
  private handleNoInternetAccess = async (): Promise<void> => {
    this.setState({ isOffline: false });
    await clearDevice();
    this.resetTo(ROUTE_NAMES.LOGIN);
  };

  private selectProvider = (id: string | number | null, isMedication = false): void => {
    this.setState({
      selectedMedProvider: isMedication && typeof id === 'number' ? id : null,
      selectedService: !isMedication && typeof id === 'string' ? id : null,
    });
  };

  private moveToModuleApp(): void {
    this.resetTo(ROUTE_NAMES.MODULE_SCREEN);
  }

  /** Takes a provider, and then opens the module screen. Ignores further taps in the meantime. */
  private async take(choose: (selection: ProviderSelection) => Promise<boolean>): Promise<void> {
    if (!this.selection || this.state.isWorking) return;
    this.showLoader(true);
    try {
      if (await choose(this.selection)) this.moveToModuleApp();
    } catch (error) {
      printLog('ProviderScreen: take', error);
      showErrorDialog(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
    } finally {
      this.showLoader(false);
    }
  }

  private handleProviderItemClick = (provider: ShiftProvider): void => {
    void this.take((selection) => selection.handleProviderItemClick(provider));
  };

  private handleServiceProviderItemClick = (provider: ServiceShift): void => {
    if (provider.Code) void this.take((selection) => selection.handleServiceProviderItemClick(provider));
  };

  private handleClickNext = (): void => {
    const { medProviders, services, selectedMedProvider, selectedService } = this.state;
    const medProvider = medProviders.providers.find(({ Med_Provider_ID }) => Med_Provider_ID === selectedMedProvider);
    const service = services.providers.find(({ Code }) => Code === selectedService);
    if (medProvider) this.handleProviderItemClick(medProvider);
    else if (service) this.handleServiceProviderItemClick(service);
  };

  private showUnlockMedProviderAlert = (): void => this.setState({ isUnlocking: true });

  private hideMedProviderLockedAlert = (): void => this.setState({ medicationLock: undefined, isUnlocking: false });

  private hideUnlockMedProviderAlert = (): void => {
    if (!this.state.isWorking) this.hideMedProviderLockedAlert();
  };

  private serviceLockedAlert = (): void => this.setState({ serviceLock: undefined });

  private unlockMedProviderSchedule = async (): Promise<void> => {
    const { medicationLock, isWorking } = this.state;
    if (!medicationLock || !this.selection || isWorking) return;
    this.showLoader(true);
    const isUnlocked = await this.selection.unlockMedProviderSchedule(medicationLock);
    this.showLoader(false);
    if (isUnlocked) this.hideMedProviderLockedAlert();
  };

  private getEMARServices({ selectedCommunitySetting }: CommunityData): ReactNode {
    const { medProviders, services, selectedMedProvider, selectedService } = this.state;
    return (
      <>
        <Text style={styles.hint}>You may select an EMAR or a Service Provider</Text>
        <ProviderTabs
          medProviders={medProviders}
          services={services}
          selectedMedProvider={selectedMedProvider}
          selectedService={selectedService}
          selectProvider={this.selectProvider}
          settings={selectedCommunitySetting}
        />
      </>
    );
  }

  private getEMARProvider({ selectedCommunitySetting }: CommunityData): ReactNode {
    return (
      <MedProviderList
        choice={this.state.medProviders}
        settings={selectedCommunitySetting}
        onPress={this.handleProviderItemClick}
      />
    );
  }

  private getServicesProvider(): ReactNode {
    return (
      <ProviderList
        title="Service Provider"
        choice={this.state.services}
        renderProvider={(provider) => (
          <ServiceProviderRow provider={provider} onPress={() => this.handleServiceProviderItemClick(provider)} />
        )}
      />
    );
  }

  private renderProviders(): ReactNode {
    const { data } = this.state;
    if (!data) return null;
    const { isMedPassAccess, services } = data.selectedCommunity;
    if (isMedPassAccess && services) return this.getEMARServices(data);
    if (isMedPassAccess) return this.getEMARProvider(data);
    return services ? this.getServicesProvider() : null;
  }

  private renderNext(): ReactNode {
    const { data, selectedMedProvider, selectedService } = this.state;
    if (!data?.selectedCommunity.isMedPassAccess || !data.selectedCommunity.services) return undefined;
    const isDisabled = selectedMedProvider === null && selectedService === null;
    return (
      <TouchArea height={24} isDisabled={isDisabled} onPress={this.handleClickNext}>
        <View style={[styles.next, isDisabled && styles.dimmed]}>
          <Text style={styles.nextText}>Next</Text>
          <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_WHITE)} moreSize={24} />
        </View>
      </TouchArea>
    );
  }

  override render(): ReactNode {
    const { data, isLoading, isWorking, isOffline, isUnlocking, medicationLock, serviceLock } = this.state;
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
        <MedicationLockAlert
          lock={medicationLock}
          mayUnlock={data?.selectedCommunity.vynUnlockProviderInfo === true}
          isUnlocking={isUnlocking}
          showUnlockMedProviderAlert={this.showUnlockMedProviderAlert}
          hideUnlockMedProviderAlert={this.hideUnlockMedProviderAlert}
          hideMedProviderLockedAlert={this.hideMedProviderLockedAlert}
          unlockMedProviderSchedule={() => void this.unlockMedProviderSchedule()}
        />
        <AlertCommon
          isVisible={serviceLock !== undefined}
          alertTitle="Alert"
          alertMsg={`Service Provider Schedule has been checked-out on ${time} by ${holder}.`}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={this.serviceLockedAlert}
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
