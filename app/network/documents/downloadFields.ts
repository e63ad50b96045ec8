import { MED_SPECIFIC_REC_OBJ, REC_ITEM_ABBR_NAME, REC_ITEM_NAME } from '../../shell/texts/recordItemTexts';

/** Fields to request for each record. The full and the incremental download share these lists. */
export const RESIDENT_FIELDS = `
  Photo_Icons_Info MoreData_ob Religion Res_Number Unit_Number First_Name Middle_Name Last_Name Sort_Name
  Durable_Medical_Equipment Orders Diet Evacuation_Status Note_Alert BirthDate Resuscitate Code_Status_1
  Code_Status_2 Code_Status_3 Code_Status_4 Facility Preferred_Name Self_Administer_Meds May_Crush_Medications
  Discharge_Date Discharge_To Discharge_Time Discharge_Reason Discharge_Date_Future Admit_Date Physician_Fax
  Physician_Name Physician_Phone Pharmacy_PID Advance_Directives Advanced_Directive_1 Advanced_Directive_2
  Advanced_Directive_3 Advanced_Directive_4
`;

export const LEAVE_FIELDS = `
  From_Date From_Time To_Date To_Time Res_Number Unique_ID
`;

export const DIAGNOSIS_FIELDS = `
  Code_ICD9 Create_Date Create_Time Create_User Diagnosis Diagnosis_ID Is_Primary LastMod_Stamp Mod_Date
  Mod_Time Mod_User Note Onset_Date Rank Res_Number Resolve_Date Resolve_Date_Future Unique_ID
`;

export const ALLERGY_FIELDS = `
  Allergy Allergy_CCDID Allergy_Setup_ID Allergy_Type Allergy_Type_CCDID Create_Date End_Date End_Date_Future
  Facility LastMod_Stamp Onset_Date Reaction Res_Number Severity Severity_CCDID Status Status_CCDID Unique_ID
`;

export const PHARMACY_FIELDS = `
  Pharmacy_ID Res_Number Rank Unique_ID
  Pharmacy {
    Phone Fax Name Inactive Code HL7_Interface_Type HL7_Send_MedRefills HL7_Active
  }
`;

export const CONTACT_FIELDS = `
  Address1 Address2 Address_Note Address_Use_Alternate Alt_Address_City Alt_Address_State Alt_Address_Street1
  Alt_Address_Street2 Alt_Address_Zip City Combo_Name_Web1 Create_Date DFPOA DHPOA Designated_Person Email
  Emergency Facility First_Name Guardian Health_Care_Proxy LastMod_Stamp Last_Name MHPOA Nearest_Relative
  Phone_1 Phone_2 Phone_3 Phone_Numbers Power_of_Attorney Priority Relationship Relationship_CCDID
  Representative Res_Number Responsible_Party Salutation Sort_Name State Unique_ID Zip
`;

export const PICTURE_FIELDS = `
  Create_DateTime DataSize DataSize_ExtraSmall DataSize_Small LastMod_Stamp Modify_DateTime Picture_ID
  Pixel_Height Pixel_Width Relation_Type Utility Picture_B64 Picture_B64_FULL(size: "full")
`;

export const TRACKED_DATES = `
  ID Facility Isolation_Start Isolation_End Quarantine_Start Quarantine_End LastMod_Stamp
`;
export const COVID_TRACKER_FIELDS = `Res_Number ${TRACKED_DATES}`;

export const MEDICATION_FIELDS = `
  Administer_by_nurse_only Administered_by_Other Admin_By BarCode_Current BarCodes_History Classification
  Create_Date Cycle_Fill Diagnosis_Code Diagnosis_ID Dispensing_Pharmacy_Code Do_Not_Crush Dosage Drug_Color
  Drug_ImageFilename Drug_Imprint Drug_Shape Effective_Date Effective_Time End_Date_Future Facility
  Facility_Instruction_Note Hazardous_Drug Indicated_For Instructions Is_Supply Is_Treatment_Other
  Label_Warnings LastMod_Stamp Res_Number Narcotic NarcoticCount_Link_Meds NarcoticCount_Linked_ResMedID
  Drug_Schedule Most_Recent_KeyFieldUpdate_When Generic_Brand_AltMedName Scheduling_Details Dispense_Qty
  SecondSig_Validation Adverse_EffectsAndContraindication MedTreat_ID NonMedication_Intervention
  Specific_Or_Adjustable_Qty Specific_Quantity Last_Received_Qty NarcoticCount_Type_Label NarcoticCount_Include
  Med_Schedule_ID Medication Most_Recent_Pass2_DateTime Most_Recent_Pass2_MedDel_UUID Most_Recent_Pass_DateTime
  Most_Recent_Pass_MedDel_ID MultiPart_Index_Num NDC Needs_Refill Num_Refills_Remaining On_Hold_List Origin
  PRN_PrintRowsOnMedSheet PRN_Scheduled Parent_Res_Med_ID Passing_Times Passing_Times_Mod_Counter Pharm_RX_ID
  Pharmacy_Code Pharmacy_Internal_RXID Pharmacy_Origin_Date Pharmacy_Origin_Time Prescribed_by_Code
  Prescription_End_Date Prescription_End_Time Prescription_Number Psychotropic RecordItems_MoreInfo
  ${Object.keys(REC_ITEM_ABBR_NAME).join(' ')}
  Recurring_Task_Data Refill_Ordered Refill_date Res_Med_ID Route Route_CCDID TV_Waiting_Approval Schedule
  Self_Administered Stop_Delivery_After_Date Stop_Time Stop_When_Future Trigger_UpdateMedDel Update_HL7
  Update_HL7_exists Utility_1 PrevPass
`;

export const COUNT_LOG_FIELDS = `
  Action Active_Balance Actual_Remaining Adjust_Qty Calculate_Qty Community_Code Count_Is Date
  Dispensing_Pharmacist Emp_ID Entered_Remaining Group_Res_Med_ID LastMod_Stamp Med_Delivery_UUID Most_Current
  Previous_Remaining Qty_Dispensed Qty_Remaining Reason Res_Med_ID Rx_Number Sequence_Number Source Time UUID
  When When_Display
`;

/** Record items that the server stores as vital signs of the resident, and not with the dose. */
const VITAL_SIGNS = Object.keys(REC_ITEM_NAME).filter((item) => !Object.hasOwn(MED_SPECIFIC_REC_OBJ, `Record_${item}`));

export const DELIVERY_FIELDS = `
  Given_or_Recorded_Date Given_or_Recorded_Time Not_Given_Reason Given PRN_Reason_Given Amount Med_Delivery_ID
  Med_Provider_ID Administer_by_nurse_only Attempts_Count Attempts_Last_Employee_ID Attempts_Last_When
  Attempts_Last_When_Display Attempts_Log Blood_Sugar Create_Date Create_DateTime Create_Time Date_Time_Sort
  Facility Given_or_Recorded_Person_ID Given_or_Recorded_When Given_or_Recorded_When_Display LastMod_Stamp
  Medication Missed_Held_Update_Reason NDC No_User_Recording Note NonMed_Intervention_Numbers O2_Saturation
  On_Hold On_Hold_PourAndSend PRN PRN_Person_Recording_Result PRN_Result_Date PRN_Result_Time PRN_Result_When
  PRN_Result_When_Display PRN_Results Pain_Results Pass_Time_Desc Poured_Employee_ID Poured_When
  Poured_When_Display Pulse Record_Other2_Data Record_Other2_Name Record_Other_Data Record_Other_Name Res_Med_ID
  Res_Number Res_Vitals_UUID Respiration Sched_to_Given_Minutes_Late Scheduled_Date Scheduled_Earliest_When
  Scheduled_Earliest_When_Display Scheduled_Latest_When Scheduled_Latest_When_Display Scheduled_Time
  Scheduled_When Scheduled_When_Display Site Site_CCDID Source Temperature UUID Weight MoreData_ob
  SecondSig_Employee_ID SecondSig_When
  Last_Employee_Attempted_By {
    Sort_Name Initials_Display
  }
  Given_or_Recorded_By {
    ID Initials_Display
  }
  PRN_Recorded_By {
    Initials_Display ID
  }
  Med_Delivery_Res_Vitals {
    Source ${VITAL_SIGNS.join(' ')}
  }
`;
