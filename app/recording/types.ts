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

/** The lists of the medication pass between which the caregiver changes. */
export type PassTab = (typeof MED_PASS_DROP_DOWN_NAME)[keyof typeof MED_PASS_DROP_DOWN_NAME];

/** What stays as it is while a resident is open. */
export interface PassReference {
  selectedResident: MedPassResident;
  communityData: CommunityData;
  selectedProvider: ShiftProvider;
  loginEmployeeDetails: LoginEmployee;
  /** Who may sign as the second person; their digests go into no route and no log. */
  employeeList: readonly EmployeeRow[];
  choiceList: ChoiceLists;
  medTimeCodes: readonly TimeCodesRow[];
  /** By `Drug_NDC` code. */
  drugImages: ReadonlyMap<string, string>;
}

export interface PassTime {
  /** The community's clock, "MM/DD/YYYY hh:mm:ss A", renewed at every full minute. */
  communityDT: string;
  isTimeChanged: boolean;
  /** The administration time that the caregiver set: "MM/DD/YYYY hh:mm A". */
  changedDateTime: string;
}

/** A value that is typed once for all selected doses that ask for it. */
export type ItemKey = Exclude<keyof RecordItemValues, 'Form_Note'>;

/** What is kept with one dose. Sites go by their number, "0" is N/A; reasons and interventions end with "\r". */
export type SpecificKey = Extract<
  MedSpecificField,
  'Site' | 'Amount' | 'Other' | 'Other_2' | 'Reason' | 'Intervention'
>;

/** One prescription of a counted dose, as typed. */
export interface TypedCount {
  /** The row that the form started from: without its marks one dose is signed out twice. */
  source: CountRow;
  /** What the doses selected before this one take of the same prescription. */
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
  /** False while untouched: then it is no count. */
  isReported: boolean;
  /** The last action went without it, since it was untouched: it takes nothing of what the next doses count. */
  isLeftOut?: boolean;
  /** The sum given for which "No, Continue" was answered. */
  acceptedTotal?: number;
}

/** A second signature in the making; the password itself stays in its field. */
export interface Signature extends SecondSignature {
  /** As typed. */
  Login_Name: string;
  /** "own" is the current user's, who can't be the second person. */
  state: 'empty' | 'unknown' | 'own' | 'no password' | 'wrong password' | 'valid';
}

/** All that is typed for one selected dose. What follows from it is worked out when it is asked for. */
export interface RowForm {
  items: Readonly<Partial<Record<ItemKey, string>>>;
  /** Of a dose that is decided by a reading and not counted. */
  Quantity_Given: string;
  specific: Readonly<Partial<Record<SpecificKey, string>>>;
  count?: CountForm;
  validSecondSignature?: Signature;
  /** "No, Continue" was answered to a quantity other than the one to give. */
  isMismatchAccepted: boolean;
  /** Values out of every range for which "No, Continue" was answered. */
  acceptedOutOfRange: readonly VitalKey[];
  /** An action has stopped here: all that is missing is marked. */
  isStopped: boolean;
}

/** Who can't witness an own administration: by the login name as typed, and by the employee's key. */
export interface CurrentUser {
  userName: string;
  ID: string;
}

/** Where signatures are checked. */
export interface SignatureRules {
  employees: readonly EmployeeRow[];
  currentUser: CurrentUser;
  /** "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
}

/** What the form needs to know of the pass to open a dose. */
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

/** A list of reasons, of which one is chosen. `words` are there where the chosen one asks for more. */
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
      /** What was pressed, and goes on with "No, Continue". */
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
  /** A dialog still has the focus: the field only comes into view. */
  isWaiting?: boolean;
}

/** How the form stands on the screen; the container holds it, since the lists open and fold it as well. */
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

/** What the form asks of the medication pass around it. */
export interface RecordScreen extends Pick<RecordFormHost, 'updateMedicationList'> {
  /** After a recording: what was chosen and typed for it holds for nothing else. */
  resetSelectedMedicationList: (action: RecordAction) => void;
  showHideLoader: (isShown: boolean) => void;
  changeRecordView: (change: Partial<RecordView>) => void;
  /** The lists' red mark before "Fill Record" on phones. */
  handleErrorMarkMobile: (isShown: boolean) => void;
  /** Whether it asks first about doses out of sight; the action goes on with the answer. */
  asksAboutPoured: (action: RecordAction) => boolean;
  /** Opens the key to pain scale and sites. */
  showPainOrSiteKey: (item: 'Record_Pain_Scale' | 'Record_Site') => void;
}

/**
 * Inputs of `MedicationDetails`. It stays mounted as long as the resident is open, and fills the area over the lists:
 * a panel at the side on tablets, the sheet and the action bar on phones.
 */
export interface RecordFormProps extends PassReference, PassTime, RecordView {
  /** Copies in the order of selection, with `Is_Scanned`. */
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
  /** A field was left: a value that no range knows is asked about. */
  leaveField: (row: MedPassItem, key: ItemKey | 'Quantity_Given') => void;
  /** Takes the focus, and comes into view, each time it is another object. */
  focus: FieldFocus | undefined;
}

/** What the container asks of the form, over its `ref`. */
export interface RecordForm {
  /** As pressed on the action bar. */
  record: (action: RecordAction) => void;
  showPrnMedResultModal: (dose: MedPassItem) => void;
  /** Pours the selection; answers whether all is stored, and only then the resident is left. */
  pouredHandler: () => Promise<boolean>;
  closeAllPopup: () => void;
  /** On phones the open form lies over the list; answers whether it did. */
  closeSheet: () => boolean;
  /** A reading holds for minutes: the selected doses ask for theirs anew, and an action that waits begins anew. */
  forgetReadings: () => void;
  /** Whether anything is typed that leaving the resident would lose. */
  isTyped: () => boolean;
}

/** Of the note screen on phones, and of the note dialog on tablets. */
export interface HeedwellRoute extends Pick<
  PassReference,
  'selectedResident' | 'communityData' | 'loginEmployeeDetails'
> {
  /** Stored with the note. */
  communityDT: string;
  /** Shown: "HHmm" or "hh:mm A". */
  communityTime: string;
}
