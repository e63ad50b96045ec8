import { createHash } from 'node:crypto';

export interface User {
  userName: string;
  password: string;
  /** The `ID` of the user's `Employee` row, which is created if there is none. */
  employeeId: string;
  /** The communities that the user can choose after the login. By default all. */
  communities?: readonly string[];
  /** After too many wrong passwords. */
  isLocked?: boolean;
  mustChangePassword?: boolean;
  /** 0 if the password has expired. */
  passwordExpireDaysLeft?: number;
}

/** The form in which devices get the passwords of colleagues, to check second signatures. */
export function passwordDigest(password: string): string {
  return createHash('sha256').update(password).digest('hex');
}
