import type { EmployeeRow } from '../../database/types/sessionTypes';
import { checkNotGivenWithoutWasted } from '../../emar/counts/countRows';
import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { isSameCode } from '../../shell/commonUtils';
import { recordedWhen } from '../../shell/wallClock';
import { sha256Text } from '../../platform/sha256';
import { SECOND_SIGNATURE_TEXT } from '../../shell/texts/narcoticTexts';
import type { CurrentUser, RowForm, Signature, SignatureRules } from '../types';

export const UNSIGNED: Signature = {
  Login_Name: '',
  state: 'empty',
  SecondSig_Employee_ID: '',
  SecondSig_When: 0,
};

/** Clears the signature of a witness who has confirmed a different quantity or count. */
export const withoutWitness = ({ validSecondSignature: signature }: RowForm): Partial<RowForm> =>
  signature?.state === 'valid' ? { validSecondSignature: UNSIGNED } : {};

const isSameName = (left: string, right: string): boolean => left.toLowerCase() === right.toLowerCase();

function isUser({ Login_Name, ID }: EmployeeRow, user: CurrentUser): boolean {
  return isSameName(Login_Name, user.userName) || isSameCode(ID, user.ID);
}

/** Returns a valid signature. Other signatures must not name the employee: the writers would treat them as signed. */
function signedBy(employee: EmployeeRow, communityDT: string): Signature {
  const when = recordedWhen(communityDT);
  return {
    Login_Name: employee.Login_Name,
    state: 'valid',
    SecondSig_Employee_ID: employee.ID,
    SecondSig_When: when,
    VerifiedBy_UserName_var: employee.Login_Name,
    VerifiedBy_NameTitle_var: `${employee.Last_Name} ${employee.First_Name},${employee.Title}`,
    VerifiedBy_UserID_var: employee.ID,
    VerifiedBy_when: when,
  };
}

/** Checks a login name and password, and returns the signature. It doesn't contain the password. */
export function checkSignature(loginName: string, password: string, rules: SignatureRules): Signature {
  const Login_Name = loginName.trim();
  const unsigned = (state: Signature['state']): Signature => ({ ...UNSIGNED, Login_Name, state });
  if (Login_Name === '' && password === '') return UNSIGNED;
  const staff = rules.employees.filter(({ Inactive }) => !Inactive);
  const employee = staff.find((row) => Login_Name !== '' && isSameName(row.Login_Name, Login_Name));
  if (!employee) return unsigned('unknown');
  if (isUser(employee, rules.currentUser)) return unsigned('own');
  if (password === '') return unsigned('no password');
  if (!isSameCode(sha256Text(password), employee.Password_SHA256_1)) return unsigned('wrong password');
  return { ...signedBy(employee, rules.communityDT), Login_Name };
}

/** Returns the initial signature for a dose's form. A refused tablet that is still signed out keeps its witness. */
export function openSignature(row: MedPassItem, settings: CommunitySettings, rules: SignatureRules): Signature {
  const isKept = getNarcoticEnableArray(settings, row) && checkNotGivenWithoutWasted(row).isNotGivenWithoutWasted;
  const employee = isKept ? rules.employees.find(({ ID }) => ID !== '' && ID === row.SecondSig_Employee_ID) : undefined;
  return employee && !isUser(employee, rules.currentUser) ? signedBy(employee, rules.communityDT) : UNSIGNED;
}

/** Whether the login name belongs to another employee. If so, only the password can be missing or wrong. */
export const isUserKnown = ({ state }: Signature): boolean =>
  state === 'no password' || state === 'wrong password' || state === 'valid';

const FAULTS: Readonly<Record<Signature['state'], string>> = {
  empty: SECOND_SIGNATURE_TEXT.BLANK_VALUES_ERROR,
  unknown: SECOND_SIGNATURE_TEXT.EMPLOYEE_NOT_FOUND_MESSAGE,
  own: SECOND_SIGNATURE_TEXT.CURRENT_USER_MESSAGE,
  'no password': SECOND_SIGNATURE_TEXT.EMPTY_PASSWORD_ERROR,
  'wrong password': SECOND_SIGNATURE_TEXT.PASSWORD_NO_MATCH,
  valid: '',
};

/** Returns the error message for a signature, or an empty string if it is valid. */
export const signatureFault = ({ state, Login_Name }: Signature): string => FAULTS[Login_Name === '' ? 'empty' : state];
