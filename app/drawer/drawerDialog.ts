import type { QueryLogsRow } from '../database/types/sessionTypes';

/** Dialogs of the drawer. Only one is open at a time. */
export type DrawerDialog =
  | { kind: 'confirm'; item: string; message: string }
  | { kind: 'closeMedPass'; item: string; selectionWarning: string; due: string; missed: string; results: string }
  /** `words` is the explanation typed for a reason that asks for one, such as "Other". */
  | { kind: 'reason'; item: string; choices: readonly string[]; chosen: string; words: string }
  | { kind: 'pourTime'; communityDT: string }
  | { kind: 'noInternet' }
  | { kind: 'notSynced' }
  /** A sync had no connection. Unlike `noInternet` and `notSynced`, this message closes when the next sync starts. */
  | { kind: 'syncOffline' }
  | { kind: 'loggedOff'; message: string }
  /** A colleague holds the schedule, or held it in the meantime. The caregiver must log in again. */
  | { kind: 'takenOver'; message: string }
  | { kind: 'unconfirmedServices'; change: ServicesChange }
  | { kind: 'logoutServices'; hasOpenServices: boolean }
  | { kind: 'discardServices' }
  | { kind: 'askPassword' }
  | { kind: 'changePassword' }
  | { kind: 'syncFailures' }
  | { kind: 'queries'; log: readonly QueryLogsRow[] }
  /** Shown while the server is asked whether the session is still valid. An alert may follow immediately. */
  | { kind: 'checking' }
  /** Blocks the screen, so that nothing can be tapped or recorded. */
  | { kind: 'loading' };

/** What the caregiver wants to change when leaving the Services. Empty for a logout. */
export type ServicesChange = 'ChangeCommunity' | 'ChangeProvider' | '';

/** Exits from the medication pass that don't sync first. Empty for all others. */
export type Switch = 'switchPrePour' | 'switchMedPass' | 'ResidentBackExitMedPass' | 'ResidentBackExitPrePour' | '';
