import { createRef, Component, type ReactNode } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';

import { AppIcons } from '../components/icons/appIcons';
import { crossedEyeIcon, eyeIcon } from '../components/icons/controlIcons';
import { IconButton } from '../components/IconButton';
import { NO_AUTOFILL } from '../components/noAutofill';
import { SvgIconView } from '../components/SvgIconView';
import { SpokenText } from '../platform/SpokenText';
import { regexForEmoji } from '../shell/typedText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

const isTablet = isTabletOrIpad();

export interface LoginFields {
  company: string;
  loginUserName: string;
  loginPassword: string;
}

interface Props extends LoginFields {
  messages: readonly string[];
  /** Whether a session is open on this device. If so, company and login name are read-only. */
  isLocked: boolean;
  isBusy: boolean;
  /** Whether the open session is being logged out or discarded. */
  isUnlockClicked: boolean;
  lockedProvider: string | undefined;
  onChange: (fields: Partial<LoginFields>) => void;
  onSubmit: () => void;
  onLogout: () => void;
}

interface State {
  hidePassword: boolean;
}

type FieldName = keyof LoginFields;

/** Form with company, login name and password. If a session is still open, it also has a logout button. */
export class LoginForm extends Component<Props, State> {
  override state: State = { hidePassword: true };

  private readonly fields = {
    company: createRef<TextInputInstance>(),
    loginUserName: createRef<TextInputInstance>(),
    loginPassword: createRef<TextInputInstance>(),
  };

  focus(field: FieldName): void {
    this.fields[field].current?.focus();
  }

  hasFocus(): boolean {
    return Object.values(this.fields).some(({ current }) => current?.isFocused());
  }

  private change = (field: FieldName) => (text: string) =>
    this.props.onChange({ [field]: text.replace(regexForEmoji(), '') });

  private renderName(
    field: 'company' | 'loginUserName',
    label: string,
    autoCapitalize: 'characters' | 'none',
    next: FieldName,
  ): ReactNode {
    const { isLocked, isBusy } = this.props;
    return (
      <TextInput
        ref={this.fields[field]}
        aria-label={label}
        placeholder={label}
        placeholderTextColor={COLOR.PRIMARY_GREY_6}
        value={this.props[field]}
        autoCapitalize={autoCapitalize}
        autoCorrect={false}
        {...NO_AUTOFILL}
        returnKeyType="next"
        submitBehavior="submit"
        readOnly={isLocked || isBusy}
        style={[styles.field, isLocked && styles.fixed]}
        onChangeText={this.change(field)}
        onSubmitEditing={() => this.focus(next)}
      />
    );
  }

  private renderPassword(): ReactNode {
    const { loginPassword, isBusy, onSubmit } = this.props;
    const { hidePassword } = this.state;
    return (
      <View style={styles.passwordRow}>
        <TextInput
          ref={this.fields.loginPassword}
          aria-label="Password"
          placeholder="Password"
          placeholderTextColor={COLOR.PRIMARY_GREY_6}
          value={loginPassword}
          secureTextEntry={hidePassword}
          autoCapitalize="none"
          autoCorrect={false}
          {...NO_AUTOFILL}
          returnKeyType="go"
          readOnly={isBusy}
          style={[styles.field, styles.password]}
          onChangeText={this.change('loginPassword')}
          onSubmitEditing={onSubmit}
        />
        <View style={styles.eye}>
          <IconButton
            label={hidePassword ? 'Show Password' : 'Hide Password'}
            iconName={hidePassword ? eyeIcon : crossedEyeIcon}
            size={26}
            isDisabled={isBusy}
            onPress={() => this.setState({ hidePassword: !hidePassword })}
          />
        </View>
      </View>
    );
  }

  private renderButtons(): ReactNode {
    const { isLocked, isBusy, isUnlockClicked, onSubmit, onLogout } = this.props;
    const isDisabled = isBusy || isUnlockClicked;
    return (
      <View style={styles.buttons}>
        {isLocked && (
          <Pressable
            role="button"
            aria-busy={isUnlockClicked}
            disabled={isDisabled}
            style={[styles.button, styles.logout]}
            onPress={onLogout}
          >
            {isUnlockClicked ? (
              <ActivityIndicator aria-label="In progress" color={COLOR.PRIMARY_BLUE} />
            ) : (
              <>
                {!isTablet && <SvgIconView iconName={AppIcons.lock} moreSize={20} />}
                <Text style={[styles.buttonText, styles.logoutText]}>Logout</Text>
              </>
            )}
          </Pressable>
        )}
        <Pressable
          role="button"
          aria-busy={isBusy}
          disabled={isDisabled}
          style={[styles.button, isUnlockClicked && styles.disabled]}
          onPress={onSubmit}
        >
          {isBusy ? (
            <ActivityIndicator aria-label="In progress" color={COLOR.PRIMARY_WHITE} />
          ) : (
            <Text style={styles.buttonText}>{isLocked ? 'Open' : 'Login'}</Text>
          )}
        </Pressable>
      </View>
    );
  }

  override render(): ReactNode {
    const { messages, isLocked, lockedProvider } = this.props;
    return (
      <View style={styles.form}>
        <View>
          {messages.map((message) => (
            <SpokenText key={message} style={styles.message}>
              {message}
            </SpokenText>
          ))}
        </View>
        {this.renderName('company', 'Company Code', 'characters', 'loginUserName')}
        {this.renderName('loginUserName', 'Login', 'none', 'loginPassword')}
        {this.renderPassword()}
        {isLocked && lockedProvider !== undefined && <Text style={styles.provider}>{lockedProvider}</Text>}
        {this.renderButtons()}
      </View>
    );
  }
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;
const HEIGHT = 50;

const styles = StyleSheet.create({
  form: { gap: 14 },
  message: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: MEDIUM_16,
    lineHeight: 22,
    textAlign: 'center',
    color: COLOR.MONZA_RED,
  },
  field: {
    height: HEIGHT,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 6,
    borderColor: COLOR.PRIMARY_GREY_9,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: LARGE_18,
    color: COLOR.BLACK_COLOR,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  fixed: { color: COLOR.PRIMARY_GREY_6, backgroundColor: COLOR.PRIMARY_GREY_F2 },
  passwordRow: { justifyContent: 'center' },
  password: { paddingRight: 56 },
  eye: { position: 'absolute', right: 14 },
  provider: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: MEDIUM_16,
    lineHeight: 24,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  buttons: { flexDirection: isTablet ? 'row' : 'column-reverse', gap: 14 },
  button: {
    flexDirection: 'row',
    gap: 8,
    height: HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_BLUE,
    ...(isTablet && { flex: 1 }),
  },
  disabled: { opacity: 0.5 },
  logout: { borderWidth: 1, borderColor: COLOR.PRIMARY_BLUE, backgroundColor: COLOR.PRIMARY_WHITE },
  buttonText: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, color: COLOR.PRIMARY_WHITE },
  logoutText: { color: COLOR.PRIMARY_BLUE },
});
