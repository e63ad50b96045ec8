/** Values that screens far apart share while the process lives; each is there from when its owner first sets it. */
export interface Emar {
  company?: string;
  userName?: string;
  /** False while a screen must not be interrupted by an automatic sync. */
  enableAutoSync?: boolean;
  isDownloadingProgress?: boolean;
  /** An automatic sync fell due while it was switched off. */
  isAutoSyncPassed?: boolean;
  closeAllDrawerModal?: () => void;
  syncUpdateHandler?: () => void;
}

export const emar: Emar = {};
