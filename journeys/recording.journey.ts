import { expect, it } from 'vitest';

import type { RunningServer } from '../server/server';
import type { Row, Table } from '../server/store';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { EVENING, MedicationPass, recordedRows, setMinutesLater } from './MedicationPass';

interface Way {
  way: string;
  module?: 'EMAR' | 'Pre-Pour';
  play: (pass: MedicationPass, server: RunningServer) => Promise<void>;
  /** Rows that the server must have received from the caregiver afterwards, in the order in which they are stored. */
  received: Partial<Record<Table, Row[]>>;
  /** Additional checks on the server. */
  check?: (server: RunningServer) => void;
}

const NOW = { Given_or_Recorded_Date: '03/05/2026', Given_or_Recorded_Time: '07:45 PM' };
const GIVEN = { ...NOW, Given: true, Not_Given_Reason: '' };
const COUNTED = { Date: '03/05/2026', Time: '07:45 PM', Most_Current: true, Count_Is: 'Correct' };
const WITNESS = { SecondSig_Employee_ID: 'E2' };

async function pourInAdvance(pass: MedicationPass): Promise<void> {
  await pass.type('Time', '08:20 PM');
  await pass.press('Save');
  await pass.open('Garcia, Elena');
  await pass.select('Oxycodone');
  await pass.fillRecord();
  await pass.choose('Correct');
  await pass.sign('sam', 'witness1');
  await pass.record('POURED');
  await pass.seeStored();
}

const WAYS: Way[] = [
  {
    way: 'counted drugs: from two prescriptions, with a typed quantity, and not given because of a reading',
    play: async (pass) => {
      await pass.open('Park, Grace');
      await pass.select('Morphine');
      // The first press only opens the form.
      await pass.record('Given');
      await pass.record('Given');
      await pass.answer('The Quantity Remaining is required.', 'Ok');
      await pass.type('Quantity Given', '1', 1);
      await pass.choose('Correct');
      await pass.record('Given');
      await pass.seeStored();

      await pass.select('Tramadol');
      await pass.fillRecord();
      await pass.type('Quantity Given', '2');
      await pass.choose('Incorrect');
      await pass.type('Actual Remaining', '37.5');
      await pass.record('Given');
      await pass.answer('The entered Quantity Given is (2).', 'No, Continue');
      await pass.seeStored();

      await pass.select('Methadone');
      await pass.fillRecord();
      await pass.type('Respiration', '10');
      await pass.page.getByText('Do not give Medication').waitFor();
      await pass.type('Quantity Given', '0');
      await pass.choose('Correct');
      await pass.record('Not Given');
      await pass.choose('Refused');
      await pass.press('Save');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Morphine 15 mg tablet', ...GIVEN },
        { Medication: 'Tramadol 50 mg tablet', ...GIVEN },
        { Medication: 'Methadone 5 mg tablet', ...NOW, Not_Given_Reason: 'Refused' },
      ],
      Med_Count_Log: [
        { ...COUNTED, Action: 'Given', Rx_Number: '715002', Adjust_Qty: -1, Qty_Remaining: 29 },
        {
          ...COUNTED,
          Action: 'Given',
          Adjust_Qty: -2,
          Qty_Remaining: 38,
          Actual_Remaining: 37.5,
          Count_Is: 'Incorrect',
        },
      ],
      Res_Vitals: [{ Res_Number: 115, Respiration: '10' }],
    },
  },
  {
    way: 'drugs that a colleague took out: one is given, one refused and kept, one wasted with a witness',
    play: async (pass) => {
      await pass.open('Reid, Oscar');
      // The poured dose is already selected, but it isn't in this list.
      await pass.show('Recent PRNs');
      await pass.page.getByRole('toolbar').waitFor({ state: 'detached' });
      await pass.show('Scheduled');
      await pass.record('Given');
      await pass.seeStored();

      await pass.select('Oxymorphone');
      await pass.record('Not Given');
      await pass.choose('Sleeping');
      await pass.press('Save');
      await pass.answer(/Do you want to Waste this dose now/, 'No');
      await pass.seeStored();

      await pass.show('Missed/Held');
      await pass.select('Tapentadol');
      await pass.answer(/do you want to change to given/, 'Yes');
      await pass.record('Not Given');
      await pass.choose('Other');
      await pass.type('Specify', 'Fell on the floor');
      await pass.press('Apply');
      await pass.choose("Doctor's order");
      await pass.press('Save');
      await pass.answer(/Do you want to Waste this dose now/, 'Yes');
      await pass.sign('dana', 'maple2026');
      await pass.page.getByText(/The Login Name matches the current user/).waitFor();
      await pass.sign('sam', 'witness1');
      await pass.press('Save');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Hydromorphone 2 mg tablet', ...GIVEN },
        {
          Medication: 'Oxymorphone 5 mg tablet',
          ...NOW,
          Not_Given_Reason: 'Sleeping',
          MoreData_ob: { NarcCountData: { Wasted_cb: 0 } },
        },
        {
          Medication: 'Tapentadol 50 mg tablet',
          ...NOW,
          ...WITNESS,
          Not_Given_Reason: 'Other: Fell on the floor',
          Missed_Held_Update_Reason: "Doctor's order",
          MoreData_ob: { NarcCountData: { Wasted_cb: 1 }, Wasted_2ndSig: { VerifiedBy_UserID_var: 'E2' } },
        },
      ],
      // No tablet is taken from the supply a second time.
      Med_Count_Log: [
        { Action: 'Given', Adjust_Qty: -1, Qty_Remaining: 19 },
        { Action: 'Not Given', Adjust_Qty: -1, Qty_Remaining: 19 },
        { Action: 'Wasted', Adjust_Qty: -1, Qty_Remaining: 19 },
      ],
    },
  },
  {
    way: 'missed and held doses, with their reasons and at another time',
    play: async (pass) => {
      await pass.open('Stone, Clara', 'Missed/Held');
      await pass.select('Carvedilol', 'Gabapentin');
      await pass.record('Given');
      // The second tap of a double tap saves the reason.
      await pass.tap(pass.page.getByRole('radio', { name: 'Internet outage' }), 2);
      await pass.choose('Condition improved');
      await pass.press('Save');
      await pass.seeStored();

      await pass.tap(pass.page.getByRole('button', { name: /^Time: / }));
      await pass.type('Time', '07:00 PM');
      await pass.press('Save');
      await pass.select('Folic acid');
      await pass.answer(/will be recorded as given late/, 'Yes');
      await pass.record('Not Given');
      await pass.choose('Hospital');
      await pass.press('Save');
      await pass.choose('Resident was asleep');
      await pass.press('Save');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Carvedilol 6.25 mg tablet', ...GIVEN, Missed_Held_Update_Reason: 'Internet outage' },
        {
          Medication: 'Folic acid 1 mg tablet',
          ...NOW,
          Given_or_Recorded_Time: '07:00 PM',
          Not_Given_Reason: 'Hospital',
          Missed_Held_Update_Reason: 'Resident was asleep',
        },
        { Medication: 'Gabapentin 100 mg capsule', ...GIVEN, Missed_Held_Update_Reason: 'Condition improved' },
      ],
    },
  },
  {
    way: 'every record item, one of which decides how much is given',
    play: async (pass) => {
      await pass.open('Stone, Clara');
      await pass.select('Digoxin', 'lispro');
      await pass.fillRecord();
      const typed = {
        ...{ Systolic: '120', Diastolic: '80', INR: '2.5', Intake: '300' },
        ...{ 'Meal Intake': '75', Pain: '4', Pulse: '72', Respiration: '14' },
        ...{ Temperature: '98.6', Weight: '150', 'Site number': '5', Amount: '10', 'Ankle swelling': 'Left' },
      };
      for (const [name, text] of Object.entries(typed)) await pass.type(name, text);
      // "Next" skips the list before "Height", and moves from field to field.
      for (const [name, text, next, more] of [
        ['Blood Sugar', '260', 'Height', '64'],
        ['O2 Saturation', '97', 'Output', '400'],
      ] as const) {
        await pass.type(name, text);
        await pass.page.keyboard.press('Enter');
        await pass.page.locator(`[aria-label=${next}]:focus`).fill(more);
      }
      await pass.press('Bowel Movement');
      await pass.tap(pass.page.getByText('Medium'));
      await pass.type('Quantity Given', '4');
      await pass.record('Given');
      await pass.answer(/does not match the recommended Quantity to Give \(6\)/, 'Yes');
      await pass.type('Quantity Given', '6');
      await pass.record('Given');
      await pass.answer('One or more of the record items has not been completed or has an invalid format.', 'Ok');
      await pass.type('Mood', 'Calm');
      await pass.record('Given');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        {
          Medication: 'Digoxin 125 mcg tablet',
          ...GIVEN,
          ...{ Amount: '10', Site: '5', Record_Other_Name: 'Ankle swelling', Record_Other_Data: 'Left' },
          ...{ Record_Other2_Name: 'Mood', Record_Other2_Data: 'Calm' },
        },
        {
          Medication: 'Insulin lispro 100 units/mL',
          ...GIVEN,
          MoreData_ob: { SpecCondResult: { 'Blood Sugar (BS)': { VitalValue: '260', QtyToGive: '6', QtyGiven: '6' } } },
        },
      ],
      Res_Vitals: [
        {
          ...{
            Blood_Pressure: '120/80',
            Blood_Sugar: '260',
            Bowel_Movement: 'M',
            Height: 64,
            INR: '2.5',
            Intake: '300',
          },
          ...{ Meal_Intake: '75', O2_Saturation: '97', Output: '400', Pain: '4', Pulse: '72', Respiration: '14' },
          ...{ Temperature: '98.6', Weight: 150 },
        },
        { Blood_Sugar: '260' },
      ],
    },
  },
  {
    way: 'an attempt with a note, and an observation',
    play: async (pass) => {
      await pass.open('Foster, Walter');
      await pass.select('Senna');
      if (pass.size === 'phone') await pass.press('Fill Record');
      await pass.press('Med Pass Note');
      await pass.type('Med Pass Note', 'Wants it later');
      await pass.record('Attempted');
      await pass.seeStored();

      await pass.press('HEEDWELL');
      await pass.choose('Skin Condition Change (S)');
      await pass.type('HEEDWELL Note', 'Red heel');
      await pass.press('Save');
      await pass.page.getByRole('textbox', { name: 'HEEDWELL Note' }).waitFor({ state: 'detached' });
    },
    received: {
      Med_Delivery: [{ Medication: 'Senna 8.6 mg tablet', Attempts_Count: 2, Note: 'Wants it later' }],
      Heedwell: [{ Res_Number: 106, Service_Date: '03/05/2026', H4L_Type: 'S', H4L_Note: 'Red heel' }],
    },
  },
  {
    way: 'an as-needed dose is removed, given again for a reason, and gets a result',
    play: async (pass) => {
      await pass.open('Cole, Annette', 'PRN');
      await pass.press('Enter Result');
      await pass.choose('Recorded in Error: Remove');
      await pass.answer(/This will delete the record .* 03\/05\/26 07:05 PM/, 'Yes');
      await pass.page.getByRole('dialog').waitFor({ state: 'detached' });

      await pass.select('Acetaminophen');
      await pass.fillRecord();
      await pass.type('Pain', '6');
      await pass.record('Given');
      await pass.answer('Completion of Reason and Non-Medication Interventions is required.', 'Ok');
      await pass.press('Record Reason(s)');
      await pass.tap(pass.page.getByText('Fever', { exact: true }));
      await pass.page.keyboard.press('Escape');
      await pass.press('Record Intervention(s)');
      await pass.tap(pass.page.getByText('2-Warm pack - Ten minutes at most'));
      await pass.page.keyboard.press('Escape');
      await pass.record('Given');
      await pass.seeStored();

      await pass.press('Enter Result');
      await pass.choose('Partly effective');
      await pass.type('Pain Scale', '3');
      await pass.press('Save');
      await pass.page.getByRole('dialog').waitFor({ state: 'detached' });
    },
    received: {
      Med_Delivery: [
        {
          Medication: 'Acetaminophen 500 mg tablet',
          ...GIVEN,
          ...{ PRN_Reason_Given: 'Fever', PRN_Results: 'Partly effective', Pain_Results: '3' },
        },
      ],
      Res_Vitals: [{ Pain: '6' }],
    },
    check: (server) => {
      const doses = server.control.rows('Med_Delivery').filter((dose) => dose.Res_Number === 103 && dose.PRN);
      expect(doses.map((dose) => dose.PRN_Results)).toEqual(['Effective', 'Partly effective']);
    },
  },
  {
    way: 'an attempt with an old reading: "Given" asks for a new one, but a refusal keeps the old one with its time',
    play: async (pass, server) => {
      const { page } = pass;
      await pass.open('Park, Grace');
      await pass.select('Methadone');
      await pass.fillRecord();
      await pass.type('Respiration', '14');
      await pass.type('Quantity Given', '1');
      await pass.choose('Correct');
      await pass.record('Attempted');
      await pass.seeStored();
      // The visit times out.
      await setMinutesLater(pass, server, 135);
      await page.getByRole('button', { name: /^Time: / }).waitFor({ state: 'detached' });
      await pass.open('Park, Grace', 'Missed/Held');
      await pass.select('Methadone');
      await pass.record('Given');
      await page.locator('[aria-label=Respiration]:focus').waitFor();
      expect(await page.getByRole('textbox', { name: 'Respiration' }).inputValue()).toBe('');
      await pass.record('Not Given');
      await pass.choose('Refused');
      await pass.press('Save');
      await pass.choose('Internet outage');
      await pass.press('Save');
      await pass.answer(/Do you want to Waste this dose now/, 'No');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        {
          ...{ Medication: 'Methadone 5 mg tablet', Not_Given_Reason: 'Refused', Given_or_Recorded_Time: '10:00 PM' },
          MoreData_ob: { SpecCondResult: { 'Respirations (R)': { VitalValue: '14', QtyToGive: '1', QtyGiven: '1' } } },
        },
      ],
      Res_Vitals: [{ Respiration: '14', Create_DateTime: '2026-03-05 19:45:30' }],
    },
  },
  {
    way: 'as-needed doses, the first with a note and at an earlier time, and one poured after that time',
    play: async (pass, server) => {
      const { page, size } = pass;
      const setTime = async (now: string, time: string): Promise<void> => {
        await pass.press(`Time: ${now}`);
        await pass.type('Time', time);
        await pass.press('Save');
      };
      const give = async (note = ''): Promise<void> => {
        await pass.select('Oxycodone');
        if (note) {
          if (size === 'phone') await pass.tap(page.getByText('More Details'));
          await page.getByRole('textbox', { name: /^Note: Oxycodone/ }).fill(note);
        }
        await pass.fillRecord();
        await pass.choose('Correct');
        await pass.sign('sam', 'witness1');
        await pass.record('Given');
        await pass.seeStored();
      };
      await setMinutesLater(pass, server, 50);
      // Wait until the list of residents is up to date. Taps are ignored while its rows change places.
      await page.getByText('With a meal', { exact: true }).waitFor();
      // The poured dose is already selected, and on tablets its time can't be changed then.
      await pass.open('Evans, May');
      // It isn't in the list on the screen, so the app asks before recording it.
      await pass.record('Not Given');
      await pass.answer(/Pre-Poured Medications are selected in another list/, 'No');
      // It is still in its cup, so the app asks again before the resident is left, and selects it.
      await pass.leave();
      await pass.answer(/medications that you have not completed/, 'Yes');
      // "Yes" shows the list with this dose.
      await pass.page.getByRole('checkbox', { name: /Potassium/ }).waitFor();
      if (size === 'phone') {
        await setTime('8:35 PM', '07:10 PM');
        await pass.answer(/cannot be prior to Medication Scheduled or Pouring Time/, 'Ok');
      }
      await pass.record('Given');
      await pass.choose('Internet outage');
      await pass.press('Save');
      await pass.seeStored();
      await pass.leave();
      await page.getByText('SHIFT SUMMARY').waitFor({ state: 'detached' });

      await pass.open('Garcia, Elena', 'PRN');
      await setTime('8:35 PM', '07:30 PM');
      await give('Left knee');
      await pass.press('Enter Result');
      await pass.choose('Effective');
      await pass.press('Save');
      await page.getByRole('dialog').waitFor({ state: 'detached' });
      await give();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Potassium chloride 10 mEq tablet', Given_or_Recorded_Time: '08:35 PM' },
        { Medication: 'Oxycodone 5 mg tablet as needed', Given_or_Recorded_Time: '07:30 PM', Note: 'Left knee' },
        { Medication: 'Oxycodone 5 mg tablet as needed', Given_or_Recorded_Time: '08:35 PM', Note: '' },
      ],
    },
  },
  {
    way: 'a supply shared by two orders, and one of two doses is removed again',
    play: async (pass) => {
      await pass.open('Garcia, Elena');
      await pass.select('Oxycodone');
      await pass.fillRecord();
      await pass.choose('Incorrect');
      await pass.record('Given');
      // On phones, "Correct" is right behind this button.
      await pass.answerTwice('Completion of Actual Remaining information is Required.', 'Ok');
      await pass.type('Actual Remaining', '26');
      await pass.choose('Correct');
      await pass.record('Given');
      await pass.answer('Please enter the Verified By Login Name and Password for this delivery.', 'Ok');
      await pass.sign('sam', 'witness1');
      await pass.record('Given');
      await pass.seeStored();

      await pass.show('PRN');
      await pass.select('Oxycodone');
      await pass.fillRecord();
      await pass.choose('Correct');
      await pass.sign('sam', 'witness1');
      expect(await pass.page.getByRole('textbox', { name: 'Quantity Remaining' }).inputValue()).toBe('26');
      await pass.record('Given');
      await pass.seeStored();
      await pass.press('Enter Result');
      await pass.choose('Recorded in Error: Remove');
      await pass.press('Yes');
      await pass.page.getByRole('dialog').waitFor({ state: 'detached' });
    },
    received: {
      Med_Delivery: [{ Medication: 'Oxycodone 5 mg tablet', ...GIVEN, ...WITNESS }],
      Med_Count_Log: [{ ...COUNTED, Action: 'Given', Previous_Remaining: 28, Qty_Remaining: 27 }],
    },
  },
  {
    way: 'a value outside every range, and a controlled drug that nobody has counted',
    play: async (pass) => {
      await pass.open('Jensen-Blackwood');
      await pass.select('Warfarin');
      await pass.fillRecord();
      await pass.type('INR', '6.2');
      await pass.page.keyboard.press('Enter');
      await pass.answer(/INR.*6\.2/s, 'Yes');
      await pass.settle();
      await pass.page.locator('[aria-label=INR]:focus').fill('5,2');
      await pass.record('Given');
      // "Given" continues after the question about the value.
      await pass.answer(/INR.*5\.2/s, 'No, Continue');
      await pass.answer('Please Record the QTY Given', 'Ok');
      await pass.type('Quantity Given', '0');
      await pass.record('Given');
      await pass.seeStored();

      await pass.show('PRN');
      await pass.select('Lorazepam');
      await pass.fillRecord();
      await pass.type('Prescription Number', '710900');
      await pass.record('Given');
      await pass.answer('The Quantity Remaining is required.', 'Ok');
      await pass.type('Quantity Remaining', '29');
      // "Yes" only returns to the selected dose. It is recorded with "Given".
      await pass.leave();
      await pass.answer('Do you want to record Given?', 'Yes');
      await pass.record('Given');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Warfarin 3 mg tablet', ...GIVEN },
        { Medication: 'Lorazepam 1 mg tablet', ...GIVEN },
      ],
      Med_Count_Log: [{ Rx_Number: '710900', Adjust_Qty: -1, Previous_Remaining: 30, Qty_Remaining: 29 }],
      Res_Vitals: [{ INR: '5.2' }],
    },
  },
  {
    way: 'a counted dose, poured in advance',
    module: 'Pre-Pour',
    play: pourInAdvance,
    received: {
      Med_Delivery: [{ Medication: 'Oxycodone 5 mg tablet', ...WITNESS, Poured_When_Display: '2026-03-05 19:45:00' }],
      // It is counted at the planned time of the dose.
      Med_Count_Log: [{ ...COUNTED, Action: 'Poured', Time: '08:00 PM', Qty_Remaining: 27 }],
    },
  },
  {
    way: 'a counted dose, poured in advance and given later',
    module: 'Pre-Pour',
    play: async (pass) => {
      await pourInAdvance(pass);
      await pass.leave();
      await pass.page.context().setOffline(false);
      await pass.pressInMenu('Change to Med Pass');
      await pass.press('Yes');

      await pass.open('Garcia, Elena');
      // The poured dose is already selected.
      if (pass.size === 'tablet') {
        // When another dose is selected first, the app asks about the poured one.
        await pass.show('PRN');
        await pass.select('Oxycodone');
        await pass.answer(/Pre-Poured Medications are selected in another list/, 'No');
        await pass.page.clock.runFor(400);
        await pass.select('Oxycodone');
        await pass.show('Scheduled');
        await pass.select('Oxycodone');
      }
      await pass.fillRecord();
      await pass.sign('sam', 'witness1');
      await pass.record('Given');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [{ Medication: 'Oxycodone 5 mg tablet', ...GIVEN, ...WITNESS }],
      // The tablet is taken from the supply only once.
      Med_Count_Log: [{ ...COUNTED, Action: 'Given', Adjust_Qty: -1, Qty_Remaining: 27 }],
    },
  },
  {
    way: 'poured doses in two lists: only the one on the screen is recorded, or both',
    module: 'Pre-Pour',
    play: async (pass, server) => {
      const { page, size } = pass;
      const asked = /Pre-Poured Medications are selected in another list/;
      await pass.type('Time', '08:20 PM');
      await pass.press('Save');
      for (const [resident = '', ...cups] of [
        ['Jensen-Blackwood', 'Calcium', 'Latanoprost'],
        ['Ito, Kenji', 'Weekly weight', 'Multivitamin'],
      ]) {
        await pass.open(resident);
        await pass.select(...cups);
        await pass.record('POURED');
        await pass.seeStored();
        await pass.leave();
      }
      await page.context().setOffline(false);
      await pass.pressInMenu('Change to Med Pass');
      await pass.press('Yes');
      await setMinutesLater(pass, server, 31);
      await pass.open('Jensen-Blackwood');
      if (size === 'phone') await pass.tap(page.getByText('More Details').nth(1));
      await page.getByRole('textbox', { name: /^Note: Latanoprost/ }).fill('Left eye only');
      // The first dose of each resident is missed by now. The visit has timed out, and only the typed note keeps the
      // resident open.
      await setMinutesLater(pass, server, 47);
      await page.getByText(/M\/H: ?1/).waitFor();
      await pass.show('Missed/Held');
      await pass.record('Not Given');
      await page.getByRole('dialog').getByText(asked).waitFor();
      await page.getByRole('dialog').getByText('Latanoprost eye drops').waitFor();
      await page.keyboard.press('Escape');
      await page.getByText(asked).waitFor({ state: 'detached' });
      await page.getByText(/Tot: ?2/).waitFor();
      await pass.record('Not Given');
      await pass.answer(asked, 'No');
      for (const reason of ['Refused', 'Internet outage']) {
        await pass.choose(reason);
        await pass.press('Save');
      }
      await page.getByText(/^Tot:/).first().waitFor({ state: 'detached' });

      // If the next question isn't answered, the visit also times out.
      await pass.open('Ito, Kenji');
      await pass.record('Not Given');
      await pass.answer(asked, 'No');
      await page.getByRole('radio', { name: 'Refused' }).waitFor();
      await setMinutesLater(pass, server, 63);
      await page.getByText(/^Tot:/).first().waitFor({ state: 'detached' });

      await pass.open('Ito, Kenji');
      // Deselected by hand, unlike the dose that the question is about. Only that one is selected again.
      await pass.select('Multivitamin');
      await pass.record('Given');
      await pass.answer(asked, 'No');
      await pass.leave();
      await pass.answer(/medications that you have not completed/, 'Yes');
      await pass.show('Scheduled');
      await page.getByRole('checkbox', { name: /Multivitamin/, checked: false }).waitFor();
      await pass.leave();
      await pass.answer(/medications that you have not completed/, 'No');
      await page.getByText('SHIFT SUMMARY').waitFor({ state: 'detached' });

      await pass.open('Ito, Kenji');
      await pass.record('Given');
      await pass.answer(asked, 'Yes');
      // The weight is missing, so "Given" must be pressed again, and the app asks again.
      await pass.type('Weight', '141.5');
      await pass.record('Given');
      await pass.answer(asked, 'Yes');
      await pass.choose('Internet outage');
      await pass.press('Save');
      await pass.seeStored();
    },
    received: {
      Med_Delivery: [
        { Medication: 'Multivitamin tablet', Given: true },
        { Medication: 'Weekly weight', Given: true },
        { Res_Number: 110, Not_Given_Reason: 'Refused' },
        { Medication: 'Latanoprost eye drops', Given: false },
      ],
      Res_Vitals: [{ Weight: 141.5 }],
    },
    check: (server) => {
      const reasons = recordedRows(server, 'Med_Delivery').map((dose) => dose.Not_Given_Reason);
      expect(reasons.filter(Boolean)).toEqual(['Refused']);
    },
  },
];

const EVERYWHERE = WAYS.flatMap((way) =>
  (['phone', 'tablet'] as const).map((size): [name: string, Size, Way] => [`${way.way}, on a ${size}`, size, way]),
);

it.concurrent.for(EVERYWHERE)('%s', ([, size, { module = 'EMAR', play, received, check }], { expect }) =>
  withServer(
    (server) => {
      // An automatic sync would find no connection, and its alert would cover the screen.
      server.control.world.store.put('Companies', { Code: 'MAIN', Mobile_Auto_Sync_Minutes: 0 });
      return onDevice(
        size,
        server,
        async (page) => {
          const pass = await MedicationPass.start(page, size, module);
          await page.context().setOffline(true);
          await play(pass, server);
          await page.context().setOffline(false);
          await pass.sync();
          const tables = Object.keys(received) as Table[];
          const rows = () => Object.fromEntries(tables.map((table) => [table, recordedRows(server, table)]));
          await expect.poll(rows, { timeout: TIMEOUT }).toMatchObject(received);
          check?.(server);
        },
        { now: EVENING.device },
      );
    },
    { now: EVENING.server, isClockStill: true },
  ),
);
