import { readFileSync } from 'node:fs';

import type { Row, Table } from './store';

export interface User {
  userName: string;
  password: string;
  /** The `ID` of the user's `Employee` row. */
  employeeId: string;
  /** The communities that the login offers; all when not given. */
  communities?: readonly string[];
  locked?: boolean;
  passwordExpireDaysLeft?: number;
}

/** A company with everything that the server knows of it. */
export interface CommunityFile {
  company: string;
  /** The data centre that holds the company: "app", "app2", "app4" or "app3". */
  dataCenter?: string;
  /** The IANA zone of the community's wall clock, and its letter code. */
  zone?: string;
  zoneCode?: string;
  users: readonly User[];
  tables: Partial<Record<Table, readonly Row[]>>;
}

export function readCommunity(file: string): CommunityFile {
  const community = JSON.parse(readFileSync(file, 'utf8')) as Partial<CommunityFile>;
  if (!community.company || !Array.isArray(community.users)) {
    throw new Error(`${file} needs a company and its users`);
  }
  return { tables: {}, ...community, company: community.company, users: community.users };
}
