import type { SchemaType } from './schemaType';

export const COMMUNITY_TYPES = {
  Company: {
    table: 'Companies',
    lists: ['listCompanies'],
    Text: `Address_1 Address_2 Balance_Transfer_Tran_Type Billing_Contact_Name Billing_Contact_Phone City Code Data
      EMAR_AllowRefill_To EMAR_Barcode_2D_Type EMAR_Treat_Sched_As_ContrSub Federal_Tax_ID Field_Name_Res_Resuscitate
      FieldName_Res_AdvDir_1 FieldName_Res_AdvDir_2 FieldName_Res_AdvDir_3 FieldName_Res_AdvDir_4
      FieldName_Res_CodeStatus_1 FieldName_Res_CodeStatus_2 FieldName_Res_CodeStatus_3 FieldName_Res_CodeStatus_4
      Fiscal_Year_Formula Height_Measure_Units Intacct_CompanyID Intacct_LocationID Last_Updated Last_Updated_By
      MA_Provider_Num Name Payor_Communication_Prefs PDA_ServiceClockOpt Phone_Number Progress_Note_Prefs Provider_NPI
      Remit_To_Alternate RENT_Remit_To Report_Title Res_Income_Monthly_Yearly Retro_UseUnit_StartDate Sales_Region
      Schedule_Order Service_Agr_Text Service_Agr_Title Service_Archive_Prompt Service_Charge Service_REMIT_To State
      TimeZone User_Defined_Title1 User_Defined_Title10 User_Defined_Title11 User_Defined_Title12 User_Defined_Title13
      User_Defined_Title14 User_Defined_Title15 User_Defined_Title2 User_Defined_Title3 User_Defined_Title4
      User_Defined_Title5 User_Defined_Title6 User_Defined_Title7 User_Defined_Title8 User_Defined_Title9
      Weight_Measure_Units Zip`,
    Number: `Billing_Retro_Stop_Threshold EMAR_CycleFill_Days EMAR_Med_Provider_Options_i EMAR_PainScale
      EMAR_PrePour_PreHours EMAR_PRNResults_WindFrom_Mnts EMAR_PRNResults_WindTo_Mnts EMAR_RequireCpt_GraceMinutes
      Fiscal_Start_Month Hour_Offset_From_Server LastMod_Stamp Logo_Pict_ID Med_Passing_Mnts_After
      Med_Passing_Mnts_Before MedSheet_Day_Start Mobile_Auto_Sync_Minutes OverTime_Percent
      Retro_Threshold_Account_Period Service_Archive_Months_To_Keep Service_Billing_Increments
      Service_Minutes_Require_Review Services_Retro_Months`,
    Flag: `Aging_By_Line_Item Asmt_EnableCopyForward Asmt_ReqCompToLockAsmt Auto_Assign_Res_Number Auto_Payment_Types
      Billing_Admin_Only_UnPostStmts Billing_AdminOnly_OpenPrevMnth Billing_AdminOnly_UnPostBatches Billing_Company
      Billing_LimitTransDates Default_Payor_If_One Display_Res_Photo_Page1 EMAR_ALL_Button_Enable
      EMAR_AllowDeliveryOfHeldMeds EMAR_AllowRefill_FromMedPassing EMAR_Attempted_Btn_Enable EMAR_Barcode_2D
      EMAR_BarCode_IgnoreFirst2Chars EMAR_BarCode_IgnoreLast4Chars EMAR_DrugClass_Show EMAR_DrugImage_Show
      EMAR_HeldMed_AllowPrepour EMAR_KeepShowingMissedMeds EMAR_MissedMed_AllowPrepour EMAR_MissHeld_ALL_Button_Enable
      EMAR_PrePour EMAR_PRNResults_RecordWind EMAR_PRNResultsDue_OpenToPRN EMAR_RequireCompletion
      EMAR_RequireReasonForMissedMed EMAR_ShowResPics_inList Facility_Company Heedwell_Enable
      Heedwell_Include_H4L_Notes Heedwell_ResNote_AutoCrt Med_Passing_Multi_Signoff Meds_Show_Record_At_Passing
      Meds_ShowDescription NarcoticCount_CalcQtyRemain NarcoticCount_Enable NonRes_Trans_Enable NSFPmts_PromptForDate
      Pmts_AllowPeriodEntry_Any Pmts_AllowPeriodEntry_PrevNext PrintedSchedule_HideTimes Recurring_OEOM
      RequirePkgCodeForCoveredSrvc Resuscitate_Does_Not_Apply Retro_All_Payors Retro_On Retro_Prompt_On_Stmt_Crt
      RoutineMedsIndicatedForNoPrompt Schedule_PrintPRNs Security_Deposit_Enable Service_Agr_EmergencyContact
      Service_Agr_ExcludeDays Service_Agr_ExcludeInstruct Service_Agr_ExcludePrintNote Service_Agr_ExcludeServCost
      Service_Agr_ExcludeTimes Service_Agr_PrintMRTDetail Service_Agr_Use_Stock Service_Archive_AutoRun
      Service_Charge_OEOM Service_Mobile_ConfirmInBundle Service_Unsched_RequireNote Statements_PrintLogo
      StmtPrnt_All_Service_Dates StmtPrnt_ConflatePayorsPerRes StmtPrnt_Include_MedRecNum StmtPrnt_No_Day
      StmtPrnt_No_Remit_To Time_Use_Military_Format TVX_Exclude_IL_Residents TVX_SendPRNs TVX_Service_ShareSchedule
      Weekly_Schedule Weekly_Schedule_BillCycleCutoff X12_Always_Use_Prim_Diagnosis`,
    nested: `MinsOffSet: Text TimeWithDST: Text
      Community_Settings(filters: Community_Setting_List_Filters): Community_Setting_List
      Employee_Companies_List(filters: Employee_Company_List_Filters): Employee_Company_List`,
  },
  Community_Setting: { Text: 'Setting_Name Text1', JSON: 'Data_ob' },
  Employee: {
    table: 'Employee',
    Text: `Clinical_Access First_Name ID Initials_Display Last_Login_Date Last_Name Login_Name Password_CheckSum
      Password_SHA256_1 Password_SHA256_2 Security_Group_IDs Sort_Name Title User_Name`,
    Flag: 'Administrator Inactive Modify_Chocie_Lists',
  },
  Employee_Company: {
    table: 'Employee_Companies',
    lists: ['listEmployeeCompanies'],
    Text: 'Company Employee_Company Employee_ID Sec_ProcessesFeatures Security_Group_IDs',
    Number: 'Discipline_ID LastMod_Stamp Unique_ID',
    Flag: `Access_Clinical_Billing Access_EMar Access_Marketing Access_Trust Admit_Resident Assessments Billing
      Can_Be_On_Schedule Default_VG Delete_Resident eMAR_Dashboard_ViewOnly eMAR_Pending_Review_Enable
      Enter_Incident_Accidentl_Only Prepare_Schedule Resident_MonthlyCharges_Tab ServicePlan_Mod_Restrict`,
  },
  Security_Group: {
    table: 'Security_Groups',
    lists: ['listSecurityGroups'],
    Text: 'Name Sec_ProcessesFeatures',
    Number: 'LastMod_Stamp Security_Group_ID',
    Flag: 'Global Inactive Sec_Administrate_All_Employees VYN_Assessments VYN_EMAR VYN_Services',
  },
  Choice_List: {
    table: 'ChoiceList',
    lists: ['listAllChoiceLists'],
    Text: 'Facility Items Last_Modified ListName',
    Number: 'LastMod_Stamp Unique_ID',
    Flag: 'Admin_Edit_Only',
  },
  HandHeld_Session: {
    table: 'HandHeld_Session',
    Text: `Client_Device_Type Client_Machine_Owner Device_Model Device_OS_Version Encryption_Key Facility Login_Date
      Login_Date_Time Logout_Date_Time Med_Schedule_Date PDA_Unit_ID Provider Remote_Address Schedule_Date Session_Key
      User_ID`,
    Number: `LastMod_Stamp Login_Minutes Med_Provider_ID PDA_Build_Num Service_Schedule_ID Session_ID`,
    Flag: 'Logout_Received Schedule_Put Still_Logged_In',
    JSON: 'MoreData_ob',
  },
} as const satisfies Readonly<Record<string, SchemaType>>;
