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

/** What the chosen community and session have set for the whole app. */
export interface ProcessValues {
  /** Minutes west of UTC, as the company record has them. */
  communityTimezoneOffset?: string | number | null;
  facilityTimeZone?: string;
  Time_Use_Military_Format?: boolean;
  Service_Mobile_ConfirmInBundle?: boolean;
  Schedule_Order?: string;
  selectedServiceProviderCode?: string | null;
}

export const processValues: ProcessValues = {};
