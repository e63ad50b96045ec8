import type { QueryLogsRow } from '../database/types/sessionTypes';

/** What the drawer asks or tells; one thing at a time. */
export type DrawerDialog =
  | { kind: 'confirm'; item: string; message: string }
  | { kind: 'closeMedPass'; item: string; due: string; missed: string; results: string }
  /** `words` are typed for a reason that has none of its own. */
  | { kind: 'reason'; item: string; choices: readonly string[]; chosen: string; words: string }
  | { kind: 'pourTime'; communityDT: string }
  | { kind: 'noInternet' }
  | { kind: 'notSynced' }
  | { kind: 'loggedOff'; message: string }
  /** A colleague works with the schedule now. */
  | { kind: 'takenOver'; message: string }
  | { kind: 'unconfirmedServices'; change: ServicesChange }
  | { kind: 'logoutServices'; hasOpenServices: boolean }
  | { kind: 'discardServices' }
  | { kind: 'askPassword' }
  | { kind: 'changePassword' }
  | { kind: 'syncFailures' }
  | { kind: 'queries'; log: readonly QueryLogsRow[] }
  /** The server is asked about the session; an alert may follow at once. */
  | { kind: 'checking' }
  /** Nothing can be tapped or recorded meanwhile. */
  | { kind: 'loading' };

/** How somebody leaves the Services; empty for a logout. */
export type ServicesChange = 'ChangeCommunity' | 'ChangeProvider' | '';

/** What a confirmed exit of the medication pass leads to in place of a sync. */
export type Switch = 'switchPrePour' | 'switchMedPass' | 'ResidentBackExitMedPass' | 'ResidentBackExitPrePour' | '';
