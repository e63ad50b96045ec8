import { afterAll, beforeAll, expect, it } from 'vitest';

import * as providerDocuments from '../app/network/documents/providerDocuments';
import { type RunningServer, startServer } from './server';
import type { Row } from './store';
import { Device } from './testing';

let server: RunningServer;
let device: Device;
beforeAll(async () => {
  server = await startServer({ restPort: 0, graphqlPort: 0, now: '2024-03-05 08:00:00' });
  device = await Device.logIn(server.restPort, 'dana', 'maple2026');
});
afterAll(() => server.stop());

const together = (...all: Row[]): Row => ({ limit: 500, compoundAll: [{ all }] });
const IN_COURT = { Facility: { condition: 'EQUAL_TO', value: 'MAIN' } };
const OF_TWO = { Res_Number: { values: [101, 107] } };
const TODAY = { value: '2024-03-05' };

/**
 * Lists that the Services request: operation, filter type, fields, a typical filter, and the number of matching rows.
 */
const LISTS: readonly [operation: string, type: string, fields: string, filters: Row, rows: number][] = [
  [
    'ListResidents',
    'Resident',
    `Sort_Name First_Name Last_Name Res_Number Unit_Number Preferred_Name Gender Discharge_Date_Future BirthDate
     Resuscitate Advance_Directives Picture_ID Durable_Medical_Equipment Orders Note_Alert Code_Status_1 Code_Status_2
     Code_Status_3 Code_Status_4 Advanced_Directive_1 Advanced_Directive_2 Advanced_Directive_3 Advanced_Directive_4
     Self_Administer_Meds Evacuation_Status Diet MoreData_ob Photo_Icons_Info`,
    together(
      { Facility: { condition: 'EQUAL_TO', values: 'MAIN' } },
      { Discharge_Date_Future: { condition: 'DATE_AFTER_OR_ON', ...TODAY } },
    ),
    17,
  ],
  [
    'listUnitHistories',
    'Unit_History',
    'Unit_Number Product_Type',
    together(
      IN_COURT,
      { Start_Date: { condition: 'DATE_BEFORE_OR_ON', ...TODAY } },
      { End_Date_Future: { condition: 'DATE_AFTER_OR_ON', ...TODAY } },
    ),
    17,
  ],
  [
    'listResMedProfessionals',
    'Res_Med_Professional',
    'Res_Number Unique_ID Medical_Professional { Display_Name Work_Phone Fax }',
    together({ Rank: { condition: 'EQUAL_TO', value: 1 } }, IN_COURT, OF_TWO),
    2,
  ],
  [
    'listAllergies',
    'Allergy',
    'Allergy Res_Number Facility Unique_ID End_Date End_Date_Future Onset_Date Status',
    { limit: 500, all: [IN_COURT, OF_TWO] },
    4,
  ],
  [
    'listResDiagnoses',
    'Res_Diagnosis',
    'Unique_ID Res_Number Code_ICD9 Diagnosis Note Is_Primary Rank Resolve_Date Resolve_Date_Future',
    { limit: 500, all: [OF_TWO] },
    4,
  ],
  [
    'listResContacts',
    'Res_Contact',
    'Unique_ID Res_Number First_Name Last_Name Relationship Phone_1 Phone_2 Priority Emergency',
    { limit: 500, all: [IN_COURT, OF_TWO] },
    4,
  ],
  [
    'ListResPharmacies',
    'Res_Pharmacy',
    'PharmacyDetails Pharmacy_ID Res_Number Rank Unique_ID',
    { limit: 500, all: [OF_TWO] },
    2,
  ],
  [
    'ListResCOVIDTrackers',
    'Res_COVID_Tracker',
    'Facility ID Isolation_End Isolation_Start LastMod_Stamp Quarantine_End Quarantine_Start Res_Number',
    { limit: 500, all: [{ Facility: { value: 'MAIN' } }, { Res_Number: { values: [109] } }] },
    1,
  ],
  [
    'listResLeaveofAbsences',
    'Res_Leave_of_Absence',
    `Res_Number From_Date From_Time To_Date To_Time Reason Who_Requested Facility Last_Updated Last_Updated_By Unique_ID
     From_When To_When_Future Service_On_Hold On_Leave Meds_On_Hold PrePour_Meds`,
    together({ Facility: { values: ['MAIN'] } }),
    1,
  ],
  [
    'listServiceTypeFacilities',
    'Service_Type_Facility',
    `Service_Type { Description Standardized_Type }
     Service_Type_Rate_Histories { results { Schedule_Print_Note Standard_Minutes } }
     Equipment_Needed Exclude_From_Unscheduled Inactive Provider_Codes Record_Amount Record_Other_1 Service_Code`,
    together({ Facility: { values: 'MAIN' } }),
    10,
  ],
  [
    'listPictures',
    'Picture',
    'Picture_ID Picture_B64 Picture_B64_FULL(size: "full")',
    together({ Picture_ID: { values: [101, 107] } }),
    2,
  ],
  [
    'listServiceCancelReasons',
    'Service_Cancel_Reason',
    'Canceled_Code Description Inactive Require_Note_When_Confirming',
    together({ Facility: { values: 'MAIN' } }, { Inactive: { value: false } }),
    3,
  ],
  [
    'listCompanies',
    'Company',
    `PDA_ServiceClockOpt Schedule_Order TVX_SendPRNs EMAR_PrePour EMAR_PrePour_PreHours TimeZone MinsOffSet TimeWithDST
     Employee_Companies_List(filters: { limit: 500, compoundAll: [{ all: [{ Employee_ID: { value: "E1" } }] }] }) {
       results { Employee_ID Access_EMar Assessments Can_Be_On_Schedule }
     }`,
    together({ Code: { value: 'MAIN' } }),
    1,
  ],
];

it.each(LISTS)('returns a value for every field of %s', async (operation, type, fields, filters, rows) => {
  const root = operation.charAt(0).toLowerCase() + operation.slice(1);
  const query = `query ${operation}($filters: ${type}_List_Filters) {
    ${root}(filters: $filters) { totalCount results { ${fields} } }
  }`;
  const { status, answer } = await device.ask(query, { filters });
  expect([status, answer.errors]).toEqual([200, undefined]);
  const list = (answer.data as Record<string, { totalCount: number; results: Row[] }>)[root];
  expect(list?.results).toHaveLength(rows);
  const empty = list?.results.flatMap((row) => Object.keys(row).filter((name) => row[name] === null)) ?? [];
  expect(new Set(empty).difference(new Set(['MoreData_ob']))).toEqual(new Set());
});

it('rejects a filter with an unknown field', async () => {
  const query = 'query A { listAllergies(filters: { all: [{ Facilty: { value: "MAIN" } }] }) { totalCount } }';
  expect((await device.ask(query)).answer.errors).toMatchObject([
    { message: 'Allergy has no field Facilty to filter by' },
  ]);
});

it("stores a provider's schedule with its lock, and returns the newest log entry", async () => {
  const input = { Start_Date: '2024-03-05', Provider_ID: 1, Login_External_ID: 'VYN.7' };
  const created = await device.ask(providerDocuments.createMedProviderScheduleQuery, { input });
  const { autoID, result } = (created.answer.data as Record<string, Row>).createMedProviderSchedule ?? {};
  expect(result).toMatchObject({ Start_Date: '03/05/2024', Checked_Out: false });
  const lock = { id: autoID, input: { Checked_Out: true, Checked_Out_By_Emp_ID: 'E2' } };
  await device.ask(providerDocuments.updateMedProviderScheduleQuery, lock);
  for (const Date_Time of ['first', 'second']) {
    const entry = { Med_Prov_Sched_ID: autoID, Date_Time };
    await device.ask(providerDocuments.createMedProviderSchedLogQuery, { input: entry });
  }
  const filters = {
    all: [
      { Provider_ID: { values: [1] } },
      { Start_Date: { condition: 'RANGE', startRange: '2024-03-04', endRange: '2024-03-06' } },
    ],
  };
  const { answer } = await device.ask(providerDocuments.MedProviderSchedule, { filters });
  expect(answer.data).toMatchObject({
    listMedProviderSchedules: {
      results: [
        {
          Checked_Out: true,
          Checked_Out_By: { First_Name: 'Sam', Last_Name: 'Whitfield' },
          Med_Provider_Sched_Logs: { results: [{ Date_Time: 'second' }] },
        },
      ],
    },
  });
  const unknown = await device.ask(providerDocuments.updateMedProviderScheduleQuery, { ...lock, id: 99 });
  expect(unknown.answer.errors).toHaveLength(1);
});
