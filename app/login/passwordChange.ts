import { isOn, settingNumber } from '../emar/types';
import { resetPasswordHandler, updateEmployeeLastLogin } from '../network/graphqlCalls';
import { isConnected } from '../platform/networkState';
import { readStored } from '../shell/commonUtils';
import { COLOR } from '../shell/constants';
import { YYMMDDDateTimeFormat } from '../shell/dateTexts';
import { createPasswordVerifier, isPasswordOf } from '../shell/passwordVerifier';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, holdKeyValues, isStored, setKeyValue } from '../shell/settingsStore';
import { RESET_PASSWORD } from '../shell/texts/loginTexts';
import { STORAGE_FULL } from '../shell/texts/syncTexts';
import { regexForEmoji } from '../shell/typedText';
import type { PasswordStatus } from './newLogin';

type Flag = boolean | string | null;

/** The company's password policy, and the number of days until the current password expires. */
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

const SPECIAL_CHARACTERS = '`!@#$%^&*()_+-=[]{};\':"\\|,.<>/?~';

const hasNumber = (password: string): boolean => /[0-9]/.test(password);
const hasMixedCase = (password: string): boolean => /[a-z]/.test(password) && /[A-Z]/.test(password);
const hasSpecialCharacter = (password: string, specialCharacters = SPECIAL_CHARACTERS): boolean =>
  Array.from(password).some((character) => specialCharacters.includes(character));

/** Returns the text of each enabled rule, and whether the password meets it. */
export function passwordRules(
  settings: PasswordSettings,
  password: string,
  specialCharacters?: string,
): PasswordRule[] {
  const length = settingNumber(settings.Passwords_Min_Length);
  const rules: [isRequired: boolean, text: string, isMet: boolean][] = [
    [length > 0, `Minimum ${length} character`, password.length >= length],
    [isOn(settings.Passwords_Require_Numbers), 'Contain at least 1 number', hasNumber(password)],
    [isOn(settings.Passwords_Require_Letters), 'Contain at least 1 Letter', /[a-z]/i.test(password)],
    [isOn(settings.Passwords_Require_Mixed_Case), 'Contain upper & lower case letter', hasMixedCase(password)],
    [
      isOn(settings.Passwords_Require_Special_Chars),
      'Contain at least 1 special character',
      hasSpecialCharacter(password, specialCharacters),
    ],
  ];
  return rules.filter(([isRequired]) => isRequired).map(([, text, isMet]) => ({ text, isMet }));
}

const STRENGTHS = {
  Invalid: { share: 0, color: 'red' },
  Weak: { share: 30, color: 'orange' },
  Good: { share: 60, color: '#FFCC00' },
  Strong: { share: 100, color: COLOR.GREEN_COLOR },
} as const;

export function passwordStrength(password: string, isValid: boolean) {
  const word = ((): keyof typeof STRENGTHS => {
    if (!isValid) return 'Invalid';
    if (!hasNumber(password) || !hasMixedCase(password)) return 'Weak';
    return hasSpecialCharacter(password) && password.length >= 8 ? 'Strong' : 'Good';
  })();
  return { word, ...STRENGTHS[word] };
}

/** Returns a notice that the password has expired, or in how many days it will. Empty if neither applies. */
export function passwordNotice(status: PasswordStatus | '', settings: PasswordSettings): string {
  if (status === 'expire') return RESET_PASSWORD.PASSWORD_EXPIRED;
  const days = settingNumber(settings.passwordExpireDaysLeft);
  if (status === 'changeRequired' || days <= 0) return '';
  return RESET_PASSWORD.PASSWORD_EXPIRE_IN.replace('{####}', `${days} day${days === 1 ? '' : 's'}`);
}

export interface PasswordChange {
  /** The password typed by the user or, if the change is forced, the one just used to log in. */
  currentPassword: string;
  newPassword: string;
  isForced: boolean;
}

/** Validates a change on the device. Returns an error message if it isn't allowed. */
export async function passwordObjection(change: PasswordChange): Promise<string | undefined> {
  const verifier = await getKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD);
  const { currentPassword, newPassword, isForced } = change;
  if (!isForced && !(await isPasswordOf(verifier, currentPassword))) return RESET_PASSWORD.INVALID_CURRENT_PASSWORD;
  const isSame = isForced ? await isPasswordOf(verifier, newPassword) : newPassword === currentPassword;
  if (isSame) return RESET_PASSWORD.MATCH_OLD_NEW;
  // Spaces aren't allowed, and the login form removes emoji. Removing them here would lock the user out, because nobody
  // notices that in a masked field.
  if (/\s/.test(newPassword) || regexForEmoji().test(newPassword)) return RESET_PASSWORD.SPACE_OR_EMOJI;
  // Write the current verifier again to check that there is room for the new one. If the new one got lost at a restart,
  // the old password would open the session again.
  const hasRoom = await isStored(setKeyValue(ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD, verifier));
  return hasRoom ? undefined : STORAGE_FULL;
}

/** Changes the password on the server, and then updates the verifier that the device uses to check it. */
export async function savePassword({ currentPassword, newPassword }: PasswordChange) {
  const answer = await resetPasswordHandler({ currentPassword, newPassword });
  if (answer.success) {
    await holdKeyValues({ [ASYNC_STORAGE_CONSTANTS.ENCRYPTED_PASSWORD]: await createPasswordVerifier(newPassword) });
  }
  return answer;
}

/** Returns the server's reason for a rejection, or the message of the error itself. */
export function errorText(error: unknown): string {
  const [first] = Array.isArray(error) ? (error as readonly { message?: string }[]) : [];
  const message = first?.message ?? (error instanceof Error ? error.message : '');
  return message || RESET_PASSWORD.ERROR_TO_RESET;
}

/** Returns "changed", "offline", or an error message for the user. */
export async function changePassword(change: PasswordChange, isAtLogin: boolean): Promise<string> {
  if (!(await isConnected())) return 'offline';
  const objection = await passwordObjection(change);
  if (objection !== undefined) return objection;
  // The server may have saved the new password even though this failed, because its response can get lost. The network
  // layer then sends the request again, and the server refuses it: the current password is no longer valid.
  if (!(await savePassword(change)).success) return `${RESET_PASSWORD.ERROR_TO_RESET} ${RESET_PASSWORD.TRY_NEW_ONE}`;
  if (isAtLogin) {
    const id = await getKeyValue(ASYNC_STORAGE_CONSTANTS.USER_ID);
    await updateEmployeeLastLogin({ id, input: { Last_Login_Date: YYMMDDDateTimeFormat() } });
  }
  return 'changed';
}
