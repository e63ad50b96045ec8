import type { SyncFailMedications, SyncState } from '../shell/syncDialogInfo';
import { SYNC_STATUS } from '../shell/texts/syncTexts';

/** How far a sync has come. */
export interface SyncProgress {
  /** The user is waiting for the server to confirm the session, before anything is sent. */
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

export const AT_REST: SyncProgress = {
  isChecking: false,
  isShown: false,
  syncStatus: SYNC_STATUS.IN_PROGRESS,
  downloadingStatus: SYNC_STATUS.IN_PROGRESS,
  isUploadingCompleted: false,
  isUploadOnly: false,
  showUploadCrossIcon: false,
  notSynced: 0,
  syncFailMedications: { scheduled: [], PRN: [], missedHeld: [] },
};
