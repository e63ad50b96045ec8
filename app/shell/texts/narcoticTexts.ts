export const NARCOTIC_VALIDATION_MSG = {
  COUNT_BLANK: 'Please enter a Count Is value.',
  PRESCRIPTION_BLANK: 'Please enter the Prescription Number for this medication.',
  ACTUAL_REMAINING_BLANK: 'Completion of Actual Remaining information is Required.',
  RECORD_ITEM_BLANK: 'Completion of Record at Passing information is Required.',
  QTY_GIVEN_BLANK: 'The Quantity Given is required.',
  BLANK_MSG: 'Enter some value',
  TAB_PRESS_INDICATOR: 'Press Next to calculate',
  COMPLETION_QUANTITY_GIVEN: 'Completion of Quantity given is required for at least one Prescription.',
  QUANTITY_GIVEN_CONFIRMATION:
    'The Total Quantity Given(#QTY_GIVEN#) does not match the Specific Quantity(#SPECIFIC_QTY#).\n\nDo you want to change the Quantity Given?',
  QUANTITY_GIVEN_CONFIRMATION_ADJUST:
    'The Adjustable Quantity to Give is not setup on this Medication. The entered Quantity Given is (#QTY_GIVEN#).\n\nDo you want to change the Quantity Given?',
  QUANTITY_MISMATCH:
    'The entered Quantity Given (#QTY_GIVEN#) does not match the recommended Quantity (#SPECIFIC_QTY#).\n\nDo you want to change the Quantity Given?',
  WASTE_ALERT_MESSAGE:
    'A dose for this medication was signed out. It will need to be Wasted. \n\nA digital signature from a second employee is required to Waste the dose.\n\nIf you do not Waste the dose now, it can be Wasted on the Medication Delivery record later. \n\nDo you want to Waste this dose now?\n',
  WASTE_TOOLTIP_MESSAGE:
    'If the Medication was returned or refused, select Wasted. A second signature is required when Wasting a pour dosage.',
  WASTE_LABEL: 'Wasted',
  REMAINING_QUANTITY: 'The Quantity Remaining is required.',
  CANNOT_POUR: 'This medication has Special Conditions to determine the dosage to administer and cannot be Pre-Poured.',
  SELECT_HELD_NARCOTIC_MEDICATION: 'This medication was recorded as not given, do you want to change to given?',
} as const;

export const Narcotic = { In_Correct: 'Incorrect', Correct: 'Correct' } as const;

export const SECOND_SIGNATURE_TEXT = {
  CURRENT_USER_MESSAGE:
    'The Login Name matches the current user and cannot be used for the 2nd person. Please try again.',
  EMPLOYEE_NOT_FOUND_MESSAGE: 'No Matching employee found.',
  PASSWORD_NO_MATCH: 'Password does not match.',
  EMPTY_LOGIN_ID_ERROR: 'Please enter Login ID first.',
  VERIFIED_LABEL_TEXT: 'Verified by',
  EMPTY_PASSWORD_ERROR: 'Please enter Password for this delivery.',
  LOGIN_NAME_LABEL_TEXT: 'Login',
  PASSWORD_LABEL_TEXT: 'Password',
  BLANK_VALUES_ERROR: 'Please enter the Verified By Login Name and Password for this delivery.',
} as const;

export const PROMPT_USER = '<PromptUser>';

export const RMV_ERR_CHOICE_LIST_OPTION = 'Recorded in Error: Remove';

export const RMV_ERR_MSG = 'Are you Sure?\n\nThis will delete the record of the passing of this medication on ';

/** Shown when a record can't be saved. No part of it is stored then. */
export const NOT_STORED_MSG = 'This was not saved. Please try again.';

export const CHOICE_LIST_NAME = {
  MED_NOT_GIVEN_REASON: 'Med Not Given Reason',
  MED_NOT_GIVEN_REASON_MOB: 'Med \nNot Given Reason',
  PREV_HELD_MED_GIVEN_REASON: 'Previously Held Med Given Reason',
  MED_LATE_ENTRY_REASON: 'Medication Late Entry Reason',
  MED_LATE_ENTRY_REASON_MOB: 'Medication \nLate Entry Reason',
  REASON_TO_EXIT: 'Override Reason to Exit Medication Pass',
  PRN_MED_RESULTS: 'PRN Med Results',
} as const;
