/** Global values that unrelated screens share until the app exits. Each is undefined until its owner sets it. */
export interface Emar {
  company?: string;
  userName?: string;
  /** Whether an automatic sync may start on the current page. `AppStackNavigator` sets it on each change of page. */
  enableAutoSync?: boolean;
  /** Whether the list of residents is still loading. False while a provider's data is downloaded for the first time. */
  isDownloadingProgress?: boolean;
  /** Whether an automatic sync was skipped because `enableAutoSync` was false. */
  isAutoSyncPassed?: boolean;
  syncUpdateHandler?: () => void;
}

export const emar: Emar = {};

/** Global settings and state of the selected community and the session. */
export interface ProcessValues {
  /** Whether a sync is running. No resident can be opened meanwhile. */
  DisableMoveToMedPass?: boolean;
  /** Whether the device's storage was too full to record that the last upload had reached the server. */
  isStorageFull?: boolean;
  /** Whether a medication pass was opened since the last sync started. */
  moveFromResidentToMedPass?: boolean;
  /** Whether the medication pass screen is open. */
  fromMedpass?: boolean;
  /** Whether the medication pass has selected doses that aren't recorded yet. */
  hasOpenSelection?: boolean;
  /** Shows a toast on the current screen after a password change. */
  callCustomToast?: () => void;
  facilityTimeZone?: string;
  Time_Use_Military_Format?: boolean;
  Service_Mobile_ConfirmInBundle?: boolean;
  Schedule_Order?: string;
  selectedServiceProviderCode?: string | null;
  selectedServiceProviderName?: string | null;
  /**
   * Closes everything that is open, and shows a new login screen. The session stays locked on the device. Everything that
   * was typed, selected or confirmed in a bundle but not stored yet is lost.
   */
  startAnew?: () => void;
}

export const processValues: ProcessValues = {};
