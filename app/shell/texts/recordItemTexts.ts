export const VALIDATION_MSG = {
  Blood_Pressure_Systolic:
    'A valid BP must be xx/xx or xxx/xx or xxx/xxx.\nThe Systolic BP must be larger than Diastolic BP. Example 120/70.',
  Blood_Pressure_Diastolic:
    'A valid BP must be xx/xx or xxx/xx or xxx/xxx.\nThe Systolic BP must be larger than Diastolic BP. Example 120/70.',
  Blood_Sugar: 'Maximum of 4 numbers allowed',
  Height: 'Maximum of 4 numbers allowed.\nEnter the Height in ',
  INR: 'Maximum of 6 characters allowed',
  Intake: 'Maximum of 20 numbers allowed',
  Meal_Intake: 'Value must be between 0 - 100',
  O2_Saturation: 'Value must be between 0 - 100',
  Output: 'Maximum of 20 numbers allowed',
  Pain_Scale: 'Pain Scale must be 0 - ',
  Pulse: 'Maximum of 3 numbers allowed',
  Respiration: 'Maximum of 2 numbers allowed',
  Temperature: 'Valid formats are xxx.x, xx.x, xx, or xxx',
  Weight: 'Valid formats are xx, xxx, xxxx, xx.x, xxx.x, or xxxx.x.\nMaximum of 6 characters allowed. Enter Weight in ',
  Amount: 'Maximum of 30 characters allowed',
  Site: 'Numbers 1 - 23 can be entered.',
  Bowel_Movement: 'Valid responses are None (0), Small (S), Medium (M), Large (L) or Extra Large (XL)',
  Other: 'Maximum of 20 characters allowed',
  Other_2: 'Maximum of 20 characters allowed',
  Empty_Record: 'One or more of the record items has not been completed or has an invalid format.',
  Qty_Given: 'Please Record the QTY Given',
  Site_Invalid_Val: 'Numbers 1 - 23 can be entered.',
  Special_Condition_Quantity_Mismatch_Message:
    'A #RECORD_NAME# of (#QTY_GIVEN#) is not within the defined range of determine Action/Notification and Quantity to Give.\n\nDo you want to change the value entered?',
  Qty_Given_Without_RecordValue: 'Please record the #RECORD_NAME#',
} as const;

export const RSN_ITR_MSG = {
  REASON: 'Completion of Reason is required.',
  INTR: 'Completion of Non-Medication Interventions is required.',
  RSN_AND_INTR: 'Completion of Reason and Non-Medication Interventions is required.',
} as const;

/** Short names of the record items, keyed by the server's names. The device stores readings under the short names. */
const SHORT_NAMES = {
  Amount: 'Amt',
  Site: 'Site',
  Bowel_Movement: 'BM',
  Height: 'Ht',
  Blood_Pressure: 'B/P',
  Blood_Sugar: 'BS',
  INR: 'INR',
  Intake: 'I',
  Meal_Intake: '%',
  O2_Saturation: 'O2 Sat',
  Output: 'O',
  Pain: 'Pain',
  Pulse: 'P',
  Respiration: 'R',
  Temperature: 'T',
  Weight: 'Wt',
} as const;

export const REC_ITEM_NAME = { ...SHORT_NAMES, Other: 'Record_Other', Other_2: 'Record_Other_2' } as const;

type FlagOf<Item extends string> = `Record_${Item extends 'Pain' ? 'Pain_Scale' : Item}`;

/** Short names, keyed by the flag that requests the item in an order. */
export const REC_ITEM_ABBR_NAME = Object.fromEntries(
  Object.entries(REC_ITEM_NAME).map(([item, name]) => [`Record_${item === 'Pain' ? 'Pain_Scale' : item}`, name]),
) as Readonly<Record<FlagOf<keyof typeof REC_ITEM_NAME>, string>>;

/** Short names, keyed by the fields of a previous pass. */
export const RECORD_ITEMS_VALUES = {
  ...SHORT_NAMES,
  Record_Other_Name: 'Record_Other_Name',
  Record_Other2_Name: 'Record_Other2_Name',
} as const;

/** Record items that are stored with the dose. All others are vital signs of the resident. */
export const MED_SPECIFIC_REC_OBJ = {
  Record_Amount: 'Record_Amount',
  Record_Site: 'Record_Site',
  Record_Other: 'Record_Other',
  Record_Other_2: 'Record_Other_2',
} as const;

/** Names of an order's special conditions, as the server sends them. */
export const SPECIAL_CONDITION = {
  BLOOD_PRESSURE: 'Blood Pressure (B/P)',
  BLOOD_SUGAR: 'Blood Sugar (BS)',
  INR: 'INR',
  INTAKE: 'Intake (I)',
  MEAL_INTAKE: 'Meal Intake (%)',
  O2_SATURATION: 'O2 Saturation (O2 Sat)',
  OUTPUT: 'Output (O)',
  PAIN_SCALE: 'Pain Scale (Pain)',
  PULSE: 'Pulse (P)',
  RESPIRATION: 'Respirations (R)',
  TEMPERATURE: 'Temperature (T)',
  WEIGHT: 'Weight (Wt)',
} as const;

/** The record item that each special condition depends on. */
export const SPECIAL_CONDITION_NAME = {
  'Blood Pressure (B/P)': 'Blood_Pressure',
  'Blood Sugar (BS)': 'Blood_Sugar',
  INR: 'INR',
  'Intake (I)': 'Intake',
  'Meal Intake (%)': 'Meal_Intake',
  'O2 Saturation (O2 Sat)': 'O2_Saturation',
  'Output (O)': 'Output',
  'Pain Scale (Pain)': 'Pain_Scale',
  'Pulse (P)': 'Pulse',
  'Respirations (R)': 'Respiration',
  'Temperature (T)': 'Temperature',
  'Weight (Wt)': 'Weight',
} as const;

/** Upper limits to use for ranges of special conditions that have none. */
export const MAX_SPECIAL_VALUES = {
  BLOOD_PRESSURE: 999,
  BLOOD_SUGAR: 9999,
  INR: 999999,
  INTAKE: 1e20,
  MEAL_INTAKE: 100,
  O2_SATURATION: 100,
  OUTPUT: 1e20,
  PAIN_SCALE: 10,
  PULSE: 999,
  RESPIRATION: 99,
  TEMPERATURE: 999.9,
  WEIGHT: 999999,
} as const;

export const REGEX = { WEIGHT_REGEX: /^\d{2,4}(\.\d)?$/, CHECK_NUMBER: /\d/ } as const;

export const RES_VITAL = { No_Res_Vitals_UUID: '00000000000000000000000000000000' } as const;
