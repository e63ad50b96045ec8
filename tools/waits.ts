/** Measures how long a caregiver waits for a tablet, with 150 residents who have 20 orders each. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { Device, type Work, ZONE } from '../journeys/device/Device';
import type { Recording } from '../journeys/device/Engine';
import { largeCommunity } from '../server/demo/largeCommunity';
import { MedicationPass } from '../server/demo/medicationPass';
import { startServer } from '../server/server';
import { bundleForDevice } from './expo';
import { replay } from './replay';

/** Time to wait for a sync in ms, including the time for which its dialog stays open. */
const SYNC_ENDS = 5000;

interface Step {
  name: string;
  /** Prepares the step. Not included in the measurement. */
  before?: (device: Device) => Promise<void>;
  play: (device: Device) => Promise<void>;
}

/** Session that is measured. Each step continues where the last one ended. */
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
  play: async (device) => {
    await device.tap('Sync Data');
    await wait(SYNC_ENDS);
  },
});

/** Step that searches a list. After each typed letter, the list renders the residents that still match. */
const afterSearch = (list: string, field: string): Step => ({
  name: `${list}, after a search`,
  before: (device) => device.tap('Search'),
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
    play: async (device) => {
      await device.tap('Resident 1, Pat');
      await device.see('SHIFT SUMMARY');
    },
  },
  {
    name: 'from "Given" to the next dose, stored',
    before: (device) => device.tap('Medication 11'),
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
    before: (device) => device.tap('Resident 1, Pat'),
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

const DOSES = ['1', '2', '3', '4', '5', '6', '7', '8'].map((number) => `Dose ${number}`);

/** Adds doses for one resident, all due at the same time and with readings to record. */
const withReadings: typeof largeCommunity = (now) => {
  const community = largeCommunity(now);
  const pass = new MedicationPass(now, 1);
  const readings = { Record_Blood_Pressure: true, Record_Pulse: true, Record_Weight: true };
  for (const name of DOSES) pass.due(pass.order(1001, name, 'Take 1 tablet.', readings), 0);
  return { ...community, tables: { ...community.tables, ...pass.tables() } };
};

const TYPING: readonly Step[] = [
  {
    name: 'a digit of a reading for 8 doses',
    before: async (device) => {
      await logIn(device);
      await device.tap('Everyone');
      await device.tap('Next');
      await device.tap('EMAR');
      await device.tap('Resident 1, Pat');
      for (const name of DOSES) await device.tap(name);
      await device.tap('Record Items');
      await device.type('Pulse', '7');
    },
    play: (device) => device.type('Pulse', '72'),
  },
  {
    name: 'a letter of the note for the pass',
    before: async (device) => {
      await device.tap('Med Pass Note');
      await device.type('Med Pass Note', 'A');
    },
    play: (device) => device.type('Med Pass Note', 'As'),
  },
  {
    name: "a letter of a dose's note",
    before: (device) => device.type('Note: Dose 1', 'A'),
    play: (device) => device.type('Note: Dose 1', 'As'),
  },
];

const byUnit: typeof largeCommunity = (now) => {
  const community = largeCommunity(now);
  return { ...community, tables: { ...community.tables, Companies: [{ Code: 'MAIN', Schedule_Order: 'Unit' }] } };
};

const SESSIONS: readonly Session[] = [
  { community: largeCommunity, steps: MEDICATION },
  { community: withReadings, steps: TYPING },
  { community: largeCommunity, steps: SERVICES_BY_TIME },
  { community: byUnit, steps: SERVICES_BY_UNIT },
];

const WIDTH = 60;
const LOOKS = { every: 100, still: 4 };
/** Marks the steps in a recording. With a name after it, the line starts a step. Without one, it ends the step. */
const STEP = '## ';
const WORK = /"answer":\{"total":(\d+),"longest":(\d+)\}/;
/**
 * Maximum work between two checks that still counts as idle, in ms. Some things never stop, such as a clock on the
 * screen.
 */
const AT_REST = 5;

/** Waits until the app has been idle for several checks in a row. */
async function seeStill(device: Device): Promise<void> {
  for (let still = 0; still < LOOKS.still;) {
    await wait(LOOKS.every);
    still = (await device.workDone()).total > AT_REST ? 0 : still + 1;
  }
}

/** Plays a session, and marks the start and the end of each step in its recordings. */
async function play(bundle: string, { community, steps }: Session, engine?: string): Promise<Recording[]> {
  const tablet = mkdtempSync(join(tmpdir(), 'tablet-'));
  const server = await startServer({ restPort: 0, graphqlPort: 0, community });
  const recordings: Recording[] = [];
  const device = new Device({ system: 'android', bundle, folder: tablet, server, engine, recordings });
  try {
    await device.start();
    for (const step of steps) {
      await step.before?.(device);
      await seeStill(device);
      device.mark(`${STEP}${step.name}`);
      // Wait for an answer, so that the mark is recorded even if the step kills the engine.
      await device.workDone();
      await step.play(device);
      await seeStill(device);
      device.mark(STEP);
    }
  } finally {
    await device.kill();
    await server.stop();
    rmSync(tablet, { recursive: true });
  }
  return recordings;
}

function showWork(lines: readonly string[]): void {
  const works = new Map<string, Work>();
  let step = '';
  for (const line of lines) {
    if (line.includes(STEP)) step = line.slice(line.indexOf(STEP) + STEP.length);
    const [, total, longest] = WORK.exec(line)?.map(Number) ?? [];
    if (!step || total === undefined || longest === undefined) continue;
    const work = works.get(step) ?? { total: 0, longest: 0 };
    works.set(step, { total: work.total + total, longest: Math.max(work.longest, longest) });
  }
  for (const [name, { total, longest }] of works) {
    console.log(`${name.padEnd(WIDTH)}  ${String(total).padStart(4)} ms  ${String(longest).padStart(10)} ms`);
  }
}

const hermes = process.env.HERMES as string | undefined;
const engines = { 'In Node': undefined, ...(hermes && { 'In the engine of the devices': hermes }) };
const folder = mkdtempSync(join(tmpdir(), 'waits-'));
try {
  const bundle = join(folder, 'android.js');
  await bundleForDevice('android', bundle);
  for (const [place, engine] of Object.entries(engines)) {
    console.log(`\n${place.padEnd(WIDTH)}  at work  longest block`);
    for (const session of SESSIONS) {
      const said: string[] = [];
      for (const recording of await play(bundle, session, engine)) {
        said.push(...(engine ? await replay(engine, ZONE, recording, join(folder, 'session.js')) : recording.said));
      }
      showWork(said);
    }
  }
} finally {
  rmSync(folder, { recursive: true });
}
