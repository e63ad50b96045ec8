import type { CompaniesRow } from '../database/types/companyType';
import type {
  MedCountLogRow,
  MedDeliveryRow,
  ResMedicationsRow,
  ResMedProviderRow,
} from '../database/types/medicationTypes';
import type { ResidentRow } from '../database/types/residentTypes';
import type { SessionRow } from '../database/types/sessionTypes';
import { readFlag } from '../shell/commonUtils';

/** The server sends fields of the company record either in their own type or as text, such as "true" or "30". */
type AsSent<Value> = Value | string | null;

/** The community's settings: its full company record. */
export type CommunitySettings = { readonly [Name in keyof CompaniesRow]?: AsSent<CompaniesRow[Name]> } & {
  readonly Community_Settings?: { readonly results?: readonly CommunitySettingsEntry[] } | null;
  readonly Service_Minutes_Require_Review?: AsSent<number>;
  /** The community's local time when the server sent its response. */
  readonly TimeWithDST?: string | null;
};

interface CommunitySettingsEntry {
  Setting_Name?: string;
  Text1?: string | null;
  /** The server may also send this record as JSON text. */
  Data_ob?: { DisplayQtyDispensed_cb?: boolean | string } | string | null;
}

/** Whether a settings flag is on. The server may also send it as text, such as "true" or "True". */
export function isOn(flag: AsSent<boolean> | undefined): boolean {
  return readFlag(flag) === true;
}

/** Returns a numeric setting, or 0 if it is missing or invalid. */
export function settingNumber(value: AsSent<number> | undefined): number {
  const number = Number(value ?? 0);
  return Number.isNaN(number) ? 0 : number;
}

export interface CommunityEntry {
  id: string;
  name: string;
  EMAR?: boolean | string | number;
  /** 1 if the community uses the weekly schedule, otherwise 0. */
  isWeeklySchedule?: number;
  isMedPassAccess?: boolean;
  canChangeMedTime?: boolean;
  services?: boolean;
  excludeResidentInfo?: boolean;
  vynUnlockProviderInfo?: boolean;
  PrePour?: boolean;
  isMedPassPrePour?: boolean;
  CompanyData?: CommunitySettings;
  timeZoneOffset?: number;
  timeZone?: string;
  /** The community's local time when it was selected, as sent by the server. */
  communityDT?: string;
  /** The device's time when the community was selected: "MM/DD/YYYY HH:mm:ss". */
  DateTimeOnSelection?: string;
  /** When the community was selected, in ms since the epoch. */
  selectedAt?: number;
}

/** Session settings for the selected community, merged from the employee's and the community's records. */
export type SessionData = Partial<SessionRow> & {
  EMAR_PrePour_PreHours?: number | string;
  Facility_TimeZone?: string;
  MinsOffSet?: number | string;
  TVX_Service_ShareSchedule?: boolean | string;
};

export interface PrePour {
  isPrePourSelected: boolean;
  medPassOrPrePour: string;
  /** Time that doses are poured for: "HH:mm" with a 24-hour clock, otherwise "hh:mm A". */
  prePourTime?: string;
  /** Date that doses are poured for: "M/D/YYYY". */
  pouringDate?: string;
}

export interface CommunityData {
  selectedCommunity: CommunityEntry;
  selectedCommunitySetting: CommunitySettings;
  prePour: PrePour;
  session: { sessionID: string | null };
}

/** A provider's shift schedule on the server. Its lock makes sure that only one device uses it. */
export interface ProviderSchedule {
  Med_Prov_Sched_ID?: number | string;
  /** "True" if the provider's residents are included regardless of their admission date. */
  NPSL_AdmitDate_StaffTasksUser?: unknown;
  /** The server's change stamp when it sent its response. */
  Epoch_Time?: number | string | null;
  /** Contains only the newest entry of the schedule's log. */
  Med_Provider_Sched_Logs?: { results?: readonly { Date_Time?: string }[] | null } | null;
  Provider_ID: number | string;
  /** "MM/DD/YYYY". */
  Start_Date: string;
  Checked_Out: boolean;
  PrePour_Checked_Out: boolean;
  /** "VYN." followed by the ID of the handheld session that created, last locked or last released the schedule. */
  Login_External_ID?: string | null;
  Checked_Out_By_Emp_ID?: string | null;
  Checked_Out_By?: EmployeeName | null;
  PrePour_Checked_Out_By?: EmployeeName | null;
}

interface EmployeeName {
  First_Name?: string;
  Last_Name?: string;
}

export type MedProvider = Pick<ResMedProviderRow, 'Med_Provider_ID' | 'Name' | 'Shift_Start' | 'Shift_End'> &
  Partial<ResMedProviderRow>;

/** A provider whose shift is current, with its schedule for the day. */
export type ShiftProvider = MedProvider & { Locked: boolean; Schedule: ProviderSchedule | Record<string, never> };

/** The session's module. A session has one provider, so at most one is true. Both are false until it is chosen. */
export interface ProviderSelection {
  medProviderSelected: boolean;
  serviceProviderSelected: boolean;
}

export type Delivery = Partial<MedDeliveryRow>;
export type Medication = Partial<ResMedicationsRow>;
/** A medication merged with one of its doses. The dose's fields take precedence. */
export type MedicationDetail = Omit<Medication & Delivery, 'MoreData_ob'> & { MoreData_ob?: string | DeliveryMoreData };

/** Extra data of a dose. It is JSON text in the database, and an object while a recording is being built. */
export interface DeliveryMoreData {
  SpecCondResult?: Record<string, SpecialConditionResult>;
  NarcCountData?: NarcCountData;
  Wasted_2ndSig?: VerifiedBy;
}

export interface SpecialConditionResult {
  VitalValue?: string;
  Action?: string;
  Notification?: string;
  QtyToGive?: string | number;
  QtyGiven?: string | number;
  QtyNotMatch?: boolean;
}

/** Second signature of a recording: who verified it, and when. */
export interface VerifiedBy {
  VerifiedBy_UserName_var?: string;
  VerifiedBy_NameTitle_var?: string;
  VerifiedBy_UserID_var?: string;
  /** In When minutes, that is, minutes since January 1, 1990 by the community's clock. See `whenOf`. */
  VerifiedBy_when?: number;
}

export interface SecondSignature extends VerifiedBy {
  /** Empty until the second person has signed. */
  SecondSig_Employee_ID: string;
  /** In When minutes. */
  SecondSig_When: number;
}

/** Count data of a dose. With several prescriptions, the fields of the second one end in 2, and so on. */
export type NarcCountData = VerifiedBy & {
  RxCount?: number;
  NarcCount_Presc_var?: string;
  CountIs_var?: string;
  Corr_CorrectedTotal_var?: number;
  TotalRemaining_var?: number;
  'Total Correction'?: number;
  NotMatchReq_var1?: string;
  Wasted_cb?: number | string;
} & Partial<
    Record<
      `${'NC_PrescriptionNum_var' | 'NC_QtyRemain_var' | 'Corr_ActualRemaining_var' | 'Corr_PrescriptionNum_var'}${number | ''}`,
      string
    >
  > &
  Partial<Record<`NC_QtyGiven_var${number | ''}`, number>>;

export interface SpecialConditionValues {
  Action: string;
  Notification: string;
  Quantity_To_Give: string;
  FromNum: number;
  ToNum: number;
  Quantity_Given: string;
  isInvalidData: boolean;
  message: string;
}

/** A typed value, with an error message if it is invalid. */
interface FormEntry {
  value: string;
  isInvalidData: boolean;
  message: string;
  activeFocus?: boolean;
}

export interface VitalEntry extends FormEntry {
  isSpecialCond: boolean;
  specialCondValues: SpecialConditionValues;
}

/**
 * Items that an order's special conditions can depend on. For any other item, the conditions are ignored, even if they
 * say "Do not give".
 */
export type VitalKey =
  | 'Blood_Pressure_Systolic'
  | 'Blood_Pressure_Diastolic'
  | 'Blood_Sugar'
  | 'INR'
  | 'Intake'
  | 'Meal_Intake'
  | 'O2_Saturation'
  | 'Output'
  | 'Pain_Scale'
  | 'Pulse'
  | 'Respiration'
  | 'Temperature'
  | 'Weight';

/** Record items typed in the form, either for one dose or for all selected doses together. */
export type RecordItemValues = Record<VitalKey, VitalEntry> &
  Record<'Height' | 'Bowel_Movement' | 'Form_Note', FormEntry>;

export interface MedSpecificEntry extends FormEntry {
  Unique_Id: string;
  /** Number of the selected site: "1" to "23", or "0" for "N/A". */
  srNo?: string;
  isReason?: boolean;
  isIntervention?: boolean;
}

export type MedSpecificField =
  'Amount' | 'Site' | 'Site_Text_Input' | 'Other' | 'Other_2' | 'Note' | 'Reason' | 'Intervention';

/** Values typed for each row, keyed by `Unique_Id`. */
export type MedSpecificForm = Record<string, Partial<Record<MedSpecificField, MedSpecificEntry>>>;

/**
 * A count log row that the count form starts with. It only has a `UUID` if an earlier action has already signed out the
 * quantity. Recording the dose again then corrects that log entry instead of adding another one.
 *
 * When the dose is recorded, `countRowsOf` converts the quantities for the log. The rows keep this type:
 *
 * | quantity                      | in the form            | in the log                                 |
 * | ----------------------------- | ---------------------- | ------------------------------------------ |
 * | before the dose               | `Qty_RemainingActual`  | `Previous_Remaining`                       |
 * | taken out                     | `Adjust_Qty`, positive | `Adjust_Qty`, negative                     |
 * | left, as calculated           | `Qty_Remaining`        | `Qty_Remaining`                            |
 * | left, as the caregiver counts | `Entered_Remaining`    | `Entered_Remaining` and `Actual_Remaining` |
 *
 * If the caregiver types the balance instead of confirming a calculated one, it is in the form's `Qty_Remaining`. If a
 * known balance was correct, the log has 0 in `Entered_Remaining` and `Actual_Remaining`.
 */
export interface CountRow extends Omit<Partial<MedCountLogRow>, 'Entered_Remaining' | 'Qty_Remaining'> {
  Qty_Remaining?: number | string;
  Entered_Remaining?: number | string;
  /** Balance before the dose, as shown in the form. */
  Qty_RemainingActual?: number;
  NarcoticCountSetup?: boolean;
}

/** A row in the lists of the medication pass. */
export interface MedPassItem extends Partial<ResMedicationsRow>, Omit<Partial<MedDeliveryRow>, 'MoreData_ob'> {
  MoreData_ob?: string | DeliveryMoreData;
  Unique_Id?: string;
  Is_Scheduled?: boolean;
  Is_Missed_Held?: boolean;
  Is_Prn?: boolean;
  Is_Future?: boolean;
  Medication_Detail?: MedicationDetail;
  Medication_Label?: string;
  /**
   * Whether the dose was missed (`Is_Missed`) or held (`Is_Held`) when its list was built. Recording it doesn't change
   * these flags; `Not_Given_Reason` tells whether it is held now.
   */
  Is_Missed?: boolean;
  Is_Held?: boolean;
  /**
   * Whether the refusal was the dose's last action when the resident was opened, that is, the dose hadn't been poured
   * again. Later actions don't change it.
   */
  isLastActionheld?: boolean;
  /** Whether the dose is ready in its cup, but the office has since ended its order or put it on hold. */
  Is_Stopped?: boolean;
  /** Whether the row was selected with the barcode scanner. */
  Is_Scanned?: boolean;
  /** Whether the row was recorded since the resident was opened. Its status then shows the new result. */
  isRecentReflection?: boolean;
  /** Whether the row shows the dose just recorded as its previous pass. */
  immediateReflect?: boolean;
  /**
   * Whether the dose was refused with a count since the resident was opened. That count can still be corrected, unless
   * the dose was wasted.
   */
  isNotGivenTrigger?: boolean;
  Special_Conditions?: Partial<RecordItemValues>;
  special_RecordItems?: Partial<SpecialConditionValues>;
  validSecondSignature?: SecondSignature;
  /** Signature of the witness of a wasted dose. Set only on the first selected row. */
  narcotic?: SecondSignature;
  PainResult?: string;
  Record_Other_Name?: string;
  Record_Other2_Name?: string;
}

/** Number of a resident's as-needed doses whose result is due now (`blackCnt`) or overdue (`redCnt`). */
export interface ResultDueCount {
  Res_Number: number;
  blackCnt: number;
  redCnt: number;
}

export interface ClassifiedMedications {
  scheduleMedications: MedPassItem[];
  missedMedications: MedPassItem[];
  /** Doses that were not given for a reason, such as "Refused". */
  heldMedications: MedPassItem[];
  futureMedications: MedPassItem[];
  /** Doses that are due now or later, but on hold. */
  holdMedications: MedPassItem[];
  resultDueMedications: ResultDueCount[];
}

/** A resident with their doses sorted into lists. */
export interface MedPassResident extends Partial<ResidentRow>, ClassifiedMedications {
  Res_Number: number;
  /** `Date_Time_Sort` of the first due dose; empty if nothing is due. */
  SortBy: number | '';
  /** Number of results due; -1 while the resident is on leave. */
  resultDue: number;
  hasMedications: boolean;
  hasMedicationsWithFutureDue: boolean;
}

export type MedicationListName = 'scheduledMedsArray' | 'PRNList' | 'missedHeldList';
export interface SelectionCounts {
  selectedScheduleCount?: number;
  selectedPrnCount?: number;
  selectedMissedHeldCount?: number;
  selectedMissedCount?: number;
  selectedHeldCount?: number;
}

export interface LoginEmployee {
  Initials_Display: string;
  ID: string;
}

/** Returns the updated row after an action, or undefined to remove the row from its list. */
export type RowChange = (row: MedPassItem) => MedPassItem | undefined;

/**
 * What the medication pass provides to the writers: the selection, the time, the caregiver, and access to the lists.
 */
export interface RecordFormHost {
  /** Copies of the selected rows in the order of selection, including the values typed for each. */
  selectedMedicationList: readonly MedPassItem[];
  /** Current time by the community's clock: "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
  isTimeChanged: boolean;
  /** Administration time set by the caregiver: "MM/DD/YYYY hh:mm A". */
  changedDateTime: string;
  communityPermissions: CommunitySettings;
  selectedCommunity: CommunityEntry;
  selectedProvider: Pick<MedProvider, 'Med_Provider_ID'>;
  loginEmployeeDetails: LoginEmployee;
  /** Applies a change to every row in all lists. */
  updateMedicationList: (change: RowChange) => void;
}

/** Count rows for controlled drugs, keyed by the selected row's `Unique_Id`. */
export type CountRowsByRow = Record<string, CountRow[]>;

/** Everything typed in the record form, both for the whole selection and for each dose. */
export interface RecordFormState {
  /** When each vital sign was typed since the resident was opened, keyed by its short name. */
  typedAt?: Readonly<Record<string, string | undefined>>;
  medPassNote: string;
  /** Notes typed in the lists, keyed by `Unique_Id`. */
  notes: ReadonlyMap<string, string>;
  medSpecificFormVal: MedSpecificForm;
  selectedNotGivenReasonName: string;
  selectedHeldNotGivenReasonName: string;
  selectedMissedNotGivenReasonName: string;
}
