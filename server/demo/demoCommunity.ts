import type { CommunityFile } from '../community';
import type { Row, Table } from '../store';
import type { WallTime } from '../wallClock';
import { MedicationPass, specialCondition } from './medicationPass';
import { MAPLE_COURT, MAPLE_GROVE, MAPLE_HILL, residentTables } from './residents';
import { serviceTables } from './services';
import { staffTables, USERS } from './staff';
import { WallTime as Clock } from '../wallClock';

type Tables = Partial<Record<Table, Row[]>>;

export function joined(...parts: readonly Tables[]): Tables {
  const tables: Tables = {};
  for (const part of parts) {
    for (const [table, rows] of Object.entries(part)) {
      tables[table as Table] = [...(tables[table as Table] ?? []), ...rows];
    }
  }
  return tables;
}

/** Minutes west of UTC of the community's clocks. */
function minutesWest(): string {
  return String(Math.round((Date.now() - Clock.inZone('America/Chicago').time) / 60_000));
}

export function companyRow(Code: string, Name: string, more: Row = {}): Row {
  return {
    Code,
    Name,
    EMAR: true,
    Weekly_Schedule: false,
    TimeZone: 'C',
    MinsOffSet: minutesWest(),
    Schedule_Order: 'Date',
    PDA_ServiceClockOpt: 'Default',
    Med_Passing_Mnts_Before: 30,
    Med_Passing_Mnts_After: 60,
    Mobile_Auto_Sync_Minutes: 30,
    EMAR_ALL_Button_Enable: true,
    EMAR_MissHeld_ALL_Button_Enable: true,
    EMAR_Attempted_Btn_Enable: true,
    EMAR_AllowDeliveryOfHeldMeds: true,
    EMAR_AllowRefill_FromMedPassing: true,
    EMAR_DrugImage_Show: true,
    EMAR_PrePour: true,
    EMAR_PrePour_PreHours: 12,
    EMAR_PainScale: 10,
    EMAR_PRNResults_RecordWind: true,
    EMAR_PRNResults_WindFrom_Mnts: 30,
    EMAR_PRNResults_WindTo_Mnts: 60,
    EMAR_RequireCompletion: true,
    EMAR_RequireReasonForMissedMed: true,
    EMAR_ShowResPics_inList: true,
    EMAR_Treat_Sched_As_ContrSub: '2,3,4',
    NarcoticCount_Enable: true,
    NarcoticCount_CalcQtyRemain: true,
    Heedwell_Enable: true,
    Height_Measure_Units: 'in',
    Weight_Measure_Units: 'lbs',
    FieldName_Res_CodeStatus_1: 'DNR',
    FieldName_Res_AdvDir_1: 'Living will',
    ...more,
  };
}

const CHOICE_LISTS: readonly (readonly [string, string[]])[] = [
  ['Med Not Given Reason', ['Refused', 'Out of the community', 'Hospital', 'Other <PromptUser>']],
  ['Medication Late Entry Reason', ['Internet outage', 'Resident was asleep', 'Other <PromptUser>']],
  ['Previously Held Med Given Reason', ['Doctor order', 'Condition improved']],
  ['PRN Med Results', ['Effective', 'Partly effective', 'Not effective', 'Other <PromptUser>']],
  ['Override Reason to Exit Medication Pass', ['End of shift', 'Emergency', 'Other <PromptUser>']],
];

const GIVE = 'Give Medication';
const HOLD = 'Do not give Medication';

function mapleCourtPass(now: WallTime): MedicationPass {
  const pass = new MedicationPass(now, 'MAIN', 1001);
  pass.order({
    resident: 101,
    name: 'Metoprolol 25 mg tablet',
    instructions: 'Take 1 tablet by mouth twice a day. Hold if the pulse is below 55.',
    doses: [5, 240],
    more: {
      Record_Pulse: true,
      RecordItems_MoreInfo: {
        'Pulse (P)': specialCondition([
          [0, 54, HOLD, 'Notify Nurse', '0'],
          [55, 999, GIVE, 'None', '1'],
        ]),
      },
    },
  });
  pass.order({ resident: 101, name: 'Vitamin D3 1000 IU', instructions: 'Take 1 capsule with food.', doses: [-20] });
  pass.order({
    resident: 102,
    name: 'Lisinopril 10 mg tablet',
    instructions: 'Take 1 tablet by mouth every morning.',
    doses: [-75],
    more: {
      Record_Blood_Pressure: true,
      RecordItems_MoreInfo: {
        'Blood Pressure (B/P)': specialCondition(
          [
            [0, 99, HOLD, 'Notify Doctor', '0'],
            [100, 999, GIVE, 'None', '1'],
            [0, 999, GIVE, 'None', '1'],
          ],
          ['Systolic', 'Systolic', 'Diastolic'],
        ),
      },
    },
  });
  pass.order({ resident: 102, name: 'Aspirin 81 mg chewable', instructions: 'Chew 1 tablet daily.', doses: [10] });

  const acetaminophen = pass.order({
    resident: 103,
    name: 'Acetaminophen 500 mg tablet',
    instructions: 'Take 2 tablets every 6 hours as needed for pain.',
    more: {
      Indicated_For: 'Pain,Fever',
      Record_Pain_Scale: true,
      Scheduling_Details: { Min_Value: 6, Min_Value_Type: 'H' },
      NonMedication_Intervention: {
        Data: {
          Number: [1, 2],
          Name: ['Repositioning', 'Warm pack'],
          Description: ['Help into another position', 'Ten minutes at most'],
          StartDate: ['', ''],
          EndDate: ['', ''],
        },
      },
    },
  });
  pass.givenAsNeeded(acetaminophen, 40, 'E3');
  pass.givenAsNeeded(acetaminophen, 60 * 20, 'E3', { PRN_Results: 'Effective' });

  pass.order({ resident: 104, name: 'Furosemide 20 mg tablet', instructions: 'Take 1 tablet daily.', doses: [0] });
  pass.order({ resident: 105, name: 'Donepezil 5 mg tablet', instructions: 'Take 1 tablet at bedtime.', doses: [200] });
  const held = pass.order({ resident: 106, name: 'Warfarin 2 mg tablet', instructions: 'Take 1 tablet daily.' });
  held.PRN_Scheduled = false;
  pass.dose(held, -15, { ...pass.recorded(-15, 'E3'), Not_Given_Reason: 'Refused' });

  const oxycodone = { Drug_Schedule: '2', Narcotic: true, NarcoticCount_Include: true, SecondSig_Validation: true };
  const head = pass.order({
    resident: 107,
    name: 'Oxycodone 5 mg tablet',
    instructions: 'Take 1 tablet every 8 hours.',
    doses: [15],
    more: { ...oxycodone, NarcoticCount_Link_Meds: true },
  });
  const linked = pass.order({
    resident: 107,
    name: 'Oxycodone 5 mg tablet as needed',
    instructions: 'Take 1 tablet every 6 hours as needed for severe pain.',
    more: {
      ...oxycodone,
      Indicated_For: 'Severe pain',
      NarcoticCount_Link_Meds: true,
      NarcoticCount_Linked_ResMedID: head.Res_Med_ID,
      Prescription_Number: head.Prescription_Number,
    },
  });
  pass.count(head, 28, Number(linked.NarcoticCount_Linked_ResMedID));
  pass.order({
    resident: 108,
    name: 'Insulin glargine',
    instructions: 'Inject 10 units under the skin. Rotate the site.',
    doses: [20],
    more: { Record_Blood_Sugar: true, Record_Site: true, Route: 'Subcutaneous' },
  });
  pass.order({ resident: 109, name: 'Omeprazole 20 mg capsule', instructions: 'Take before a meal.', doses: [-10] });
  pass.order({
    resident: 110,
    name: 'Calcium carbonate with vitamin D and magnesium 600 mg extended-release tablet',
    instructions: 'Take 1 tablet with a full glass of water. Do not lie down for half an hour. Do not take with dairy.',
    doses: [12],
    more: { Do_Not_Crush: true, Hazardous_Drug: true },
  });
  for (const resident of [111, 112, 113, 114]) {
    pass.order({ resident, name: 'Atorvastatin 20 mg tablet', instructions: 'Take 1 tablet daily.', doses: [25] });
  }
  return pass;
}

function providers(now: WallTime): Row[] {
  const hour = now.hour();
  const shift = { Shift_Start: hour.plusMinutes(-240).clock(), Shift_End: hour.plusMinutes(300).clock() };
  const later = { Shift_Start: hour.plusMinutes(480).clock(), Shift_End: hour.plusMinutes(900).clock() };
  const numbers = MAPLE_COURT.map(([number]) => number);
  const provider = (Med_Provider_ID: number, Name: string, residents: readonly number[], more: Row) => ({
    Med_Provider_ID,
    Name,
    Facility: 'MAIN',
    Inactive: false,
    Is_a_Nurse: false,
    residents,
    ...more,
  });
  return [
    provider(1, 'East Wing', numbers.slice(0, 10), { ...shift, Units: '1A to 5B' }),
    provider(2, 'West Wing', numbers.slice(10), { ...shift, Units: '6A to 7B' }),
    provider(3, 'Next Shift', numbers, { ...later, Units: 'All' }),
    provider(4, 'Hill House', [201, 202], { ...shift, Units: '11, 12', Facility: 'HILL' }),
  ];
}

/** A day that shows every screen in use; its times stand around the time now. */
export function demoCommunity(now: WallTime): CommunityFile {
  const court = mapleCourtPass(now);
  const hill = new MedicationPass(now, 'HILL', 2001);
  hill.order({ resident: 201, name: 'Levothyroxine 50 mcg tablet', instructions: 'Take on waking.', doses: [5] });
  hill.order({ resident: 202, name: 'Metformin 500 mg tablet', instructions: 'Take with a meal.', doses: [-80, 10] });
  const orders = [...court.orders, ...hill.orders];
  const day = (days: number): string => now.plusDays(days).date();
  const tables = joined(
    staffTables(['MAIN', 'HILL', 'GROVE']),
    residentTables(MAPLE_COURT, 'MAIN', now, {
      101: { Note_Alert: `Fall risk\t${day(-30)}\t\rHard of hearing\t${day(-90)}\t`, Code_Status_1: true },
      103: { Diet: 'Low sodium, cut into small pieces', Orders: `Weigh every Monday\t${day(-10)}\t` },
      108: { May_Crush_Medications: true, MoreData_ob: { ResBio_text: 'Taught school for forty years. Likes jazz.' } },
    }),
    residentTables(MAPLE_HILL, 'HILL', now),
    residentTables(MAPLE_GROVE, 'GROVE', now),
    serviceTables(
      'MAIN',
      'CARE',
      MAPLE_COURT.map(([number]) => number),
      now,
    ),
    serviceTables('GROVE', 'GROVE1', [301, 302], now),
    {
      Companies: [
        companyRow('MAIN', 'Maple Court'),
        companyRow('HILL', 'Maple Hill', { Weekly_Schedule: true }),
        companyRow('GROVE', 'Maple Grove', { EMAR: false }),
      ],
      ChoiceList: CHOICE_LISTS.map(([ListName, items], position) => ({
        Unique_ID: position + 1,
        ListName,
        Facility: '',
        Items: items.join('\r'),
      })),
      Med_Time_Code: [
        {
          Unique_ID: 1,
          Facility: 'MAIN',
          Name: 'Morning',
          Time_Range_Begin_Alpha: '7:00 AM',
          Time_Range_End_Alpha: '10:00 AM',
        },
        {
          Unique_ID: 2,
          Facility: 'MAIN',
          Name: 'Bedtime',
          Time_Range_Begin_Alpha: '8:00 PM',
          Time_Range_End_Alpha: '11:00 PM',
        },
      ],
      Med_Provider: providers(now),
      Res_Medications: orders,
      Med_Delivery: [...court.doses, ...hill.doses],
      Med_Count_Log: court.counts,
      Medication_Treatment_Setup: orders.map((order) => ({
        Unique_ID: order.MedTreat_ID,
        Side_Effects: 'Dizziness, nausea.',
        Contraindications: 'Known allergy to the drug.',
        Image_Hash_MD5: '',
      })),
      Allergies: [
        {
          Unique_ID: 1,
          Res_Number: 101,
          Facility: 'MAIN',
          Allergy: 'Penicillin',
          Status: 'Active',
          Reaction: 'Hives',
          End_Date_Future: '01/01/2099',
        },
        {
          Unique_ID: 2,
          Res_Number: 101,
          Facility: 'MAIN',
          Allergy: 'Shellfish',
          Status: 'Active',
          End_Date_Future: '01/01/2099',
        },
        {
          Unique_ID: 3,
          Res_Number: 107,
          Facility: 'MAIN',
          Allergy: 'Latex',
          Status: 'Active',
          End_Date_Future: '01/01/2099',
        },
      ],
      Res_Leave_of_Absence: [
        {
          Unique_ID: 1,
          Res_Number: 104,
          Facility: 'MAIN',
          From_Date: day(-1),
          From_Time: '10:00:00',
          To_Date: day(2),
          To_Time: '18:00:00',
          Reason: 'Visits family',
          On_Leave: true,
          Service_On_Hold: true,
          Meds_On_Hold: true,
        },
      ],
      Res_COVID_Tracker: [
        {
          ID: 'T1',
          Res_Number: 109,
          Facility: 'MAIN',
          Quarantine_Start: day(-2),
          Quarantine_End: day(5),
          Isolation_Start: '',
          Isolation_End: '',
        },
      ],
    },
  );
  return { company: 'MAPLE', dataCenter: 'app', zone: 'America/Chicago', zoneCode: 'C', users: USERS, tables };
}
