export const HEEDWELL_SERVICE_TEXT = {
  TEXT_RESIDENT: 'Resident: ',
  TEXT_TIME_OBSERVED: 'Time Observed: ',
  TEXT_SERVICE: 'Service: ',
  TEXT_H4L_TYPE: 'H4L Type: ',
  TEXT_NOTE: 'HEEDWELL Note: ',
  TEXT_HEEDWELL_TYPE: 'HEEDWELL Type',
  TEXT_UPDATE: 'Your note and spent time has been updated \n successfully !',
  DROP_DOWN_OPTION: [
    'Agitation/ Mood (A)',
    'Communication Change (C)',
    'Differences-Other (D)',
    'Intake Change (I)',
    'Mobility Change (M)',
    'Output Change (O)',
    'Skin Condition Change (S)',
    'Tiredness/Weakness (T)',
    'Weight Change (W)',
  ],
} as const;

export const USER_DETAIL_TEXT = {
  TEXT_DOB: 'Date of Birth:',
  TEXT_ADVANCE_DIRECTIVE: 'Advance Directives:',
  TEXT_PHARMACY: 'Pharmacy:',
  TEXT_DIAGNOSIS: 'Diagnoses:',
  TEXT_ALLERGIES: 'Allergies:',
  TEXT_DIET: 'Diet:',
  TEXT_EVACUATION_STATUS: 'Evacuation Status:',
  TEXT_DURABLE_MEDICAL_EQUIPMENTS: 'Durable Medical Equipments:',
  TEXT_NOTE_ALERT: 'Note/Alert:',
  TEXT_PRIMARY_PHYSICIAN: 'Primary Care Provider:',
  TEXT_RESIDENT_BIO: 'Resident Bio:',
  TEXT_CODE_STATUS: 'Code Status:',
  TEXT_CONTACT: 'Contact(s):',
  TEXT_ORDER: 'Orders:',
  TEXT_INFECTIOUS_DISEASES: 'Infectious Diseases:',
} as const;

export const CLOCK_OPTIONS = {
  ALLOW_OVERRIDE_CLOCKED_MINUTES: 'Default',
  FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE: 'ForceTimeToScheduled_AllowOverride',
  FORCE_TIME_TO_SCHEDULED: 'ForceTimeToScheduled',
  FORCE_TIME_TO_ACTUAL: 'ForceTimeToActual',
} as const;

export const RECORD_ITEM_VALIDATION_MESSAGE = {
  Amount_MESSAGE: 'Maximum of 30 characters allowed.',
  Blood_Pressure_MESSAGE:
    'A valid BP must be XX/XX or XXX/XX or XXX/XXX.The Systolic BP must be larger than the Diastolic BP. Example 120/70.',
  Blood_Sugar_MESSAGE: 'Maximum of 4 numbers allowed.',
  Bowel_Movement_MESSAGE: 'Valid responses are None (0), Small (S), Medium (M), Large (L) or Extra Large (XL).',
  Height_Default_MESSAGE: 'Only numbers can be entered. Enter Height in inches/centimeters.',
  Height_Inch_MESSAGE: 'Maximum of 4 numbers allowed. Enter the Height in inches.',
  Height_Centimeter_MESSAGE: 'Maximum of 4 numbers allowed. Enter the Height in centimeters.',
  INR_MESSAGE: 'Maximum of 6 characters allowed.',
  Intake_MESSAGE: 'Maximum of 20 numbers allowed.',
  Meal_Intake_MESSAGE: 'Value must be between 0 - 100.',
  O2_Saturation_MESSAGE: 'Value must be between 0 - 100.',
  Output_MESSAGE: 'Maximum of 20 numbers allowed.',
  Pulse_MESSAGE: 'Maximum of 3 numbers allowed.',
  Respiration_MESSAGE: 'Maximum of 2 numbers allowed.',
  Site_MESSAGE: 'Numbers 1 - 23 can be entered.',
  Temperature_MESSAGE: 'Valid formats are xxx.x, xx.x, or xx.',
  Weight_MESSAGE: 'Valid formats are xx.x, xxx.x, or xxxx.x Maximum of 6 characters allowed.',
  Weight_MESSAGE_KILOGRAM:
    'Valid formats are xx.x, xxx.x, or xxxx.x Maximum of 6 characters allowed. Enter Weight in Kilograms.',
  Weight_MESSAGE_POUND:
    'Valid formats are xx.x, xxx.x, or xxxx.x Maximum of 6 characters allowed. Enter Weight in Pounds.',
  Other_MESSAGE: 'Maximum of 20 characters allowed.',
} as const;

export const SECTION_LIST_TITLES = { SERVICES: 'Services', PRNs: 'PRNs' } as const;

export const EMPTY_RESIDENT_MESSAGE = 'There are no Resident with Scheduled or PRN services';

export const NO_RESIDENT = 'There are no matching Residents.';

export const ALLERGY_STRINGS = { NO_KNOWN_ALLERGIES: 'No known allergies' } as const;

export const HEEDWELL_STRINGS = { HEEDWELL: 'HEEDWELL' } as const;

export const HEEDWELL_OPTIONS = [
  { key: 'mood', value: 'A', string: 'Agitation/Mood (A)' },
  { key: 'communication', value: 'C', string: 'Communication Changes (C)' },
  { key: 'difference', value: 'D', string: 'Differences - Other (D)' },
  { key: 'intake', value: 'I', string: 'Intake Change (I)' },
  { key: 'mobility', value: 'M', string: 'Mobility Change (M)' },
  { key: 'output', value: 'O', string: 'Output Change (O)' },
  { key: 'skin', value: 'S', string: 'Skin Condition Change (S)' },
  { key: 'weakness', value: 'T', string: 'Tiredness/Weakness (T)' },
  { key: 'weight', value: 'W', string: 'Weight Change (W)' },
] as const;

/** Error messages that are shared by several forms of the Services. */
export const SERVICE_MESSAGES = {
  NOT_STORED: 'Failed to confirm',
  VITALS_NOT_STORED: 'Error Inserting data into Vitals Table',
  PAST_DAY: 'These are the Services for #DAY.',
  CHANGE_PROVIDER: "To see today's Services, change the provider.",
  NOT_READ: 'The Services could not be loaded. Please sync to try again.',
  INVALID_FIELDS: 'Form fields either blank or invalid.',
  NEGATIVE_MINUTES: 'Time spent minutes should not be negative.',
  /** Followed by the planned minutes and a period. */
  MINIMUM_MINUTES: 'The minimum number of minutes that you can enter is ',
} as const;
