import type { SchemaType } from './schemaType';

export const MEDICATION_TYPES = {
  Res_Medication: {
    table: 'Res_Medications',
    lists: ['listResMedications'],
    Text: `Admin_By BarCode_Current BarCodes_History Classification Create_Date Diagnosis_Code Dispense_Qty Dosage
      Drug_Color Drug_ImageFilename Drug_Imprint Drug_Schedule Drug_Shape Effective_Date Effective_Time End_Date_Future
      Facility Facility_Instruction_Note Generic_Brand_AltMedName Indicated_For Instructions Label_Warnings Medication
      Most_Recent_KeyFieldUpdate_When Most_Recent_Pass2_DateTime Most_Recent_Pass2_MedDel_UUID Most_Recent_Pass_DateTime
      NarcoticCount_Type_Label NDC On_Hold_List Origin Passing_Times Pharm_RX_ID Pharmacy_Internal_RXID
      Pharmacy_Origin_Date Pharmacy_Origin_Time Prescription_End_Date Prescription_End_Time Prescription_Number
      Record_Other Record_Other_2 Recurring_Task_Data Refill_date Route Schedule Specific_Or_Adjustable_Qty
      Stop_Delivery_After_Date Stop_Time Update_HL7 Utility_1`,
    Number: `Diagnosis_ID Dispensing_Pharmacy_Code Last_Received_Qty LastMod_Stamp Med_Schedule_ID MedTreat_ID
      Most_Recent_Pass_MedDel_ID MultiPart_Index_Num NarcoticCount_Linked_ResMedID Num_Refills_Remaining
      Parent_Res_Med_ID Passing_Times_Mod_Counter Pharmacy_Code Prescribed_by_Code PRN_PrintRowsOnMedSheet Res_Med_ID
      Res_Number Route_CCDID Specific_Quantity Stop_When_Future`,
    Flag: `Administer_by_nurse_only Administered_by_Other Cycle_Fill Do_Not_Crush Hazardous_Drug Is_Supply
      Is_Treatment_Other Narcotic NarcoticCount_Include NarcoticCount_Link_Meds Needs_Refill PRN_Scheduled Psychotropic
      Record_Amount Record_Blood_Pressure Record_Blood_Sugar Record_Bowel_Movement Record_Height Record_INR
      Record_Intake Record_Meal_Intake Record_O2_Saturation Record_Output Record_Pain_Scale Record_Pulse
      Record_Respiration Record_Site Record_Temperature Record_Weight Refill_Ordered SecondSig_Validation
      Self_Administered Trigger_UpdateMedDel TV_Waiting_Approval Update_HL7_exists`,
    JSON: `Adverse_EffectsAndContraindication NonMedication_Intervention PrevPass RecordItems_MoreInfo
      Scheduling_Details`,
    nested: `Med_Count_Log_Custom_With_Linked: Med_Count_Log_List
      Med_Deliveries(filters: Med_Delivery_List_Filters): Med_Delivery_List`,
  },
  Med_Delivery: {
    table: 'Med_Delivery',
    lists: ['listMedDeliveries'],
    Text: `Amount Attempts_Last_Employee_ID Attempts_Last_When_Display Attempts_Log Blood_Sugar Create_Date Create_Time
      Facility Given_or_Recorded_Date Given_or_Recorded_Person_ID Given_or_Recorded_Time Given_or_Recorded_When_Display
      Medication Missed_Held_Update_Reason NDC NonMed_Intervention_Numbers Not_Given_Reason Note O2_Saturation
      Pain_Results Pass_Time_Desc Poured_Employee_ID Poured_When_Display PRN_Person_Recording_Result PRN_Reason_Given
      PRN_Result_Date PRN_Result_Time PRN_Result_When_Display PRN_Results Pulse Record_Other2_Data Record_Other2_Name
      Record_Other_Data Record_Other_Name Res_Vitals_UUID Respiration Scheduled_Date Scheduled_Earliest_When_Display
      Scheduled_Latest_When_Display Scheduled_Time Scheduled_When_Display SecondSig_Employee_ID Site Source Temperature
      UUID`,
    Number: `Attempts_Count Attempts_Last_When Create_DateTime Date_Time_Sort Given_or_Recorded_When LastMod_Stamp
      Med_Delivery_ID Med_Provider_ID Poured_When PRN_Result_When Res_Med_ID Res_Number Sched_to_Given_Minutes_Late
      Scheduled_Earliest_When Scheduled_Latest_When Scheduled_When SecondSig_When Site_CCDID Weight`,
    Flag: 'Administer_by_nurse_only Given No_User_Recording On_Hold On_Hold_PourAndSend PRN',
    JSON: 'MoreData_ob',
    nested: `Poured_By: Employee Given_or_Recorded_By: Employee PRN_Recorded_By: Employee
      Last_Employee_Attempted_By: Employee Med_Delivery_Res_Vitals: Res_Vitals`,
  },
  Res_Vitals: {
    Text: `Blood_Pressure Blood_Sugar Bowel_Movement INR Intake Meal_Intake O2_Saturation Output Pain Pulse Respiration
      Source Temperature`,
    Number: 'Height Weight',
  },
  Med_Count_Log: {
    table: 'Med_Count_Log',
    lists: ['listMedCountLogsSync'],
    Text: `Action Community_Code Count_Is Date Dispensing_Pharmacist Emp_ID Med_Delivery_UUID Reason Rx_Number Source
      Time UUID When_Display`,
    Number: `Actual_Remaining Adjust_Qty Entered_Remaining Group_Res_Med_ID LastMod_Stamp Previous_Remaining
      Qty_Dispensed Qty_Remaining Res_Med_ID Sequence_Number When`,
    Flag: 'Active_Balance Calculate_Qty Most_Current',
  },
  Medication_Treatment_Setup: {
    table: 'Medication_Treatment_Setup',
    lists: ['listMedicationTreatmentSetups'],
    Text: 'Contraindications Image_Hash_MD5 Side_Effects',
    Number: 'LastMod_Stamp Unique_ID',
  },
  DeleteKeys_Exch_Sync: {
    table: 'DeleteKeys_Exch_Sync',
    lists: ['listDeleteKeysExchSyncs'],
    Text: 'Key_Value Table_Name',
    Number: 'LastMod_Stamp Recycle_Bin_Rec_Num Sequence_Num',
  },
  Med_Provider: {
    table: 'Med_Provider',
    lists: ['listMedProviders'],
    Text: 'Facility Name Shift_End Shift_Start Units',
    Number: 'LastMod_Stamp Med_Provider_ID medProviderScheduleId',
    Flag: 'Inactive Is_a_Nurse',
    nested: 'Res_Med_Providers(filters: Res_Med_Provider_List_Filters): Res_Med_Provider_List',
  },
  Res_Med_Provider: { Number: 'Res_Number' },
  Med_Time_Code: {
    table: 'Med_Time_Code',
    lists: ['listMedTimeCodes'],
    Text: 'Facility Name Time_Range_Begin_Alpha Time_Range_End_Alpha',
    Number: 'LastMod_Stamp Unique_ID',
    Flag: 'Inactive PRN',
  },
  Med_Provider_Schedule: {
    table: 'Med_Provider_Schedule',
    lists: ['listMedProviderSchedules'],
    Text: `Checked_Out_By_Emp_ID Create_Date Log Login_External_ID NPSL_AdmitDate_StaffTasksUser
      PrePour_Checked_Out_Emp_ID PrePour_TV_Login_ID Provider_Date Start_Date TV_Login_ID`,
    Number: 'Epoch_Time LastMod_Stamp Med_Prov_Sched_ID Provider_ID',
    Flag: 'Checked_Out PrePour_Checked_Out',
    nested: `Checked_Out_By: Employee PrePour_Checked_Out_By: Employee
      Med_Provider_Sched_Logs(filters: Med_Provider_Sched_Log_List_Filters): Med_Provider_Sched_Log_List`,
  },
  Med_Provider_Sched_Log: {
    Text: 'Date_Time Description Employee_ID More_Data More_Tag',
    Number: 'LastMod_Stamp Med_Prov_Sched_ID Sequence',
  },
} as const satisfies Readonly<Record<string, SchemaType>>;
