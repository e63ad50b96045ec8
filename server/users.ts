import { createHash } from 'node:crypto';

export interface User {
  userName: string;
  password: string;
  /** The `ID` of the user's `Employee` row; one is made when there is none. */
  employeeId: string;
  /** The communities that the login offers; all when not given. */
  communities?: readonly string[];
  /** After too many wrong passwords. */
  isLocked?: boolean;
  mustChangePassword?: boolean;
  /** 0: it has expired. */
  passwordExpireDaysLeft?: number;
}

/** How a colleague's device knows the password, for second signatures. */
export function passwordDigest(password: string): string {
  return createHash('sha256').update(password).digest('hex');
}
