/** What a caregiver waits for on a tablet, with 150 residents of 20 orders each. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { Device, type Work } from '../journeys/device/Device';
import { largeCommunity } from '../server/demo/largeCommunity';
import { startServer } from '../server/server';
import { bundleForAndroid } from './expo';

/** With the dialog of a sync. */
const DRAWER_CLOSES = 3000;
/** Before that a second tap is taken for a slip. */
const TAP_GUARD = 1000;

interface Step {
  name: string;
  /** Leads there, and isn't measured. */
  before?: (device: Device) => Promise<void>;
  play: (device: Device) => Promise<void>;
}

/** One session: each step goes on where the last one ended. */
interface Session {
  community: typeof largeCommunity;
  steps: readonly Step[];
}

async function logIn(device: Device): Promise<void> {
  await device.type('Company Code', 'LARGE');
  await device.type('Login', 'dana');
  await device.type('Password', 'maple2026');
  await device.tap('Login');
}

const afterSync = (list: string): Step => ({
  name: `${list}, after a sync`,
  before: (device) => device.tap('Menu'),
  play: (device) => device.tap('Sync Data'),
});

/** The list draws whom each letter leaves. */
const afterSearch = (list: string, field: string): Step => ({
  name: `${list}, after a search`,
  before: async (device) => {
    await wait(DRAWER_CLOSES);
    await device.tap('Search');
  },
  play: (device) => device.type(field, '1'),
});

const openedServices = (list: string, first: string): Step => ({
  name: `${list}, downloaded and opened`,
  before: async (device) => {
    await logIn(device);
    await device.tap('Care Team');
  },
  play: async (device) => {
    await device.tap('Next');
    await device.see(first);
  },
});

async function fillVitalSigns(device: Device): Promise<void> {
  const readings = { Systolic: '120', Diastolic: '80', Pulse: '70', Weight: '150' };
  for (const [name, value] of Object.entries(readings)) await device.type(name, value);
  await device.tap('Confirm');
  await device.see('Time Spent');
}

const MEDICATION: readonly Step[] = [
  {
    name: 'the first download',
    before: async (device) => {
      await logIn(device);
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
  afterSync('the resident list'),
  {
    name: 'from a tap on a resident to the medication pass',
    before: () => wait(DRAWER_CLOSES),
    play: async (device) => {
      await device.tap('Resident 1, Pat');
      await device.see('SHIFT SUMMARY');
    },
  },
  {
    name: 'from "Given" to the next dose, stored',
    before: async (device) => {
      await device.tap('Medication 11');
      await wait(TAP_GUARD);
    },
    play: async (device) => {
      await device.tap('Given');
      await device.see('Tot: 0');
    },
  },
  {
    name: 'the resident list, after a recording',
    play: async (device) => {
      await device.back();
      await device.see('Select Resident');
    },
  },
  afterSearch('the resident list', 'Search Residents'),
  {
    name: 'a start with a stored session',
    play: async (device) => {
      await device.kill();
      await device.start();
      await device.see('Open');
    },
  },
];

const SERVICES_BY_TIME: readonly Step[] = [
  openedServices('the services by time', 'Pat Resident 1'),
  afterSync('the services by time'),
  {
    name: 'from a tap on a service to its open card',
    before: () => wait(DRAWER_CLOSES),
    play: async (device) => {
      await device.tap('Pat Resident 1');
      await device.see('Systolic');
    },
  },
  {
    name: 'from "Confirm" to the stored service, and the list',
    before: fillVitalSigns,
    play: async (device) => {
      await device.tap('Confirm');
      await device.see('Pat Resident 2');
    },
  },
  afterSearch('the services by time', 'Search By Name'),
];

const SERVICES_BY_UNIT: readonly Step[] = [
  openedServices('the residents with services', 'Resident 1, Pat'),
  afterSync('the residents with services'),
  {
    name: "from a tap on one of a resident's services to its card",
    before: async (device) => {
      await wait(DRAWER_CLOSES);
      await device.tap('Resident 1, Pat');
    },
    play: async (device) => {
      await device.tap('Vital signs');
      await device.see('Systolic');
    },
  },
  {
    name: 'from "Confirm" to the stored service',
    before: fillVitalSigns,
    play: async (device) => {
      await device.tap('Confirm');
      await device.see('1 mins (');
    },
  },
  {
    name: 'the residents with services, after a recording',
    play: async (device) => {
      await device.back();
      await device.see('S: 8');
    },
  },
  afterSearch('the residents with services', 'Search By Name'),
];

const byUnit: typeof largeCommunity = (now) => {
  const community = largeCommunity(now);
  return { ...community, tables: { ...community.tables, Companies: [{ Code: 'MAIN', Schedule_Order: 'Unit' }] } };
};

const SESSIONS: readonly Session[] = [
  { community: largeCommunity, steps: MEDICATION },
  { community: largeCommunity, steps: SERVICES_BY_TIME },
  { community: byUnit, steps: SERVICES_BY_UNIT },
];

const WIDTH = 60;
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

function show(name: string, { total, longest }: Work): void {
  console.log(`${name.padEnd(WIDTH)}  ${String(total).padStart(4)} ms  ${String(longest).padStart(10)} ms`);
}

async function measure(bundle: string, { community, steps }: Session, engine?: string): Promise<void> {
  const tablet = mkdtempSync(join(tmpdir(), 'tablet-'));
  const server = await startServer({ restPort: 0, graphqlPort: 0, community });
  const device = new Device({ bundle, folder: tablet, server, engine });
  try {
    await device.start();
    for (const { name, before, play } of steps) {
      await before?.(device);
      await workUntilStill(device);
      await play(device);
      show(name, await workUntilStill(device));
    }
  } finally {
    await device.kill();
    await server.stop();
    rmSync(tablet, { recursive: true });
  }
}

const hermes = process.env.HERMES as string | undefined;
const engines = { 'In Node': undefined, ...(hermes && { 'In the engine of the devices': hermes }) };
const folder = mkdtempSync(join(tmpdir(), 'waits-'));
try {
  const bundle = join(folder, 'android.js');
  await bundleForAndroid(bundle);
  for (const [place, engine] of Object.entries(engines)) {
    console.log(`\n${place.padEnd(WIDTH)}  at work  longest block`);
    for (const session of SESSIONS) await measure(bundle, session, engine);
  }
} finally {
  rmSync(folder, { recursive: true });
}
