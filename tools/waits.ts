/** What a caregiver waits for on a tablet, with 150 residents of 20 orders each. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { Device, type Work } from '../journeys/device/Device';
import { largeCommunity } from '../server/demo/largeCommunity';
import { startServer } from '../server/server';
import { bundleForAndroid } from './expo';

interface Step {
  name: string;
  /** Leads there, and isn't measured. */
  before?: (device: Device) => Promise<void>;
  play: (device: Device) => Promise<void>;
}

/** One session: each step goes on where the last one ended. */
const STEPS: readonly Step[] = [
  {
    name: 'the first download',
    before: async (device) => {
      await device.type('Company Code', 'LARGE');
      await device.type('Login', 'dana');
      await device.type('Password', 'maple2026');
      await device.tap('Login');
      await device.tap('Everyone');
    },
    play: async (device) => {
      await device.tap('Next');
      await device.see('Pre-Pour');
    },
  },
  {
    name: 'the resident list, opened',
    play: async (device) => {
      await device.tap('EMAR');
      await device.see('Resident 1, Pat');
    },
  },
  {
    name: 'the resident list, after a sync',
    before: (device) => device.tap('Menu'),
    play: (device) => device.tap('Sync Data'),
  },
  {
    name: 'from a tap on a resident to the medication pass',
    play: async (device) => {
      await device.tap('Resident 1, Pat');
      await device.see('SHIFT SUMMARY');
    },
  },
  {
    name: 'a start with a stored session',
    play: async (device) => {
      await device.kill();
      await device.start();
      await device.see('Open');
    },
  },
];

const LOOKS = { every: 100, still: 4 };
/** What runs all the time, such as a clock on the screen. */
const AT_REST = 5;

/** All the work up to a moment in which the app is still. */
async function workUntilStill(device: Device): Promise<Work> {
  const work = await device.workDone();
  for (let still = 0; still < LOOKS.still;) {
    await wait(LOOKS.every);
    const { total, longest } = await device.workDone();
    still = total > AT_REST ? 0 : still + 1;
    work.total += total;
    work.longest = Math.max(work.longest, longest);
  }
  return work;
}

async function measure(bundle: string, folder: string, engine?: string): Promise<Work[]> {
  const server = await startServer({ restPort: 0, graphqlPort: 0, community: largeCommunity });
  const device = new Device({ bundle, folder, server, engine });
  const works: Work[] = [];
  try {
    await device.start();
    for (const { before, play } of STEPS) {
      await before?.(device);
      await workUntilStill(device);
      await play(device);
      works.push(await workUntilStill(device));
    }
  } finally {
    await device.kill();
    await server.stop();
  }
  return works;
}

const WIDTH = 50;
const hermes = process.env.HERMES as string | undefined;
const engines = { 'In Node': undefined, ...(hermes && { 'In the engine of the devices': hermes }) };
const folder = mkdtempSync(join(tmpdir(), 'waits-'));
try {
  const bundle = join(folder, 'android.js');
  await bundleForAndroid(bundle);
  for (const [place, engine] of Object.entries(engines)) {
    const works = await measure(bundle, mkdtempSync(join(folder, 'tablet-')), engine);
    console.log(`\n${place.padEnd(WIDTH)}  at work  longest block`);
    for (const [position, { name }] of STEPS.entries()) {
      const [total, longest] = [works[position]?.total ?? 0, works[position]?.longest ?? 0];
      console.log(`${name.padEnd(WIDTH)}  ${String(total).padStart(4)} ms  ${String(longest).padStart(10)} ms`);
    }
  }
} finally {
  rmSync(folder, { recursive: true });
}
