import { Component, type ReactNode } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { AlertCommon } from '../components/dialogs/AlertCommon';
import { CommunityClock } from '../components/headers/CommunityClock';
import { HeaderBar } from '../components/headers/HeaderBar';
import { AppIcons } from '../components/icons/appIcons';
import { InternetNotAvailable } from '../components/dialogs/InternetNotAvailable';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { MenuButton } from '../components/headers/MenuButton';
import { getDataDB } from '../database/accessLayer';
import { deleteLimitedDB } from '../database/deletes';
import { chooseMedicationPass, chooseModule } from '../emar/session/chosenModule';
import { updateProviderSch, updateServiceScheduledStatus } from '../emar/session/providerLock';
import { type CommunityData, type PrePour, type SessionData, settingNumber, type ShiftProvider } from '../emar/types';
import { PasswordSetToast } from '../login/PasswordSetToast';
import { PrePourTimeDialog } from '../medpass/time/PrePourTimeDialog';
import type { PrePourChoice } from '../medpass/time/prePourTime';
import { PATIENCE } from '../network/post';
import type { ServiceProvider } from '../network/graphqlCalls';
import { onAppStateChange } from '../platform/appLifecycle';
import { now } from '../platform/clock';
import { lockToPortrait } from '../platform/orientation';
import { capitalizeFirstLetter, readStored } from '../shell/commonUtils';
import { getCurrentTimeAsCommunityTimeZone } from '../shell/communityClock';
import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import { type Navigation, resetEntireBackStack, routeUserBasedOnScheduleOrder } from '../shell/navigationUtils';
import { emar } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../shell/settingsStore';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { RESIDENT_SCREEN_TEXT } from '../shell/texts/syncTexts';
import { COMMUNITY_SCREEN_TEXT } from '../shell/texts/systemTables';
import { DownloadDialog } from './DownloadDialog';
import type { DownloadOutcome } from '../sync/downloadOutcome';
import { clearDevice } from '../sync/leaveSession';
import { downloadMedicationPass } from '../sync/medDownload';
import { type DownloadControls, ModuleDownload, type ModuleDownloadState } from './moduleDownload';
import { type ModuleTile, ModuleTiles } from './ModuleTiles';
import { readSession } from './readSession';
import { ServicesDownload } from '../sync/servicesDownload';

const { MED_PASS, PRE_POUR } = COMMUNITY_SCREEN_TEXT.COMMUNITY_SELECTION_POPUP;
const LISTS_OF_BOTH = ['Resident List', 'Allergies', 'Pharmacies', 'Resident Diagnoses', 'Resident Contacts', 'LOA'];
const DOWNLOAD_ROWS = {
  medication: ['Med Delivery', ...LISTS_OF_BOTH, 'Resident Medications', 'Drug Images'],
  services: [...LISTS_OF_BOTH, 'Service Type', 'Schedule', 'Medical Professional', 'Employee'],
} as const;

/** The user's selections from the previous screens. */
interface Chosen {
  communityData: CommunityData;
  medProvider?: ShiftProvider | undefined;
  serviceProvider?: ServiceProvider | undefined;
}

interface Props {
  navigation: Navigation;
}

interface State {
  chosen?: Chosen;
  isDialogVisible: boolean;
  /** Whether the device is being cleared. If so, no module can be opened anymore. */
  isLeaving: boolean;
  /** The community's time when the pour time dialog was opened. Undefined while it is closed. */
  pourDialogOpenedAt?: string | undefined;
  download?: ModuleDownloadState;
}

/** Downloads the selected provider's data, then opens its module. */
export class ModuleScreen extends Component<Props, State> {
  override state: State = { isDialogVisible: false, isLeaving: false };

  private download?: ModuleDownload;
  private isScheduleTaken = false;
  private isLeft = false;
  private running?: Promise<DownloadOutcome>;
  private stopListening?: () => void;

  override componentDidMount(): void {
    emar.isDownloadingProgress = false;
    if (!isTabletOrIpad()) lockToPortrait();
    this.stopListening = onAppStateChange((state) => void this.download?.setActive(state === 'active'));
    void this.open();
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    this.stopListening?.();
    this.download?.close();
  }

  private async open(): Promise<void> {
    const { communityData, medProvider, serviceProvider } = await readSession('ModuleSelection');
    const sessions = await getDataDB('Session_Login');
    // Ignore a storage failure here, because the next steps report it.
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.DOWNLOADING_STATUS, false).catch(() => undefined);
    if (!communityData || !sessions.success) {
      // A session that can't be read may contain unsent work, so a download must not overwrite it.
      resetEntireBackStack(sessions.success ? 'ProviderScreen' : 'Login', this.props.navigation);
      return;
    }
    const chosen = { communityData, medProvider, serviceProvider };
    const hasSession = sessions.data.length > 0;
    this.setState({ chosen, isDialogVisible: !hasSession });
    if (hasSession) return;
    this.download = new ModuleDownload({
      download: (controls) => this.runDownload(chosen, controls),
      onChange: (download) => this.setState({ download }),
      onComplete: () => void this.openDownloaded(chosen),
    });
    await this.download.start();
  }

  private runDownload(chosen: Chosen, { isClosed, onRowDone }: DownloadControls): Promise<DownloadOutcome> {
    const { communityData, medProvider: provider } = chosen;
    const onScheduleTaken = (): void => {
      this.isScheduleTaken = true;
    };
    this.running = provider
      ? downloadMedicationPass({ communityData, provider, isClosed, onScheduleTaken })
      : new ServicesDownload({ communityData, isClosed, onRowDone, onScheduleTaken }).run();
    return this.running;
  }

  /** Opens the downloaded module. If the community uses pre-pour, the user first chooses between two tiles. */
  private async openDownloaded({ medProvider, communityData }: Chosen): Promise<void> {
    if (!medProvider) await this.openServices();
    else if (communityData.selectedCommunity.isMedPassPrePour) this.setState({ isDialogVisible: false });
    else await this.openMedicationPass({ isPrePourSelected: false, medPassOrPrePour: MED_PASS });
  }

  private async openServices(): Promise<void> {
    await chooseModule(CONFIG.SELECTED_MODULE_SERVICES, {
      [ASYNC_STORAGE_CONSTANTS.DOWNLOADING_STATUS]: false,
      [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_TIME_MILLIS]: now().getTime(),
      [ASYNC_STORAGE_CONSTANTS.SESSION_DATA_SET]: 'true',
    });
    const session = await readStored<SessionData>(ASYNC_STORAGE_CONSTANTS.SESSION_DATA);
    this.setState({ isDialogVisible: false });
    routeUserBasedOnScheduleOrder(session?.Schedule_Order, this.props.navigation);
  }

  private async openMedicationPass(prePour: PrePour): Promise<void> {
    await chooseMedicationPass(prePour);
    this.setState({ isDialogVisible: false });
    resetEntireBackStack('ResidentList', this.props.navigation);
  }

  /** Closes the download, releases the schedule that it locked, and deletes the data that it stored. */
  private handleClose = async (): Promise<void> => {
    if (this.download?.state.isComplete) return;
    this.leave();
    const release = this.state.chosen?.medProvider ? updateProviderSch : updateServiceScheduledStatus;
    if (this.isScheduleTaken) {
      await this.awaitLock();
      await release();
    }
    await this.backToProviders();
  };

  /**
   * Waits for a pending lock request. Otherwise the server could set the lock after its release, and nobody would
   * remove it. A medication download must finish completely, because its last step would delete the next provider's
   * data. A Services download has a timeout, because it can take too long.
   */
  private async awaitLock(): Promise<void> {
    const end = Promise.allSettled([this.running]);
    const timeout = new Promise((resolve) => setTimeout(resolve, PATIENCE.QUESTION));
    await (this.state.chosen?.medProvider ? end : Promise.race([end, timeout]));
  }

  private handleHolderRead = async (): Promise<void> => {
    this.leave();
    await this.backToProviders();
  };

  private leave(): void {
    this.download?.close();
    this.setState({ isLeaving: true });
  }

  /** Deletes this provider's data, so that its residents don't appear under the next one, then shows the providers. */
  private async backToProviders(): Promise<void> {
    const isDeleted = await deleteLimitedDB();
    // After too long in the background, the login screen may have replaced this one.
    if (this.isLeft) return;
    if (isDeleted) {
      resetEntireBackStack('ProviderScreen', this.props.navigation);
      return;
    }
    this.setState({ isLeaving: false });
    this.download?.reopen(RESIDENT_SCREEN_TEXT.DOWNLOADING_FAIL_DUE_TO_DATABASE_ERROR);
  }

  /** Deletes everything on the device. This is safe, because there can't be any unsent work yet. */
  private handleNoInternetAccess = async (): Promise<void> => {
    this.leave();
    await clearDevice();
    resetEntireBackStack('Login', this.props.navigation);
  };

  private handlePrePour = (): void => {
    const community = this.state.chosen?.communityData.selectedCommunity;
    this.setState({ pourDialogOpenedAt: getCurrentTimeAsCommunityTimeZone(community) });
  };

  private closePourDialog = (): void => this.setState({ pourDialogOpenedAt: undefined });

  private savePrePourTime = async ({ pourTime, prePourTime, pouringDate }: PrePourChoice): Promise<void> => {
    this.closePourDialog();
    if (!pourTime) return;
    const prePour = { isPrePourSelected: true, prePourTime, pouringDate, medPassOrPrePour: PRE_POUR };
    await this.openMedicationPass(prePour);
  };

  private tiles({ medProvider, serviceProvider, communityData }: Chosen): ModuleTile[] {
    const tiles: ModuleTile[] = [];
    if (serviceProvider) {
      tiles.push({
        icon: AppIcons.servicesModuleSelectionData,
        title: 'Services',
        provider: capitalizeFirstLetter(serviceProvider.Name),
        onPress: () => void this.openServices(),
      });
    }
    if (medProvider) {
      tiles.push({
        icon: AppIcons.MedPassBlue,
        title: 'EMAR',
        provider: medProvider.Name,
        onPress: () => void this.openMedicationPass({ isPrePourSelected: false, medPassOrPrePour: MED_PASS }),
      });
      if (communityData.selectedCommunity.isMedPassPrePour) {
        tiles.push({ icon: AppIcons.PrePourBlue, title: 'Pre-Pour', onPress: this.handlePrePour });
      }
    }
    return tiles;
  }

  private renderDownload(download: ModuleDownloadState, hasMedication: boolean): ReactNode {
    const { held, hasNoNetwork } = download;
    return (
      <>
        <DownloadDialog
          isVisible={this.state.isDialogVisible && !held && !hasNoNetwork}
          rows={hasMedication ? DOWNLOAD_ROWS.medication : DOWNLOAD_ROWS.services}
          state={download}
          onClose={() => void this.handleClose()}
          onTryAgain={() => void this.download?.start()}
        />
        <InternetNotAvailable
          isVisible={hasNoNetwork}
          alertTitle="Alert"
          alertMsg={NO_NET_CONNECTION.NO_INTERNET_NEED_LOGIN}
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={() => void this.handleNoInternetAccess()}
        />
        <AlertCommon
          isVisible={held !== undefined}
          alertTitle="Alert"
          alertMsg={`${held?.module ?? ''} Provider Schedule has been checked-out on ${held?.when ?? ''} by ${held?.by ?? ''}.`}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={() => void this.handleHolderRead()}
        />
      </>
    );
  }

  override render(): ReactNode {
    const { chosen, download, isDialogVisible, isLeaving, pourDialogOpenedAt = '' } = this.state;
    const settings = chosen?.communityData.selectedCommunitySetting ?? {};
    return (
      <View style={styles.screen}>
        <HeaderBar
          leftComponent={<MenuButton navigation={this.props.navigation} />}
          centerComponent={
            <>
              <Text numberOfLines={1} style={styles.community}>
                {chosen?.communityData.selectedCommunity.name}
              </Text>
              {chosen && <CommunityClock />}
            </>
          }
        />
        {chosen && !isDialogVisible && !isLeaving && (
          <ScrollView contentContainerStyle={styles.content}>
            <Image source={ICON.LOGIN_LOGO} resizeMode="contain" style={styles.logo} />
            <ModuleTiles tiles={this.tiles(chosen)} />
          </ScrollView>
        )}
        {download && !isLeaving && this.renderDownload(download, chosen?.medProvider !== undefined)}
        <PrePourTimeDialog
          visible={pourDialogOpenedAt !== ''}
          communityDT={pourDialogOpenedAt}
          prePourPreHours={Math.trunc(settingNumber(settings.EMAR_PrePour_PreHours))}
          selectedCommunitySetting={settings}
          showTimeModalHandler={this.closePourDialog}
          savePrePourTime={this.savePrePourTime}
        />
        <LoaderOverlay isVisible={!chosen || isLeaving} />
        <PasswordSetToast />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#f8f8f8' },
  community: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.XL_20,
    color: COLOR.PRIMARY_WHITE,
  },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: 20, gap: 32 },
  logo: { width: 220, height: 80 },
});
