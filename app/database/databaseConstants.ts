import type { DeletionTable } from '../network/incrementalQueries';
import type { RecordItemFlag } from '../shell/commonUtils';

/** Local table and primary key, keyed by the table name that the server uses when it reports deletions. */
export const TABLES_WITH_PK = {
  Resident: { TableName: 'Resident', PrimaryKey: 'Res_Number' },
  Med_Delivery: { TableName: 'MedDelivery', PrimaryKey: 'UUID' },
  Res_Contacts: { TableName: 'Res_Contacts', PrimaryKey: 'Unique_ID' },
  Res_Pharmacy: { TableName: 'Res_Pharmacy', PrimaryKey: 'Unique_ID' },
  Allergies: { TableName: 'Allergies', PrimaryKey: 'Unique_ID' },
  Res_Medications: { TableName: 'Res_Medications', PrimaryKey: 'Res_Med_ID' },
  Res_Diagnosis: { TableName: 'Res_Diagnosis', PrimaryKey: 'Unique_ID' },
  Res_Leave_of_Absence: { TableName: 'Res_Leave_of_Absence', PrimaryKey: 'Unique_ID' },
  Res_Med_Professionals: { TableName: 'Res_Med_Professionals', PrimaryKey: 'Unique_ID' },
  Res_COVID_Tracker: { TableName: 'Res_COVID_Tracker', PrimaryKey: 'ID' },
  Med_Count_Log: { TableName: 'Med_Count_Log', PrimaryKey: 'UUID' },
} as const satisfies Record<Exclude<DeletionTable, 'Medication_Treatment_Setup'>, object>;

/** The server's table of treatment setups. It has no local table, because the texts are stored with the orders. */
export const TREATMENT_SETUP_TABLE = 'Medication_Treatment_Setup';

/**
 * All record items of the medication pass, in the order of the record form, with their abbreviations in the resident
 * list. The "Other" items have none: they are shown with their own name.
 */
export const RECORD_ITEMS = {
  Record_Blood_Pressure: 'BP',
  Record_Blood_Sugar: 'BS',
  Record_Bowel_Movement: 'BM',
  Record_Height: 'Ht',
  Record_INR: 'INR',
  Record_Intake: 'I',
  Record_Meal_Intake: '%',
  Record_O2_Saturation: 'O2',
  Record_Output: 'O',
  Record_Pain_Scale: 'Pain',
  Record_Pulse: 'P',
  Record_Respiration: 'R',
  Record_Temperature: 'T',
  Record_Weight: 'WT',
  Record_Site: 'Site',
  Record_Amount: 'Amt',
  Record_Other: '',
  Record_Other_2: '',
} as const satisfies Readonly<Record<RecordItemFlag, string>>;
