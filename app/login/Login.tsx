import { Component, createRef, type ReactNode } from 'react';
import { Dimensions, Image, Keyboard, KeyboardAvoidingView, ScrollView, StyleSheet, Text, View } from 'react-native';

import { BottomComponentTwoButtons } from '../components/dialogs/BottomComponentTwoButtons';
import { CenterComponent } from '../components/dialogs/CenterComponent';
import { AlertCommon } from '../components/dialogs/AlertCommon';
import { LoggedOffAlert } from '../components/dialogs/LoggedOffAlert';
import { AppIcons } from '../components/icons/appIcons';
import { infoIcon, keyIcon } from '../components/icons/controlIcons';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { SvgIconView } from '../components/SvgIconView';
import { TopComponent } from '../components/dialogs/TopComponent';
import { TouchArea } from '../components/TouchArea';
import { adoptEarlierSession } from '../database/earlierSession';
import { doesUserSessionExist } from '../database/sessionTable';
import { SessionValues } from '../network/sessionValues';
import { onAppStateChange } from '../platform/appLifecycle';
import { closeApp, onBackPress } from '../platform/backButton';
import { now } from '../platform/clock';
import { lockToPortrait, onOrientationChange } from '../platform/orientation';
import { isToLocal } from '../shell/commonUtils';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { MINUTE } from '../shell/dateFormat';
import { isIOS, isLandscape, isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import { printLog } from '../shell/logger';
import { type Navigation, resetEntireBackStack } from '../shell/navigationUtils';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import {
  ABOUT_EMAR,
  LOGIN_SCREEN_TEXT,
  LOGIN_VALIDATION_MESSAGE,
  NO_NET_CONNECTION,
  RESET_PASSWORD,
} from '../shell/texts/loginTexts';
import { SyncProgressDialog } from '../sync/SyncProgressDialog';
import { AT_REST, type SyncProgress } from '../sync/syncState';
import { listDumpNames } from './dumpFolder';
import { readLockedProvider } from './lockedProvider';
import { LockedSession, readProviderSelection } from './lockedSession';
import { type LoginFields, LoginForm } from './LoginForm';
import { getEmptyFieldErrors, loginValidation } from './loginValidation';
import { NewLogin, type PasswordStatus } from './newLogin';
import { PasswordSetToast } from './PasswordSetToast';
import { ResetPasswordView } from './ResetPassword';
import { ServerSettings } from './ServerSettings';

const isTablet = isTabletOrIpad();
/** How long a password stays in its field after the last edit or login attempt. */
const PASSWORD_STAYS = 2 * MINUTE;

interface Props {
  navigation: Navigation;
}

type LoginDialog =
  | { kind: 'noInternet' }
  | { kind: 'notSynced' }
  | { kind: 'expiry'; message: string }
  | { kind: 'loggedOff'; message: string }
  | { kind: 'takenOver'; message: string }
  | { kind: 'unlock'; message: string }
  | { kind: 'server' };

interface State extends LoginFields {
  server_IP: string;
  message: string;
  isLoginProgressVisible: boolean;
  isUnlockClicked: boolean;
  existUserSession: boolean;
  lockedProvider?: string | undefined;
  unLockedSessionFileList: readonly string[];
  dialog?: LoginDialog | undefined;
  passwordStatus?: PasswordStatus | undefined;
  sync: SyncProgress;
  isLandscape: boolean;
}

/** Starts a new session, or reopens or ends one that is still open on this device. */
export class Login extends Component<Props, State> {
  override state: State = {
    company: '',
    loginUserName: '',
    loginPassword: '',
    server_IP: '',
    message: '',
    isLoginProgressVisible: false,
    isUnlockClicked: false,
    existUserSession: false,
    unLockedSessionFileList: [],
    sync: AT_REST,
    isLandscape: isLandscape(),
  };

  private readonly form = createRef<LoginForm>();
  private stopListening: (() => void)[] = [];
  private focusTimer?: ReturnType<typeof setTimeout>;
  private passwordTimer?: ReturnType<typeof setTimeout>;
  private passwordEnd = Number.POSITIVE_INFINITY;
  private isPasswordChanged = false;
  private isTyping = false;
  private isLeft = false;
  private session?: LockedSession;

  private readonly newLogin = new NewLogin({
    showNoNetwork: () => this.show({ kind: 'noInternet' }),
    askNewPassword: (passwordStatus) => this.setState({ passwordStatus }),
    warnOfExpiry: (days) => {
      const message = RESET_PASSWORD.PASSWORD_EXPIRE.replace('####', `${days} day${days > 1 ? 's' : ''}`);
      this.show({ kind: 'expiry', message });
    },
    authenticationError: (message) => {
      this.authenticationError(message);
      // The login may have failed because of an open session that couldn't be read at startup.
      void this.findSession();
    },
    showNoPrivilege: () => this.authenticationError(LOGIN_SCREEN_TEXT.NO_COMMUNITY_ACCESS),
    resetTo: (route) => this.resetTo(route),
  });

  override componentDidMount(): void {
    if (!isTablet) lockToPortrait();
    this.stopListening = [
      onBackPress(() => {
        closeApp();
        return true;
      }),
      onOrientationChange((orientation) => this.setState({ isLandscape: orientation === 'landscape' })),
      onAppStateChange(this.handleAppState),
    ];
    void this.findSession();
    void this.restoreForm();
    void this.restoreServiceProvider();
    void this.getFileListAvailableToDownload();
    // If this fails because the device is full, it is retried at the next start.
    adoptEarlierSession().catch((error: unknown) => printLog('Login: adoptEarlierSession', error));
  }

  override componentWillUnmount(): void {
    this.isLeft = true;
    clearTimeout(this.focusTimer);
    clearTimeout(this.passwordTimer);
    this.session?.close();
    for (const stop of this.stopListening) stop();
  }

  /** Opens another screen, unless a new login screen has replaced this one. The user must then log in again. */
  private resetTo(route: string): void {
    if (!this.isLeft) resetEntireBackStack(route, this.props.navigation);
  }

  private async findSession(): Promise<void> {
    if (!(await doesUserSessionExist()).success) {
      const status = await getKeyValue(ASYNC_STORAGE_CONSTANTS.DOWNLOADING_STATUS);
      if (status) await setKeyValue(ASYNC_STORAGE_CONSTANTS.DOWNLOADING_STATUS, false);
      return;
    }
    const selection = await readProviderSelection();
    this.session?.close();
    this.session = new LockedSession(selection, {
      showNoNetwork: () => this.show({ kind: 'noInternet' }),
      showNoNetworkForUpload: () => this.show({ kind: 'notSynced' }),
      authenticationError: (message) => this.authenticationError(message),
      showLoggedOff: (message) => {
        this.setState({ isLoginProgressVisible: false, isUnlockClicked: false });
        this.show({ kind: 'loggedOff', message });
      },
      showTakenOver: (message) => this.show({ kind: 'takenOver', message }),
      onSync: (sync) => this.setState({ sync }),
      onUnlocked: this.handleUnlocked,
      resetTo: (route) => this.resetTo(route),
    });
    this.setState({
      existUserSession: true,
      lockedProvider: await readLockedProvider(selection),
      // Overwrite anything typed so far. The fields are locked from now on, so the user couldn't correct it.
      server_IP: (await SessionValues.getServer()) ?? '',
      company: (await SessionValues.getCompany()) ?? '',
      loginUserName: (await SessionValues.getUserName()) ?? '',
    });
  }

  /** Restores the service provider that was selected for the open session. */
  private async restoreServiceProvider(): Promise<void> {
    const { SELECTED_SERVICE_PROVIDER_NAME, SELECTED_SERVICE_PROVIDER_CODE } = ASYNC_STORAGE_CONSTANTS;
    processValues.selectedServiceProviderName = await getKeyValue(SELECTED_SERVICE_PROVIDER_NAME);
    processValues.selectedServiceProviderCode = await getKeyValue(SELECTED_SERVICE_PROVIDER_CODE);
  }

  private handleUnlocked = (): void => {
    if (this.isLeft) {
      // The login screen that replaced this one still shows the session, so replace it as well.
      processValues.startAnew?.();
      return;
    }
    this.session?.close();
    this.setState({ existUserSession: false, message: '', dialog: undefined, loginPassword: '' });
    void this.getFileListAvailableToDownload();
  };

  private async restoreForm(): Promise<void> {
    const userName = await SessionValues.getUserName();
    const company = await SessionValues.getCompany();
    const server_IP = (await SessionValues.getServer()) ?? '';
    // Don't overwrite anything typed while the stored values were being read.
    this.setState((typed) => ({
      company: typed.company || (company ?? emar.company ?? ''),
      loginUserName: typed.loginUserName || (userName ?? emar.userName ?? ''),
      server_IP,
    }));
    this.focusTimer = setTimeout(() => {
      // Don't move the focus once the user has tapped a field or typed. The password could end up in the wrong one.
      if (this.isTyping || this.form.current?.hasFocus()) return;
      const nextField = userName ? 'loginPassword' : 'loginUserName';
      this.form.current?.focus(company ? nextField : 'company');
    }, 500);
  }

  getFileListAvailableToDownload = async (): Promise<void> => {
    try {
      this.setState({ unLockedSessionFileList: await listDumpNames() });
    } catch (error) {
      printLog('Login: getFileListAvailableToDownload', error);
    }
  };

  private show(dialog: LoginDialog): void {
    this.setState({ dialog });
  }

  private authenticationError(message: string = LOGIN_VALIDATION_MESSAGE.ERROR_MSG.TRY_TO_LOGIN): void {
    this.setState({ message, isLoginProgressVisible: false, dialog: undefined });
  }

  /** Also unlocks the form because whatever caused the alert is no longer running. */
  private hideAlert = (): void => this.setState({ dialog: undefined, isLoginProgressVisible: false });

  /** Clears the password after a delay. Otherwise the next person to pick up the device could read or use it. */
  private clearPasswordLater(): void {
    clearTimeout(this.passwordTimer);
    this.passwordEnd = now().getTime() + PASSWORD_STAYS;
    this.passwordTimer = setTimeout(this.clearPassword, PASSWORD_STAYS);
  }

  private clearPassword = (): void => {
    // Keep it during a required password change, which still needs it and clears the field itself.
    if (!this.state.passwordStatus) this.setState({ loginPassword: '' });
  };

  /** Clears the password when the user returns to the app, because timers stand still while the device sleeps. */
  private handleAppState = (): void => {
    if (now().getTime() >= this.passwordEnd) this.clearPassword();
  };

  private handleChange = (fields: Partial<LoginFields>): void => {
    this.isTyping = true;
    this.clearPasswordLater();
    this.setState((state) => {
      const { existUserSession, company, loginUserName } = state;
      // Ignore company and login name if they were typed just before the fields were locked.
      return { ...state, ...fields, ...(existUserSession && { company, loginUserName }), message: '' };
    });
  };

  private submit = (): void => {
    if (this.state.isLoginProgressVisible || this.state.isUnlockClicked) return;
    void (this.state.existUserSession ? this.open() : this.loginHandler());
  };

  private async loginHandler(): Promise<void> {
    const { company, loginUserName, loginPassword, server_IP } = this.state;
    if (!loginValidation(company, loginUserName, loginPassword)) {
      const message = getEmptyFieldErrors(company, loginUserName, loginPassword, server_IP);
      // Clear the message first. Otherwise a screen reader wouldn't announce the same message again.
      this.setState({ message: '' }, () => this.setState({ message }));
      return;
    }
    const credentials = { company: company.trim(), userName: loginUserName.trim(), password: loginPassword };
    emar.company = credentials.company;
    emar.userName = credentials.userName;
    await this.waitFor(() => this.newLogin.startNewLoginProcess(credentials));
  }

  private async open(): Promise<void> {
    const { company, loginUserName: userName, loginPassword: password, server_IP } = this.state;
    emar.company = company;
    emar.userName = userName;
    await this.waitFor(async () => {
      const server = (await SessionValues.getServer()) ?? '';
      if (!loginValidation(company, userName, password) || server_IP !== server) {
        this.authenticationError(getEmptyFieldErrors(company, userName, password, server_IP));
        return;
      }
      await this.session?.handleCurrentSessionPress({ company, userName, password });
    });
  }

  /** Locks the form until the work has shown its result. An exception is reported as a failed login. */
  private async waitFor(work: () => Promise<void>): Promise<void> {
    this.setState({ message: '', isLoginProgressVisible: true });
    this.clearPasswordLater();
    try {
      await work();
    } catch (error) {
      printLog('Login: waitFor', error);
      this.authenticationError();
    }
  }

  private proceedWithLogin = (): void => {
    this.setState({ dialog: undefined });
    void this.waitFor(() => this.newLogin.proceedWithLogin());
  };

  private logout = async (work: (() => Promise<void>) | undefined): Promise<void> => {
    this.setState({ message: '', isUnlockClicked: true });
    try {
      await work?.();
    } catch (error) {
      printLog('Login: logout', error);
      this.authenticationError();
    } finally {
      this.setState({ isUnlockClicked: false });
    }
  };

  private giveUp = (work: (() => Promise<void>) | undefined): void => {
    this.setState({ dialog: undefined });
    void this.logout(work);
  };

  private askToUnlock = async (): Promise<void> => {
    if (this.session) this.show({ kind: 'unlock', message: await this.session.getDataOnUnlockSession() });
  };

  private passwordChangeSuccess = (): void => {
    this.isPasswordChanged = true;
    this.setState({ passwordStatus: undefined, loginPassword: '' });
    setTimeout(() => {
      this.isPasswordChanged = false;
      processValues.callCustomToast?.();
      this.proceedWithLogin();
    }, 300);
  };

  private closePasswordView = (): void => {
    if (this.isPasswordChanged) return;
    this.setState({ passwordStatus: undefined, loginPassword: '', isLoginProgressVisible: false });
  };

  private renderLink(text: string, icon: string | undefined, onPress: () => void, isDisabled = false): ReactNode {
    return (
      <TouchArea height={24} isDisabled={isDisabled || this.state.isLoginProgressVisible} onPress={onPress}>
        <View style={styles.link}>
          {icon && <SvgIconView iconName={icon} moreSize={20} />}
          <Text style={[styles.linkText, isDisabled && styles.disabled]}>{text}</Text>
        </View>
      </TouchArea>
    );
  }

  private renderLinks(): ReactNode {
    const { company, existUserSession, isUnlockClicked, unLockedSessionFileList } = this.state;
    const openSettings = (): void => this.show({ kind: 'server' });
    return (
      <View style={styles.links}>
        {unLockedSessionFileList.length > 0 &&
          this.renderLink('Download Shift Log', AppIcons.downloadDumped, () =>
            this.props.navigation.navigate('DownloadDumpedFile', {
              getFileListAvailableToDownload: this.getFileListAvailableToDownload,
            }),
          )}
        {existUserSession &&
          this.renderLink('Unlock Session', keyIcon, () => void this.logout(this.askToUnlock), isUnlockClicked)}
        {isToLocal(company) && isTablet && this.renderLink('Setting', undefined, openSettings, existUserSession)}
        {isToLocal(company) &&
          !isTablet &&
          !existUserSession &&
          this.renderLink('Change Server', undefined, openSettings)}
        {isTablet && this.renderAbout()}
      </View>
    );
  }

  private renderAbout(): ReactNode {
    return this.renderLink(ABOUT_EMAR.NAME, infoIcon, () => {
      Keyboard.dismiss();
      this.props.navigation.navigate('AboutUs');
    });
  }

  private renderAlerts(): ReactNode {
    const { dialog } = this.state;
    const isOffline = dialog?.kind === 'noInternet' || dialog?.kind === 'notSynced';
    const { NO_INTERNET, NO_INTERNET_WHILE_UPLOAD } = NO_NET_CONNECTION;
    const question = dialog?.kind === 'unlock' ? dialog.message : '';
    return (
      <>
        <AlertCommon
          isVisible={isOffline}
          alertTitle="Alert"
          alertMsg={dialog?.kind === 'notSynced' ? NO_INTERNET_WHILE_UPLOAD : NO_INTERNET}
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={this.hideAlert}
        />
        <AlertCommon
          isVisible={dialog?.kind === 'expiry'}
          alertTitle="Alert"
          alertMsg={dialog?.kind === 'expiry' ? dialog.message : ''}
          buttonName_2="Ok"
          dialogWidth={350}
          onRightButtonClick={this.proceedWithLogin}
        />
        <AlertCommon
          isVisible={dialog?.kind === 'takenOver'}
          alertTitle="Alert"
          alertMsg={dialog?.kind === 'takenOver' ? dialog.message : ''}
          buttonName_2="OK"
          dialogWidth={410}
          onRightButtonClick={this.hideAlert}
        />
        <LoggedOffAlert
          message={dialog?.kind === 'loggedOff' ? dialog.message : undefined}
          onUnlock={() => this.giveUp(this.session?.sessionLoggedOut)}
        />
        <PopupDialog
          isVisible={dialog?.kind === 'unlock'}
          width={popupWidth(this.state.isLandscape ? '45%' : '65%')}
          onRequestClose={this.hideAlert}
        >
          <TopComponent title="Confirm" />
          <View style={styles.question}>
            <CenterComponent
              message={question}
              messageAlign={question === LOGIN_SCREEN_TEXT.UNLOCK_SESSION_BLANK ? 'center' : 'left'}
            />
          </View>
          <BottomComponentTwoButtons
            title1="No"
            action1={this.hideAlert}
            title2="Yes"
            action2={() => this.giveUp(this.session?.onPressYesFromUnlockSessionModal)}
          />
        </PopupDialog>
      </>
    );
  }

  private renderSync(): ReactNode {
    const { isShown, isChecking, ...progress } = this.state.sync;
    return (
      <SyncProgressDialog
        {...progress}
        visible={isShown}
        isNetAvail
        onCloseSyncDlg={() => this.session?.onCloseSyncDlg()}
        onTryAgainSyncDlg={() => void this.logout(this.session?.onTryAgainSyncDlg)}
        handleNoInternet={this.hideAlert}
      />
    );
  }

  override render(): ReactNode {
    const { company, loginUserName, loginPassword, message, existUserSession, dialog, passwordStatus } = this.state;
    const tabletWidth = this.state.isLandscape ? '45%' : '65%';
    return (
      <KeyboardAvoidingView behavior={isIOS ? 'padding' : 'height'} style={styles.screen}>
        <ScrollView
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[styles.content, { minHeight: Dimensions.get('window').height * 0.9 }]}
        >
          <View style={[styles.card, isTablet ? [styles.tabletCard, { width: tabletWidth }] : styles.phoneCard]}>
            <Image source={ICON.LOGIN_LOGO} resizeMode="contain" accessibilityLabel="VYN" style={styles.logo} />
            <LoginForm
              ref={this.form}
              company={company}
              loginUserName={loginUserName}
              loginPassword={loginPassword}
              messages={message ? [message] : []}
              isLocked={existUserSession}
              isBusy={this.state.isLoginProgressVisible}
              isUnlockClicked={this.state.isUnlockClicked}
              lockedProvider={this.state.lockedProvider}
              onChange={this.handleChange}
              onSubmit={this.submit}
              onLogout={() => void this.logout(this.session?.unlockHandler)}
            />
            {this.renderLinks()}
          </View>
          {!isTablet && this.renderAbout()}
        </ScrollView>
        <ServerSettings
          isOpen={dialog?.kind === 'server'}
          closeModal={this.hideAlert}
          onChangeTextIpAddress={(server_IP) => this.setState({ server_IP })}
        />
        <ResetPasswordView
          visible={passwordStatus !== undefined}
          request="Login"
          passwordStatus={passwordStatus ?? ''}
          loginPassword={loginPassword}
          passwordChangeSuccess={this.passwordChangeSuccess}
          closeModal={this.closePasswordView}
        />
        {this.renderSync()}
        {this.renderAlerts()}
        <PasswordSetToast />
      </KeyboardAvoidingView>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: isTablet ? COLOR.PRIMARY_GREY_F2 : COLOR.PRIMARY_WHITE },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  card: { width: '100%', gap: 20 },
  phoneCard: { flexGrow: 1, justifyContent: 'center' },
  tabletCard: {
    padding: 32,
    borderRadius: 8,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000033',
  },
  logo: { alignSelf: 'center', width: 240, height: 90 },
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 28, rowGap: 22, marginTop: 8 },
  link: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 24 },
  linkText: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_BLUE,
  },
  disabled: { opacity: 0.5 },
  question: { flexShrink: 1, maxHeight: 500 },
});
