import type { QuarantineIsolationStatus } from '../emar/lists/residentStatus';
import type {
  CommunityData,
  MedicationListName,
  MedPassItem,
  MedPassResident,
  RecordFormHost,
  SelectionCounts,
} from '../emar/types';
import type { RefillChoice } from '../emar/writers/refillWriter';
import type { HeedwellRoute, PassReference, PassTab, PassTime, RecordAction, RecordView } from '../recording/types';

type SummaryName = 'givenNotGivenList' | 'futureMedications' | 'onHoldList' | 'recentDCList' | 'recentDCCycleFillList';

/** All lists of an open resident. `MedicationPass` owns them and updates them after each recording and every minute. */
export interface PassLists extends Readonly<
  Record<MedicationListName | 'recentPrnList' | SummaryName, readonly MedPassItem[]>
> {
  /** The community's time when the lists were built, formatted as "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
}

/** Callbacks that `MedicationPass` provides to `MedPassContainer`. */
export interface MedPassListHost extends Pick<RecordFormHost, 'updateMedicationList'> {
  /** Leaves the resident and returns to the list of residents. */
  moveToResidentList: () => void;
}

export type SortedList = MedicationListName | 'recentPrnList';

export const LIST_OF_TAB: Readonly<Record<PassTab, SortedList>> = {
  scheduled: 'scheduledMedsArray',
  prn: 'PRNList',
  recentPRNs: 'recentPrnList',
  missedHeld: 'missedHeldList',
};

/** Sort order of one list. */
export interface SortDetails {
  sortOn: 'Medication' | 'Time';
  sortAsc: boolean;
}

/**
 * The selected rows, keyed by `Unique_Id`, in the order they were selected. `isScanned`: selected by the scanner.
 * `isPreselected`: selected by the app, because the dose was poured in advance. `isIncluded`: a preselected dose that
 * the caregiver has agreed to record along with the others.
 */
export type Selection = ReadonlyMap<string, { isScanned: boolean; isPreselected?: boolean; isIncluded?: boolean }>;

/**
 * A question or an alert about the selection. "Yes" selects the doses in `ids`. The `next` question follows after "Yes"
 * or "Ok", and also after "No" if the kind is 'pouredToo'.
 */
export interface SelectionQuestion {
  kind: 'changeToGiven' | 'outsideWindow' | 'priorTime' | 'cannotPour' | 'heldNotAllowed' | 'pouredToo';
  ids: readonly string[];
  /** Whether the poured doses in question can be in the list on screen. */
  isOnScreen?: boolean;
  direction?: 'early' | 'late' | 'early/late';
  next?: SelectionQuestion;
  /** The action that raised the question. It resumes after the answer. */
  action?: RecordAction;
}

/** Result of a tap or an answer: the new selection, and the next question if there is one. */
export interface SelectionStep {
  selection: Selection;
  question?: SelectionQuestion;
}

export type AllCounts = Required<SelectionCounts>;

/** Dialogs that `MedPassContainer` can show. Only one is open at a time. */
export type PassModal = 'heedwell' | 'residentInfo' | 'painScaleAndSiteKey';

/** State of an open resident as displayed by the header, the lists and the menus. */
export interface PassView extends PassReference, PassTime, RecordView {
  lists: PassLists;
  isPrePour: boolean;
  /** The resident's name. On phones, "MEDICATION PASS" or "PRE-POUR" while a list is open. */
  title: string;
  /** The community's time as displayed: "HHmm" or "hh:mm A". */
  communityTime: string;
  selectedDropDownName: PassTab;
  /** The list last selected in the side navigation, the menu or the time dialog. */
  lastSelectedTab: PassTab | '';
  medSortDetails: Readonly<Record<SortedList, SortDetails>>;
  selection: Selection;
  selectedMedicationCount: AllCounts;
  /** Notes typed in the lists, keyed by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  /** Number of as-needed doses that still need a result. */
  PRNWaitingResultsCount: number;
  /** Legends that the listed medications need: the pain scale, the sites, or both. */
  painOrSite: readonly ('Record_Pain_Scale' | 'Record_Site')[];
  quarIsolationVal: QuarantineIsolationStatus;
  excludeResidentInfo: boolean;
  /** Whether to show the red mark next to "Fill Record" (phones only). */
  isAttentionShown: boolean;
  isSideBarOpen: boolean;
  isPortrait: boolean;
}

/** Actions that the header, lists and menus can call on `MedPassContainer`. */
export interface PassActions {
  toggleDrawer: () => void;
  /** Handles the back button: closes an open list (phones only), or leaves the resident. May ask for confirmation. */
  showChangeResidentDialog: () => void;
  /** Opens the named dialog. Without a name, closes the current one. */
  showModalHandler: (name?: PassModal, key?: 'Record_Pain_Scale' | 'Record_Site') => void;
  /** Called when a tab is pressed in the tab bar on phones. */
  pressTab: (tab: PassTab) => void;
  /** Shows a list. If `changedTime` ("MM/DD/YYYY HH:mm") is set, it becomes the administration time. */
  getSelectedEmarOptionHandler: (tab: PassTab, changedTime?: string) => void;
  tapRow: (row: MedPassItem) => void;
  tapAll: (tab: 'scheduled' | 'missedHeld') => void;
  /** Selects the doses matched by the scanner. `ids` are their `Unique_Id`s. */
  takeScanned: (ids: readonly string[]) => void;
  toggleOrder: (list: SortedList, column: SortDetails['sortOn']) => void;
  /** Updates a dose's note on every keystroke. */
  typeNote: (Unique_Id: string, text: string) => void;
  /** Saves a refill choice. Returns whether that succeeded. */
  refill: (row: MedPassItem, choice: RefillChoice) => Promise<boolean>;
  showPrnMedResultModal: (row: MedPassItem) => void;
  /** Opens the "Record" sheet (phones only). */
  showRecordForm: () => void;
  showHideSideBarHandler: () => void;
  openScanner: () => void;
  goToResidentInfoAllergies: () => void;
  gotoHeedwell: () => void;
  gotoShiftSummary: (requestType: ShiftSummaryType) => void;
}

/** Props that `MedPassContainer` passes to each part of its screen. */
export interface PassPartProps {
  view: PassView;
  actions: PassActions;
}

export type ShiftSummaryType = 'givenNotGiven' | 'futureDue' | 'onHold' | 'recentDC';

/** Routes of the medication pass and their params. */
export interface MedPassRoutes {
  /** `updateResident` reloads the list, then calls `done`, even if reloading failed. */
  ResidentList: { updateResident?: (done?: () => void) => void } | undefined;
  MedicationPass: {
    Res_Number: number;
    Sort_Name: string;
    communityData: CommunityData;
    selectedResident: MedPassResident;
    updateResidentList: (Res_Number: number) => void;
    resetResidentList: () => void;
  };
  ShiftSummaryList: {
    requestType: ShiftSummaryType;
    title: string;
    list: readonly MedPassItem[];
    communityData: CommunityData;
  };
  ResidentInfoAllergies: Pick<
    PassView,
    'selectedResident' | 'communityData' | 'excludeResidentInfo' | 'quarIsolationVal'
  >;
  HeedwellMobile: HeedwellRoute;
  Scanner: ScannerRoute;
}

export interface ScannerRoute extends Pick<
  PassView,
  'communityData' | 'selection' | 'selectedMedicationCount' | 'isPrePour'
> {
  /** The community's time when the lists were built, formatted as "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
  /** Discontinued medications whose packets may still be in use. */
  recentDcList: readonly MedPassItem[];
  /**
   * The resident's medications that scanning doesn't select: due later, missed, held, stopped or as needed. If one is
   * scanned, the app says that it isn't scheduled now. Otherwise it would ask whether this is the right resident.
   */
  futureDueData: readonly MedPassItem[];
  Pharmacy_PID: string;
  isPrn: boolean;
  /** Rows of the current list. Whether a row is selected is stored in `selection`, not in the row. */
  selectedTabObj: readonly MedPassItem[];
  /** Whether the inactivity timeout has passed. If so, the rows are stale. */
  isVisitOver: () => boolean;
  /** Called when the scanner closes, with the `Unique_Id`s of the doses it has selected. */
  checkBoxHandler: (ids: readonly string[]) => void;
}
