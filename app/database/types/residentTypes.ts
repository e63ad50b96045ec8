import { recordType, type RowOf } from '../../platform/recordType';
import { MedDeliverySchema, ResMedications } from './medicationTypes';

export const ResidentPictureSchema = recordType({
  name: 'Resident_Picture',
  primaryKey: 'Picture_Id',
  fields: {
    Picture_Id: 'int',
    Picture_Data: 'text',
    Picture_B64_FULL: 'text',
  },
});
export type ResidentPictureRow = RowOf<typeof ResidentPictureSchema>;

export const AllergiesSchema = recordType({
  name: 'Allergies',
  primaryKey: 'Unique_ID',
  fields: {
    Res_Number: 'int',
    Allergy: 'text',
    Facility: 'text',
    Unique_ID: 'int',
    Allergy_CCDID: 'int',
    Allergy_Type_CCDID: 'int',
    Allergy_Setup_ID: 'int',
    Status_CCDID: 'int',
    Severity_CCDID: 'int',
    Allergy_Type: 'text',
    Onset_Date: 'text',
    Status: 'text',
    Reaction: 'text',
    Severity: 'text',
    End_Date: 'text',
    End_Date_Future: 'text',
  },
});
export type AllergiesRow = RowOf<typeof AllergiesSchema>;

export const ResContactsSchema = recordType({
  name: 'Res_Contacts',
  primaryKey: 'Unique_ID',
  fields: {
    Unique_ID: 'int',
    Res_Number: 'int',
    First_Name: 'text',
    Last_Name: 'text',
    Relationship: 'text',
    Phone_Numbers: 'text',
    Phone_1: 'text',
    Phone_2: 'text',
    Priority: 'int',
    Emergency: 'bool',
  },
});
export type ResContactsRow = RowOf<typeof ResContactsSchema>;

export const ResDiagnosisSchema = recordType({
  name: 'Res_Diagnosis',
  primaryKey: 'Unique_ID',
  fields: {
    Unique_ID: 'int',
    Res_Number: 'int',
    Code_ICD9: 'text',
    Diagnosis: 'text',
    Note: 'text',
    Is_Primary: 'bool',
    Rank: 'int',
    Resolve_Date: 'text',
    Resolve_Date_Future: 'text',
  },
});
export type ResDiagnosisRow = RowOf<typeof ResDiagnosisSchema>;

export const ResPharmacySchema = recordType({
  name: 'Res_Pharmacy',
  primaryKey: 'Unique_ID',
  fields: {
    Pharmacy_ID: 'int',
    Code: 'int',
    HL7_Active: 'bool',
    HL7_Send_MedRefills: 'bool',
    HL7_Interface_Type: 'text',
    Fax: 'text',
    Phone: 'text',
    Name: 'text',
    Rank: 'int',
    Res_Number: 'int',
    Unique_ID: 'int',
  },
});
export type ResPharmacyRow = RowOf<typeof ResPharmacySchema>;

export const ResLeaveOfAbsenceSchema = recordType({
  name: 'Res_Leave_of_Absence',
  primaryKey: 'Unique_ID',
  fields: {
    Res_Number: 'int',
    Start_Date_Time: 'date?',
    End_Date_Time: 'date?',
    Reason: 'text',
    Who_Requested: 'text',
    From_Date: 'text',
    To_Date: 'text',
    Facility: 'text',
    Last_Updated: 'text',
    Last_Updated_By: 'text',
    Unique_ID: 'int',
    From_When: 'int',
    To_When_Future: 'int',
    Service_On_Hold: 'bool',
    On_Leave: 'bool',
    Meds_On_Hold: 'bool',
    PrePour_Meds: 'bool',
  },
});
export type ResLeaveOfAbsenceRow = RowOf<typeof ResLeaveOfAbsenceSchema>;

export const MedicalProfessionalSchema = recordType({
  name: 'Res_Med_Professionals',
  primaryKey: 'Unique_ID',
  fields: {
    Unique_ID: 'int',
    Res_Number: 'int',
    Display_Name: 'text',
    Work_Phone: 'text',
    Fax: 'text',
  },
});
export type MedicalProfessionalRow = RowOf<typeof MedicalProfessionalSchema>;

export const ResCOVIDTrackerSchema = recordType({
  name: 'Res_COVID_Tracker',
  primaryKey: 'ID',
  fields: {
    ID: 'text',
    Res_Number: 'int',
    Facility: 'text',
    Isolation_Start: 'text',
    Isolation_End: 'text',
    Quarantine_Start: 'text',
    Quarantine_End: 'text',
  },
});
export type ResCOVIDTrackerRow = RowOf<typeof ResCOVIDTrackerSchema>;

export const ResidentSchema = recordType({
  name: 'Resident',
  primaryKey: 'Res_Number',
  fields: {
    Res_Number: 'int',
    Sort_Name: 'text',
    BirthDate: { textDefault: '00/00/0000' },
    Unit_Number: 'text',
    Resuscitate: 'text',
    Admit_Date: 'text',
    Advance_Directives: 'text',
    Advanced_Directive_1: 'bool',
    Advanced_Directive_2: 'bool',
    Advanced_Directive_3: 'bool',
    Advanced_Directive_4: 'bool',
    Pharmacies: 'text',
    Facility: 'text',
    Pharmacy_PID: 'text',
    Picture_ID: 'int',
    ResultCount: 'int',
    First_Name: 'text',
    Last_Name: 'text',
    Gender: 'text',
    Preferred_Name: 'text',
    Note_Alert: 'text',
    Middle_Name: 'text',
    Name_Combo_FML: 'text',
    Durable_Medical_Equipment: 'text',
    Code_Status_1: 'bool',
    May_Crush_Medications: 'bool',
    Code_Status_2: 'bool',
    Code_Status_3: 'bool',
    Code_Status_4: 'bool',
    Unit_Product_Type: 'text',
    Self_Administer_Meds: 'bool',
    Evacuation_Status: 'text',
    Discharge_Date_Future: 'text',
    Discharge_Reason: 'text',
    Discharge_To: 'text',
    Discharge_Date_Time: 'text',
    Physician_Fax: 'text',
    Physician_Phone: 'text',
    Physician_Name: 'text',
    Orders: 'text',
    Picture_B64: 'text',
    Picture_B64_FULL: 'text',
    Photo_Icons_Info: 'text',
    Diet: 'text',
    MoreData_ob: 'text',
    Allergies: { listOf: AllergiesSchema },
    Res_Contacts: { listOf: ResContactsSchema },
    Res_Medications: { listOf: ResMedications },
    Res_Diagnosis: { listOf: ResDiagnosisSchema },
    Res_Leave_of_Absence: { listOf: ResLeaveOfAbsenceSchema },
    MedDelivery: { listOf: MedDeliverySchema },
    Res_Pharmacy: { listOf: ResPharmacySchema },
    Res_COVID_Tracker: { listOf: ResCOVIDTrackerSchema },
    isEMAR: 'bool',
    isServices: 'bool',
  },
});
export type ResidentRow = RowOf<typeof ResidentSchema>;

type ResidentFields = (typeof ResidentSchema)['fields'];
/** Names of the resident fields that hold lists of rows. */
export type ResidentList = {
  [Name in keyof ResidentFields]: ResidentFields[Name] extends { readonly listOf: object } ? Name : never;
}[keyof ResidentFields];
