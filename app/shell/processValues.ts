/** Values that unrelated screens share until the app ends. Each is undefined until its owner sets it. */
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

/** Settings and states of the chosen community and session that the whole app uses. */
export interface ProcessValues {
  /** True while a sync runs: no resident can be opened. */
  DisableMoveToMedPass?: boolean;
  /** The last upload reached the server, but the device's storage was too full to note that. */
  isStorageFull?: boolean;
  /** A medication pass was opened since the last sync started. */
  moveFromResidentToMedPass?: boolean;
  /** The medication pass screen is open. */
  fromMedpass?: boolean;
  /** The medication pass has selected doses that aren't recorded yet. */
  hasOpenSelection?: boolean;
  isAboutScreen?: boolean;
  /** On a phone, the user is being asked why they are leaving the medication pass. */
  onMobReasonToExitScreen?: boolean;
  /** Shows on the current screen that the password was changed. */
  callCustomToast?: () => void;
  facilityTimeZone?: string;
  Time_Use_Military_Format?: boolean;
  Service_Mobile_ConfirmInBundle?: boolean;
  Schedule_Order?: string;
  selectedServiceProviderCode?: string | null;
  selectedServiceProviderName?: string | null;
  /** Closes the open dialogs of a Services screen, and returns to the login. */
  logoutOnBackGround?: () => void;
  /** Each of these closes a form of the Services, and is set only while the form or its screen is open. */
  closeReasonModal?: () => void;
  closeUnscheduledServiceConfirmModal?: () => void;
  closeHeedwellModal?: () => void;
  closeCarousel?: () => void;
}

export const processValues: ProcessValues = {};
