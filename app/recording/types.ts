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

/** Data that doesn't change while a resident is open. */
export interface PassReference {
  selectedResident: MedPassResident;
  communityData: CommunityData;
  selectedProvider: ShiftProvider;
  loginEmployeeDetails: LoginEmployee;
  /** Employees who can give the second signature. Keep them out of routes and logs: they include password digests. */
  employeeList: readonly EmployeeRow[];
  choiceList: ChoiceLists;
  medTimeCodes: readonly TimeCodesRow[];
  /** Keyed by file name. */
  drugImages: ReadonlyMap<string, string>;
}

export interface PassTime {
  /** Community time as "MM/DD/YYYY hh:mm:ss A", updated every minute. */
  communityDT: string;
  isTimeChanged: boolean;
  /** Administration time set by the caregiver, as "MM/DD/YYYY hh:mm A". */
  changedDateTime: string;
}

/** An item that is typed once for all selected doses that ask for it. */
export type ItemKey = Exclude<keyof RecordItemValues, 'Form_Note'>;

/**
 * An item that is typed separately for each dose. Sites are stored by number ("0" is N/A), reasons and interventions
 * joined by "\r".
 */
export type SpecificKey = Extract<
  MedSpecificField,
  'Site' | 'Amount' | 'Other' | 'Other_2' | 'Reason' | 'Intervention'
>;

/** Count of a single prescription, as typed. */
export interface TypedCount {
  /** Row that the form started from. Keep its fields because the dose would otherwise be signed out twice. */
  source: CountRow;
  /** Quantity that the doses selected before this one take from the same prescription. */
  takenBefore: number;
  Rx_Number: string;
  Adjust_Qty: string;
  Qty_Remaining: string;
  Entered_Remaining: string;
}

export interface CountForm {
  rows: readonly TypedCount[];
  /** Whether the order has a count set up, with known prescriptions and balances. */
  countSetup: boolean;
  Count_Is: '' | 'Correct' | 'Incorrect';
  isReadOnly: boolean;
  /** Whether somebody has started to fill in the count, now or at an earlier action. Otherwise it isn't recorded. */
  isFilledIn: boolean;
  /** Whether the last action skipped this untouched count. If so, it doesn't affect the balance for the next doses. */
  isLeftOut?: boolean;
  /** Total that the caregiver has accepted with "No, Continue". */
  acceptedTotal?: number;
}

/** A second signature while it is being entered. Doesn't include the password. */
export interface Signature extends SecondSignature {
  /** Login name as typed. */
  Login_Name: string;
  /** "own" means that the current user's login name was entered. Nobody can witness their own dose. */
  state: 'empty' | 'unknown' | 'own' | 'no password' | 'wrong password' | 'valid';
}

/** Everything typed for one selected dose. Derived values aren't stored, but calculated when they are needed. */
export interface RowForm {
  items: Readonly<Partial<Record<ItemKey, string>>>;
  /** Used only for a dose that depends on a reading and isn't counted. */
  Quantity_Given: string;
  specific: Readonly<Partial<Record<SpecificKey, string>>>;
  count?: CountForm;
  validSecondSignature?: Signature;
  /** Whether the caregiver has accepted a quantity that differs from the recommended one. */
  isMismatchAccepted: boolean;
  /** Items with an out-of-range value that the caregiver has accepted with "No, Continue". */
  acceptedOutOfRange: readonly VitalKey[];
  /** Whether an action was blocked at this dose. If so, everything that is missing is highlighted. */
  isStopped: boolean;
}

/** The current user, who can't witness their own doses. `userName` is the login name as typed. */
export interface CurrentUser {
  userName: string;
  ID: string;
}

/** Data needed to check a signature. */
export interface SignatureRules {
  employees: readonly EmployeeRow[];
  currentUser: CurrentUser;
  /** Community time as "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
}

/** Data needed to create the form state of a dose. */
export interface FormRules extends SignatureRules {
  settings: CommunitySettings;
  isPrePour: boolean;
}

/** State of the record form, held by `MedicationDetails`. Update it only with functions `(values, …) => values`. */
export interface FormValues {
  /** Keyed by `Unique_Id`. */
  rows: Readonly<Record<string, RowForm>>;
  /** Latest typed value of each shared item. The next selected dose starts with it. */
  latestRecValues: Readonly<Partial<Record<ItemKey, string>>>;
  /** Community time at which each value in `latestRecValues` was typed. */
  typedAt: Readonly<Partial<Record<ItemKey, string>>>;
  medPassNote: string;
  selectedNotGivenReasonName: string;
  selectedMissedNotGivenReasonName: string;
  selectedHeldNotGivenReasonName: string;
}

export type RecordAction = 'Given' | 'Poured' | 'Attempted' | 'NotGiven';

/** The first problem that blocks an action. */
export interface Problem {
  kind:
    'item' | 'outOfRange' | 'specific' | 'quantity' | 'mismatch' | 'count' | 'countQuantity' | 'reason' | 'signature';
  Unique_Id: string;
  /** Field to focus. */
  field: string;
  message: string;
}

/** A list of reasons with the selected one. `words` is set if that reason asks for details. */
interface ReasonChoice {
  items: readonly string[];
  chosen: string;
  words?: string;
}

/** A refused dose that was signed out, and the prescriptions from which something was taken. */
export interface WastedDose {
  dose: MedPassItem;
  prescriptions: readonly string[];
}

/** The dialog that the form is showing. There is only one at a time. */
export type RecordDialog =
  | {
      kind: 'problem';
      problem: Problem;
      /** Whether the problem was found when a field lost the focus. */
      isFromField: boolean;
      /** The action that was pressed. It continues after "No, Continue". */
      action?: RecordAction | undefined;
    }
  | ({ kind: 'notGivenReason' | 'lateReason' | 'heldReason' } & ReasonChoice)
  | ({ kind: 'prnResult'; dose: MedPassItem; painScale: string; isFailed: boolean } & ReasonChoice)
  | { kind: 'removePass'; dose: MedPassItem; isFailed: boolean }
  | { kind: 'askWaste'; doses: readonly WastedDose[] }
  | { kind: 'wasteSignature'; doses: readonly WastedDose[]; witness: Signature }
  | { kind: 'notStored' };

/** Field to focus. Pass a new object each time, even for the same field. */
export interface FieldFocus {
  Unique_Id: string;
  field: string;
  /** Whether a dialog still has the focus. Until it is closed, only scroll to the field. */
  isWaiting?: boolean;
}

/** How the form is displayed. Held by `MedPassContainer` because the lists can also expand and collapse the form. */
export interface RecordView {
  /** Tablets: whether the form is enlarged. */
  recordViewMaximize: boolean;
  /** Whether the record items are collapsed. */
  collapsibleRecordItem: boolean;
  collapsibleNote: boolean;
  /** Phones: whether the lists are shown instead of the menu. */
  showMedPass: boolean;
  /** Phones: whether the "Record" sheet is open. */
  showRecordItemForm: boolean;
}

/** Methods of the medication pass screen that the form can call. */
export interface RecordScreen extends Pick<RecordFormHost, 'updateMedicationList'> {
  /** Called after the doses are recorded. Clears the selection and everything typed for it. */
  resetSelectedMedicationList: (action: RecordAction) => void;
  showHideLoader: (isShown: boolean) => void;
  changeRecordView: (change: Partial<RecordView>) => void;
  /** Shows or hides the red error mark next to "Fill Record" on phones. */
  handleErrorMarkMobile: (isShown: boolean) => void;
  /** If poured doses out of view are selected, asks about them and returns true. The answer continues the action. */
  asksAboutPoured: (action: RecordAction) => boolean;
  /** Opens the legend for the pain scale or the sites. */
  showPainOrSiteKey: (item: 'Record_Pain_Scale' | 'Record_Site') => void;
}

/**
 * Props of `MedicationDetails`. The form stays mounted as long as the resident is open, and lies on top of the lists:
 * as a side panel on tablets, as a sheet and the action bar on phones.
 */
export interface RecordFormProps extends PassReference, PassTime, RecordView {
  /** Copies of the selected rows, in the order of selection, including `Is_Scanned`. */
  selected: readonly MedPassItem[];
  /** Notes typed in the lists, keyed by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  isPrePour: boolean;
  selectedDropDownName: PassTab;
  /** Keyed by `Unique_Id`. `isPreselected` means that the app selected the dose because it was poured. */
  selection: ReadonlyMap<string, { isPreselected?: boolean }>;
  screen: RecordScreen;
}

/** Props for the sections and fields of the form. */
export interface RecordFieldsProps {
  form: RecordFormProps;
  values: FormValues;
  rules: FormRules;
  /** Updates the form values. Pass a function from `rules/formValues.ts`. */
  change: (change: (values: FormValues) => FormValues) => void;
  /** Called when a field loses the focus. Asks the caregiver to confirm an unusual value. */
  leaveField: (row: MedPassItem, key: ItemKey | 'Quantity_Given') => void;
  /** Field to focus and scroll to. Pass a new object to do it again. */
  focus: FieldFocus | undefined;
}

/** Methods that `MedPassContainer` calls on the form through its `ref`. */
export interface RecordForm {
  /** Runs an action as if its button had been pressed, but without the question about poured doses. */
  record: (action: RecordAction) => void;
  showPrnMedResultModal: (dose: MedPassItem) => void;
  /** Records the selected doses as poured. Unless it returns true, the caregiver must stay with the resident. */
  pouredHandler: () => Promise<boolean>;
  /** Closes the form if it covers the list on phones. Returns whether it did. */
  closeSheet: () => boolean;
  /** Clears readings and second signatures after a long pause, and cancels an action that is waiting for an answer. */
  forgetReadings: () => void;
  /** Whether leaving the resident would discard anything that was typed. */
  isTyped: () => boolean;
}

/** Parameters for an observation note, which is a screen on phones and a dialog on tablets. */
export interface HeedwellRoute extends Pick<
  PassReference,
  'selectedResident' | 'communityData' | 'loginEmployeeDetails'
> {
  /** Time to store with the note. */
  communityDT: string;
  /** Time to display: "HHmm" or "hh:mm A". */
  communityTime: string;
}
