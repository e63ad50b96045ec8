import type { SYNC_STATUS } from '../shell/texts/syncTexts';

export type SyncStatus = (typeof SYNC_STATUS)[keyof typeof SYNC_STATUS];

/** The names of the medications whose recordings the server did not save. */
export interface SyncFailMedications {
  scheduled: string[];
  PRN: string[];
  missedHeld: string[];
}

/** What the sync popup shows. */
export interface SyncState {
  isShown: boolean;
  syncStatus: SyncStatus;
  downloadingStatus: SyncStatus;
  isUploadingCompleted: boolean;
  isUploadOnly: boolean;
  showUploadCrossIcon: boolean;
  notSynced: number;
  syncFailMedications: SyncFailMedications;
}
