import type { QueryLogsRow } from '../database/types/sessionTypes';

/** The dialog that the drawer shows. Only one is open at a time. */
export type DrawerDialog =
  | { kind: 'confirm'; item: string; message: string }
  | { kind: 'closeMedPass'; item: string; due: string; missed: string; results: string }
  /** `words` is what the caregiver typed for a reason that asks for text, such as "Other". */
  | { kind: 'reason'; item: string; choices: readonly string[]; chosen: string; words: string }
  | { kind: 'pourTime'; communityDT: string }
  | { kind: 'noInternet' }
  | { kind: 'notSynced' }
  | { kind: 'loggedOff'; message: string }
  /** A colleague has the schedule, or had it in the meantime, so the caregiver must log in again. */
  | { kind: 'takenOver'; message: string }
  | { kind: 'unconfirmedServices'; change: ServicesChange }
  | { kind: 'logoutServices'; hasOpenServices: boolean }
  | { kind: 'discardServices' }
  | { kind: 'askPassword' }
  | { kind: 'changePassword' }
  | { kind: 'syncFailures' }
  | { kind: 'queries'; log: readonly QueryLogsRow[] }
  /** The server is being asked about the session. An alert may follow immediately. */
  | { kind: 'checking' }
  /** Blocks the screen, so that nothing can be tapped or recorded. */
  | { kind: 'loading' };

/** How the caregiver leaves the Services; empty for a logout. */
export type ServicesChange = 'ChangeCommunity' | 'ChangeProvider' | '';

/** What follows a confirmed exit from the medication pass instead of a sync; empty for a sync. */
export type Switch = 'switchPrePour' | 'switchMedPass' | 'ResidentBackExitMedPass' | 'ResidentBackExitPrePour' | '';
