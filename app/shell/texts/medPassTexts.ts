import { isTabletOrIpad } from '../deviceUtils';

export const SORT_PARAM = {
  Name: 'Sort_Name',
  Next_Due: 'MedsTimesDue',
  Unit: 'Unit_Number',
  Result_Due: 'MedsPrnResultsDueCnt',
} as const;

export const POPUP_MESSAGES = {
  CHANGE_RESIDENT_MAIN: 'You have selected medications that you have not completed the Medication Pass action on.\n',
  CHANGE_RESIDENT_EXCEPT_PREPOUR: 'Do you want to record Attempted, Given, or Not Given?',
  CHANGE_RESIDENT_EXCEPT_PREPOUR_EXCEPT_ATTEMPT: 'Do you want to record Given, or Not Given?',
  CHANGE_RESIDENT_FOR_PREPOUR: 'Do you want to record as Poured?',
  CHANGE_RESIDENT_MISSED_TAB: 'Do you want to record Given, or Not Given?',
  CHANGE_RESIDENT_PRN_TAB: 'Do you want to record Given?',
} as const;

export const PRE_POUR = {
  PRE_POUR_MESSAGE: isTabletOrIpad()
    ? 'Please enter the Time that you want to Pre-Pour for:'
    : 'Please enter the Time that you want to Pre\u2011Pour for:',
  VALIDATION_MSG: {
    INCORRECT_TIME_FORMAT: 'Please insert correct time format',
    BUFFER_VALIDATION: 'Please enter the correct Pre-Pour Time.',
  },
} as const;

export const SELECT_MED_TIME = {
  MSG: 'Enter the time that you want to record as the activity time:',
  INCORRECT_BEYOND_PROVIDER: 'The Passing Time must be within the Provider Shift time.',
} as const;

export const TimingMsg = {
  POURING_TIME: 'Cannot Pre-Pour medication after its scheduled time.',
  PRIOR_TIME: 'Administration Time cannot be prior to Medication Scheduled or Pouring Time.',
  OUTSIDE_PASSING_WINDOW: 'At least one of the selected records will be recorded as given #Duration. Are you sure?',
} as const;

export const SCANNER_TEXT = {
  TEXT_SUCCESS: 'success',
  TEXT_FAIL: 'fail',
  TEXT_MED_RESULT_NOT_NOTED: 'Med result is not noted.',
  TEXT_MED_RESULT_ALREADY_SCANNED: ' is already scanned.',
  TEXT_MED_RESULT_ALREADY_SELECTED: 'The medication already selected.',
  TEXT_2D_BARCODE_OMNICARE: 'Omnicare',
  TEXT_2D_BARCODE_COMMA_DELIMITED: 'Comma Delimited',
  TEXT_2D_BARCODE_SEMICOLON_DELIMITED: 'Semi-colon Delimited',
  TEXT_2D_BARCODE_PRN_MESSAGE: '2D barcode cannot be scanned on PRN tab.',
  TEXT_NO_MATCH_FOUND_MESSAGE: 'No match found',
  TEXT_2D_NOT_ENABLING_MESSAGE: '2D barcode scanning is not enabled',
  TEXT_SCANNED: 'Scanned successfully',
  TEXT_NOT_ACTIVE: ' is not active for the current Resident.\nPlease confirm the correct Resident is selected.',
  TEXT_MED_DISCONTINUED: ' has been discontinued.\nPlease remove it from the packet.',
  TEXT_MED_DISCONTINUED_FOR_MULTIPLE: 'Please remove them from the packet.\n',
  TEXT_MED_DISCONTINUED_FOR_MULTIPLE_MSG: ' has been discontinued.',
  TEXT_MED_FUTURE_DUE: ' is not scheduled for passing at this time.\nBarcode: ',
  TEXT_BAR_CODE_TYPE_MISMATCH: 'Please select correct barcode type.',
} as const;

export const MED_INFO = {
  DO_NOT_CRUSH: '***DO NOT CRUSH***',
  HAZARDOUS_DRUG: '***HAZARDOUS DRUG PRECAUTIONS***',
} as const;

export const REFILL_STATUS = { NEEDS_REFILL: 'Needs Refill', REFILL_ORDERED: 'Refill Ordered' } as const;

export const RESIDENT_INFO_NAME = {
  CODE_STATUS: 'Code Status:',
  ADVANCE_DIRECTIVES: 'Advance Directives:',
  BIRTHDATE: 'Date of Birth:',
  EVACUATION_STATUS: 'Evacuation Status:',
  NOTE_ALERTS: 'Note/Alert:',
  DIET: 'Diet:',
  DURABLE_MEDICAL_EQUIPMENT: 'Durable Medical Equipment:',
  ORDERS: 'Orders:',
  BIO: 'Resident Bio:',
  INFECTIOUS_DISEASES: 'Infectious Diseases:',
} as const;

export const Missed_Held_Msg = { HELD_DEL_NOT_ALLOWED: 'Held Medications cannot be selected.' } as const;

export const RESIDENT_INFORMATION = 'Resident Information';

export const NO_DATA_FOUND = { NO_RECORD: 'No results found for the resident' } as const;

export const MED_PASS_DROP_DOWN_NAME = {
  SCHEDULE: 'scheduled',
  PRN: 'prn',
  MISSED_HELD: 'missedHeld',
  RECENT_PRN: 'recentPRNs',
} as const;

export const MED_PASS_DROP_DOWN_TITLE = {
  SCHEDULE: 'Scheduled',
  PRN: 'PRN',
  MISSED_HELD: 'Missed/Held',
  RECENT_PRN: 'Recent PRNs',
} as const;
