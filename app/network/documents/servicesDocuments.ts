import { RECORD_ITEM_FLAGS } from '../../shell/servicesHelpers';

export const ListResidentAdmittanceHistoryQuery = `
query ListResidents($filters: Resident_List_Filters) {
  listResidents(filters: $filters) {
    totalCount
    results {
      Sort_Name First_Name Last_Name Res_Number Unit_Number Preferred_Name Gender Discharge_Date_Future BirthDate
      Resuscitate Advance_Directives Picture_ID Durable_Medical_Equipment Orders Note_Alert
      Code_Status_1 Code_Status_2 Code_Status_3 Code_Status_4
      Advanced_Directive_1 Advanced_Directive_2 Advanced_Directive_3 Advanced_Directive_4
      Self_Administer_Meds Evacuation_Status Diet MoreData_ob Photo_Icons_Info
    }
  }
}`;

export const GetUnitProductsForFacilityQuery = `
query listUnitHistories($filters: Unit_History_List_Filters) {
  listUnitHistories(filters: $filters) {
    totalCount
    results { Unit_Number Product_Type }
  }
}`;

export const ListResidentMedicalProfessionalsQuery = `
query listResMedProfessionals($filters: Res_Med_Professional_List_Filters) {
  listResMedProfessionals(filters: $filters) {
    totalCount
    results { Res_Number Unique_ID Medical_Professional { Display_Name Work_Phone Fax } }
  }
}`;

export const GetAllergiesForLoadedResidentsQuery = `
query listAllergies($filters: Allergy_List_Filters) {
  listAllergies(filters: $filters) {
    totalCount
    results { Allergy Res_Number Facility Unique_ID End_Date End_Date_Future Onset_Date Status }
  }
}`;

export const GetDiagnosesForLoadedResidentsQuery = `
query listResDiagnoses($filters: Res_Diagnosis_List_Filters) {
  listResDiagnoses(filters: $filters) {
    totalCount
    results { Unique_ID Res_Number Code_ICD9 Diagnosis Note Is_Primary Rank Resolve_Date Resolve_Date_Future }
  }
}`;

export const GetResidentContactsQuery = `
query listResContacts($filters: Res_Contact_List_Filters) {
  listResContacts(filters: $filters) {
    totalCount
    results { Unique_ID Res_Number First_Name Last_Name Relationship Phone_1 Phone_2 Priority Emergency }
  }
}`;

export const GetResidentPharmacyQuery = `
query ListResPharmacies($filters: Res_Pharmacy_List_Filters) {
  listResPharmacies(filters: $filters) {
    totalCount
    results { PharmacyDetails Pharmacy_ID Res_Number Rank Unique_ID }
  }
}`;

export const getResCovidTrackerListQuery = `
query ListResCOVIDTrackers($filters: Res_COVID_Tracker_List_Filters) {
  listResCOVIDTrackers(filters: $filters) {
    totalCount
    results { Facility ID Isolation_End Isolation_Start LastMod_Stamp Quarantine_End Quarantine_Start Res_Number }
  }
}`;

export const ListResidentOnLeaveQuery = `
query listResLeaveofAbsences($filters: Res_Leave_of_Absence_List_Filters) {
  listResLeaveofAbsences(filters: $filters) {
    totalCount
    results {
      Res_Number From_Date From_Time To_Date To_Time Reason Who_Requested Facility Last_Updated Last_Updated_By
      Unique_ID From_When To_When_Future Service_On_Hold On_Leave Meds_On_Hold PrePour_Meds
    }
  }
}`;

export const GetPictureDataForLoadedResidentsQuery = `
query listPictures($filters: Picture_List_Filters) {
  listPictures(filters: $filters) {
    totalCount
    results { Picture_ID Picture_B64 Picture_B64_FULL(size: "full") }
  }
}`;

export const ListServiceTypesQuery = `
query listServiceTypeFacilities($filters: Service_Type_Facility_List_Filters) {
  listServiceTypeFacilities(filters: $filters) {
    totalCount
    results {
      Service_Type { Description Standardized_Type }
      Service_Type_Rate_Histories { results { Schedule_Print_Note Standard_Minutes } }
      Equipment_Needed Exclude_From_Unscheduled Inactive Provider_Codes Record_Other_1 Record_Other_2 Service_Code
      ${RECORD_ITEM_FLAGS.join(' ')}
    }
  }
}`;

export const ListCancelReasonQuery = `
query listServiceCancelReasons($filters: Service_Cancel_Reason_List_Filters) {
  listServiceCancelReasons(filters: $filters) {
    totalCount
    results { Canceled_Code Description Inactive Require_Note_When_Confirming }
  }
}`;
