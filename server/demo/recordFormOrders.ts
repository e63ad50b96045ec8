import type { Row } from '../store';
import { everyRecordItem } from './everyRecordItem';
import type { MedicationPass } from './medicationPass';
import { conditions, RESPIRATION_RULES, SUGAR_RULES } from './specialConditions';

export const COUNTED: Row = {
  Drug_Schedule: '2',
  Narcotic: true,
  Classification: 'Opioid',
  NarcoticCount_Include: true,
  NarcoticCount_Type_Label: 'Tablets',
};

/** Adds Grace Park's orders, which cover every variant of the form for counted drugs. */
function countedDrugs(pass: MedicationPass): void {
  const morphine = pass.order(115, 'Morphine 15 mg tablet', 'Take 1 tablet every 12 hours', COUNTED);
  pass.due(morphine, 15);
  pass.count(morphine, 3);
  pass.count(morphine, 30, '715002');
  const tramadol = pass.order(115, 'Tramadol 50 mg tablet', 'Take 1 or 2 tablets every 8 hours', {
    ...COUNTED,
    Drug_Schedule: '4',
    Specific_Or_Adjustable_Qty: 'Adjustable',
    Specific_Quantity: 0,
  });
  pass.due(tramadol, 15);
  pass.count(tramadol, 40);
  const methadone = pass.order(115, 'Methadone 5 mg tablet', 'Take 1 tablet daily. Hold if the breathing is slow', {
    ...COUNTED,
    Record_Respiration: true,
    RecordItems_MoreInfo: { 'Respirations (R)': conditions(RESPIRATION_RULES) },
  });
  pass.due(methadone, 15);
  pass.count(methadone, 20);
}

/** Adds Oscar Reid's orders: counted drugs that a colleague took out of the supply but didn't give. */
function countedAndNotGiven(pass: MedicationPass): void {
  const { now } = pass;
  const counted = (name: string): Row => {
    const order = pass.order(116, name, 'Take 1 tablet twice a day', COUNTED);
    pass.count(order, 20);
    return order;
  };
  pass.takenOut(counted('Hydromorphone 2 mg tablet'), 15, 20, 'Poured', {
    Poured_When: now.when() - 20,
    Poured_Employee_ID: 'E3',
  });
  pass.takenOut(counted('Oxymorphone 5 mg tablet'), 15, 10, 'Attempted', pass.attempted(10));
  const refused = pass.recorded(15, { Not_Given_Reason: 'Refused' });
  pass.takenOut(counted('Tapentadol 50 mg tablet'), -15, 15, 'Not Given', refused);
}

/**
 * Adds Clara Stone's orders: missed and held doses, every record item, and a quantity that depends on the blood sugar.
 */
function recordedReadings(pass: MedicationPass): void {
  for (const name of ['Carvedilol 6.25 mg tablet', 'Folic acid 1 mg tablet']) {
    pass.due(pass.order(117, name, 'Take 1 tablet twice a day'), -75);
  }
  const gabapentin = pass.order(117, 'Gabapentin 100 mg capsule', 'Take 1 capsule three times a day');
  pass.dose(gabapentin, -15, pass.recorded(15, { Not_Given_Reason: 'Sleeping' }));
  const digoxin = pass.order(117, 'Digoxin 125 mcg tablet', 'Take 1 tablet daily after the full check', {
    ...everyRecordItem('Res_Medication'),
    Record_Other: 'Ankle swelling',
    Record_Other_2: 'Mood',
  });
  pass.due(digoxin, 15);
  const lispro = pass.order(117, 'Insulin lispro 100 units/mL', 'Inject before a meal. Dose depends on blood sugar', {
    Record_Blood_Sugar: true,
    RecordItems_MoreInfo: { 'Blood Sugar (BS)': conditions(SUGAR_RULES) },
    Specific_Or_Adjustable_Qty: 'Adjustable',
    Route: 'Subcutaneous',
  });
  pass.due(lispro, 15);
}

/** Adds orders that cover everything that the form for recording a dose can ask for. */
export function recordFormOrders(pass: MedicationPass): void {
  countedDrugs(pass);
  countedAndNotGiven(pass);
  recordedReadings(pass);
}
