import { recordType, type RowOf } from '../../platform/recordType';

export const ScheduleSchema = recordType({
  name: 'Schedule',
  primaryKey: 'UUID',
  fields: {
    UUID: 'text',
    Res_Vitals_UUID: 'text',
    Mobile_Schedule_ID: 'int',
    Schedule_ID: 'int',
    Res_Number: 'int',
    DateTime: 'text',
    ActualStart_DateTime: 'text',
    Service_Time_Desc: 'text',
    Service_Type: 'text',
    Equip_Needed: 'text',
    Location: 'text',
    Instructions: 'text',
    Minutes_Service: 'int',
    Completed: 'bool',
    Minutes_of_Service_Actual: 'int',
    Confirmed_By_Emp_ID: 'text',
    Confirmed_By_Emp_Name: 'text',
    Service_Plan_ID: 'int',
    PRN: 'bool',
    Canceled_Code: 'text',
    Created_on_TVX: 'int',
    Modified_on_TVX: 'int',
    Service_Confirm_Group_ID: 'text',
    Service_Confirm_Group_ID_Pop: 'int',
    /** Never read. Use `stateOf` in `serviceState.ts`. */
    Completed_or_Canceled: 'int',
    Note: 'text',
    Record_Blood_Pressure: 'text',
    INR: 'text',
    Record_Height: 'double',
    Meal_Intake: 'text',
    Intake: 'text',
    Bowel_Movement: 'text',
    Record_Pulse: 'text',
    Output: 'text',
    Record_Respiration: 'text',
    Record_Temperature: 'text',
    Record_Blood_Sugar: 'text',
    Record_Site: 'text',
    Record_O2_Saturation: 'text',
    Record_Weight: 'double',
    Record_Amount: 'text',
    Record_Other_Name: 'text',
    Record_Other_Data: 'text',
    Record_Other2_Name: 'text',
    Record_Other2_Data: 'text',
    H4L_Type: 'text',
    H4L_Note: 'text',
    Has_Record_Items: 'int',
    Is_Synced: 'bool',
    Is_Changed: 'bool',
    Created_From_App: 'bool',
    /** Whether the service was already known to be confirmed when it was changed on this device. */
    Was_Confirmed: 'bool',
    /**
     * JSON. The server's version of the row, if the service was already done before this change. Used to undo the
     * change.
     */
    Before_Change: 'text',
  },
});
export type ScheduleRow = RowOf<typeof ScheduleSchema>;

export const ServicePlanSchema = recordType({
  name: 'Service_Plan',
  primaryKey: 'Service_Plan_ID',
  fields: {
    Service_Plan_ID: 'int',
    Res_Number: 'int',
    Service_Type: 'text',
    Effective_When: 'text',
    End_When_Future: 'text',
    PRN: 'bool',
    Equip_Needed: 'text',
    Location: 'text',
    Instructions: 'text',
    Minutes_Service: 'int',
    Record_Blood_Pressure: 'bool',
    Record_Pulse: 'bool',
    Record_Respiration: 'bool',
    Record_Temperature: 'bool',
    Record_Blood_Sugar: 'bool',
    Record_O2_Saturation: 'bool',
    Record_Other_Name: 'text',
    Record_Site: 'bool',
    Record_Amount: 'bool',
    Record_Weight: 'bool',
    Record_Bowel_Movement: 'bool',
    Record_Height: 'bool',
    Record_INR: 'bool',
    Record_Intake: 'bool',
    Record_Meal_Intake: 'bool',
    Record_Output: 'bool',
    Record_Other2_Name: 'text',
  },
});
export type ServicePlanRow = RowOf<typeof ServicePlanSchema>;

export const ServiceTypeSchema = recordType({
  name: 'Service_Type',
  primaryKey: 'Code',
  fields: {
    Code: 'text',
    Description: 'text',
    Inactive: 'bool',
    Standard_Minutes: 'int',
    Standardized_Type: 'text',
    Exclude_From_Unscheduled: 'bool',
    Schedule_Print_Note: 'text',
    Provider_Codes: 'text',
    Equipment_Needed: 'text',
    Record_Amount: 'bool',
    Record_Blood_Pressure: 'bool',
    Record_Blood_Sugar: 'bool',
    Record_Bowel_Movement: 'bool',
    Record_Height: 'bool',
    Record_INR: 'bool',
    Record_Intake: 'bool',
    Record_Meal_Intake: 'bool',
    Record_O2_Saturation: 'bool',
    Record_Other_1: 'text',
    Record_Other_2: 'text',
    Record_Output: 'bool',
    Record_Pulse: 'bool',
    Record_Respiration: 'bool',
    Record_Site: 'bool',
    Record_Temperature: 'bool',
    Record_Weight: 'bool',
  },
});
export type ServiceTypeRow = RowOf<typeof ServiceTypeSchema>;

export const ServiceCancelReasonSchema = recordType({
  name: 'Service_Cancel_Reason',
  primaryKey: 'Canceled_Code',
  fields: {
    Canceled_Code: 'text',
    Description: 'text',
    Inactive: 'bool',
    Require_Note_When_Confirming: 'bool',
  },
});
export type ServiceCancelReasonRow = RowOf<typeof ServiceCancelReasonSchema>;

export const ServiceConfirmGroupSchema = recordType({
  name: 'Service_Confirm_Group',
  primaryKey: 'Service_Confirm_Group_ID',
  fields: {
    Service_Confirm_Group_ID: 'text',
    Start_Date: 'text',
    Start_Time: 'text',
    Total_Minutes: 'int',
    Refused_Minutes: 'int',
    Employee_ID: 'text',
    Created_on_TVX: 'bool',
  },
});
export type ServiceConfirmGroupRow = RowOf<typeof ServiceConfirmGroupSchema>;

export const VitalsSchema = recordType({
  name: 'Vitals',
  primaryKey: 'Res_Vitals_UUID',
  fields: {
    Res_Vitals_UUID: 'text',
    Res_Number: 'int',
    Date: 'text',
    Time: 'text',
    Create_DateTime: 'text',
    Create_By: 'text',
    Bowel_Movement: 'text',
    Record_Blood_Pressure: 'text',
    Blood_Sugar: 'text',
    Height: 'double',
    INR: 'text',
    Intake: 'text',
    Meal_Intake: 'text',
    O2_Saturation: 'text',
    Output: 'text',
    Pulse: 'text',
    Respiration: 'text',
    Temperature: 'text',
    Weight: 'double',
    Source: 'text',
    Is_Synced: 'bool',
    /** JSON. The server's version of the row from before the change. Used to undo it. */
    Before_Change: 'text',
  },
});
export type VitalsRow = RowOf<typeof VitalsSchema>;

type NotAVitalSign =
  | 'Res_Vitals_UUID'
  | 'Res_Number'
  | 'Date'
  | 'Time'
  | 'Create_DateTime'
  | 'Create_By'
  | 'Source'
  | 'Is_Synced'
  | 'Before_Change';

/** The server's names of the vital signs. `Vitals` has the same fields, except for `Record_Blood_Pressure`. */
export type VitalSign = Exclude<keyof VitalsRow, NotAVitalSign | 'Record_Blood_Pressure'> | 'Blood_Pressure';

/**
 * Observation notes that were written in the medication pass on this device. Notes from the Services are stored as
 * `Schedule` rows of the type "H4L", with the category's label instead of its letter.
 */
export const HeedwellSchema = recordType({
  name: 'Heedwell',
  primaryKey: 'UUID',
  fields: {
    UUID: 'text',
    Is_Synced: 'bool',
    Facility: 'text',
    Service_Type: 'text',
    Service_Date: 'text',
    Service_Time: 'text',
    H4L_Type: 'text',
    H4L_Note: 'text',
    Res_Number: 'int',
    Employee_ID: 'text',
    Sync_Fail: 'bool',
  },
});
export type HeedwellRow = RowOf<typeof HeedwellSchema>;

export const PRNOnHoldSchema = recordType({
  name: 'PRN_On_Hold',
  fields: {
    Service_Plan_ID: 'int',
    Start_Date_Time: 'date?',
    End_Date_Time: 'date?',
    Reason: 'text',
  },
});
export type PRNOnHoldRow = RowOf<typeof PRNOnHoldSchema>;
