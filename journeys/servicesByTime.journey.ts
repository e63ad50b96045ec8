import { expect, it, vi } from 'vitest';

import type { RunningServer } from '../server/server';
import { onDevice, type Size, TIMEOUT, withServer } from './browser';
import { Caregiver, received, receivedRows, SERVER_START, START } from './Caregiver';
import { chooseProvider, logIn, openMenu } from './steps';

const READINGS = {
  Systolic: '128',
  Diastolic: '76',
  Pulse: '72',
  Resp: '16',
  Temp: '98.6',
  'B/S': '110',
  '02 Sat': '97',
  Amount: 'all of it',
  Weight: '141.5',
  Height: '65',
  INR: '2.4',
  Intake: '300',
  'Meal Intake': '75',
  Output: '250',
  'Ankle swelling': 'left side',
  Mood: 'cheerful',
};

async function work(caregiver: Caregiver): Promise<void> {
  await caregiver.openService('Park', 'Full health check');
  for (const [name, value] of Object.entries(READINGS)) await caregiver.fill(name, value);
  await caregiver.chooseOnWheel('Site', 'Arm Left Upper (5)');
  await caregiver.chooseOnWheel('BM', 'Medium(M)');
  await caregiver.fill('Note', 'Slept well');
  await caregiver.confirmMinutes(11);

  await caregiver.openService('Lopez', 'Vital signs');
  await caregiver.chooseReason('Other reason');
  await caregiver.fill('Attempt Time', '4');
  await caregiver.fill('Note', 'Has visitors');
  await caregiver.press('Cancel Service');
  await caregiver.seeList();

  // A colleague has already confirmed this service.
  await caregiver.openService('Baker', 'Help with dressing.*\\(');
  await caregiver.fill('Note', 'Needs a new belt');
  await caregiver.confirmMinutes(12);

  await caregiver.press('Add');
  await caregiver.press('Unscheduled');
  await caregiver.tap('Reid, Oscar');
  await caregiver.press('Snack');
  await caregiver.fill('Meal Intake', '50');
  await caregiver.confirmMinutes(6);

  await caregiver.press('Add');
  await caregiver.press('HEEDWELL');
  await caregiver.tap('Evans, May');
  await caregiver.chooseObservation('Tiredness/Weakness (T)');
  await caregiver.fill('HEEDWELL Note', 'Dozes off at breakfast');
  await caregiver.press('Confirm');
  await caregiver.seeList();
}

const RECEIVED = [
  // Corrected by this caregiver, but still with the colleague's time.
  ['05:50', 102, 'DRESS', 12, 'Needs a new belt', 'alone'],
  ['07:45', 115, 'CHECK', 11, 'Slept well', 'alone'],
  ['07:46', 112, 'VITAL', 4, 'OTH: Has visitors', 'alone'],
  ['07:48', 116, 'SNACK', 6, '', 'alone'],
  ['07:49', 105, 'H4L', 0, 'T: Dozes off at breakfast', 'alone'],
];

/** Recorded values that aren't vital signs are stored with the service itself. */
const CHECK_NOTES = {
  Record_Amount: 'all of it',
  Record_Site: '5',
  Record_Other_Name: 'Ankle swelling',
  Record_Other_Data: 'left side',
  Record_Other2_Name: 'Mood',
  Record_Other2_Data: 'cheerful',
};

const VITAL_SIGNS = [
  {
    Res_Number: 115,
    Blood_Pressure: '128/76',
    Blood_Sugar: '110',
    Bowel_Movement: 'M',
    Height: 65,
    INR: '2.4',
    Intake: '300',
    Meal_Intake: '75',
    O2_Saturation: '97',
    Output: '250',
    Pulse: '72',
    Respiration: '16',
    Temperature: '98.6',
    Weight: 141.5,
  },
  { Res_Number: 116, Meal_Intake: '50' },
];

/**
 * Returns the vital signs that were uploaded with services. Skips empty rows, which services without vital signs also
 * send.
 */
function vitalSigns(server: RunningServer): object[] {
  return server.control.rows('Res_Vitals').flatMap((row) => {
    const { Source, Res_Vitals_UUID, Facility, Date, Time, Create_By, LastMod_Stamp, ...signs } = row;
    const taken = Object.fromEntries(Object.entries(signs).filter(([, value]) => value !== '' && value !== 0));
    return Source === 'S' && Object.keys(taken).length > 1 ? [taken] : [];
  });
}

it.concurrent.each<Size>(['phone', 'tablet'])("a morning's services by time, on a %s", (size) =>
  withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          await logIn(page);
          await page.getByText('Maple Court').click();
          if (size === 'phone') await page.getByText('Services', { exact: true }).click();
          await chooseProvider(page, 'Care Team');
          await work(new Caregiver(page, server));
          expect(received(server)).toEqual([]);
          await openMenu(page);
          await page.getByText('Sync Data').click();
          await vi.waitFor(() => expect(received(server)).toEqual(RECEIVED), { timeout: TIMEOUT, interval: 200 });
          expect(receivedRows(server)[1]).toMatchObject(CHECK_NOTES);
          expect(vitalSigns(server)).toEqual(VITAL_SIGNS);
        },
        { now: START },
      ),
    SERVER_START,
  ),
);
