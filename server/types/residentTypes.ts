import type { SchemaType } from './schemaType';

export const RESIDENT_TYPES = {
  Resident: {
    table: 'Resident',
    lists: ['listResidents'],
    Text: `Admit_Date Advance_Directives BirthDate Diet Discharge_Date Discharge_Date_Future Discharge_Reason
      Discharge_Time Discharge_To Durable_Medical_Equipment Evacuation_Status Facility First_Name Gender Last_Name
      Middle_Name Note_Alert Orders Pharmacy_PID Photo_Icons_Info Physician_Fax Physician_Name Physician_Phone
      Preferred_Name Religion Resuscitate Sort_Name Unit_Number`,
    Number: 'LastMod_Stamp Picture_ID Res_Number',
    Flag: `Advanced_Directive_1 Advanced_Directive_2 Advanced_Directive_3 Advanced_Directive_4 Code_Status_1
      Code_Status_2 Code_Status_3 Code_Status_4 May_Crush_Medications Self_Administer_Meds`,
    JSON: 'MoreData_ob',
    nested: `Leave_of_Absences: Res_Leave_of_Absence_List Diagnoses: Res_Diagnosis_List Allergies: Allergy_List
      Med_Professionals(filters: Res_Med_Professional_List_Filters): Res_Med_Professional_List
      Pharmacies: Res_Pharmacy_List Contacts: Res_Contact_List Picture: Picture
      Unit_History(filters: Unit_History_List_Filters): Unit_History_List Res_COVID_Tracker: Res_COVID_Tracker_List
      Medications(filters: Res_Medication_List_Filters): Res_Medication_List`,
  },
  Picture: {
    table: 'Picture',
    lists: ['listPictures'],
    Text: 'Create_DateTime Modify_DateTime Picture_B64 Relation_Type Utility',
    Number: `DataSize DataSize_ExtraSmall DataSize_Small LastMod_Stamp Picture_ID Pixel_Height Pixel_Width`,
    nested: 'Picture_B64_FULL(size: String): Text',
  },
  Unit_History: {
    table: 'Unit_History',
    lists: ['listUnitHistories'],
    Text: 'End_Date_Future Facility Move_In Move_Out Product_Type Start_Date Unit_Number',
    Number: 'LastMod_Stamp Res_Number Unique_ID',
    Flag: 'Current_Living Move_in_is_Transfer',
  },
  Res_Leave_of_Absence: {
    table: 'Res_Leave_of_Absence',
    lists: ['listResLeaveofAbsences'],
    Text: 'Facility From_Date From_Time Last_Updated Last_Updated_By Reason To_Date To_Time Who_Requested',
    Number: 'From_When LastMod_Stamp Res_Number To_When_Future Unique_ID',
    Flag: 'Meds_On_Hold On_Leave PrePour_Meds Service_On_Hold',
  },
  Res_Diagnosis: {
    table: 'Res_Diagnosis',
    lists: ['listResDiagnoses'],
    Text: `Code_ICD9 Create_Date Create_Time Create_User Diagnosis Facility Mod_Date Mod_Time Mod_User Note Onset_Date
      Resolve_Date Resolve_Date_Future`,
    Number: 'Diagnosis_ID LastMod_Stamp Rank Res_Number Unique_ID',
    Flag: 'Is_Primary',
  },
  Allergy: {
    table: 'Allergies',
    lists: ['listAllergies'],
    Text: 'Allergy Allergy_Type Create_Date End_Date End_Date_Future Facility Onset_Date Reaction Severity Status',
    Number: `Allergy_CCDID Allergy_Setup_ID Allergy_Type_CCDID LastMod_Stamp Res_Number Severity_CCDID Status_CCDID
      Unique_ID`,
  },
  Res_Pharmacy: {
    table: 'Res_Pharmacy',
    lists: ['listResPharmacies'],
    Text: 'Facility',
    Number: 'LastMod_Stamp Pharmacy_ID Rank Res_Number Unique_ID',
    nested: 'Pharmacy: Pharmacy PharmacyDetails: JSON',
  },
  Pharmacy: {
    Text: 'Fax HL7_Interface_Type Name Phone',
    Number: 'Code',
    Flag: 'HL7_Active HL7_Send_MedRefills Inactive',
  },
  Res_Contact: {
    table: 'Res_Contacts',
    lists: ['listResContacts'],
    Text: `Address1 Address2 Address_Note Alt_Address_City Alt_Address_State Alt_Address_Street1 Alt_Address_Street2
      Alt_Address_Zip City Combo_Name_Web1 Create_Date Email Facility First_Name Last_Name Phone_1 Phone_2 Phone_3
      Phone_Numbers Relationship Salutation Sort_Name State Zip`,
    Number: 'LastMod_Stamp Priority Relationship_CCDID Res_Number Unique_ID',
    Flag: `Address_Use_Alternate DFPOA DHPOA Designated_Person Emergency Guardian Health_Care_Proxy MHPOA
      Nearest_Relative Power_of_Attorney Representative Responsible_Party`,
  },
  Res_Med_Professional: {
    table: 'Res_Med_Professionals',
    lists: ['listResMedProfessionals'],
    Text: 'Facility Role_Code',
    Number: 'LastMod_Stamp Rank Res_Number Unique_ID',
    nested: 'Medical_Professional: Medical_Professional Medical_Professional_Role: Medical_Professional_Role',
  },
  Medical_Professional: { Text: 'Display_Name Fax Work_Phone', Number: 'Code' },
  Medical_Professional_Role: { Text: 'Description', Flag: 'Inactive' },
  Res_COVID_Tracker: {
    table: 'Res_COVID_Tracker',
    lists: ['listResCOVIDTrackers'],
    Text: 'Facility ID Isolation_End Isolation_Start Quarantine_End Quarantine_Start',
    Number: 'LastMod_Stamp Res_Number',
  },
} as const satisfies Readonly<Record<string, SchemaType>>;
