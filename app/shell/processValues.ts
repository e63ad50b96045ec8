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

/** What the whole app goes by: settings of the chosen community and session. */
export interface ProcessValues {
  /** True while a sync runs: the resident list opens nobody. */
  DisableMoveToMedPass?: boolean;
  /** The last upload has arrived, but there was no room here to note it. */
  isStorageFull?: boolean;
  /** A medication pass was opened since the last sync started. */
  moveFromResidentToMedPass?: boolean;
  /** The medication pass screen is open. */
  fromMedpass?: boolean;
  /** Doses are selected there that aren't recorded yet. */
  hasOpenSelection?: boolean;
  isAboutScreen?: boolean;
  /** A phone asks why the medication pass is left. */
  onMobReasonToExitScreen?: boolean;
  /** Tells on the screen in front that the password was changed. */
  callCustomToast?: () => void;
  facilityTimeZone?: string;
  Time_Use_Military_Format?: boolean;
  Service_Mobile_ConfirmInBundle?: boolean;
  Schedule_Order?: string;
  selectedServiceProviderCode?: string | null;
  selectedServiceProviderName?: string | null;
  /** Closes what is open on a Services screen, and leads back to the login. */
  logoutOnBackGround?: () => void;
  /** Each is there while its dialog is open. */
  closeReasonModal?: () => void;
  closeUnscheduledServiceConfirmModal?: () => void;
  closeHeedwellModal?: () => void;
  closeCarousel?: () => void;
}

export const processValues: ProcessValues = {};
