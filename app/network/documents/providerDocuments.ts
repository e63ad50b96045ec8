export const GetMedProvider = `
query ListMedProviders($filters: Med_Provider_List_Filters, $Res_Med_Provider_List_Filters: Res_Med_Provider_List_Filters) {
  listMedProviders(filters: $filters) {
    totalCount
    results {
      Med_Provider_ID medProviderScheduleId Facility Inactive Is_a_Nurse Name Shift_End Shift_Start Units
      Res_Med_Providers(filters: $Res_Med_Provider_List_Filters) {
        totalCount
        results {
          Res_Number
        }
      }
    }
  }
}
`;

export const MedTimeCode = `
query ListMedTimeCodes($filters: Med_Time_Code_List_Filters) {
  listMedTimeCodes(filters: $filters) {
    totalCount
    results {
      Facility Inactive Name PRN Time_Range_Begin_Alpha Time_Range_End_Alpha Unique_ID
    }
  }
}
`;

const SCHEDULE_FIELDS = `
  Checked_Out Checked_Out_By_Emp_ID Create_Date LastMod_Stamp Log Login_External_ID PrePour_Checked_Out
  PrePour_Checked_Out_Emp_ID PrePour_TV_Login_ID Provider_Date Provider_ID TV_Login_ID Start_Date
`;

export const MedProviderSchedule = `
query ListMedProviderSchedules($filters: Med_Provider_Schedule_List_Filters) {
  listMedProviderSchedules(filters: $filters) {
    totalCount
    results {
      ${SCHEDULE_FIELDS} Med_Prov_Sched_ID NPSL_AdmitDate_StaffTasksUser Epoch_Time
      Checked_Out_By {
        First_Name Last_Name User_Name
      }
      PrePour_Checked_Out_By {
        First_Name Last_Name User_Name
      }
      Med_Provider_Sched_Logs(filters: {limit: 1, sort: {name: LastMod_Stamp, direction: DESC}}) {
        results {
          Date_Time
        }
      }
    }
  }
}
`;

export const createMedProviderScheduleQuery = `
mutation CreateMedProviderSchedule($input: Med_Provider_Schedule_Mutation_Input!) {
  createMedProviderSchedule(input: $input) {
    status autoID
    errors {
      key message
    }
    result { ${SCHEDULE_FIELDS} Epoch_Time }
  }
}
`;

export const updateMedProviderScheduleQuery = `
mutation UpdateMedProviderSchedule($id: ID!, $input: Med_Provider_Schedule_Mutation_Input) {
  updateMedProviderSchedule(id: $id, input: $input) {
    status
    errors {
      key message
    }
    result { ${SCHEDULE_FIELDS} }
  }
}
`;

export const createMedProviderSchedLogQuery = `
mutation CreateMedProviderSchedLog($input: Med_Provider_Sched_Log_Mutation_Input) {
  createMedProviderSchedLog(input: $input) {
    status autoID
    errors {
      key message
    }
    result {
      Date_Time Description Employee_ID LastMod_Stamp Med_Prov_Sched_ID More_Data More_Tag Sequence
    }
  }
}
`;

export const ListServiceProvidersQuery = `
query listServiceProviders($filters: Service_Provider_List_Filters) {
  listServiceProviders(filters: $filters) {
    totalCount
    results {
      Code Name Shift_Begin_Time Shift_End_Time Units
    }
  }
}
`;

export const ListScheduleStatusProvidersQuery = `
query ListScheduleStatuses($filters: Schedule_Status_List_Filters) {
  listScheduleStatuses(filters: $filters) {
    totalCount
    results {
      Confirm_Date Confirm_Time Confirm_User_ID Create_Date Currently_Checked_Out Downloaded_By_ID
      Downloaded_Session_ID Facility LastMod_Stamp Log Printed Provider Provider_Date Review_Complete
      Sched_Transf_To_Received Schedule_Create_Date Schedule_Create_Time Service_Date Status Unique_ID
    }
  }
}
`;

export const updateScheduleStatusQuery = `
mutation UpdateScheduleStatus($id: ID!, $input: Schedule_Status_Mutation_Input) {
  updateScheduleStatus(id: $id, input: $input) {
    status
    errors {
      key message
    }
    result {
      Unique_ID
    }
  }
}
`;

const deleteDocument = (record: string): string => `
mutation Delete${record}($id: ID!, $confirmDelete: Boolean) {
  delete${record}(id: $id, confirmDelete: $confirmDelete) {
    status confirmDelete
    errors {
      key message
    }
  }
}
`;

export const DeleteMedDelivery = deleteDocument('MedDelivery');
export const DeleteMedCountLog = deleteDocument('MedCountLog');
export const DeleteResVital = deleteDocument('ResVital');
