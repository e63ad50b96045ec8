import { isOn, settingNumber } from '../emar/types';
import { resetPasswordHandler, updateEmployeeLastLogin } from '../network/serviceCalls';
import { isConnected } from '../platform/networkState';
import { readStored } from '../shell/commonUtils';
import { COLOR } from '../shell/constants';
import { YYMMDDDateTimeFormat } from '../shell/dateTexts';
import { createPasswordVerifier, isPasswordOf } from '../shell/passwordVerifier';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValue } from '../shell/settingsStore';
import { RESET_PASSWORD } from '../shell/texts/loginTexts';
import type { PasswordStatus } from './newLogin';

type Flag = boolean | string | null;

/** What the company asks of a password. */
export interface PasswordSettings {
  readonly Passwords_Min_Length?: number | string | null;
  readonly Passwords_Expire_Days?: number | string | null;
  readonly Passwords_Require_Numbers?: Flag;
  readonly Passwords_Require_Letters?: Flag;
  readonly Passwords_Require_Mixed_Case?: Flag;
  readonly Passwords_Require_Special_Chars?: Flag;
  readonly passwordExpireDaysLeft?: number | string | null;
}

export interface PasswordRule {
  readonly text: string;
  readonly isMet: boolean;
}

export async function readPasswordSettings(): Promise<PasswordSettings> {
  return (await readStored<PasswordSettings>(ASYNC_STORAGE_CONSTANTS.RESET_PASSWORD)) ?? {};
}

const SPECIAL_MARKS = '`!@#$%^&*()_+-=[]{};\':"\\|,.<>/?~';

const hasNumber = (password: string): boolean => /[0-9]/.test(password);
const hasMixedCase = (password: string): boolean => /[a-z]/.test(password) && /[A-Z]/.test(password);
const hasMark = (password: string, marks = SPECIAL_MARKS): boolean =>
  Array.from(password).some((sign) => marks.includes(sign));

/** The company's rules, as the user reads them. */
export function passwordRules(settings: PasswordSettings, password: string, marks?: string): PasswordRule[] {
  const length = settingNumber(settings.Passwords_Min_Length);
  const rules: [isRequired: boolean, text: string, isMet: boolean][] = [
    [length > 0, `Minimum ${length} character`, password.length >= length],
    [isOn(settings.Passwords_Require_Numbers), 'Contain at least 1 number', hasNumber(password)],
    [isOn(settings.Passwords_Require_Letters), 'Contain at least 1 Letter', /[a-z]/i.test(password)],
    [isOn(settings.Passwords_Require_Mixed_Case), 'Contain upper & lower case letter', hasMixedCase(password)],
    [isOn(settings.Passwords_Require_Special_Chars), 'Contain at least 1 special character', hasMark(password, marks)],
  ];
  return rules.filter(([isRequired]) => isRequired).map(([, text, isMet]) => ({ text, isMet }));
}

const STRENGTHS = {
  Invalid: { share: 0, colour: 'red' },
  Weak: { share: 30, colour: 'orange' },
  Good: { share: 60, colour: '#FFCC00' },
  Strong: { share: 100, colour: COLOR.GREEN_COLOR },
} as const;

export function passwordStrength(password: string, isValid: boolean) {
  const word = ((): keyof typeof STRENGTHS => {
    if (!isValid) return 'Invalid';
    if (!hasNumber(password) || !hasMixedCase(password)) return 'Weak';
    return hasMark(password) && password.length >= 8 ? 'Strong' : 'Good';
  })();
  return { word, ...STRENGTHS[word] };
}

/** Why the password should or must be changed; empty when nothing presses. */
export function passwordNotice(status: PasswordStatus | '', settings: PasswordSettings): string {
  if (status === 'expire') return RESET_PASSWORD.PASSWORD_EXPIRED;
  const days = settingNumber(settings.passwordExpireDaysLeft);
  if (status === 'changeRequired' || days <= 0) return '';
  return RESET_PASSWORD.PASSWORD_EXPIRE_IN.replace('{####}', `${days} day${days === 1 ? '' : 's'}`);
}

export interface PasswordChange {
  /** As typed now or, where the change is forced, at the login just before. */
  currentPassword: string;
  newPassword: string;
  isForced: boolean;
}

/** What speaks against the change on the device already. */
export async function passwordObjection(change: PasswordChange): Promise<string | undefined> {
  const verifier = await getKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD);
  const { currentPassword, newPassword, isForced } = change;
  if (!isForced && !(await isPasswordOf(verifier, currentPassword))) return RESET_PASSWORD.INVALID_CURRENT_PASSWORD;
  const isSame = isForced ? await isPasswordOf(verifier, newPassword) : newPassword === currentPassword;
  return isSame ? RESET_PASSWORD.MATCH_OLD_NEW : undefined;
}

/** Changes the password on the server, then what the device knows it by. */
export async function savePassword({ currentPassword, newPassword }: PasswordChange) {
  const answer = await resetPasswordHandler({ currentPassword, newPassword });
  if (answer.success) {
    await setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, await createPasswordVerifier(newPassword));
  }
  return answer;
}

/** What the server says of a refusal, or the failure of the request itself. */
export function errorText(error: unknown): string {
  const [first] = Array.isArray(error) ? (error as readonly { message?: string }[]) : [];
  const message = first?.message ?? (error instanceof Error ? error.message : '');
  return message || RESET_PASSWORD.ERROR_TO_RESET;
}

/** Answers "changed", "offline" or what the user must be told. */
export async function changePassword(change: PasswordChange, isAtLogin: boolean): Promise<string> {
  if (!(await isConnected())) return 'offline';
  const objection = await passwordObjection(change);
  if (objection !== undefined) return objection;
  if (!(await savePassword(change)).success) return RESET_PASSWORD.ERROR_TO_RESET;
  if (isAtLogin) {
    const id = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
    await updateEmployeeLastLogin({ id, input: { Last_Login_Date: YYMMDDDateTimeFormat() } });
  }
  return 'changed';
}
