const SESSION_FIELDS = `
  Client_Device_Type Client_Machine_Owner Device_Model Device_OS_Version Encryption_Key Facility LastMod_Stamp
  Login_Date Login_Date_Time Login_Minutes Logout_Date_Time Logout_Received Med_Provider_ID PDA_Build_Num
  PDA_Unit_ID Provider Remote_Address Schedule_Date Schedule_Put Service_Schedule_ID Session_ID Session_Key
  Still_Logged_In User_ID
`;

export const insertHandHeldSessionQuery = `
mutation createHandHeldSession($input: HandHeld_Session_Mutation_Input) {
  createHandHeldSession(input: $input) {
    status autoID
    result { ${SESSION_FIELDS} }
  }
}
`;

export const updateHandHeldSessionQuery = `
mutation updateHandHeldSession($id: ID!, $input: HandHeld_Session_Mutation_Input) {
  updateHandHeldSession(id: $id, input: $input) {
    status
    result {
      Session_ID Session_Key Login_Minutes Still_Logged_In User_ID Logout_Date_Time Logout_Received
    }
  }
}
`;

export const endHandHeldSessionsForDeviceQuery = `
mutation EndHandHeldSessionForDevice($deviceId: ID!, $input: HandHeld_Session_Mutation_Input) {
  endHandHeldSessionForDevice(deviceId: $deviceId, input: $input) {
    status
    errors {
      key message
    }
  }
}
`;

export const GetHandHeldSession = `
query GetHandHeldSession($id: ID!) {
  getHandHeldSession(id: $id) {
    ${SESSION_FIELDS} Med_Schedule_Date MoreData_ob
  }
}
`;

export const GetLoggedInEmployeeDetails = `
query GetEmployee($id: ID!) {
  getEmployee(id: $id) {
    Clinical_Access First_Name ID Inactive Initials_Display Last_Name Sort_Name Administrator Modify_Chocie_Lists
  }
}
`;

export const getEmployeeListForCommunityQuery = `
query ListEmployees($communities: [String]) {
  getVYNEMAREmployees(communities: $communities) {
    totalCount
    results {
      ID First_Name Last_Name Sort_Name Title Initials_Display Clinical_Access Administrator Inactive User_Name
      Password_SHA256_1 Login_Name Security_Group_IDs
    }
  }
}
`;

export const GetEmployeeCompany = `
query ListEmployeeCompanies($filters: Employee_Company_List_Filters) {
  listEmployeeCompanies(filters: $filters) {
    totalCount
    results {
      Unique_ID Employee_ID Discipline_ID Company Security_Group_IDs Sec_ProcessesFeatures Employee_Company
      Access_Clinical_Billing Access_EMar ServicePlan_Mod_Restrict Resident_MonthlyCharges_Tab Prepare_Schedule
      Enter_Incident_Accidentl_Only Access_Marketing Access_Trust Admit_Resident Assessments Billing
      eMAR_Pending_Review_Enable eMAR_Dashboard_ViewOnly Can_Be_On_Schedule Default_VG Delete_Resident
    }
  }
}
`;

export const GetSecurityGroups = `
query ListSecurityGroups($filters: Security_Group_List_Filters) {
  listSecurityGroups(filters: $filters) {
    totalCount
    results {
      Security_Group_ID Global Inactive Name VYN_Assessments VYN_EMAR VYN_Services
      Sec_Administrate_All_Employees Sec_ProcessesFeatures
    }
  }
}
`;

export const updateEmployeeDetails = `
mutation UpdateEmployee($id: ID!, $input: Employee_Mutation_Input) {
  updateEmployee(id: $id, input: $input) {
    status
    errors {
      key message
    }
    result {
      ID Last_Login_Date
    }
  }
}
`;

export const updatePasswordQuery = `
mutation UpdatePasswordForEmployee($currentPassword: String!, $newPassword: String!) {
  updatePasswordForEmployee(currentPassword: $currentPassword, newPassword: $newPassword) {
    results
  }
}
`;

export const GetChoiceList = `
query ListAllChoiceLists($filters: Choice_List_List_Filters) {
  listAllChoiceLists(filters: $filters) {
    totalCount
    results {
      Admin_Edit_Only Facility Items LastMod_Stamp Last_Modified ListName Unique_ID
    }
  }
}
`;

export const getEmployeeListForCompaniesQuery = `
query listCompanies($filters: Company_List_Filters, $filter: Employee_Company_List_Filters) {
  listCompanies(filters: $filters) {
    totalCount
    results {
      PDA_ServiceClockOpt Schedule_Order TVX_SendPRNs EMAR_PrePour EMAR_PrePour_PreHours TimeZone
      Employee_Companies_List(filters: $filter) {
        results { Employee_ID Access_EMar Assessments Can_Be_On_Schedule }
      }
    }
  }
}`;

export const getListCompaniesQuery = `
query listCompanies($filters: Company_List_Filters) {
  listCompanies(filters: $filters) {
    totalCount
    results {
      Address_1 Address_2 Aging_By_Line_Item Asmt_EnableCopyForward Asmt_ReqCompToLockAsmt
      Auto_Assign_Res_Number Auto_Payment_Types Balance_Transfer_Tran_Type Billing_AdminOnly_OpenPrevMnth
      Billing_AdminOnly_UnPostBatches Billing_Admin_Only_UnPostStmts Billing_Company Billing_Contact_Name
      Billing_Contact_Phone Billing_LimitTransDates Billing_Retro_Stop_Threshold City Code Data
      Default_Payor_If_One Display_Res_Photo_Page1 EMAR_ALL_Button_Enable EMAR_AllowDeliveryOfHeldMeds
      EMAR_AllowRefill_FromMedPassing EMAR_AllowRefill_To EMAR_Attempted_Btn_Enable
      EMAR_BarCode_IgnoreFirst2Chars EMAR_BarCode_IgnoreLast4Chars EMAR_HeldMed_AllowPrepour
      EMAR_KeepShowingMissedMeds EMAR_Med_Provider_Options_i EMAR_MissedMed_AllowPrepour
      EMAR_MissHeld_ALL_Button_Enable EMAR_PRNResultsDue_OpenToPRN EMAR_PRNResults_RecordWind
      EMAR_PRNResults_WindFrom_Mnts EMAR_PRNResults_WindTo_Mnts EMAR_PainScale EMAR_PrePour
      EMAR_PrePour_PreHours EMAR_RequireCompletion EMAR_RequireCpt_GraceMinutes EMAR_RequireReasonForMissedMed
      EMAR_ShowResPics_inList EMAR_Treat_Sched_As_ContrSub EMAR_DrugImage_Show EMAR_DrugClass_Show
      EMAR_Barcode_2D EMAR_Barcode_2D_Type EMAR_CycleFill_Days Facility_Company Federal_Tax_ID
      FieldName_Res_AdvDir_1 FieldName_Res_AdvDir_2 FieldName_Res_AdvDir_3 FieldName_Res_AdvDir_4
      FieldName_Res_CodeStatus_1 FieldName_Res_CodeStatus_2 FieldName_Res_CodeStatus_3
      FieldName_Res_CodeStatus_4 Field_Name_Res_Resuscitate Fiscal_Start_Month Fiscal_Year_Formula
      Height_Measure_Units Hour_Offset_From_Server Intacct_CompanyID Intacct_LocationID Last_Updated
      Last_Updated_By Logo_Pict_ID MA_Provider_Num MedSheet_Day_Start Med_Passing_Mnts_After
      Med_Passing_Mnts_Before Med_Passing_Multi_Signoff Meds_ShowDescription Meds_Show_Record_At_Passing
      MinsOffSet Mobile_Auto_Sync_Minutes NSFPmts_PromptForDate Name NonRes_Trans_Enable OverTime_Percent
      PDA_ServiceClockOpt Payor_Communication_Prefs Phone_Number Pmts_AllowPeriodEntry_Any
      Pmts_AllowPeriodEntry_PrevNext PrintedSchedule_HideTimes Progress_Note_Prefs Provider_NPI RENT_Remit_To
      Recurring_OEOM Remit_To_Alternate Report_Title RequirePkgCodeForCoveredSrvc Res_Income_Monthly_Yearly
      Resuscitate_Does_Not_Apply Retro_All_Payors Retro_On Retro_Prompt_On_Stmt_Crt
      Retro_Threshold_Account_Period Retro_UseUnit_StartDate RoutineMedsIndicatedForNoPrompt
      TVX_Exclude_IL_Residents TVX_SendPRNs Sales_Region Schedule_Order Schedule_PrintPRNs
      Security_Deposit_Enable Service_Agr_EmergencyContact Service_Agr_ExcludeDays Service_Agr_ExcludeInstruct
      Service_Agr_ExcludePrintNote Service_Agr_ExcludeServCost Service_Agr_ExcludeTimes
      Service_Agr_PrintMRTDetail Service_Agr_Text Service_Agr_Title Service_Agr_Use_Stock
      Service_Archive_AutoRun Service_Archive_Months_To_Keep Service_Archive_Prompt Service_Billing_Increments
      Service_Charge Service_Charge_OEOM Service_Mobile_ConfirmInBundle Service_REMIT_To
      Service_Unsched_RequireNote Service_Minutes_Require_Review TVX_Service_ShareSchedule Services_Retro_Months
      State Statements_PrintLogo StmtPrnt_All_Service_Dates StmtPrnt_ConflatePayorsPerRes
      StmtPrnt_Include_MedRecNum StmtPrnt_No_Day StmtPrnt_No_Remit_To TimeZone Time_Use_Military_Format
      TimeWithDST User_Defined_Title1 User_Defined_Title2 User_Defined_Title3 User_Defined_Title4
      User_Defined_Title5 User_Defined_Title6 User_Defined_Title7 User_Defined_Title8 User_Defined_Title9
      User_Defined_Title10 User_Defined_Title11 User_Defined_Title12 User_Defined_Title13 User_Defined_Title14
      User_Defined_Title15 Weekly_Schedule Weekly_Schedule_BillCycleCutoff Weight_Measure_Units Heedwell_Enable
      Heedwell_Include_H4L_Notes Heedwell_ResNote_AutoCrt X12_Always_Use_Prim_Diagnosis Zip NarcoticCount_Enable
      NarcoticCount_CalcQtyRemain
      Community_Settings(filters: {all: [{Setting_Name: {values: ["Setup_MedPass", "EMAR_BarCode_Formula"]}}]}) {
        results {
          Data_ob Text1 Setting_Name
        }
      }
    }
  }
}
`;
