import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, inject, it, vi } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { Device } from './Device';

const SHIFT_LOG = 'SessionUnlockDump_2026-01-31.txt';
const METOPROLOL = '701001';
const DANA = 'E1';
const OWN_FILES = 'file:///data/user/0/app.caregiver/files';
const DOWNLOADS = 'file:///storage/emulated/0/Download/Vyncourt';

type System = 'android' | 'ios';

async function onTablet(system: System, play: (device: Device, server: RunningServer) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'tablet-'));
  const server = await startServer({ restPort: 0, graphqlPort: 0 });
  const files = { [`${OWN_FILES}/${SHIFT_LOG}`]: { text: '["unsent"]', time: 1 } };
  const device = new Device({ system, bundle: inject('deviceBundles')[system], folder, server, files });
  try {
    await device.start();
    await play(device, server);
  } finally {
    await device.kill();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
}

async function logIn(device: Device, provider: string): Promise<void> {
  await device.type('Company Code', 'MAPLE');
  await device.type('Login', 'dana');
  await device.type('Password', 'maple2026');
  await device.tap('Login');
  await device.tap('Maple Court');
  await device.tap(provider);
  await device.tap('Next');
}

it.concurrent('a session on an Android tablet survives a restart of the app', () =>
  onTablet('android', async (device, server) => {
    const isHeld = (): unknown =>
      server.control.rows('Med_Provider_Schedule').find((schedule) => schedule.Provider_ID === 1)?.Checked_Out;

    await device.tap('Download Shift Log');
    await device.tap(`Download ${SHIFT_LOG}`);
    await device.seeShown(`${SHIFT_LOG} has been downloaded`);
    expect(device.files[`${DOWNLOADS}/${SHIFT_LOG}`]?.text).toBe('["unsent"]');
    await device.tap('Close');

    await logIn(device, 'East Wing');
    await device.see('Pre-Pour');
    expect(isHeld()).toBe(true);
    await device.tap('EMAR');
    await device.tap('Adams, Ruth');
    await device.tap('Scan');
    await device.scan(METOPROLOL);
    await device.seeShown('Scanned successfully');
    await device.tap('Close');
    await device.see('Tot: 1');
    await device.back();
    // The second press must close the question. Otherwise it would cover the button.
    await device.back();
    await device.tap('Back');
    await device.see('Do you want to record Attempted, Given, or Not Given?');
    await device.tap('Yes');
    await device.tap('Record Items');
    await device.type('Pulse', '50');
    await device.hear('Metoprolol 25 mg tablet: Do not give Medication. Notify Nurse. Quantity To Give: 0');
    await device.type('Pulse', '72');
    await device.type('Quantity Given', '1');
    await device.tap('Given');
    await device.see('Tot: 0');
    await device.back();
    await device.see('Select Resident');
    await device.back();
    await device.see('Residents with medications that need attention');

    await device.kill();
    await device.start();
    await device.type('Password', 'wrong');
    for (let times = 0; times < 2; times += 1) {
      await device.tap('Open');
      await device.hear('Password incorrect');
    }
    await device.see('Password incorrect');
    await device.type('Password', 'maple2026');
    await device.tap('Open');
    await device.see('Pre-Pour');

    await device.tap('Menu');
    await device.tap('Logout');
    await device.tap('Yes');
    await device.see('Company Code: MAPLE');
    expect(isHeld()).toBe(false);
    const dose = { Medication: 'Metoprolol 25 mg tablet', Given: true, Given_or_Recorded_Person_ID: DANA };
    const [given] = server.control.rows('Med_Delivery').filter(({ Scanned }) => Scanned);
    expect(given).toMatchObject(dose);
    expect(server.control.rows('Res_Vitals')).toContainEqual(
      expect.objectContaining({ Res_Vitals_UUID: given?.Res_Vitals_UUID, Pulse: '72' }),
    );
  }),
);

it.concurrent.each<System>(['android', 'ios'])('a service confirmed on a tablet with %s reaches the server', (system) =>
  onTablet(system, async (device, server) => {
    await logIn(device, 'Care Team');
    await device.tap('Vital signs');
    await device.type('Systolic', '128');
    await device.type('Diastolic', '76');
    await device.type('Pulse', '72');
    await device.type('Weight', '141.5');
    await device.tap('Confirm');
    await device.type('Time Spent', '8');
    await device.tap('Confirm');

    await device.tap('Menu');
    await device.tap('Logout');
    await device.see('There are still Services that need to be confirmed');
    await device.tap('Yes');
    await device.see('Are you sure');
    await device.tap('Yes');
    await device.see('Company Code: MAPLE');
    expect(server.control.rows('Schedule').map(({ Service_Received }) => Service_Received)).toContainEqual(
      expect.objectContaining({ Employee_ID: DANA, Minutes_of_Service_Actual: 8 }),
    );
    const readings = { Blood_Pressure: '128/76', Pulse: '72', Weight: 141.5 };
    expect(server.control.rows('Res_Vitals')).toContainEqual(expect.objectContaining(readings));
  }),
);

it.concurrent.each<System>(['android', 'ios'])(
  'each press on "Given" announces a missing signature exactly once on %s',
  (system) =>
    onTablet(system, async (device) => {
      await logIn(device, 'East Wing');
      await device.tap('EMAR');
      await device.tap('Garcia, Elena');
      await device.tap('Oxycodone 5 mg tablet');
      await device.tap('Record Items');
      await device.tap('Correct');
      for (let times = 0; times < 2; times += 1) {
        await device.tap('Given');
        await device.tap('Ok');
        await device.tapAgain('Incorrect');
        await device.hear('Please enter the Verified By Login Name and Password for this delivery.');
      }
    }),
);

it.concurrent('a tap on a list or a text field records nothing when the keyboard has just moved "Given" there', () =>
  onTablet('android', async (device) => {
    await logIn(device, 'East Wing');
    await device.tap('EMAR');
    await device.tap('Adams, Ruth');
    await device.tap('Vitamin D3 capsule');
    await device.see('Tot: 1');
    await device.tapRaised('Given');
    await device.tapTwice('Note: Vitamin D3 capsule', 'Given');
    // The same happens if the keyboard was closed, although the note still has the focus.
    await device.type('Note: Vitamin D3 capsule', 'with');
    await device.tapTwice('Note: Vitamin D3 capsule', 'Given');
    // After typing, the same tap counts.
    await device.type('Note: Vitamin D3 capsule', 'with water');
    await device.tapAgain('Given');
    await device.hear('Given: Vitamin D3 capsule');
  }),
);

it.concurrent.each<System>(['android', 'ios'])('"Next" moves the focus from field to field on %s', (system) =>
  onTablet(system, async (device) => {
    await logIn(device, 'East Wing');
    await device.tap('EMAR');
    await device.tap('Stone, Clara');
    await device.tap('Digoxin 125 mcg tablet');
    await device.tap('Record Items');
    await device.type('Systolic', '120');
    for (const field of ['Diastolic', 'Blood Sugar', 'Height']) {
      await device.next();
      await device.see(`[${field}: |]`);
    }
  }),
);

it.concurrent('an Android tablet uploads doses when its screen turns off, although its timers stop', () =>
  onTablet('android', async (device, server) => {
    await logIn(device, 'East Wing');
    await device.tap('EMAR');
    await device.tap('Adams, Ruth');
    await device.tap('Vitamin D3 capsule');
    await device.tap('Given');
    await device.hear('Given: Vitamin D3 capsule');
    await device.tap('Back');
    await device.see('Select Resident');
    await device.turnOff();
    const dose = expect.objectContaining({ Medication: 'Vitamin D3 capsule', Given: true }) as object;
    await vi.waitFor(() => expect(server.control.rows('Med_Delivery')).toContainEqual(dose), 60_000);
  }),
);

it.concurrent('dialogs can follow one another on an iPad', () =>
  onTablet('ios', async (device, server) => {
    await device.tap('Download Shift Log');
    await device.tap(`Download ${SHIFT_LOG}`);
    await device.hear(`something went wrong to download file ${SHIFT_LOG}`);
    await device.tap('Close');
    await logIn(device, 'East Wing');
    await device.tap('EMAR');
    await device.tap('Reid, Oscar');
    await device.see('Tot: 1');
    await device.tap('Not Given');
    await device.tap('Sleeping');
    await device.tap('Save');
    await device.see('Do you want to Waste this dose now?');
    await device.tap('No');
    await device.see('Tot: 0');
    await device.tap('Back');
    await device.see('Select Resident');
    await device.tap('Stone, Clara');
    await device.tap('Missed/Held');
    await device.tap('Carvedilol 6.25 mg tablet');
    await device.tap('Gabapentin 100 mg capsule');
    await device.tap('Given');
    await device.tap('Internet outage');
    await device.tap('Save');
    await device.tap('Condition improved');
    await device.tap('Save');
    await device.see('Tot: 0');
    await device.tap('Back');
    await device.see('Select Resident');
    await device.tap('Cole, Annette');
    await device.tap('PRN');
    await device.tap('Enter Result');
    await device.tap('Recorded in Error: Remove');
    await device.see('This will delete the record');
    await device.tap('Yes');
    await device.see('PRN Medications');
    await device.tap('Back');
    await device.see('Select Resident');

    await device.tap('Menu');
    await device.tap('Logout');
    await device.tap('Close Med Pass');
    await device.tap('Emergency');
    await device.tap('Done');
    await device.see('Company Code: MAPLE');
    const doses = server.control.rows('Med_Delivery');
    const recorded = [
      { Medication: 'Hydromorphone 2 mg tablet', Not_Given_Reason: 'Sleeping' },
      { Medication: 'Carvedilol 6.25 mg tablet', Missed_Held_Update_Reason: 'Internet outage' },
      { Medication: 'Gabapentin 100 mg capsule', Missed_Held_Update_Reason: 'Condition improved' },
    ];
    for (const dose of recorded) expect(doses).toContainEqual(expect.objectContaining(dose));
    expect(doses.filter(({ Res_Number, PRN }) => Res_Number === 103 && PRN)).toHaveLength(1);
  }),
);
