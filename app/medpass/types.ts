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

/** Every list of an open resident. `MedicationPass` holds them; what is recorded and the clock change them. */
export interface PassLists extends Readonly<
  Record<MedicationListName | 'recentPrnList' | SummaryName, readonly MedPassItem[]>
> {
  /** The community's clock when the lists were built: "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
}

/** What the host hands to its container. */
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

/** Of one list: its `medSortDetails`. */
export interface SortDetails {
  sortOn: 'Medication' | 'Time';
  sortAsc: boolean;
}

/**
 * The selected rows' `Unique_Id` in order, and whether the scanner chose them, or the app because they were poured. Those
 * can be meant beside a dose that the caregiver has ticked.
 */
export type Selection = ReadonlyMap<string, { isScanned: boolean; isPreselected?: boolean; isMeantToo?: boolean }>;

/** "Yes" selects `ids`. A select-all can need more than one answer: `next` follows "Ok" or "Yes". */
export interface SelectionQuestion {
  kind: 'changeToGiven' | 'outsideWindow' | 'priorTime' | 'cannotPour' | 'heldNotAllowed' | 'pouredToo';
  ids: readonly string[];
  direction?: 'early' | 'late' | 'early/late';
  next?: SelectionQuestion;
  /** Was pressed, and goes on with the answer. */
  action?: RecordAction;
}

/** What `tapRow`, `tapAll`, `takeScanned` and `preselectPoured` answer. */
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
  /** The resident's name; on phones the title of the pages while they are in front. */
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
  /** As-needed doses that wait for their result. */
  PRNWaitingResultsCount: number;
  /** Which of the two keys the listed medications need. */
  painOrSite: readonly ('Record_Pain_Scale' | 'Record_Site')[];
  quarIsolationVal: QuarantineIsolationStatus;
  excludeResidentInfo: boolean;
  /** Phone: the red mark before "Fill Record". */
  isAttentionShown: boolean;
  isSideBarOpen: boolean;
  isPortrait: boolean;
}

/** What its header, lists and menus ask of the container. */
export interface PassActions {
  toggleDrawer: () => void;
  /** Leaves the resident, or asks first. */
  showChangeResidentDialog: () => void;
  /** Opens a dialog; without a name it closes. */
  showModalHandler: (name?: PassModal, key?: 'Record_Pain_Scale' | 'Record_Site') => void;
  /** The phone's tab bar. */
  pressTab: (tab: PassTab) => void;
  /** Shows a list, with a new administration time "MM/DD/YYYY HH:mm" when that was changed. */
  getSelectedEmarOptionHandler: (tab: PassTab, changedTime?: string) => void;
  tapRow: (row: MedPassItem) => void;
  tapAll: (tab: 'scheduled' | 'missedHeld') => void;
  /** Takes the `Unique_Id`s that the scanner has matched. */
  takeScanned: (ids: readonly string[]) => void;
  toggleOrder: (list: SortedList, column: SortDetails['sortOn']) => void;
  /** At every keystroke. */
  typeNote: (Unique_Id: string, text: string) => void;
  /** Whether it is stored. */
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
  /** Reads the list again, and calls back however that went. */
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
  /** The clock of the lists: "MM/DD/YYYY hh:mm:ss A". */
  commDateTime: string;
  /** Discontinued within the cycle-fill window. */
  recentDcList: readonly MedPassItem[];
  futureDueData: readonly MedPassItem[];
  Pharmacy_PID: string;
  isPrn: boolean;
  /** The rows of the tab. Rows don't tell whether they are selected: `selection` does. */
  selectedTabObj: readonly MedPassItem[];
  /** Nobody has touched the resident for long: the rows are old. */
  isVisitOver: () => boolean;
  /** Takes the matched rows when the scanner closes. */
  checkBoxHandler: (ids: readonly string[]) => void;
}
