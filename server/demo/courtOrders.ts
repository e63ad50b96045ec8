import type { Row } from '../store';
import type { WallTime } from '../wallClock';
import { MedicationPass } from './medicationPass';
import { COUNTED, recordFormOrders } from './recordFormOrders';
import { conditions, INR_RULES, PRESSURE_RULES, PULSE_RULES } from './specialConditions';

function dueAndMissed(pass: MedicationPass): void {
  const metoprolol = pass.order(101, 'Metoprolol 25 mg tablet', 'Take 1 tablet twice a day. Hold if the pulse is low', {
    Record_Pulse: true,
    RecordItems_MoreInfo: { 'Pulse (P)': conditions(PULSE_RULES) },
    Indicated_For: 'High blood pressure',
    Classification: 'Beta blocker',
    Generic_Brand_AltMedName: 'Lopressor',
  });
  const Res_Vitals_UUID = pass.measured({ Res_Number: 101, Pulse: '68' });
  pass.dose(metoprolol, -11 * 60, pass.recorded(11 * 60, { Given: true, Res_Vitals_UUID }));
  pass.due(metoprolol, 5, 240);
  pass.due(pass.order(101, 'Vitamin D3 capsule', 'Take 1 capsule with food'), -10);

  const lisinopril = pass.order(102, 'Lisinopril 10 mg tablet', 'Take 1 tablet every morning', {
    Record_Blood_Pressure: true,
    RecordItems_MoreInfo: { 'Blood Pressure (B/P)': conditions(PRESSURE_RULES) },
  });
  pass.due(lisinopril, -75);
  const metformin = pass.order(102, 'Metformin 500 mg tablet', 'Take 1 tablet with each meal');
  pass.dose(metformin, -150, pass.recorded(145, { Given: true }));
  pass.due(metformin, 10, 180);
  pass.due(pass.order(104, 'Furosemide 20 mg tablet', 'Take 1 tablet daily'), 0);
  pass.due(pass.order(105, 'Donepezil 5 mg tablet', 'Take 1 tablet at bedtime'), 210);
  pass.due(pass.order(109, 'Omeprazole 20 mg capsule', 'Take 1 capsule before a meal'), -10);

  const flexible = pass.now.startOf();
  const [earliest, latest] = [flexible.plusMinutes(-60), flexible.plusMinutes(120)];
  pass.dose(pass.order(109, 'Multivitamin tablet', 'Take 1 tablet with breakfast'), 0, {
    Scheduled_Date: earliest.date(),
    Scheduled_Time: earliest.clock(),
    Pass_Time_Desc: 'With a meal',
    Scheduled_Earliest_When: earliest.when(),
    Scheduled_Latest_When: latest.when(),
  });
  const weight = pass.order(109, 'Weekly weight', 'Weigh before breakfast, in light clothes', {
    Is_Treatment_Other: true,
    Record_Weight: true,
    Route: '',
  });
  pass.due(weight, 15);
}

function recordedByColleagues(pass: MedicationPass): void {
  const potassium = pass.order(105, 'Potassium chloride 10 mEq tablet', 'Take 1 tablet with a full glass of water');
  pass.dose(potassium, 15, { Poured_When: pass.now.when() - 20, Poured_Employee_ID: 'E3' });
  const senna = pass.order(106, 'Senna 8.6 mg tablet', 'Take 2 tablets daily', { Specific_Quantity: 2 });
  pass.dose(senna, 5, pass.attempted(10));
  const warfarin = pass.order(106, 'Warfarin 2 mg tablet', 'Take 1 tablet daily', { Record_INR: true });
  pass.dose(warfarin, -15, pass.recorded(15, { Not_Given_Reason: 'Refused' }));
  const insulin = pass.order(108, 'Insulin glargine 100 units/mL', 'Inject 10 units under the skin. Rotate the site', {
    Record_Blood_Sugar: true,
    Record_Site: true,
    Record_Amount: true,
    Route: 'Subcutaneous',
    Specific_Or_Adjustable_Qty: 'Adjustable',
  });
  const Res_Vitals_UUID = pass.measured({ Res_Number: 108, Blood_Sugar: '142' });
  pass.dose(insulin, -210, pass.recorded(205, { Given: true, Amount: '10', Site: '5', Res_Vitals_UUID }));
  pass.due(insulin, 20);
}

function asNeeded(pass: MedicationPass): void {
  const acetaminophen = pass.order(103, 'Acetaminophen 500 mg tablet', 'Take 2 tablets every 6 hours for pain', {
    Indicated_For: 'Pain,Fever',
    Record_Pain_Scale: true,
    Scheduling_Details: { Min_Value: 6, Min_Value_Type: 'H' },
    NonMedication_Intervention: {
      Data: {
        Number: [1, 2],
        Name: ['Repositioning', 'Warm pack'],
        Description: ['Help the resident change position', 'Ten minutes at most'],
        StartDate: [pass.now.plusDays(-30).date(), pass.now.plusDays(-30).date()],
        EndDate: [pass.now.plusDays(60).date(), pass.now.plusDays(60).date()],
      },
    },
  });
  pass.givenAsNeeded(acetaminophen, 40);
  const result = pass.now.plusMinutes(-19 * 60);
  pass.givenAsNeeded(acetaminophen, 20 * 60, {
    PRN_Results: 'Effective',
    PRN_Result_Date: result.date(),
    PRN_Result_Time: result.clock(),
    PRN_Person_Recording_Result: 'E3',
  });
  const ibuprofen = pass.order(105, 'Ibuprofen 200 mg tablet', 'Take 1 tablet every 8 hours for joint pain', {
    Indicated_For: 'Joint pain',
    Scheduling_Details: { Min_Value: 8, Min_Value_Type: 'H' },
  });
  pass.givenAsNeeded(ibuprofen, 150);
}

function controlledDrugs(pass: MedicationPass): void {
  const oxycodone: Row = { ...COUNTED, NarcoticCount_Link_Meds: true, SecondSig_Validation: true };
  const head = pass.order(107, 'Oxycodone 5 mg tablet', 'Take 1 tablet every 8 hours', oxycodone);
  pass.due(head, 15);
  pass.count(head, 28);
  pass.order(107, 'Oxycodone 5 mg tablet as needed', 'Take 1 tablet every 6 hours for severe pain', {
    ...oxycodone,
    Indicated_For: 'Severe pain',
    NarcoticCount_Linked_ResMedID: head.Res_Med_ID,
    Prescription_Number: head.Prescription_Number,
  });
  const lorazepam = { Drug_Schedule: '4', Psychotropic: true, Indicated_For: 'Anxiety' };
  pass.order(110, 'Lorazepam 1 mg tablet', 'Take 1 tablet every 12 hours for anxiety', lorazepam);
}

function changedOrders(pass: MedicationPass): void {
  const { now } = pass;
  const hold = [now.plusDays(-1).text(), now.plusDays(2).text(), 'Awaiting lab results'];
  const amlodipine = pass.order(108, 'Amlodipine 5 mg tablet', 'Take 1 tablet daily', {
    On_Hold_List: hold.join('\t'),
  });
  pass.dose(amlodipine, 10, { On_Hold: true });
  const ended = now.plusDays(-1);
  pass.order(106, 'Amoxicillin 500 mg capsule', 'Take 1 capsule three times a day for 7 days', {
    PRN_Scheduled: false,
    End_Date_Future: ended.date(),
    Prescription_End_Date: ended.date(),
    Prescription_End_Time: ended.clock(),
  });
  const started = now.plusMinutes(-180);
  const calcium = pass.order(
    110,
    'Calcium carbonate with vitamin D and magnesium 600 mg extended-release tablet',
    'Take 1 tablet with a full glass of water. Do not lie down for half an hour. Do not take with dairy',
    { Effective_Date: started.date(), Effective_Time: started.clock(), Do_Not_Crush: true, Hazardous_Drug: true },
  );
  pass.due(calcium, 15);
  const latanoprost = pass.order(110, 'Latanoprost eye drops', 'Instill 1 drop into each eye', {
    Needs_Refill: true,
    Route: 'Ophthalmic',
    Most_Recent_KeyFieldUpdate_When: String(now.when() - 24 * 60),
  });
  pass.due(latanoprost, 25);
}

/** Creates the orders of Maple Court, with an example for every list and for every way to record a dose. */
export function courtOrders(now: WallTime): MedicationPass {
  const pass = new MedicationPass(now, 1001);
  dueAndMissed(pass);
  recordedByColleagues(pass);
  asNeeded(pass);
  controlledDrugs(pass);
  changedOrders(pass);
  for (const resident of [111, 112, 113, 114]) {
    pass.due(pass.order(resident, 'Atorvastatin 20 mg tablet', 'Take 1 tablet daily'), 25);
  }
  for (const resident of [103, 108]) {
    const dressing = pass.order(resident, 'Wound dressing', 'Clean with saline and cover', {
      Admin_By: 'Nurse',
      Is_Treatment_Other: true,
      Route: 'Topical',
    });
    pass.due(dressing, 5);
  }
  recordFormOrders(pass);
  const warfarin = pass.order(110, 'Warfarin 3 mg tablet', 'Take 1 tablet daily. Hold if the INR is high', {
    Record_INR: true,
    RecordItems_MoreInfo: { INR: conditions(INR_RULES) },
  });
  pass.due(warfarin, 15);
  pass.supply();
  return pass;
}
