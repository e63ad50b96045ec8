import type { EmployeeRow } from '../../database/types/sessionTypes';
import { checkNotGivenWithoutWasted } from '../../emar/counts/countRows';
import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { recordedWhen } from '../../shell/wallClock';
import { sha256Text } from '../../platform/sha256';
import { SECOND_SIGNATURE_TEXT } from '../../shell/texts/narcoticTexts';
import type { CurrentUser, Signature, SignatureRules } from '../types';

export const UNSIGNED: Signature = {
  Login_Name: '',
  isValidUserName: false,
  isValidPassword: false,
  isCurrentUser: false,
  passwordContainValue: false,
  SecondSig_Employee_ID: '',
  SecondSig_When: 0,
  VerifiedBy_UserName_var: '',
  VerifiedBy_NameTitle_var: '',
  VerifiedBy_UserID_var: '',
  VerifiedBy_when: 0,
};

const isSameName = (left: string, right: string): boolean => left.toLowerCase() === right.toLowerCase();

function isUser({ Login_Name, ID }: EmployeeRow, user: CurrentUser): boolean {
  return (user.userName !== '' && isSameName(Login_Name, user.userName)) || (user.ID !== '' && ID === user.ID);
}

function verifier(employee: EmployeeRow, communityDT: string): Partial<Signature> {
  const when = recordedWhen(communityDT);
  return {
    SecondSig_Employee_ID: employee.ID,
    SecondSig_When: when,
    VerifiedBy_UserName_var: employee.Login_Name,
    VerifiedBy_NameTitle_var: `${employee.Last_Name} ${employee.First_Name},${employee.Title}`,
    VerifiedBy_UserID_var: employee.ID,
    VerifiedBy_when: when,
  };
}

/** What login name and password make of a signature; the password isn't kept. */
export function checkSignature(loginName: string, password: string, rules: SignatureRules): Signature {
  const Login_Name = loginName.trim();
  const typed = { ...UNSIGNED, Login_Name, passwordContainValue: password !== '' };
  const employee = rules.employees.find((row) => Login_Name !== '' && isSameName(row.Login_Name, Login_Name));
  if (!employee) return { ...typed, VerifiedBy_NameTitle_var: Login_Name };
  if (isUser(employee, rules.currentUser)) return { ...typed, isCurrentUser: true };
  const isValidPassword = password !== '' && sha256Text(password) === employee.Password_SHA256_1;
  return { ...typed, ...verifier(employee, rules.communityDT), isValidUserName: true, isValidPassword };
}

/** The signature with which a dose is selected: a refused tablet that is still signed out keeps its witness. */
export function openSignature(row: MedPassItem, settings: CommunitySettings, rules: SignatureRules): Signature {
  const isKept = getNarcoticEnableArray(settings, row) && checkNotGivenWithoutWasted(row).isNotGivenWithoutWasted;
  const employee = isKept ? rules.employees.find(({ ID }) => ID !== '' && ID === row.SecondSig_Employee_ID) : undefined;
  if (!employee || isUser(employee, rules.currentUser)) return UNSIGNED;
  return {
    ...UNSIGNED,
    ...verifier(employee, rules.communityDT),
    Login_Name: employee.Login_Name,
    isValidUserName: true,
    isValidPassword: true,
    passwordContainValue: true,
  };
}

export const isSignatureValid = (signature: Signature): boolean =>
  signature.isValidUserName && signature.isValidPassword;

export const isSignatureTouched = ({ Login_Name, passwordContainValue }: Signature): boolean =>
  Login_Name !== '' || passwordContainValue;

/** What is said about a signature that isn't valid. */
export function signatureFault(signature: Signature): string {
  if (isSignatureValid(signature)) return '';
  if (signature.isCurrentUser) return SECOND_SIGNATURE_TEXT.CURRENT_USER_MESSAGE;
  if (signature.isValidUserName) {
    return signature.passwordContainValue
      ? SECOND_SIGNATURE_TEXT.PASSWORD_NO_MATCH
      : SECOND_SIGNATURE_TEXT.EMPTY_PASSWORD_ERROR;
  }
  return signature.Login_Name === ''
    ? SECOND_SIGNATURE_TEXT.BLANK_VALUES_ERROR
    : SECOND_SIGNATURE_TEXT.EMPLOYEE_NOT_FOUND_MESSAGE;
}
