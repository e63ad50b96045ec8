import { readFileSync } from 'node:fs';

import { BadRequest } from './badRequest';
import { isTable, type Tables } from './store';
import type { User } from './users';
import type { WallTime } from './wallClock';

/** Company as described in a data file. README.md lists what can be left out. */
export interface CommunityFile {
  company: string;
  users: readonly (Omit<User, 'employeeId'> & Partial<User>)[];
  tables?: Tables;
  /** Data center of the company: "app", "app2", "app4" or "app3". */
  dataCenter?: string;
  /** Code of the company's time zone, a key of `ZONES`. */
  zoneCode?: string;
  /** Schedules that colleagues have open: the employee's `ID`, keyed by the provider's id or code. */
  held?: Readonly<Record<string, string>>;
}

/** A community, or a function that creates one for the current time. */
export type CommunitySource = CommunityFile | ((now: WallTime) => CommunityFile);

/** Company as returned by `completeCommunity`, with nothing left out. */
export interface Community {
  readonly company: string;
  readonly users: User[];
  readonly tables: Tables;
  dataCenter: string;
  readonly zoneCode: string;
  /** IANA name of the community's time zone. */
  readonly zone: string;
  readonly held: Readonly<Record<string, string>>;
}

export const ZONES: Readonly<Record<string, string>> = {
  E: 'America/New_York',
  C: 'America/Chicago',
  M: 'America/Denver',
  P: 'America/Los_Angeles',
  AZ: 'America/Phoenix',
  HST: 'Pacific/Honolulu',
  SK: 'America/Regina',
};

const MEMBERS = ['company', 'users', 'tables', 'dataCenter', 'zoneCode', 'held'];

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function problemOf(file: unknown): string | undefined {
  if (!isRecord(file)) return 'is no JSON record';
  const unknown = Object.keys(file).find((member) => !MEMBERS.includes(member));
  if (unknown !== undefined) return `has an unknown member "${unknown}"`;
  const { company, users, tables = {}, zoneCode = 'C' } = file;
  if (typeof company !== 'string' || company === '') return 'names no company';
  const isUser = (user: unknown) =>
    isRecord(user) && typeof user.userName === 'string' && typeof user.password === 'string';
  if (!Array.isArray(users) || users.length === 0 || !users.every(isUser)) {
    return 'needs users, each with userName and password';
  }
  if (!Object.hasOwn(ZONES, String(zoneCode))) return `has an unknown zone code "${String(zoneCode)}"`;
  if (!isRecord(tables)) return 'has tables that are no record';
  for (const [table, rows] of Object.entries(tables)) {
    if (!isTable(table)) return `has an unknown table "${table}"`;
    if (!Array.isArray(rows) || !rows.every(isRecord)) return `has no list of records in "${table}"`;
  }
  return undefined;
}

export function readCommunity(path: string): CommunityFile {
  let file: unknown;
  try {
    file = JSON.parse(readFileSync(path, 'utf8'));
  } catch (error) {
    throw new BadRequest(`${path} can't be read: ${error instanceof Error ? error.message : 'no JSON'}`);
  }
  const problem = problemOf(file);
  if (problem !== undefined) throw new BadRequest(`${path} ${problem}`);
  return file as CommunityFile;
}

/** Returns the first user's credentials, for printing on the command line. */
export function loginText({ company, users: [user] }: Community): string {
  return `company ${company}, user ${user?.userName ?? ''}, password ${user?.password ?? ''}`;
}
