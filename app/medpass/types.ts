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

/**
 * Every list of an open resident. `MedicationPass` holds them, and updates them after each recording and every minute.
 */
export interface PassLists extends Readonly<
  Record<MedicationListName | 'recentPrnList' | SummaryName, readonly MedPassItem[]>
> {
  /** The community's clock when the lists were built: "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
}

/** What `MedicationPass` offers to `MedPassContainer`. */
export interface MedPassListHost extends Pick<RecordFormHost, 'updateMedicationList'> {
  /** Leaves the resident. */
  moveToResidentList: () => void;
}

export type SortedList = MedicationListName | 'recentPrnList';

export const LIST_OF_TAB: Readonly<Record<PassTab, SortedList>> = {
  scheduled: 'scheduledMedsArray',
  prn: 'PRNList',
  recentPRNs: 'recentPrnList',
  missedHeld: 'missedHeldList',
};

/** How one list is sorted. */
export interface SortDetails {
  sortOn: 'Medication' | 'Time';
  sortAsc: boolean;
}

/**
 * The selected rows by `Unique_Id`, in the order of selection. `isScanned`: selected by the scanner. `isPreselected`:
 * selected by the app, because the dose was poured. `isIncluded`: a preselected dose that the caregiver has confirmed
 * along with a ticked one.
 */
export type Selection = ReadonlyMap<string, { isScanned: boolean; isPreselected?: boolean; isIncluded?: boolean }>;

/** "Yes" selects `ids`. If there is more to ask, `next` follows "Yes" and "Ok", and also "No" to 'pouredToo'. */
export interface SelectionQuestion {
  kind: 'changeToGiven' | 'outsideWindow' | 'priorTime' | 'cannotPour' | 'heldNotAllowed' | 'pouredToo';
  ids: readonly string[];
  direction?: 'early' | 'late' | 'early/late';
  next?: SelectionQuestion;
  /** The pressed action that raised the question. It continues after the answer. */
  action?: RecordAction;
}

/** The selection after a tap or an answer, and the question to ask next. */
export interface SelectionStep {
  selection: Selection;
  question?: SelectionQuestion;
}

export type AllCounts = Required<SelectionCounts>;

/** The dialogs that the container shows, one at a time. */
export type PassModal = 'heedwell' | 'residentInfo' | 'painScaleAndSiteKey';

/** The state of the medication pass as its header, lists and menus draw it. */
export interface PassView extends PassReference, PassTime, RecordView {
  lists: PassLists;
  isPrePour: boolean;
  /** The resident's name. On phones, "MEDICATION PASS" or "PRE-POUR" while a list is shown. */
  title: string;
  /** The community's clock for display: "HHmm" or "hh:mm A". */
  communityTime: string;
  selectedDropDownName: PassTab;
  /** The list last chosen from the side navigation, the menu or the time dialog. */
  lastSelectedTab: PassTab | '';
  medSortDetails: Readonly<Record<SortedList, SortDetails>>;
  selection: Selection;
  selectedMedicationCount: AllCounts;
  /** Typed on the lists, by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  /** How many as-needed doses still need their result. */
  PRNWaitingResultsCount: number;
  /** Which legends the listed medications need: the pain scale, the sites, or both. */
  painOrSite: readonly ('Record_Pain_Scale' | 'Record_Site')[];
  quarIsolationVal: QuarantineIsolationStatus;
  excludeResidentInfo: boolean;
  /** Phone: the red mark before "Fill Record". */
  isAttentionShown: boolean;
  isSideBarOpen: boolean;
  isPortrait: boolean;
}

/** What the header, lists and menus can call on `MedPassContainer`. */
export interface PassActions {
  toggleDrawer: () => void;
  /** Leaves the resident, or asks first. */
  showChangeResidentDialog: () => void;
  /** Opens a dialog. Without a name, closes the open one. */
  showModalHandler: (name?: PassModal, key?: 'Record_Pain_Scale' | 'Record_Site') => void;
  /** Called by the phone's tab bar. */
  pressTab: (tab: PassTab) => void;
  /** Shows a list, with a new administration time "MM/DD/YYYY HH:mm" when that was changed. */
  getSelectedEmarOptionHandler: (tab: PassTab, changedTime?: string) => void;
  tapRow: (row: MedPassItem) => void;
  tapAll: (tab: 'scheduled' | 'missedHeld') => void;
  /** Selects the doses that the scanner has matched, by `Unique_Id`. */
  takeScanned: (ids: readonly string[]) => void;
  toggleOrder: (list: SortedList, column: SortDetails['sortOn']) => void;
  /** Called at every keystroke. */
  typeNote: (Unique_Id: string, text: string) => void;
  /** Returns whether the choice was stored. */
  refill: (row: MedPassItem, choice: RefillChoice) => Promise<boolean>;
  showPrnMedResultModal: (row: MedPassItem) => void;
  /** Phone: opens the sheet "Record". */
  showRecordForm: () => void;
  showHideSideBarHandler: () => void;
  openScanner: () => void;
  goToResidentInfoAllergies: () => void;
  gotoHeedwell: () => void;
  gotoShiftSummary: (requestType: ShiftSummaryType) => void;
}

/** Every child of the container gets these two. */
export interface PassPartProps {
  view: PassView;
  actions: PassActions;
}

export type ShiftSummaryType = 'givenNotGiven' | 'futureDue' | 'onHold' | 'recentDC';

/** The routes of the medication pass with their parameters. */
export interface MedPassRoutes {
  /** `updateResident` reads the list again, then calls `done` even if that failed. */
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
  /** The community's time when the lists were built: "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
  /** Discontinued medications whose packets may still be in use. */
  recentDcList: readonly MedPassItem[];
  futureDueData: readonly MedPassItem[];
  Pharmacy_PID: string;
  isPrn: boolean;
  /** The rows of the open list. Whether a row is selected is in `selection`, not in the row. */
  selectedTabObj: readonly MedPassItem[];
  /** Whether nobody has touched the resident for a long time, so that the rows are out of date. */
  isVisitOver: () => boolean;
  /** Called with the matched rows when the scanner closes. */
  checkBoxHandler: (ids: readonly string[]) => void;
}
