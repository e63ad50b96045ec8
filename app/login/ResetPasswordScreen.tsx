import { Component, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { HeaderView } from '../components/headers/HeaderView';
import { settingNumber } from '../emar/types';
import { showOneButtonAlert } from '../platform/alert';
import { onBackPress } from '../platform/backButton';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import type { Navigation } from '../shell/navigationUtils';
import { ALERT_CONTENT, RESET_PASSWORD } from '../shell/texts/loginTexts';
import { showToast } from '../shell/toastUtil';
import {
  errorText,
  passwordObjection,
  type PasswordRule,
  passwordRules,
  type PasswordSettings,
  readPasswordSettings,
  savePassword,
} from './passwordChange';
import { PasswordField } from './PasswordField';
import { PasswordRules } from './PasswordRules';

const SPECIAL_CHARACTERS = "`!@#$%^&*()_+-={};':|,.<>/?~";

interface Props {
  navigation: Navigation;
}

interface State {
  settings: PasswordSettings;
  currentPassword: string;
  newPassword: string;
  confirmPassword: string;
}

/** Password form on its own screen instead of in a dialog. */
export class ResetPasswordScreen extends Component<Props, State> {
  override state: State = { settings: {}, currentPassword: '', newPassword: '', confirmPassword: '' };

  private isSaving = false;
  private stopListening?: () => void;

  override componentDidMount(): void {
    this.stopListening = onBackPress(() => this.isSaving);
    void readPasswordSettings().then((settings) => this.setState({ settings }));
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private handleBack = (): void => {
    if (!this.isSaving) this.props.navigation.goBack();
  };

  private get rules(): PasswordRule[] {
    const { settings, newPassword } = this.state;
    return passwordRules({ ...settings, Passwords_Min_Length: 0 }, newPassword, SPECIAL_CHARACTERS);
  }

  private get canSave(): boolean {
    const { currentPassword, newPassword, confirmPassword } = this.state;
    const isMatch = newPassword !== '' && newPassword === confirmPassword;
    return isMatch && currentPassword !== '' && this.rules.every(({ isMet }) => isMet);
  }

  private handleSave = async (): Promise<void> => {
    if (!this.canSave || this.isSaving) return;
    this.isSaving = true;
    await this.save();
    this.isSaving = false;
  };

  private async save(): Promise<void> {
    const { currentPassword, newPassword } = this.state;
    const change = { currentPassword, newPassword, isForced: false };
    const objection = await passwordObjection(change);
    if (objection === RESET_PASSWORD.MATCH_OLD_NEW) {
      showOneButtonAlert(ALERT_CONTENT.TITLE.ALERT, objection, ALERT_CONTENT.BUTTON.BUTTON_OK);
      return;
    }
    if (objection !== undefined) {
      showToast(objection);
      return;
    }
    const answer = await savePassword(change);
    if (!answer.success) {
      showToast(errorText(answer.error));
      return;
    }
    showToast(RESET_PASSWORD.SUCCESS);
    this.setState({ currentPassword: '', newPassword: '', confirmPassword: '' });
    this.props.navigation.goBack();
  }

  override render(): ReactNode {
    const { settings, currentPassword, newPassword, confirmPassword } = this.state;
    const days = settingNumber(settings.Passwords_Expire_Days);
    return (
      <View style={styles.screen}>
        <HeaderView
          title="Reset Password"
          cunfirmTitle="Save"
          disabled={!this.canSave}
          onBackPress={this.handleBack}
          confirmButtonPress={() => void this.handleSave()}
        />
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          <Text style={styles.text}>{`Your password will expire in ${days} days. Please change your password.`}</Text>
          <PasswordField
            label="Current Password"
            value={currentPassword}
            onChangeText={(text) => this.setState({ currentPassword: text })}
          />
          <PasswordField
            label="New Password"
            value={newPassword}
            onChangeText={(text) => this.setState({ newPassword: text })}
          />
          <PasswordField
            label="Confirm Password"
            value={confirmPassword}
            returnKeyType="done"
            onChangeText={(text) => this.setState({ confirmPassword: text })}
            onSubmitEditing={() => void this.handleSave()}
          />
          <PasswordRules rules={this.rules} newPassword={newPassword} confirmPassword={confirmPassword} />
        </ScrollView>
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  content: { padding: 16, gap: 16 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
});
