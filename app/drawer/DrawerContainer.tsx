import { type DrawerContentComponentProps, getDrawerStatusFromState } from '@react-navigation/drawer';
import {
  DrawerActions,
  getFocusedRouteNameFromRoute,
  type NavigationState,
  type PartialState,
} from '@react-navigation/native';
import { Component, Fragment, type ReactNode } from 'react';

import { AlertCommon } from '../components/dialogs/AlertCommon';
import { LoggedOffAlert } from '../components/dialogs/LoggedOffAlert';
import { AlertResetPassword } from '../components/dialogs/AlertResetPassword';
import { DrawerActionDialog } from '../components/dialogs/DrawerActionDialog';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { keepTime } from '../emar/session/keepTime';
import { settingNumber } from '../emar/types';
import { ResetPasswordView } from '../login/ResetPassword';
import { PrePourTimeDialog } from '../medpass/time/PrePourTimeDialog';
import { onAppStateChange } from '../platform/appLifecycle';
import { onBackPress } from '../platform/backButton';
import { type Navigation, navigateToScreen, resetEntireBackStack } from '../shell/navigationUtils';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { showErrorDialog } from '../shell/systemAlert';
import { NO_NET_CONNECTION, RESET_PASSWORD } from '../shell/texts/loginTexts';
import { DISCARD_DIALOG_TEXT, LOGOUT_DIALOG_TEXT, UNCONFIRMED_ALERT_DIALOG_TEXT } from '../shell/texts/syncTexts';
import { ROUTE_NAMES } from '../shell/texts/systemTables';
import { AutoSync } from './autoSync';
import { CloseMedPassModal } from './CloseMedPassModal';
import { ConfirmDialog } from '../components/dialogs/ConfirmDialog';
import type { DrawerDialog, ServicesChange } from './drawerDialog';
import { DrawerFlow, type DrawerKind, type DrawerSession } from './drawerFlow';
import { DrawerMenu, type DrawerUser } from './DrawerMenu';
import { QueryDetailsModal } from './QueryDetailsModal';
import { readSession } from './readSession';
import { ReasonToExit } from './ReasonToExit';
import { SyncFailDetails } from './SyncFailDetails';
import { SyncHandler } from '../sync/syncHandler';
import { SyncProgressDialog } from '../sync/SyncProgressDialog';
import { showsFailure, type SyncProgress } from '../sync/syncState';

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

const isAboutNetwork = (dialog: DrawerDialog | undefined): boolean =>
  dialog !== undefined && ['noInternet', 'notSynced', 'syncOffline'].includes(dialog.kind);

type ListRefresh = (done: () => void) => void;

/** Returns the callback that reloads the list behind the drawer. The list's screen provides it in its route params. */
function listRefreshOf(state: NavigationState | PartialState<NavigationState> | undefined): ListRefresh | undefined {
  const [route] = state?.routes ?? [];
  const params = route?.params as { updateResident?: ListRefresh; updateResidentServices?: ListRefresh } | undefined;
  return params?.updateResident ?? params?.updateResidentServices ?? (route?.state && listRefreshOf(route.state));
}

/** Side drawer with its menu and dialogs. Also runs syncs and handles everything that leaves the current module. */
export class DrawerContainer extends Component<Props, State> {
  private readonly sync: SyncHandler = new SyncHandler({
    session: () => {
      const { communityData, medProvider } = this.state.session;
      if (!communityData) throw new Error('a sync needs its community');
      return { communityData, medProvider };
    },
    onChange: (sync) => {
      this.setState({ sync });
      if (this.state.dialog?.kind === 'syncOffline' && sync.isShown && !showsFailure(sync)) this.show(undefined);
    },
    signalLogout: (show, session, isValid) => this.flow.updateSessionLogout(show, session, isValid),
    showTakenOver: (message) => this.show({ kind: 'takenOver', message }),
    showNoNetwork: () => {
      // Don't replace the message about a failed logout, because it must stay. If the popup of a later sync covers it, show
      // an alert. Otherwise, "Try again" would seem to do nothing.
      if (!isAboutNetwork(this.state.dialog)) this.show({ kind: 'syncOffline' });
      else if (this.state.sync.isShown) showErrorDialog(NO_NET_CONNECTION.NO_INTERNET);
    },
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
    resetTo: (route) => {
      // After too long in the background, the login screen may have replaced this one.
      if (this.isMounted) resetEntireBackStack(route, this.navigation);
      // That login screen still shows the session that has just ended, so replace it as well.
      else if (route === ROUTE_NAMES.LOGIN) processValues.startAnew?.();
    },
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
    this.stopListening = [
      onAppStateChange((state) => this.sync.setActive(state === 'active')),
      onBackPress(this.handleBackPress),
    ];
    void this.open();
  }

  /** Every navigation changes `state`, but the drawer only has to re-render when it opens or closes. */
  override shouldComponentUpdate({ state }: Props, next: State): boolean {
    return next !== this.state || (getDrawerStatusFromState(state) === 'open') !== this.isOpen;
  }

  /**
   * Listens for the back button only while the drawer is open. The latest listener is called first, so the drawer takes
   * precedence over the screen below.
   */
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

  /** The drawer's `navigation` prop can also navigate to the app's other screens, but its type doesn't include them. */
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
      isBusy: () => this.props.drawerContainer !== 'residentMedPass' || this.isScreenBusy,
      hasGivenUp: () => this.sync.autoSyncFailed || this.sync.hasFailed,
      isFailureShown: () => this.isFailureShown,
      refreshLists: () => this.refreshLists(),
      sync: () => {
        const request = this.isFailureShown ? this.sync.request : { withDownload: true };
        return this.sync.syncDataHandler({ ...request, isAutomatic: true });
      },
    });
    emar.syncUpdateHandler = this.autoSync.syncUpdateHandler;
    this.autoSync.start();
  }

  /** Loads the session into the state. Also returns it, because React updates the state asynchronously. */
  private async load(): Promise<DrawerSession> {
    const session = await readSession(this.props.drawerContainer);
    if (this.isMounted) this.setState({ session });
    return session;
  }

  /**
   * Whether a dialog or a running sync is on screen. Messages about a failed sync or a missing connection don't count.
   * Otherwise nothing would be uploaded until someone closes them, and the device may have been left alone.
   */
  private get isScreenBusy(): boolean {
    const { dialog, sync } = this.state;
    return (dialog !== undefined && !isAboutNetwork(dialog)) || (sync.isShown && !this.sync.hasFailed);
  }

  private get isFailureShown(): boolean {
    return isAboutNetwork(this.state.dialog) || this.sync.hasFailed;
  }

  private get isOpen(): boolean {
    return getDrawerStatusFromState(this.props.state) === 'open';
  }

  private handleBackPressWhileOpen = (): boolean => {
    if (!this.props.navigation.isFocused()) return false;
    this.closeDrawer();
    return true;
  };

  /** Handles the back button on the resident list, which is the only way back to the module screen. */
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

  /** `render` gives each kind of dialog its own key, so that a new dialog never reuses the previous one's state. */
  private renderDialog(dialog: DrawerDialog): ReactNode {
    const { flow } = this;
    const settings = this.state.session.communityData?.selectedCommunitySetting ?? {};
    switch (dialog.kind) {
      case 'closeMedPass':
        return (
          <CloseMedPassModal
            isVisible
            selectionWarning={dialog.selectionWarning}
            due={dialog.due}
            missed={dialog.missed}
            results={dialog.results}
            onClose={() => void flow.showReasonToExit(dialog.item)}
            onReturn={flow.dismiss}
          />
        );
      case 'reason':
        return (
          <ReasonToExit
            visible
            choices={dialog.choices}
            chosen={dialog.chosen}
            words={dialog.words}
            onChoose={(choice) => flow.getSelectedReason(dialog.item, dialog.choices, choice)}
            onType={(words) => this.show({ ...dialog, words })}
            onSave={(choice) => void flow.onReasonExitDoneHandler(dialog.item, choice, dialog.words)}
            onClose={flow.dismiss}
          />
        );
      case 'unconfirmedServices':
        return (
          <ConfirmDialog
            isVisible
            message={UNCONFIRMED_TEXT[dialog.change]}
            onNo={flow.dismiss}
            onYes={() => flow.leaveUnconfirmedServices(dialog.change)}
          />
        );
      case 'logoutServices':
        return (
          <ConfirmDialog
            isVisible
            message={dialog.hasOpenServices ? LOGOUT_DIALOG_TEXT.TEXT_MESSAGE : LOGOUT_DIALOG_TEXT.TEXT_CONFIRM_SERVICE}
            onNo={flow.dismiss}
            onYes={() => void flow.onLogout(ROUTE_NAMES.LOGIN)}
          />
        );
      case 'discardServices':
        return (
          <ConfirmDialog
            isVisible
            message={DISCARD_DIALOG_TEXT.TEXT_MESSAGE}
            onNo={flow.dismiss}
            onYes={() => void flow.discardServices()}
          />
        );
      case 'noInternet':
        return this.renderOffline(NO_NET_CONNECTION.NO_INTERNET);
      case 'notSynced':
        return this.renderOffline(NO_NET_CONNECTION.NO_INTERNET_WHILE_UPLOAD);
      case 'syncOffline':
        // If the sync popup is open, it already shows this message.
        return !this.state.sync.isShown && this.renderOffline(NO_NET_CONNECTION.NO_INTERNET_WHILE_UPLOAD);
      case 'takenOver':
        return (
          <AlertCommon
            isVisible
            alertTitle="Alert"
            alertMsg={dialog.message}
            buttonName_2="OK"
            dialogWidth={410}
            onRightButtonClick={() => resetEntireBackStack(ROUTE_NAMES.LOGIN, this.navigation)}
          />
        );
      case 'loggedOff':
        return <LoggedOffAlert message={dialog.message} onUnlock={() => void flow.sessionLoggedOut()} />;
      case 'askPassword':
        return (
          <AlertResetPassword
            isVisible
            alertTitle="Confirm"
            alertMsg={RESET_PASSWORD.PASSWORD_CONFIRMATION}
            buttonName_1="No"
            buttonName_2="Yes"
            dialogWidth={350}
            showAlertHandler={this.closeAllModal}
            onRightButtonClick={() => void flow.resetPassword()}
          />
        );
      case 'pourTime':
        return (
          <PrePourTimeDialog
            visible
            communityDT={dialog.communityDT}
            prePourPreHours={Math.trunc(settingNumber(settings.EMAR_PrePour_PreHours))}
            selectedCommunitySetting={settings}
            showTimeModalHandler={this.closeAllModal}
            savePrePourTime={flow.savePrePourTime}
          />
        );
      case 'syncFailures':
        return (
          <SyncFailDetails
            showSyncFailDetails
            syncFailMedications={this.state.sync.syncFailMedications}
            onRequestClose={this.closeAllModal}
          />
        );
      case 'queries':
        return <QueryDetailsModal visible queryLog={dialog.log} onClose={this.closeAllModal} />;
      default:
        // `render` handles the remaining kinds.
        return null;
    }
  }

  private renderOffline(message: string): ReactNode {
    return (
      <AlertCommon
        isVisible
        alertTitle="Alert"
        alertMsg={message}
        buttonName_2="Ok"
        dialogWidth={350}
        onRightButtonClick={() => {
          this.flow.dismiss();
          this.sync.stay();
        }}
      />
    );
  }

  private renderConfirmation(dialog: DrawerDialog | undefined): ReactNode {
    const question = dialog?.kind === 'confirm' ? dialog : undefined;
    return (
      <DrawerActionDialog
        visible={question !== undefined}
        drawerListItemName={question?.item ?? ''}
        messageUp={question?.message}
        showAlertHandler={this.closeAllModal}
        onLogout={(route) => void this.flow.onLogout(route, question?.item)}
      />
    );
  }

  private renderSync(dialog: DrawerDialog | undefined): ReactNode {
    const { isShown, isChecking, ...progress } = this.state.sync;
    return (
      <SyncProgressDialog
        {...progress}
        visible={dialog?.kind !== 'loggedOff'}
        isNetAvail={dialog?.kind !== 'syncOffline'}
        onCloseSyncDlg={this.sync.onCloseSyncDlg}
        onTryAgainSyncDlg={() => void this.sync.onTryAgainSyncDlg()}
        handleNoInternet={this.flow.dismiss}
      />
    );
  }

  override render(): ReactNode {
    const { user, session, dialog, sync } = this.state;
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
        {dialog && <Fragment key={dialog.kind}>{this.renderDialog(dialog)}</Fragment>}
        {sync.isShown ? this.renderSync(dialog) : this.renderConfirmation(dialog)}
        <ResetPasswordView
          visible={dialog?.kind === 'changePassword'}
          request="DrawerMenu"
          passwordChangeSuccess={this.handlePasswordChanged}
          closeModal={this.closeAllModal}
        />
        {/* Mount the loader only when needed. Otherwise, browsers show it behind the popup after "Try again". */}
        {(sync.isChecking || dialog?.kind === 'loading' || dialog?.kind === 'checking') && <LoaderOverlay isVisible />}
      </>
    );
  }
}
