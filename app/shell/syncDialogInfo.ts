import { DOWNLOAD_ERR_MSG, SYNC_ERR_MSG, SYNC_ERR_MSG_LINE_TWO, SYNC_STATUS } from './texts/syncTexts';

export type SyncState = (typeof SYNC_STATUS)[keyof typeof SYNC_STATUS];

/** Names of the medications whose records the server failed to save. */
export interface SyncFailMedications {
  scheduled: string[];
  PRN: string[];
  missedHeld: string[];
}

/** Content of the sync dialog for either the upload or the download. */
export interface SyncDialogPart {
  Title?: string;
  Icon?: 'spinner' | 'done' | 'warning';
  ErrorMsg?: string;
  ErrorMsgLineTwo?: string;
  ButtonName?: string;
}

function failure(Title: string, ErrorMsg: string): SyncDialogPart {
  return { Title, Icon: 'warning', ErrorMsg, ErrorMsgLineTwo: SYNC_ERR_MSG_LINE_TWO, ButtonName: 'Try again' };
}

export function getSyncUploadDlgInfo(
  status: SyncState,
  isUploadCompleted: boolean,
  isUploadOnly: boolean,
): SyncDialogPart {
  const hasSucceeded = isUploadOnly ? status === SYNC_STATUS.COMPLETED : isUploadCompleted;
  const hasEnded = isUploadOnly
    ? status !== SYNC_STATUS.IN_PROGRESS
    : status === SYNC_STATUS.FAILED || isUploadCompleted;
  if (!hasEnded) return { Title: isUploadOnly ? 'Uploading' : 'Syncing Data', Icon: 'spinner' };
  if (hasSucceeded) return { Title: 'Upload Completed', Icon: 'done' };
  return failure(isUploadOnly ? 'Uploading Failed' : 'Upload Failed', SYNC_ERR_MSG);
}

export function getSyncDownloadDlgInfo(status: SyncState, isUploadCompleted: boolean): SyncDialogPart {
  if (!isUploadCompleted) return {};
  if (status === SYNC_STATUS.IN_PROGRESS) return { Title: '', Icon: 'spinner' };
  if (status === SYNC_STATUS.COMPLETED) return { Title: '', Icon: 'done' };
  return failure('Download Failed', DOWNLOAD_ERR_MSG);
}
