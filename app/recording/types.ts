import type { TimeCodesRow } from '../database/types/medicationTypes';
import type { EmployeeRow } from '../database/types/sessionTypes';
import type {
  CommunityData,
  CommunitySettings,
  CountRow,
  LoginEmployee,
  MedPassItem,
  MedPassResident,
  MedSpecificField,
  RecordFormHost,
  RecordItemValues,
  SecondSignature,
  ShiftProvider,
  VitalKey,
} from '../emar/types';
import type { ChoiceLists } from '../shell/commonUtils';
import type { MED_PASS_DROP_DOWN_NAME } from '../shell/texts/medPassTexts';

/** The lists of the medication pass that the caregiver can switch between. */
export type PassTab = (typeof MED_PASS_DROP_DOWN_NAME)[keyof typeof MED_PASS_DROP_DOWN_NAME];

/** What stays as it is while a resident is open. */
export interface PassReference {
  selectedResident: MedPassResident;
  communityData: CommunityData;
  selectedProvider: ShiftProvider;
  loginEmployeeDetails: LoginEmployee;
  /**
   * The employees who may give the second signature. They include password digests: keep them out of routes and logs.
   */
  employeeList: readonly EmployeeRow[];
  choiceList: ChoiceLists;
  medTimeCodes: readonly TimeCodesRow[];
  /** By file name. */
  drugImages: ReadonlyMap<string, string>;
}

export interface PassTime {
  /** The community's time, updated every minute: "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
  isTimeChanged: boolean;
  /** The administration time that the caregiver set: "MM/DD/YYYY hh:mm A". */
  changedDateTime: string;
}

/** A value that is typed once for all selected doses that ask for it. */
export type ItemKey = Exclude<keyof RecordItemValues, 'Form_Note'>;

/** A value of one dose only. Sites are stored by number ("0" is N/A), reasons and interventions joined by "\r". */
export type SpecificKey = Extract<
  MedSpecificField,
  'Site' | 'Amount' | 'Other' | 'Other_2' | 'Reason' | 'Intervention'
>;

/** One prescription of a counted dose, as typed. */
export interface TypedCount {
  /** The row that the form started from. Keep its fields: without them the dose would be signed out twice. */
  source: CountRow;
  /** What the doses selected before this one take from the same prescription. */
  takenBefore: number;
  Rx_Number: string;
  Adjust_Qty: string;
  Qty_Remaining: string;
  Entered_Remaining: string;
}

export interface CountForm {
  rows: readonly TypedCount[];
  Count_Is: '' | 'Correct' | 'Incorrect';
  isReadOnly: boolean;
  /** False until somebody starts to fill in the count, now or at an earlier action. Until then it isn't recorded. */
  isFilledIn: boolean;
  /** The last action left out this untouched count, so it takes nothing from the balance for the next doses. */
  isLeftOut?: boolean;
  /** The total that the caregiver has confirmed with "No, Continue". */
  acceptedTotal?: number;
}

/** A second signature while it is being entered. The password isn't part of it. */
export interface Signature extends SecondSignature {
  /** As typed. */
  Login_Name: string;
  /** "own" is the current user's login name: nobody can witness their own dose. */
  state: 'empty' | 'unknown' | 'own' | 'no password' | 'wrong password' | 'valid';
}

/**
 * Everything that is typed for one selected dose. What follows from it isn't stored, but calculated when it is needed.
 */
export interface RowForm {
  items: Readonly<Partial<Record<ItemKey, string>>>;
  /** Only for a dose that a reading decides about and that isn't counted. */
  Quantity_Given: string;
  specific: Readonly<Partial<Record<SpecificKey, string>>>;
  count?: CountForm;
  validSecondSignature?: Signature;
  /** The caregiver has confirmed with "No, Continue" that the quantity differs from the recommended one. */
  isMismatchAccepted: boolean;
  /** The items whose value is outside all ranges, which the caregiver has confirmed with "No, Continue". */
  acceptedOutOfRange: readonly VitalKey[];
  /** An action has stopped at this dose, so everything that is missing is marked. */
  isStopped: boolean;
}

/** The current user, who can't witness their own doses, by login name as typed and by employee ID. */
export interface CurrentUser {
  userName: string;
  ID: string;
}

/** What is needed to check a signature. */
export interface SignatureRules {
  employees: readonly EmployeeRow[];
  currentUser: CurrentUser;
  /** "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
}

/** What is needed to create the form of a dose. */
export interface FormRules extends SignatureRules {
  settings: CommunitySettings;
  isPrePour: boolean;
}

/** Held by `MedicationDetails`; changes only through functions `(values, …) => values`. */
export interface FormValues {
  /** By the selected rows' `Unique_Id`. */
  rows: Readonly<Record<string, RowForm>>;
  /** The value last typed of each shared item, with which the next selected dose starts. */
  latestRecValues: Readonly<Partial<Record<ItemKey, string>>>;
  /** The community's time at which each of them was typed. */
  typedAt: Readonly<Partial<Record<ItemKey, string>>>;
  medPassNote: string;
  selectedNotGivenReasonName: string;
  selectedMissedNotGivenReasonName: string;
  selectedHeldNotGivenReasonName: string;
}

export type RecordAction = 'Given' | 'Poured' | 'Attempted' | 'NotGiven';

/** The one thing that keeps an action from running. */
export interface Problem {
  kind:
    'item' | 'outOfRange' | 'specific' | 'quantity' | 'mismatch' | 'count' | 'countQuantity' | 'reason' | 'signature';
  Unique_Id: string;
  /** Which field takes the focus. */
  field: string;
  message: string;
}

/** A list of reasons, of which one is chosen. `words` is set if the chosen one asks for an explanation. */
interface ReasonChoice {
  items: readonly string[];
  chosen: string;
  words?: string;
}

/** A refused dose that was signed out, with the prescriptions that something was taken from. */
export interface WastedDose {
  dose: MedPassItem;
  prescriptions: readonly string[];
}

/** The one dialog that the form shows. */
export type RecordDialog =
  | {
      kind: 'problem';
      problem: Problem;
      /** Found when a field was left. */
      isFromField: boolean;
      /** The pressed action, which continues after "No, Continue". */
      action?: RecordAction | undefined;
    }
  | ({ kind: 'notGivenReason' | 'lateReason' | 'heldReason' } & ReasonChoice)
  | ({ kind: 'prnResult'; dose: MedPassItem; painScale: string; isFailed: boolean } & ReasonChoice)
  | { kind: 'removePass'; dose: MedPassItem; isFailed: boolean }
  | { kind: 'askWaste'; doses: readonly WastedDose[] }
  | { kind: 'wasteSignature'; doses: readonly WastedDose[]; witness: Signature }
  | { kind: 'notStored' };

/** Which field takes the focus; a new object each time. */
export interface FieldFocus {
  Unique_Id: string;
  field: string;
  /** A dialog still has the focus: for now, only scroll to the field. */
  isWaiting?: boolean;
}

/** How the form is displayed. `MedPassContainer` holds this, because the lists open and fold the form, too. */
export interface RecordView {
  /** The tablet's panel is enlarged. */
  recordViewMaximize: boolean;
  /** True while folded. */
  collapsibleRecordItem: boolean;
  collapsibleNote: boolean;
  /** Phone: the pages with the lists are in front of the menu. */
  showMedPass: boolean;
  /** Phone: the sheet "Record" is open. */
  showRecordItemForm: boolean;
}

/** What the form can call on the medication pass around it. */
export interface RecordScreen extends Pick<RecordFormHost, 'updateMedicationList'> {
  /** Called after a recording. Clears the selection and what was typed for it. */
  resetSelectedMedicationList: (action: RecordAction) => void;
  showHideLoader: (isShown: boolean) => void;
  changeRecordView: (change: Partial<RecordView>) => void;
  /** Shows or hides the red mark before "Fill Record" on phones. */
  handleErrorMarkMobile: (isShown: boolean) => void;
  /** Asks first if poured doses out of sight are selected. Returns true if so; the answer continues the action. */
  asksAboutPoured: (action: RecordAction) => boolean;
  /** Opens the legend for the pain scale or the sites. */
  showPainOrSiteKey: (item: 'Record_Pain_Scale' | 'Record_Site') => void;
}

/**
 * Inputs of `MedicationDetails`. It stays mounted as long as the resident is open, and fills the area over the lists:
 * a panel at the side on tablets, the sheet and the action bar on phones.
 */
export interface RecordFormProps extends PassReference, PassTime, RecordView {
  /** Copies of the selected rows, in the order of selection, with `Is_Scanned`. */
  selected: readonly MedPassItem[];
  /** Typed on the lists, by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  isPrePour: boolean;
  selectedDropDownName: PassTab;
  /** By `Unique_Id`: whether the app has selected it, because it was poured. */
  selection: ReadonlyMap<string, { isPreselected?: boolean }>;
  screen: RecordScreen;
}

/** What the sections and fields of the form draw, and how they change it. */
export interface RecordFieldsProps {
  form: RecordFormProps;
  values: FormValues;
  rules: FormRules;
  /** Takes a function of `rules/formValues.ts`. */
  change: (change: (values: FormValues) => FormValues) => void;
  /** Called when a field loses the focus. Asks about a doubtful value. */
  leaveField: (row: MedPassItem, key: ItemKey | 'Quantity_Given') => void;
  /** The field to focus and scroll to. A new object triggers it again. */
  focus: FieldFocus | undefined;
}

/** What `MedPassContainer` calls on the form, through its `ref`. */
export interface RecordForm {
  /** Like a press on an action button, but without the question about poured doses. */
  record: (action: RecordAction) => void;
  showPrnMedResultModal: (dose: MedPassItem) => void;
  /** Pours the selected doses. Returns whether all were stored: only then may the resident be left. */
  pouredHandler: () => Promise<boolean>;
  closeAllPopup: () => void;
  /** Closes the form if it covers the list on phones. Returns whether it did. */
  closeSheet: () => boolean;
  /** Clears readings and second signatures after a long pause, and cancels an action that waits for an answer. */
  forgetReadings: () => void;
  /** Whether anything is typed that leaving the resident would lose. */
  isTyped: () => boolean;
}

/** Parameters of the screen (on phones) or the dialog (on tablets) for an observation note. */
export interface HeedwellRoute extends Pick<
  PassReference,
  'selectedResident' | 'communityData' | 'loginEmployeeDetails'
> {
  /** Stored with the note. */
  communityDT: string;
  /** Shown: "HHmm" or "hh:mm A". */
  communityTime: string;
}
