import type { SyncFailMedications, SyncState } from '../shell/syncDialogInfo';
import { SYNC_STATUS } from '../shell/texts/syncTexts';

/** Progress of a sync, as shown in its popup. */
export interface SyncProgress {
  /** Whether the user is waiting while the session is checked. Nothing has been uploaded yet. */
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

/** Whether the popup shows that the upload or the download has failed. */
export const showsFailure = ({ isShown, syncStatus, downloadingStatus }: SyncProgress): boolean =>
  isShown && [syncStatus, downloadingStatus].includes(SYNC_STATUS.FAILED);
