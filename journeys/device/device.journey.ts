import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, inject, it } from 'vitest';

import { type RunningServer, startServer } from '../../server/server';
import { Device } from './Device';

const SHIFT_LOG = 'SessionUnlockDump_2026-01-31.txt';
const METOPROLOL = '701001';
const OWN_FILES = 'file:///data/user/0/app.caregiver/files';
const DOWNLOADS = 'file:///storage/emulated/0/Download/Vyncourt';

async function onTablet(play: (device: Device, server: RunningServer) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'tablet-'));
  const server = await startServer({ restPort: 0, graphqlPort: 0 });
  const files = { [`${OWN_FILES}/${SHIFT_LOG}`]: { text: '["unsent"]', time: 1 } };
  const device = new Device({ bundle: inject('androidBundle'), folder, server, files });
  try {
    await device.start();
    await play(device, server);
  } finally {
    await device.kill();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
}

it('a session on an Android tablet outlives the app', () =>
  onTablet(async (device, server) => {
    const isHeld = (): unknown =>
      server.control.rows('Med_Provider_Schedule').find((schedule) => schedule.Provider_ID === 1)?.Checked_Out;

    await device.tap('Download Shift Log');
    await device.tap(`Download ${SHIFT_LOG}`);
    await device.seeShown(`${SHIFT_LOG} has been downloaded`);
    expect(device.files[`${DOWNLOADS}/${SHIFT_LOG}`]?.text).toBe('["unsent"]');
    await device.tap('Close');

    await device.type('Company Code', 'MAPLE');
    await device.type('Login', 'dana');
    await device.type('Password', 'maple2026');
    await device.tap('Login');
    await device.tap('Maple Court');
    await device.tap('East Wing');
    await device.tap('Next');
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
    await device.see('Do you want to record Attempted, Given, or Not Given?');
    await device.tap('No');
    await device.see('Select Resident');
    await device.back();
    await device.see('Residents with medications that need attention');

    await device.kill();
    await device.start();
    await device.type('Password', 'wrong');
    await device.tap('Open');
    await device.see('Password incorrect');
    await device.type('Password', 'maple2026');
    await device.tap('Open');
    await device.see('Pre-Pour');

    await device.tap('Menu');
    await device.tap('Logout');
    await device.tap('Yes');
    await device.see('Company Code: MAPLE');
    expect(isHeld()).toBe(false);
  }));
