import { Component, createRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, type TextInputInstance, View } from 'react-native';

import { HeaderView } from '../components/headers/HeaderView';
import { IconButton } from '../components/IconButton';
import { closeIcon } from '../components/icons/controlIcons';
import { InternetNotAvailable } from '../components/dialogs/InternetNotAvailable';
import { LoaderOverlay } from '../components/dialogs/LoaderOverlay';
import { OverlayContainerPopup } from '../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeader } from '../components/dialogs/OverlayPopupHeader';
import { SpokenText } from '../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue } from '../shell/settingsStore';
import { ALERT_CONTENT, NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import type { PasswordStatus } from './newLogin';
import {
  changePassword,
  passwordNotice,
  type PasswordRule,
  passwordRules,
  type PasswordSettings,
  readPasswordSettings,
} from './passwordChange';
import { PasswordField } from './PasswordField';
import { PasswordRules, PasswordStrength } from './PasswordRules';

const isTablet = isTabletOrIpad();
const TITLE = 'Reset Password';

interface Props {
  visible: boolean;
  request: 'Login' | 'DrawerMenu';
  passwordStatus?: PasswordStatus | '';
  /** Password typed on the login screen. Serves as the current password if the change is required. */
  loginPassword?: string;
  passwordChangeSuccess: () => void;
  closeModal: () => void;
}

interface State {
  fullName: string;
  settings: PasswordSettings;
  currentPassword: string;
  newPassword: string;
  confirmPassword: string;
  /** Error message for the banner. Empty if there is none. */
  error: string;
  isNetworkAvailable: boolean;
  isSaving: boolean;
}

const CLEARED = {
  currentPassword: '',
  newPassword: '',
  confirmPassword: '',
  error: '',
  isNetworkAvailable: true,
  isSaving: false,
};

/** Password form, opened during login or from the drawer. */
export class ResetPasswordView extends Component<Props, State> {
  override state: State = { ...CLEARED, fullName: '', settings: {} };

  private readonly newField = createRef<TextInputInstance>();
  private readonly confirmField = createRef<TextInputInstance>();

  override componentDidMount(): void {
    void this.load();
  }

  override componentDidUpdate(previous: Props): void {
    if (this.props.visible && !previous.visible) void this.load();
  }

  private async load(): Promise<void> {
    const fullName = (await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_FULL_NAME)) ?? '';
    this.setState({ fullName, settings: await readPasswordSettings() });
  }

  /** Whether the server requires the change. If so, the login password serves as the current one. */
  private get isForced(): boolean {
    return Boolean(this.props.passwordStatus);
  }

  private get rules(): PasswordRule[] {
    return passwordRules(this.state.settings, this.state.newPassword);
  }

  private get canSave(): boolean {
    const { currentPassword, newPassword, confirmPassword } = this.state;
    return (
      newPassword !== '' &&
      newPassword === confirmPassword &&
      this.rules.every(({ isMet }) => isMet) &&
      (this.isForced || currentPassword !== '')
    );
  }

  private handleCurrent = (currentPassword: string): void => this.setState({ currentPassword, error: '' });

  private handleNew = (newPassword: string): void => this.setState({ newPassword, error: '' });

  private handleConfirm = (confirmPassword: string): void => this.setState({ confirmPassword, error: '' });

  private handleSave = async (): Promise<void> => {
    if (!this.canSave || this.state.isSaving) return;
    const { request, loginPassword = '' } = this.props;
    const { currentPassword, newPassword } = this.state;
    const isAtLogin = request === 'Login';
    this.setState({ isSaving: true, error: '' });
    const result = await changePassword(
      {
        currentPassword: this.isForced && isAtLogin ? loginPassword : currentPassword,
        newPassword,
        isForced: this.isForced,
      },
      isAtLogin,
    );
    if (result === 'changed') {
      this.setState(CLEARED);
      this.props.passwordChangeSuccess();
    } else if (result === 'offline') this.setState({ isSaving: false, isNetworkAvailable: false });
    else this.setState({ isSaving: false, error: result });
  };

  /**
   * Closes the form and clears its fields so the next user can't reveal a password. Ignored while a change is being
   * saved, because it can no longer be canceled.
   */
  private handleClose = (): void => {
    if (this.state.isSaving) return;
    this.setState(CLEARED);
    this.props.closeModal();
  };

  private renderHeader(): ReactNode {
    const save = (): void => void this.handleSave();
    return isTablet ? (
      <OverlayPopupHeader
        centerTitle={TITLE}
        rightButtonTitle="Save"
        isActive={!this.canSave}
        closeAction={this.handleClose}
        saveAction={save}
      />
    ) : (
      <HeaderView
        title={TITLE}
        cunfirmTitle="Save"
        isAngleLeftIcon
        disabled={!this.canSave}
        onBackPress={this.handleClose}
        confirmButtonPress={save}
      />
    );
  }

  private renderFields(): ReactNode {
    const { fullName, currentPassword, newPassword, confirmPassword } = this.state;
    return (
      <>
        <Text style={styles.text}>{`Login: ${fullName}`}</Text>
        {!this.isForced && (
          <PasswordField
            label="Current Password"
            value={currentPassword}
            onChangeText={this.handleCurrent}
            onSubmitEditing={() => this.newField.current?.focus()}
          />
        )}
        <PasswordField
          ref={this.newField}
          label="New Password"
          value={newPassword}
          onChangeText={this.handleNew}
          onSubmitEditing={() => this.confirmField.current?.focus()}
        />
        <PasswordField
          ref={this.confirmField}
          label="Confirm Password"
          value={confirmPassword}
          returnKeyType="done"
          onChangeText={this.handleConfirm}
          onSubmitEditing={() => void this.handleSave()}
        />
      </>
    );
  }

  override render(): ReactNode {
    const { visible, passwordStatus = '' } = this.props;
    const { settings, newPassword, confirmPassword, error, isNetworkAvailable, isSaving } = this.state;
    const notice = passwordNotice(passwordStatus, settings);
    const { rules } = this;
    return (
      <OverlayContainerPopup
        isVisible={visible}
        width={isTablet ? '80%' : '100%'}
        popupHeight={isTablet ? 570 : '100%'}
        containerStyle={!isTablet && styles.fullScreen}
        onRequestClose={this.handleClose}
      >
        {this.renderHeader()}
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          {error !== '' && (
            <View style={styles.banner}>
              <SpokenText style={[styles.text, styles.error]}>{error}</SpokenText>
              <IconButton
                label="Close"
                iconName={closeIcon(COLOR.RED_COLOR)}
                size={18}
                onPress={() => this.setState({ error: '' })}
              />
            </View>
          )}
          {notice !== '' && <Text style={styles.text}>{notice}</Text>}
          <View style={styles.columns}>
            <View style={styles.column}>{this.renderFields()}</View>
            <View style={styles.column}>
              {newPassword !== '' && (
                <PasswordStrength password={newPassword} isValid={rules.every(({ isMet }) => isMet)} />
              )}
              <PasswordRules rules={rules} newPassword={newPassword} confirmPassword={confirmPassword} hasMismatch />
            </View>
          </View>
        </ScrollView>
        <InternetNotAvailable
          isVisible={!isNetworkAvailable}
          alertTitle={ALERT_CONTENT.TITLE.ALERT}
          alertMsg={NO_NET_CONNECTION.NO_INTERNET}
          buttonName_2={ALERT_CONTENT.BUTTON.BUTTON_OK}
          isOpacity
          onRightButtonClick={() => this.setState({ isNetworkAvailable: true })}
        />
        <LoaderOverlay isVisible={isSaving} />
      </OverlayContainerPopup>
    );
  }
}

const styles = StyleSheet.create({
  // The header already leaves room for the status bar.
  fullScreen: { paddingTop: 0 },
  content: { padding: 16, gap: 16 },
  columns: { flexDirection: isTablet ? 'row' : 'column', gap: isTablet ? 40 : 20 },
  column: { gap: 16, ...(isTablet && { flex: 1 }) },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    padding: 10,
    gap: 10,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.RED_COLOR,
  },
  error: { flex: 1, color: COLOR.RED_COLOR },
});
