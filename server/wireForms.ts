import { BadRequest } from './badRequest';
import type { Row } from './store';

/** Required and optional fields of an uploaded record, and which of them must be numbers. */
interface WireForm {
  needs: string;
  may?: string;
  numbers: string;
}

/** Vital signs in both uploads. The upload of the Services must always contain all of them. */
export const VITALS =
  'Bowel_Movement Blood_Pressure Blood_Sugar Height INR Intake Meal_Intake O2_Saturation Output Pulse Respiration Temperature Weight';

export const MEDICATION_FORMS = {
  medDeliveryUploadData: {
    needs: `UUID Res_Vitals_UUID Medication Med_Provider_ID Facility Res_Number NDC Res_Med_ID Given Note LastMod_Stamp
      Missed_Held_Update_Reason SecondSig_Employee_ID SecondSig_When Source MoreData_ob Scanned`,
    may: `Given_or_Recorded_Person_ID Given_or_Recorded_Time Given_or_Recorded_Date Not_Given_Reason PRN Create_Date
      Create_Time PRN_Reason_Given PRN_Person_Recording_Result PRN_Result_Date PRN_Result_Time PRN_Result_When
      PRN_Results Pain_Results NonMed_Intervention_Numbers Attempts_Count Attempts_Last_Employee_ID Attempts_Last_When
      Attempts_Log Poured_When Poured_Employee_ID Amount Site Record_Other_Name Record_Other_Data Record_Other2_Name
      Record_Other2_Data`,
    numbers:
      'Med_Provider_ID Res_Number Res_Med_ID LastMod_Stamp SecondSig_When PRN_Result_When Attempts_Count Poured_When',
  },
  vitalsUploadData: {
    needs: 'Res_Vitals_UUID Facility Res_Number Date Time Create_DateTime Create_By When LastMod_Stamp Source',
    may: `Pain_Result Pain ${VITALS}`,
    numbers: 'Res_Number When LastMod_Stamp Height Weight',
  },
  resMedicationsUploadData: {
    needs: 'Res_Med_ID Needs_Refill Last_Update LastMod_Stamp',
    numbers: 'Res_Med_ID LastMod_Stamp',
  },
  heedwellUploadData: {
    needs: 'Res_Number Employee_ID Facility Service_Type Service_Date Service_Time H4L_Type H4L_Note',
    numbers: 'Res_Number',
  },
  medProviderScheduleLog: {
    needs: 'UUID Date_Time Description Create_App Employee_ID Mobile_Session_ID',
    may: 'Med_Prov_Sched_ID More_Tag More_Data',
    numbers: '',
  },
  medCountLogData: {
    needs: `UUID Res_Med_ID Group_Res_Med_ID When Emp_ID Source Adjust_Qty Rx_Number Action Reason
      Dispensing_Pharmacist Qty_Dispensed Actual_Remaining Community_Code Qty_Remaining Sequence_Number Most_Current
      Previous_Remaining Active_Balance Date Time Med_Delivery_UUID Calculate_Qty Entered_Remaining Count_Is
      LastMod_Stamp`,
    numbers: 'Res_Med_ID Group_Res_Med_ID When Adjust_Qty Qty_Remaining Previous_Remaining Entered_Remaining',
  },
} as const satisfies Record<string, WireForm>;

export const SERVICES_FORMS = {
  scheduleUploadData: {
    needs: `Schedule_ID UUID Service_Plan_ID Res_Number Minutes_of_Service_Actual Canceled_Code Service_Type
      ActualStart_DateTime Note H4L_Note H4L_Type Record_Amount Record_Site Record_Other_Name Record_Other_Data
      Record_Other2_Name Record_Other2_Data Res_Vitals_UUID Service_Confirm_Group_ID`,
    numbers: 'Schedule_ID Service_Plan_ID Res_Number Minutes_of_Service_Actual',
  },
  vitalsUploadData: {
    needs: `Res_Vitals_UUID Res_Number Facility Date Time Create_By Source ${VITALS}`,
    numbers: 'Res_Number Height Weight',
  },
} as const satisfies Record<string, WireForm>;

const SESSION = ['uiSessionID', 'wSessionID', 'userName', 'employeeID', 'sessionID'];
const words = (text = ''): string[] => text.split(/\s+/).filter(Boolean);

function problemOf(record: unknown, { needs, may, numbers }: WireForm): string | undefined {
  if (typeof record !== 'object' || record === null) return 'is no record';
  const known = new Set([...words(needs), ...words(may)]);
  const missing = words(needs).find((name) => !(name in record));
  if (missing !== undefined) return `lacks ${missing}`;
  const unknown = Object.keys(record).find((name) => !known.has(name));
  if (unknown !== undefined) return `has an unknown ${unknown}`;
  const wrong = words(numbers).find((name) => name in record && typeof (record as Row)[name] !== 'number');
  return wrong && `has a ${wrong} that is no number`;
}

/** Validates an upload and returns its lists. A single mistake rejects the whole upload before anything is stored. */
export function readUpload<Name extends string>(body: Row, forms: Record<Name, WireForm>): Record<Name, Row[]> {
  const unknown = Object.keys(body).find((name) => !(name in forms) && !SESSION.includes(name));
  if (unknown !== undefined) throw new BadRequest(`An upload has no ${unknown}`);
  const lists = Object.entries<WireForm>(forms).map(([name, form]) => {
    const records = body[name] ?? [];
    if (!Array.isArray(records)) throw new BadRequest(`${name} is no list`);
    for (const record of records) {
      const problem = problemOf(record, form);
      if (problem !== undefined) throw new BadRequest(`A record of ${name} ${problem}`);
    }
    return [name, records] as const;
  });
  return Object.fromEntries(lists) as Record<Name, Row[]>;
}
