import type { SyncState } from '../shell/syncDialogInfo';

/** The names of the medications whose recordings the server did not save. */
export interface SyncFailMedications {
  scheduled: string[];
  PRN: string[];
  missedHeld: string[];
}

/** How far a sync has come. */
export interface SyncProgress {
  /** The user waits for what the server says of the session, before anything is sent. */
  isChecking: boolean;
  isShown: boolean;
  syncStatus: SyncState;
  downloadingStatus: SyncState;
  isUploadingCompleted: boolean;
  isUploadOnly: boolean;
  showUploadCrossIcon: boolean;
  notSynced: number;
  syncFailMedications: SyncFailMedications;
}
