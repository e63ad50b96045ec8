import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, it } from 'vitest';

import type { RunningServer } from '../server/server';
import type { Row, Table } from '../server/store';
import { WallTime } from '../server/wallClock';
import { barcodePicture } from './barcodePicture';
import { onDevice, type Size, withServer } from './browser';
import { EVENING, MedicationPass, recordedRows } from './MedicationPass';
import { hear } from './steps';

const folder = mkdtempSync(join(tmpdir(), 'caregiver-day-'));
afterAll(() => rmSync(folder, { recursive: true }));

const PACKET = '701004';
const picture = join(folder, `${PACKET}.y4m`);
writeFileSync(picture, barcodePicture(PACKET));
const CAMERA = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${picture}`,
];

const LATER = { device: new Date('2026-03-05T20:30:30-06:00'), server: '2026-03-05 20:30:30' };

async function giveWithWitness(pass: MedicationPass): Promise<void> {
  await pass.select('Oxycodone');
  await pass.fillRecord();
  await pass.choose('Correct');
  await pass.sign('sam', 'witness1');
  await pass.record('Given');
  await pass.seeStored();
}

async function giveTheEveningsDoses(pass: MedicationPass): Promise<void> {
  const { page } = pass;
  await pass.open('Adams, Ruth');
  await pass.select('Metoprolol', 'Vitamin D3');
  await pass.fillRecord();
  await pass.type('Pulse', '72');
  await pass.type('Quantity Given', '1');
  await pass.record('Given');
  await pass.seeStored();
  await pass.leave();

  await pass.open('Baker, Thomas');
  await Promise.all([hear(page, 'Scanned successfully'), pass.press('Scan')]);
  await pass.press('Close');
  await pass.record('Not Given');
  await pass.choose('Refused');
  await pass.press('Save');
  await pass.seeStored();
  await pass.show('Missed/Held');
  await pass.select('Lisinopril');
  await pass.fillRecord();
  await pass.type('Systolic', '120');
  await pass.type('Diastolic', '80');
  await pass.type('Quantity Given', '1');
  await pass.record('Given');
  await pass.choose('Internet outage');
  await pass.press('Save');
  await pass.seeStored();
  await pass.leave();

  await pass.open('Garcia, Elena');
  await giveWithWitness(pass);
  await pass.show('PRN');
  await giveWithWitness(pass);
}

async function seeSynced({ page }: MedicationPass): Promise<void> {
  await page.getByText('Uploading').waitFor({ state: 'detached' });
}

/** Opens the locked session of a tablet that was put away for a while. */
async function openAgainLater(pass: MedicationPass, server: RunningServer): Promise<void> {
  const { page } = pass;
  await page.clock.setFixedTime(LATER.device);
  server.control.world.setNow(WallTime.read(LATER.server));
  await page.reload();
  await page.getByLabel('Password', { exact: true }).fill('maple2026');
  await pass.press('Open');
  await pass.press('EMAR');
  // Sync now. Otherwise an automatic sync would start later and interrupt something else.
  await pass.pressInMenu('Sync Data');
  await seeSynced(pass);
}

async function recordResult(pass: MedicationPass): Promise<void> {
  await pass.open('Garcia, Elena', 'PRN');
  await pass.press('Enter Result');
  await pass.choose('Effective');
  await pass.press('Save');
  await pass.page.getByRole('dialog').waitFor({ state: 'detached' });
  await pass.leave();
}

async function closeMedPass(pass: MedicationPass, reason: string): Promise<void> {
  await pass.answer(/medications that need attention/, 'Close Med Pass');
  await pass.choose(reason);
  await pass.press('Done');
}

async function pourForTheNight(pass: MedicationPass): Promise<void> {
  await pass.pressInMenu('Change to Pre-Pour');
  await closeMedPass(pass, 'Emergency');
  await pass.type('Time', '10:45 PM');
  await pass.press('Save');
  await pass.open('Baker, Thomas');
  if (pass.size === 'tablet') {
    await pass.press('HEEDWELL');
    await pass.type('HEEDWELL Note', 'Cannot sleep');
    await pass.page.keyboard.press('Escape');
    await pass.page.getByRole('dialog').waitFor({ state: 'hidden' });
  }
  await pass.select('Metformin');
  await pass.leave();
  await pass.answer(/record as Poured/, 'Yes');
  if (pass.size === 'tablet') {
    // Leaving the resident would discard the unfinished observation, so it is shown again.
    await pass.press('Cancel');
    await pass.leave();
  }
  await pass.pressInMenu('Change to Med Pass');
  await pass.press('Yes');
}

const AT_FIRST = { Given_or_Recorded_Date: '03/05/2026', Given_or_Recorded_Time: '07:45 PM' };
const GIVEN = { ...AT_FIRST, Given: true };
const WITNESSED = { ...GIVEN, SecondSig_Employee_ID: 'E2' };
const COUNTED = { Date: '03/05/2026', Time: '07:45 PM', Action: 'Given', Adjust_Qty: -1 };

/** Rows that the server must have received from the caregiver in the end: each row once, in the community's time. */
const RECEIVED: Partial<Record<Table, Row[]>> = {
  Med_Delivery: [
    { Medication: 'Metoprolol 25 mg tablet', Scheduled_Time: '07:50 PM', ...GIVEN },
    { Medication: 'Vitamin D3 capsule', ...GIVEN },
    { Medication: 'Lisinopril 10 mg tablet', ...GIVEN, Missed_Held_Update_Reason: 'Internet outage' },
    { Medication: 'Metformin 500 mg tablet', ...AT_FIRST, Not_Given_Reason: 'Refused', Scanned: true },
    { Scheduled_Time: '10:45 PM', Poured_When_Display: '2026-03-05 20:30:00' },
    { Medication: 'Oxycodone 5 mg tablet', ...WITNESSED },
    {
      Medication: 'Oxycodone 5 mg tablet as needed',
      ...WITNESSED,
      PRN_Results: 'Effective',
      PRN_Result_When_Display: '03/05/2026 08:30 PM',
    },
  ],
  Med_Count_Log: [
    { ...COUNTED, Qty_Remaining: 27, Most_Current: false },
    { ...COUNTED, Qty_Remaining: 26, Most_Current: true },
  ],
  Res_Vitals: [{ Pulse: '72' }, { Blood_Pressure: '120/80' }],
};

it.concurrent.for<Size>(['tablet', 'phone'])('an evening in Maple Court, on a %s', (size, { expect }) =>
  withServer(
    (server) =>
      onDevice(
        size,
        server,
        async (page) => {
          const { control } = server;
          const pass = await MedicationPass.start(page, size, 'EMAR');
          await giveTheEveningsDoses(pass);
          control.fail({ kind: '/emarSyncUploadAPI', status: 503 });
          await pass.sync();
          await pass.answer(/Upload did not complete/, 'Try again');
          await seeSynced(pass);
          await openAgainLater(pass, server);
          await recordResult(pass);
          await pourForTheNight(pass);
          await pass.pressInMenu('Logout');
          await closeMedPass(pass, 'End of shift');
          await page.getByRole('button', { name: 'Login' }).waitFor();

          const tables = Object.keys(RECEIVED) as Table[];
          const received = Object.fromEntries(tables.map((table) => [table, recordedRows(server, table)]));
          expect(received).toMatchObject(RECEIVED);
          const reasons = control.rows('Med_Provider_Sched_Log').filter((entry) => entry.More_Tag === 'Reason');
          expect(reasons).toMatchObject([{ More_Data: 'End of shift', Date_Time: '2026-03-05 20:30:30' }]);
        },
        { now: EVENING.device, args: CAMERA, permissions: ['camera'] },
      ),
    { now: EVENING.server, isClockStill: true },
  ),
);
