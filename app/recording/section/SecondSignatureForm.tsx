import { Component, type ReactNode, type Ref } from 'react';
import { Platform, StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';

import { checkCircleIcon } from '../../components/icons/controlIcons';
import { NO_AUTOFILL } from '../../components/noAutofill';
import { SvgIconView } from '../../components/SvgIconView';
import { SpokenText } from '../../platform/SpokenText';
import { cleanTypedText } from '../../shell/typedText';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { SECOND_SIGNATURE_TEXT } from '../../shell/texts/narcoticTexts';
import { checkSignature, isUserKnown, signatureFault } from '../rules/secondSignature';
import type { Signature, SignatureRules } from '../types';
import { FieldFrame, fieldStyles } from './FieldFrame';

/** How long to wait after the last keystroke before reporting an invalid name or password, in ms. */
const TYPING_PAUSE = 500;
const KEPT = '••';
/**
 * Browsers fill in saved logins even if autofill is off, but leave fields for a new password empty. Without this, a
 * colleague who once saved their login in this browser would sign every dose without being there.
 */
const PASSWORD_AUTOFILL = Platform.OS === 'web' ? 'new-password' : 'off';

interface Props {
  signature: Signature;
  rules: SignatureRules;
  /** Whether an action was blocked at this dose. If so, errors are shown immediately. */
  isStopped?: boolean;
  /** Ref to the field that has to be filled in next, so it can be focused. */
  fieldRef?: Ref<TextInputInstance>;
  onChange: (signature: Signature) => void;
}

interface State {
  /** Held only here because the signature must not contain it. */
  password: string;
  isTyping: boolean;
}

/** Lets a second employee sign with their own login name and password. */
export class SecondSignatureForm extends Component<Props, State> {
  override state: State = { password: '', isTyping: false };

  private timer?: ReturnType<typeof setTimeout>;

  /** Clears the password when the signature is cleared. */
  static getDerivedStateFromProps({ signature }: Props, { password }: State): Partial<State> | null {
    return signature.state === 'empty' && password !== '' ? { password: '' } : null;
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
  }

  private sign(login: string, password: string): void {
    const { rules, onChange } = this.props;
    clearTimeout(this.timer);
    this.timer = setTimeout(this.handlePause, TYPING_PAUSE);
    this.setState({ password, isTyping: true });
    onChange(checkSignature(login, password, rules));
  }

  private handlePause = (): void => {
    this.setState({ isTyping: false });
  };

  private handleLogin = (text: string): void => {
    this.sign(cleanTypedText(text), this.state.password);
  };

  private handlePassword = (text: string): void => {
    this.sign(this.props.signature.Login_Name, text);
  };

  private fault(): string {
    const { signature, isStopped = false } = this.props;
    const { isTyping, password } = this.state;
    if (isStopped) return signatureFault(signature);
    if (isTyping) return '';
    if (signature.Login_Name === '') return password === '' ? '' : SECOND_SIGNATURE_TEXT.EMPTY_LOGIN_ID_ERROR;
    return isUserKnown(signature) && password === '' ? '' : signatureFault(signature);
  }

  override render(): ReactNode {
    const { signature, fieldRef, rules } = this.props;
    const isValid = signature.state === 'valid';
    const isKnown = isUserKnown(signature);
    const fault = this.fault();
    const isLoginFaulty = fault !== '' && !isKnown;
    const employee = rules.employees.find(({ ID }) => isValid && ID === signature.SecondSig_Employee_ID);
    const input = { ...NO_AUTOFILL, autoCapitalize: 'none', autoCorrect: false, editable: !isValid } as const;
    return (
      <View style={styles.form}>
        <Text style={styles.heading}>{SECOND_SIGNATURE_TEXT.VERIFIED_LABEL_TEXT}</Text>
        <FieldFrame
          title={SECOND_SIGNATURE_TEXT.LOGIN_NAME_LABEL_TEXT}
          help={isLoginFaulty ? fault : ''}
          isFaulty={isLoginFaulty}
        >
          <TextInput
            ref={isKnown ? undefined : fieldRef}
            aria-label="Verified by Login"
            value={signature.Login_Name}
            style={[fieldStyles.box, isLoginFaulty && fieldStyles.faulty, isValid && fieldStyles.locked]}
            onChangeText={this.handleLogin}
            {...input}
          />
        </FieldFrame>
        <FieldFrame
          title={SECOND_SIGNATURE_TEXT.PASSWORD_LABEL_TEXT}
          help={fault !== '' && !isLoginFaulty ? fault : ''}
          isFaulty={fault !== '' && !isLoginFaulty}
        >
          <TextInput
            ref={isKnown ? fieldRef : undefined}
            aria-label="Verified by Password"
            secureTextEntry
            value={isValid && this.state.password === '' ? KEPT : this.state.password}
            style={[
              fieldStyles.box,
              fault !== '' && !isLoginFaulty && fieldStyles.faulty,
              isValid && fieldStyles.locked,
            ]}
            onChangeText={this.handlePassword}
            {...input}
            autoComplete={PASSWORD_AUTOFILL}
          />
        </FieldFrame>
        {employee && (
          <View style={styles.verifier}>
            <SvgIconView iconName={checkCircleIcon(COLOR.GREEN_COLOR)} moreSize={20} />
            <Text style={styles.name}>
              {`ID  ${employee.ID}   ${employee.First_Name} ${employee.Last_Name}, ${employee.Title}`}
            </Text>
          </View>
        )}
        {fault !== '' && <SpokenText style={styles.fault}>{fault}</SpokenText>}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  form: { flexBasis: '100%', flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  heading: { flexBasis: '100%', fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.PRIMARY_GREY_3 },
  verifier: { flexBasis: '100%', flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, color: COLOR.PRIMARY_BLUE },
  fault: { flexBasis: '100%', fontFamily: FONT_FAMILY_MOBILE.NORMAL, color: '#d32f2f' },
});
