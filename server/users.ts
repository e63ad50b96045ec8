import { createHash } from 'node:crypto';

export interface User {
  userName: string;
  password: string;
  /** `ID` of the user's `Employee` row, which is created if it doesn't exist. */
  employeeId: string;
  /** Communities that the user can select after the login. Defaults to all. */
  communities?: readonly string[];
  /** Whether the account is locked after too many wrong passwords. */
  isLocked?: boolean;
  mustChangePassword?: boolean;
  /** 0 if the password has expired. */
  passwordExpireDaysLeft?: number;
}

/** Returns the password hash that devices receive to check the second signatures of colleagues. */
export function passwordDigest(password: string): string {
  return createHash('sha256').update(password).digest('hex');
}
