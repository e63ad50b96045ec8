import { CompaniesSchema } from '../app/database/types/companyType';
import { MedCountLogSchema, MedDeliverySchema, ResMedications } from '../app/database/types/medicationTypes';
import {
  AllergiesSchema,
  ResContactsSchema,
  ResCOVIDTrackerSchema,
  ResDiagnosisSchema,
  ResidentSchema,
  ResLeaveOfAbsenceSchema,
  ResPharmacySchema,
} from '../app/database/types/residentTypes';
import { ServiceTypeSchema } from '../app/database/types/servicesTypes';
import {
  ChoiceListSchema,
  EmployeeCompanySchema,
  EmployeeSchema,
  SecurityGroupSchema,
} from '../app/database/types/sessionTypes';
import type { RecordType } from '../app/platform/recordType';
import type { Table } from './store';

/** A kind of rows that the server lists. */
export interface ListedType {
  /** The GraphQL type, after which its filter type is named. */
  name: string;
  table: Table;
  /** The lists of the schema that answer these rows. */
  roots: readonly string[];
  /** The device's record of the same rows: its plain fields, and what an empty one holds. */
  record?: RecordType;
  /** Further plain fields. */
  fields?: string;
  /** Fields with a type of their own. */
  nested?: string;
}

const EMPLOYEE = 'Employee';
const PHOTO = 'Picture_B64: JSON Picture_B64_FULL(size: String): JSON';

export const LISTED_TYPES: readonly ListedType[] = [
  {
    name: 'Resident',
    table: 'Resident',
    roots: ['listResidents'],
    record: ResidentSchema,
    fields: 'Religion Discharge_Date Discharge_Time',
    nested: `Leave_of_Absences: Res_Leave_of_Absence_List Diagnoses: Res_Diagnosis_List Allergies: Allergy_List
      Med_Professionals(filters: Res_Med_Professional_List_Filters): Res_Med_Professional_List
      Pharmacies: Res_Pharmacy_List Contacts: Res_Contact_List Picture: Picture
      Unit_History(filters: Unit_History_List_Filters): Unit_History_List Res_COVID_Tracker: Res_COVID_Tracker_List
      Medications(filters: Res_Medication_List_Filters): Res_Medication_List`,
  },
  {
    name: 'Res_Leave_of_Absence',
    table: 'Res_Leave_of_Absence',
    roots: ['listResLeaveofAbsences'],
    record: ResLeaveOfAbsenceSchema,
    fields: 'From_Time To_Time',
  },
  {
    name: 'Res_Diagnosis',
    table: 'Res_Diagnosis',
    roots: ['listResDiagnoses'],
    record: ResDiagnosisSchema,
    fields: 'Create_Date Create_Time Create_User Diagnosis_ID Mod_Date Mod_Time Mod_User Onset_Date',
  },
  {
    name: 'Allergy',
    table: 'Allergies',
    roots: ['listAllergies'],
    record: AllergiesSchema,
    fields: 'Create_Date',
  },
  {
    name: 'Res_Pharmacy',
    table: 'Res_Pharmacy',
    roots: ['listResPharmacies'],
    record: ResPharmacySchema,
    nested: 'Pharmacy: Pharmacy PharmacyDetails: [Pharmacy!]',
  },
  {
    name: 'Res_Contact',
    table: 'Res_Contacts',
    roots: ['listResContacts'],
    record: ResContactsSchema,
    fields: `Address1 Address2 Address_Note Address_Use_Alternate Alt_Address_City Alt_Address_State Alt_Address_Street1
      Alt_Address_Street2 Alt_Address_Zip City Combo_Name_Web1 Create_Date DFPOA DHPOA Designated_Person Email Facility
      Guardian Health_Care_Proxy MHPOA Nearest_Relative Phone_3 Power_of_Attorney Relationship_CCDID Representative
      Responsible_Party Salutation Sort_Name State Zip`,
  },
  {
    name: 'Res_COVID_Tracker',
    table: 'Res_COVID_Tracker',
    roots: ['listResCOVIDTrackers'],
    record: ResCOVIDTrackerSchema,
  },
  {
    name: 'Res_Med_Professional',
    table: 'Res_Med_Professionals',
    roots: ['listResMedProfessionals'],
    fields: 'Res_Number Unique_ID Role_Code Rank Facility',
    nested: 'Medical_Professional_Role: Medical_Professional_Role Medical_Professional: Medical_Professional',
  },
  {
    name: 'Unit_History',
    table: 'Unit_History',
    roots: ['listUnitHistories'],
    fields: 'Current_Living Move_In Move_Out Move_in_is_Transfer Unit_Number Product_Type',
  },
  {
    name: 'Res_Medication',
    table: 'Res_Medications',
    roots: ['listResMedications'],
    record: ResMedications,
    fields: 'Scheduling_Details Adverse_EffectsAndContraindication PrevPass',
    nested: `Med_Count_Log_Custom_With_Linked: Med_Count_Log_List
      Med_Deliveries(filters: Med_Delivery_List_Filters): Med_Delivery_List`,
  },
  {
    name: 'Med_Count_Log',
    table: 'Med_Count_Log',
    roots: ['listMedCountLogsSync'],
    record: MedCountLogSchema,
    fields: 'When_Display',
  },
  {
    name: 'Med_Delivery',
    table: 'Med_Delivery',
    roots: ['listMedDeliveries'],
    record: MedDeliverySchema,
    fields: 'Pain_Results',
    nested: `Poured_By: ${EMPLOYEE} Given_or_Recorded_By: ${EMPLOYEE} PRN_Recorded_By: ${EMPLOYEE}
      Last_Employee_Attempted_By: ${EMPLOYEE} Med_Delivery_Res_Vitals: Res_Vitals`,
  },
  {
    name: 'Medication_Treatment_Setup',
    table: 'Medication_Treatment_Setup',
    roots: ['listMedicationTreatmentSetups'],
    fields: 'Side_Effects Contraindications Unique_ID Image_Hash_MD5',
  },
  {
    name: 'DeleteKeys_Exch_Sync',
    table: 'DeleteKeys_Exch_Sync',
    roots: ['listDeleteKeysExchSyncs'],
    fields: 'Key_Value Recycle_Bin_Rec_Num Sequence_Num Table_Name',
  },
  {
    name: 'Picture',
    table: 'Picture',
    roots: ['listPictures'],
    nested: PHOTO,
    fields: `Create_DateTime DataSize
      DataSize_ExtraSmall DataSize_Small Modify_DateTime Picture_ID Pixel_Height Pixel_Width Relation_Type Utility`,
  },
  {
    name: 'Employee_Company',
    table: 'Employee_Companies',
    roots: ['listEmployeeCompanies'],
    record: EmployeeCompanySchema,
  },
  { name: 'Security_Group', table: 'Security_Groups', roots: ['listSecurityGroups'], record: SecurityGroupSchema },
  { name: 'Choice_List', table: 'ChoiceList', roots: ['listAllChoiceLists'], record: ChoiceListSchema },
  {
    name: 'Company',
    table: 'Companies',
    roots: ['listCompanies'],
    record: CompaniesSchema,
    fields: `Pmts_AllowPeriodEntry_PrevNext Service_Agr_Text Service_Agr_Title Service_Minutes_Require_Review
      TimeWithDST`,
    nested: `Community_Settings(filters: Community_Setting_List_Filters): Community_Setting_List
      Employee_Companies_List(filters: Employee_Company_List_Filters): Employee_Company_List`,
  },
  {
    name: 'Med_Provider',
    table: 'Med_Provider',
    roots: ['listMedProviders'],
    fields: 'Med_Provider_ID medProviderScheduleId Facility Inactive Is_a_Nurse Name Shift_End Shift_Start Units',
    nested: 'Res_Med_Providers(filters: Res_Med_Provider_List_Filters): Res_Med_Provider_List',
  },
  {
    name: 'Med_Time_Code',
    table: 'Med_Time_Code',
    roots: ['listMedTimeCodes'],
    fields: 'Facility Inactive Name PRN Time_Range_Begin_Alpha Time_Range_End_Alpha Unique_ID',
  },
  {
    name: 'Med_Provider_Schedule',
    table: 'Med_Provider_Schedule',
    roots: ['listMedProviderSchedules'],
    fields: `Checked_Out Checked_Out_By_Emp_ID Create_Date Log Login_External_ID Med_Prov_Sched_ID PrePour_Checked_Out
      PrePour_Checked_Out_Emp_ID PrePour_TV_Login_ID NPSL_AdmitDate_StaffTasksUser Provider_Date Provider_ID TV_Login_ID
      Start_Date Epoch_Time`,
    nested: `Checked_Out_By: ${EMPLOYEE} PrePour_Checked_Out_By: ${EMPLOYEE}
      Med_Provider_Sched_Logs(filters: Med_Provider_Sched_Log_List_Filters): Med_Provider_Sched_Log_List`,
  },
  {
    name: 'Service_Provider',
    table: 'Service_Provider',
    roots: ['listServiceProviders'],
    fields: 'Code Name Shift_Begin_Time Shift_End_Time Units',
  },
  {
    name: 'Schedule_Status',
    table: 'Schedule_Status',
    roots: ['listScheduleStatuses'],
    fields: `Confirm_Date Confirm_Time Confirm_User_ID Create_Date Currently_Checked_Out Downloaded_By_ID
      Downloaded_Session_ID Facility Log Printed Provider Provider_Date Review_Complete Sched_Transf_To_Received
      Schedule_Create_Date Schedule_Create_Time Service_Date Status Unique_ID`,
  },
  {
    name: 'Service_Type_Facility',
    table: 'Service_Type',
    roots: ['listServiceTypeFacilities'],
    record: ServiceTypeSchema,
    fields: 'Service_Code',
    nested: 'Service_Type: Service_Type Service_Type_Rate_Histories: Service_Type_Rate_History_List',
  },
  {
    name: 'Service_Cancel_Reason',
    table: 'Service_Cancel_Reason',
    roots: ['listServiceCancelReasons'],
    fields: 'Canceled_Code Description Inactive Require_Note_When_Confirming',
  },
];

/** Types that stand only inside others, with their plain fields. */
export const INNER_TYPES: Readonly<Record<string, string>> = {
  Pharmacy: 'Phone Fax Name Inactive Code HL7_Interface_Type HL7_Send_MedRefills HL7_Active',
  Medical_Professional: 'Display_Name Code Work_Phone Fax',
  Medical_Professional_Role: 'Description Inactive',
  Service_Type: 'Description Standardized_Type',
  Res_Vitals: `Blood_Pressure Blood_Sugar Bowel_Movement Height INR Intake Meal_Intake O2_Saturation Output Pulse
    Respiration Source Temperature Weight Pain`,
  Employee: [...Object.keys(EmployeeSchema.fields), 'Last_Login_Date', 'Password_CheckSum', 'Security_Group_IDs'].join(
    ' ',
  ),
};

/** The same, where they come as lists. */
export const INNER_LISTS: Readonly<Record<string, string>> = {
  Community_Setting: 'Setting_Name Text1 Data_ob',
  Res_Med_Provider: 'Res_Number',
  Med_Provider_Sched_Log:
    'Date_Time Description Employee_ID LastMod_Stamp Med_Prov_Sched_ID More_Data More_Tag Sequence',
  Service_Type_Rate_History: 'Schedule_Print_Note Standard_Minutes',
};
