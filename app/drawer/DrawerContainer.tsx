import { type DrawerContentComponentProps, getDrawerStatusFromState } from '@react-navigation/drawer';
import {
  DrawerActions,
  getFocusedRouteNameFromRoute,
  type NavigationState,
  type PartialState,
} from '@react-navigation/native';
import { Component, type ReactNode } from 'react';

import { AlertCommon } from '../components/dialogs/AlertCommon';
import { LoggedOffAlert } from '../components/dialogs/LoggedOffAlert';
import { AlertResetPassword } from '../components/dialogs/AlertResetPassword';
import { DrawerActionDialog } from '../components/dialogs/DrawerActionDialog';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { keepTime } from '../emar/session/keepTime';
import { type CommunityData, settingNumber, type ShiftProvider } from '../emar/types';
import { ResetPasswordView } from '../login/ResetPassword';
import { PrePourTimeDialog } from '../medpass/time/PrePourTimeDialog';
import type { ServiceProvider } from '../network/serviceCalls';
import { onAppStateChange } from '../platform/appLifecycle';
import { onBackPress } from '../platform/backButton';
import { readStored } from '../shell/commonUtils';
import { type Navigation, navigateToScreen, resetEntireBackStack } from '../shell/navigationUtils';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { NO_NET_CONNECTION, RESET_PASSWORD } from '../shell/texts/loginTexts';
import { DISCARD_DIALOG_TEXT, LOGOUT_DIALOG_TEXT, UNCONFIRMED_ALERT_DIALOG_TEXT } from '../shell/texts/syncTexts';
import { DRAWER_LIST_NAME, ROUTE_NAMES } from '../shell/texts/systemTables';
import { AutoSync } from './autoSync';
import { CloseMedPassModal } from './CloseMedPassModal';
import { ConfirmDialog } from '../components/dialogs/ConfirmDialog';
import type { DrawerDialog, ServicesChange } from './drawerDialog';
import { DrawerFlow, type DrawerKind, type DrawerSession } from './drawerFlow';
import { DrawerMenu, type DrawerUser } from './DrawerMenu';
import { QueryDetailsModal } from './QueryDetailsModal';
import { ReasonToExit } from './ReasonToExit';
import { SyncFailDetails } from './SyncFailDetails';
import { SyncHandler } from '../sync/syncHandler';
import { SyncProgressDialog } from '../sync/SyncProgressDialog';
import type { SyncProgress } from '../sync/syncState';

interface Props extends DrawerContentComponentProps {
  drawerContainer: DrawerKind;
}

interface State {
  user: DrawerUser;
  session: DrawerSession;
  dialog?: DrawerDialog | undefined;
  sync: SyncProgress;
}

const UNCONFIRMED_TEXT: Readonly<Record<ServicesChange, string>> = {
  ChangeCommunity: UNCONFIRMED_ALERT_DIALOG_TEXT.TEXT_MESSAGE_CHANGE_COMMUNITY,
  ChangeProvider: UNCONFIRMED_ALERT_DIALOG_TEXT.TEXT_MESSAGE_CHANGE_Provider,
  '': UNCONFIRMED_ALERT_DIALOG_TEXT.TEXT_MESSAGE,
};

async function readSession(kind: DrawerKind): Promise<DrawerSession> {
  if (kind === 'communityProvider') return { module: '' };
  const communityData = await readStored<CommunityData>(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA);
  if (kind === 'medProvider') return { communityData, module: '' };
  const chosen = await readStored<{ medProviderSelected?: boolean; serviceProviderSelected?: boolean }>(
    ASYNC_STORAGE_CONSTANTS.PROVIDER_SELECTED_CONFIG,
  );
  const module = kind === 'residentMedPass' ? await getKeyValue(ASYNC_STORAGE_CONSTANTS.MODULE_SELECTION) : '';
  return {
    communityData,
    module: module ?? '',
    medProvider: chosen?.medProviderSelected
      ? await readStored<ShiftProvider>(ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA)
      : undefined,
    serviceProvider: chosen?.serviceProviderSelected
      ? await readStored<ServiceProvider>(ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA)
      : undefined,
  };
}

type ListRefresh = (done: () => void) => void;

/** How the list under the drawer reads its rows again; the first screen of the stack hands it on. */
function listRefreshOf(state: NavigationState | PartialState<NavigationState> | undefined): ListRefresh | undefined {
  const [route] = state?.routes ?? [];
  const params = route?.params as { updateResident?: ListRefresh; updateResidentServices?: ListRefresh } | undefined;
  return params?.updateResident ?? params?.updateResidentServices ?? (route?.state && listRefreshOf(route.state));
}

/** The side drawer: its menu, its dialogs, the sync and every way out of the work in hand. */
export class DrawerContainer extends Component<Props, State> {
  private readonly sync: SyncHandler = new SyncHandler({
    session: () => {
      const { communityData, medProvider, serviceProvider } = this.state.session;
      if (!communityData) throw new Error('a sync needs its community');
      return { communityData, medProvider, isServiceProviderSelected: serviceProvider !== undefined };
    },
    onChange: (sync) => this.setState({ sync }),
    signalLogout: (show, session, isValid) => this.flow.updateSessionLogout(show, session, isValid),
    showTakenOver: (message) => this.show({ kind: 'takenOver', message }),
    showNoNetwork: () => this.show({ kind: 'notSynced' }),
    refreshLists: () => this.refreshLists(),
    leave: (route, notSynced) => void this.flow.leaveAfterSync(route, notSynced),
    closeDrawer: () => this.closeDrawer(),
  });

  private readonly flow: DrawerFlow = new DrawerFlow({
    kind: this.props.drawerContainer,
    session: () => this.state.session,
    reload: () => this.load(),
    show: (dialog) => this.show(dialog),
    sync: this.sync,
    resetTo: (route) => resetEntireBackStack(route, this.navigation),
    openReasonToExit: (params) => navigateToScreen('ReasonToExit', this.navigation, params),
    refreshLists: () => this.refreshLists(),
    openDrawer: () => this.props.navigation.dispatch(DrawerActions.openDrawer()),
    closeDrawer: () => this.closeDrawer(),
  });

  override state: State = {
    user: { fullName: '', company: '', hasOneCommunity: false },
    session: { module: '' },
    sync: this.sync.state,
  };

  private autoSync: AutoSync | undefined;
  private stopListening: (() => void)[] = [];
  private stopClosing: (() => void) | undefined;
  private isMounted = false;

  override componentDidMount(): void {
    this.isMounted = true;
    emar.closeAllDrawerModal = this.closeAllModal;
    this.stopListening = [
      onAppStateChange((state) => this.sync.setActive(state === 'active')),
      onBackPress(this.handleBackPress),
    ];
    void this.open();
  }

  /** Every move on a screen beside it changes the navigator's state; of that only an open drawer shows. */
  override shouldComponentUpdate({ state }: Props, next: State): boolean {
    return next !== this.state || (getDrawerStatusFromState(state) === 'open') !== this.isOpen;
  }

  /** Open, it takes the back button from the screen that it covers: who opens last is asked first. */
  override componentDidUpdate(): void {
    if (this.isOpen === (this.stopClosing !== undefined)) return;
    this.stopClosing?.();
    this.stopClosing = this.isOpen ? onBackPress(this.handleBackPressWhileOpen) : undefined;
  }

  override componentWillUnmount(): void {
    this.isMounted = false;
    this.stopClosing?.();
    for (const stop of this.stopListening) stop();
    this.autoSync?.stop();
    this.sync.dispose();
  }

  /** What the navigator hands to a drawer's content moves every screen on. */
  private get navigation(): Navigation {
    return this.props.navigation as unknown as Navigation;
  }

  private async open(): Promise<void> {
    const user = {
      fullName: (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_FULL_NAME)) ?? '',
      company: (await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMPANY)) ?? '',
      hasOneCommunity: Number(await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_LIST_LENGTH)) === 1,
    };
    if (this.isMounted) this.setState({ user });
    const { communityData } = await this.load();
    if (!this.isMounted || !communityData) return;
    this.stopListening.push(keepTime(communityData.selectedCommunity));
    void this.sync.readFailures(communityData);
    this.autoSync = new AutoSync(communityData, {
      isBusy: () =>
        this.props.drawerContainer !== 'residentMedPass' || this.state.dialog !== undefined || this.state.sync.isShown,
      hasGivenUp: () => this.sync.autoSyncFailed,
      sync: () => this.sync.syncDataHandler({ withDownload: true, isAutomatic: true }),
    });
    emar.syncUpdateHandler = this.autoSync.syncUpdateHandler;
    this.autoSync.start();
  }

  /** Answers what it has read: React applies the state later. */
  private async load(): Promise<DrawerSession> {
    const session = await readSession(this.props.drawerContainer);
    if (this.isMounted) this.setState({ session });
    return session;
  }

  private get isOpen(): boolean {
    return getDrawerStatusFromState(this.props.state) === 'open';
  }

  private handleBackPressWhileOpen = (): boolean => {
    if (!this.props.navigation.isFocused()) return false;
    this.closeDrawer();
    return true;
  };

  /** The resident list has no other way back to the modules. */
  private handleBackPress = (): boolean => {
    const { drawerContainer, navigation, state } = this.props;
    const [route] = state.routes;
    if (drawerContainer !== 'residentMedPass' || route?.name !== ROUTE_NAMES.RESIDENT_LIST) return false;
    if (!navigation.isFocused() || (getFocusedRouteNameFromRoute(route) ?? route.name) !== route.name) return false;
    void this.flow.goBackToModules();
    return true;
  };

  private handlePasswordChanged = (): void => {
    this.closeAllModal();
    this.closeDrawer();
    setTimeout(() => processValues.callCustomToast?.(), 300);
  };

  private show = (dialog: DrawerDialog | undefined): void => {
    if (this.isMounted) this.setState({ dialog });
  };

  private closeAllModal = (): void => this.show(undefined);

  private closeDrawer = (): void => {
    if (this.isMounted) this.props.navigation.dispatch(DrawerActions.closeDrawer());
  };

  private refreshLists(): Promise<void> {
    const refresh = listRefreshOf(this.props.state);
    return refresh ? new Promise((resolve) => refresh(resolve)) : Promise.resolve();
  }

  private getSyncFailData = async (): Promise<void> => {
    const { communityData } = this.state.session;
    if (communityData) await this.sync.readFailures(communityData);
  };

  private renderLeaving(dialog: DrawerDialog | undefined): ReactNode {
    const { flow } = this;
    const [reason, open] = [
      dialog?.kind === 'reason' || dialog?.kind === 'otherReason' ? dialog : undefined,
      dialog?.kind === 'closeMedPass' ? dialog : undefined,
    ];
    const other = reason?.kind === 'otherReason' ? reason : undefined;
    const { item = '', choices = [], chosen = '' } = reason ?? {};
    return (
      <>
        <CloseMedPassModal
          isVisible={open !== undefined}
          due={open?.due ?? ''}
          missed={open?.missed ?? ''}
          results={open?.results ?? ''}
          onClose={() => void flow.showReasonToExit(open?.item ?? '')}
          onReturn={flow.dismiss}
        />
        <ReasonToExit
          visible={reason !== undefined}
          choices={choices}
          chosen={chosen}
          onChoose={(choice) => flow.getSelectedReason(item, choices, choice)}
          words={other?.text}
          onType={(text) => other && this.show({ ...other, text })}
          onSave={(choice) => void flow.onReasonExitDoneHandler(item, choice, other?.text)}
          onClose={flow.dismiss}
        />
      </>
    );
  }

  private renderServices(dialog: DrawerDialog | undefined): ReactNode {
    const { flow } = this;
    const change = dialog?.kind === 'unconfirmedServices' ? dialog.change : undefined;
    const hasOpenServices = dialog?.kind === 'logoutServices' && dialog.hasOpenServices;
    return (
      <>
        <ConfirmDialog
          isVisible={change !== undefined}
          message={UNCONFIRMED_TEXT[change ?? '']}
          onNo={flow.dismiss}
          onYes={() => flow.leaveUnconfirmedServices(change ?? '')}
        />
        <ConfirmDialog
          isVisible={dialog?.kind === 'logoutServices'}
          message={hasOpenServices ? LOGOUT_DIALOG_TEXT.TEXT_MESSAGE : LOGOUT_DIALOG_TEXT.TEXT_CONFIRM_SERVICE}
          onNo={flow.dismiss}
          onYes={() => void flow.onLogout(ROUTE_NAMES.LOGIN)}
        />
        <ConfirmDialog
          isVisible={dialog?.kind === 'discardServices'}
          message={DISCARD_DIALOG_TEXT.TEXT_MESSAGE}
          onNo={flow.dismiss}
          onYes={() => void flow.discardServices()}
        />
      </>
    );
  }

  private renderAlerts(dialog: DrawerDialog | undefined): ReactNode {
    const { flow } = this;
    const isOffline = dialog?.kind === 'noInternet' || (dialog?.kind === 'notSynced' && !this.state.sync.isShown);
    return (
      <>
        <AlertCommon
          isVisible={isOffline}
          alertTitle="Alert"
          alertMsg={
            dialog?.kind === 'notSynced' ? NO_NET_CONNECTION.NO_INTERNET_WHILE_UPLOAD : NO_NET_CONNECTION.NO_INTERNET
          }
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={flow.dismiss}
        />
        <AlertCommon
          isVisible={dialog?.kind === 'takenOver'}
          alertTitle="Alert"
          alertMsg={dialog?.kind === 'takenOver' ? dialog.message : ''}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={() => resetEntireBackStack(ROUTE_NAMES.LOGIN, this.navigation)}
        />
        <LoggedOffAlert
          message={dialog?.kind === 'loggedOff' ? dialog.message : undefined}
          onUnlock={() => void flow.sessionLoggedOut()}
        />
      </>
    );
  }

  private renderConfirmation(dialog: DrawerDialog | undefined): ReactNode {
    const { sync } = this.state;
    const question = dialog?.kind === 'confirm' ? dialog : undefined;
    return (
      <DrawerActionDialog
        visible={question !== undefined || (sync.isShown && dialog?.kind !== 'loggedOff')}
        drawerListItemName={sync.isShown ? DRAWER_LIST_NAME.SYNC_DATA : (question?.item ?? '')}
        closeAppDialogueTitle="Confirm"
        messageUp={question?.message ?? ''}
        buttonName_1="No"
        buttonName_2="Yes"
        dialogWidth={400}
        showAlertHandler={this.closeAllModal}
        onLogout={(route) => void this.flow.onLogout(route)}
        SyncProgressDialog={SyncProgressDialog}
        syncStatus={sync.syncStatus}
        downloadingStatus={sync.downloadingStatus}
        isUploadingCompleted={sync.isUploadingCompleted}
        isUploadOnly={sync.isUploadOnly}
        notSynced={sync.notSynced}
        syncFailMedications={sync.syncFailMedications}
        showUploadCrossIcon={sync.showUploadCrossIcon}
        isNetAvail={dialog?.kind !== 'notSynced'}
        onCloseSyncDlg={this.sync.onCloseSyncDlg}
        onTryAgainSyncDlg={() => void this.sync.onTryAgainSyncDlg()}
        handleNoInternet={this.flow.dismiss}
      />
    );
  }

  override render(): ReactNode {
    const { user, session, dialog, sync } = this.state;
    const settings = session.communityData?.selectedCommunitySetting ?? {};
    return (
      <>
        <DrawerMenu
          kind={this.props.drawerContainer}
          session={session}
          user={user}
          flow={this.flow}
          isOpen={this.isOpen}
          notSynced={sync.notSynced}
          isShowAlert={dialog !== undefined || sync.isShown}
          getSyncFailData={this.getSyncFailData}
          onSyncFailures={() => this.show({ kind: 'syncFailures' })}
          onDiscardServices={() => this.show({ kind: 'discardServices' })}
          onAbout={() => {
            this.closeDrawer();
            this.navigation.navigate('AboutUs');
          }}
          onClose={this.closeDrawer}
        />
        {this.renderLeaving(dialog)}
        {this.renderServices(dialog)}
        {this.renderAlerts(dialog)}
        {this.renderConfirmation(dialog)}
        <AlertResetPassword
          isVisible={dialog?.kind === 'askPassword'}
          alertTitle="Confirm"
          alertMsg={RESET_PASSWORD.PASSWORD_CONFIRMATION}
          buttonName_1="No"
          buttonName_2="Yes"
          dialogWidth={350}
          showAlertHandler={this.closeAllModal}
          onRightButtonClick={() => void this.flow.resetPassword()}
        />
        <ResetPasswordView
          visible={dialog?.kind === 'changePassword'}
          request="DrawerMenu"
          passwordChangeSuccess={this.handlePasswordChanged}
          closeModal={this.closeAllModal}
        />
        <PrePourTimeDialog
          visible={dialog?.kind === 'pourTime'}
          communityDT={dialog?.kind === 'pourTime' ? dialog.communityDT : ''}
          prePourPreHours={Math.trunc(settingNumber(settings.EMAR_PrePour_PreHours))}
          selectedCommunitySetting={settings}
          showTimeModalHandler={this.closeAllModal}
          savePrePourTime={this.flow.savePrePourTime}
        />
        <SyncFailDetails
          showSyncFailDetails={dialog?.kind === 'syncFailures'}
          syncFailMedications={sync.syncFailMedications}
          onRequestClose={this.closeAllModal}
        />
        <QueryDetailsModal
          visible={dialog?.kind === 'queries'}
          queryLog={dialog?.kind === 'queries' ? dialog.log : []}
          onClose={this.closeAllModal}
        />
        <LoaderOverlay
          isVisible={dialog?.kind === 'loading' || dialog?.kind === 'checking' || (sync.isChecking && !sync.isShown)}
        />
      </>
    );
  }
}
