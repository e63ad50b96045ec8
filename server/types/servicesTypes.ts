import type { SchemaType } from './schemaType';

export const SERVICES_TYPES = {
  Service_Provider: {
    table: 'Service_Provider',
    lists: ['listServiceProviders'],
    Text: 'Code Facility Name Shift_Begin_Time Shift_End_Time Units',
    Number: 'LastMod_Stamp',
    Flag: 'Inactive NO_Print_On_Sched',
  },
  Schedule_Status: {
    table: 'Schedule_Status',
    lists: ['listScheduleStatuses'],
    Text: `Confirm_Date Confirm_Time Confirm_User_ID Create_Date Downloaded_By_ID Facility Log Provider Provider_Date
      Schedule_Create_Date Schedule_Create_Time Service_Date Status`,
    Number: 'Downloaded_Session_ID LastMod_Stamp Unique_ID',
    Flag: 'Currently_Checked_Out Printed Review_Complete Sched_Transf_To_Received',
  },
  Service_Type_Facility: {
    table: 'Service_Type',
    lists: ['listServiceTypeFacilities'],
    Text: 'Equipment_Needed Facility Provider_Codes Record_Other_1 Record_Other_2 Service_Code',
    Number: 'LastMod_Stamp',
    Flag: `Exclude_From_Unscheduled Inactive Record_Amount Record_Blood_Pressure Record_Blood_Sugar
      Record_Bowel_Movement Record_Height Record_INR Record_Intake Record_Meal_Intake Record_O2_Saturation Record_Output
      Record_Pulse Record_Respiration Record_Site Record_Temperature Record_Weight`,
    nested: 'Service_Type: Service_Type Service_Type_Rate_Histories: Service_Type_Rate_History_List',
  },
  Service_Type: { Text: 'Description Standardized_Type' },
  Service_Type_Rate_History: { Text: 'Schedule_Print_Note', Number: 'Standard_Minutes' },
  Service_Cancel_Reason: {
    table: 'Service_Cancel_Reason',
    lists: ['listServiceCancelReasons'],
    Text: 'Canceled_Code Description Facility',
    Number: 'LastMod_Stamp',
    Flag: 'Inactive Require_Note_When_Confirming',
  },
} as const satisfies Readonly<Record<string, SchemaType>>;
