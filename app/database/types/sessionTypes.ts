import { recordType, type RowOf } from '../../platform/recordType';

export const SessionSchema = recordType({
  name: 'Session',
  primaryKey: 'Session_ID',
  fields: {
    Session_ID: 'text',
    Session_Key: 'text',
    Clock_Option: 'text',
    Schedule_Order: 'text',
    TVX_SendPRNs: 'bool',
    EMAR_PrePour: 'bool',
    Access_EMar: 'bool',
    Assessments: 'bool',
    Can_Be_On_Schedule: 'bool',
    EMAR_ShowResPics_inList: 'bool',
    Time_Use_Military_Format: 'bool',
    EMAR_ALL_Button_Enable: 'bool',
    Field_Name_Res_Resuscitate: 'text',
    FieldName_Res_CodeStatus_1: 'text',
    FieldName_Res_CodeStatus_2: 'text',
    FieldName_Res_CodeStatus_3: 'text',
    FieldName_Res_AdvDir_1: 'text',
    FieldName_Res_AdvDir_2: 'text',
    FieldName_Res_AdvDir_3: 'text',
    FieldName_Res_AdvDir_4: 'text',
    Resuscitate_Does_Not_Apply: 'bool',
    TVX_Exclude_IL_Residents: 'bool',
    EMAR_BarCode_IgnoreFirst2Chars: 'bool',
    Service_Mobile_ConfirmInBundle: 'bool',
    FieldName_Res_CodeStatus_4: 'text',
    Mobile_Auto_Sync_Minutes: 'int',
    Heedwell_Enable: 'bool',
    Heedwell_Include_H4L_Notes: 'bool',
    Heedwell_ResNote_AutoCrt: 'bool',
    Service_Unsched_RequireNote: 'bool',
    Service_Minutes_Require_Review: 'int',
  },
});
export type SessionRow = RowOf<typeof SessionSchema>;

export const SessionLoginSchema = recordType({
  name: 'Session_Login',
  fields: {
    Login_MaxFailAttempts: 'text',
    Credentials_Hostname: 'text',
    Credentials_Port: 'int',
    Credentials_SiteCode: 'text',
    Credentials_UseSSL: 'int',
    Login_Username: 'text',
    Login_HashedSecret: 'text',
    Login_EmployeeID: 'text',
    Facility_Code: 'text',
    Facility_Name: 'text',
    Facility_TimeZone: 'text',
    Provider_Code: 'text',
    Provider_Name: 'text',
    Provider_Start: 'text',
    Session_ID: 'text',
    PrePour_Time: 'text',
    PrePour_Date: 'text',
    Timezone: 'text',
    CommunityDT: 'text',
    Password: 'text',
    MedPass_Or_PrePour: 'text',
    CommunitySelectionDT: 'text',
    Provider_Shift_Start_Range: 'int',
    Provider_Shift_End_Range: 'int',
    Timezone_Offset: 'int',
    Is_PrePour: 'bool',
    Can_Change_Med_Time: 'bool',
    Provider_End: 'text',
  },
});
export type SessionLoginRow = RowOf<typeof SessionLoginSchema>;

export const EmployeeSchema = recordType({
  name: 'Employee',
  primaryKey: 'ID',
  fields: {
    ID: 'text',
    First_Name: 'text',
    Sort_Name: 'text',
    Title: 'text',
    Last_Name: 'text',
    Initials_Display: 'text',
    Clinical_Access: 'text',
    Modify_Chocie_Lists: 'bool',
    Inactive: 'bool',
    Password_SHA256_1: 'text',
    Administrator: 'bool',
    Password_SHA256_2: 'text',
    Login_Name: 'text',
    User_Name: 'text',
    Sec_ProcessesFeatures: 'text',
  },
});
export type EmployeeRow = RowOf<typeof EmployeeSchema>;

export const EmployeeCompanySchema = recordType({
  name: 'Employee_Companies',
  primaryKey: 'Unique_ID',
  fields: {
    Unique_ID: 'int',
    Employee_ID: 'text',
    Discipline_ID: 'int',
    Company: 'text',
    Security_Group_IDs: 'text',
    Sec_ProcessesFeatures: 'text',
    Employee_Company: 'text',
    Access_Clinical_Billing: 'bool',
    Access_EMar: 'bool',
    ServicePlan_Mod_Restrict: 'bool',
    Resident_MonthlyCharges_Tab: 'bool',
    Prepare_Schedule: 'bool',
    Enter_Incident_Accidentl_Only: 'bool',
    Access_Marketing: 'bool',
    Access_Trust: 'bool',
    Admit_Resident: 'bool',
    Assessments: 'bool',
    Billing: 'bool',
    eMAR_Pending_Review_Enable: 'bool',
    eMAR_Dashboard_ViewOnly: 'bool',
    Can_Be_On_Schedule: 'bool',
    Default_VG: 'bool',
    Delete_Resident: 'bool',
  },
});
export type EmployeeCompanyRow = RowOf<typeof EmployeeCompanySchema>;

export const SecurityGroupSchema = recordType({
  name: 'Security_Groups',
  primaryKey: 'Security_Group_ID',
  fields: {
    Sec_ProcessesFeatures: 'text',
    Security_Group_ID: 'int',
    Name: 'text',
    Inactive: 'bool',
    Global: 'bool',
    VYN_EMAR: 'bool',
    VYN_Services: 'bool',
    Sec_Administrate_All_Employees: 'bool',
    VYN_Assessments: 'bool',
  },
});
export type SecurityGroupRow = RowOf<typeof SecurityGroupSchema>;

export const ChoiceListSchema = recordType({
  name: 'ChoiceList',
  primaryKey: 'Unique_ID',
  fields: {
    Unique_ID: 'int',
    Admin_Edit_Only: 'bool',
    Facility: 'text',
    Items: 'text',
    Last_Modified: 'text',
    ListName: 'text',
  },
});
export type ChoiceListRow = RowOf<typeof ChoiceListSchema>;

export const QueryLogs = recordType({
  name: 'QueryLogs',
  primaryKey: 'UUID',
  fields: {
    UUID: 'text',
    Query_Name: 'text',
    FetchType: 'text',
    QueryType: 'text',
    Start_Time: 'int',
    Execution_Time: 'int',
    Status: 'bool',
  },
});
export type QueryLogsRow = RowOf<typeof QueryLogs>;
