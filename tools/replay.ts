import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';

import type { Recording } from '../journeys/device/Engine';

const FIRST_MESSAGE = '__receive';
const REST = '__rest()';
const ROOM_FOR_OUTPUT = 1e9;

/** Sets the clock before each line is run, to the time at which the line was sent. */
const CLOCK = `
  var later = setTimeout, deviceTime = Date.now, ahead = 0;
  Date.now = function () { return deviceTime() + ahead; };
  Date = class extends Date { constructor(...parts) { super(...(parts.length > 0 ? parts : [Date.now()])); } };
  function goTo(time) { ahead = time - deviceTime(); }
  function at(time, code) { later(function () { if (time) goTo(time); $262.evalScript(code); }, 0); }
`;

const count = (lines: readonly string[]): number => lines.filter((line) => line.includes('@@')).length;

/**
 * Replays a recorded session as a single program, so that the engine compiles everything ahead of time, as in an app on
 * a device. If it received the code line by line, it would compile each function on its first call, and that would
 * count as waiting time.
 */
export async function replay(engine: string, zone: string, { told, said }: Recording, file: string): Promise<string[]> {
  const start = told.findIndex(({ code }) => code.startsWith(FIRST_MESSAGE));
  const program = [
    CLOCK,
    // `at` uses the engine's own timers, since the bundle replaces them. The clock isn't set again before `__rest()`,
    // which measures how long the last message took.
    ...told.slice(start).map(({ time, code }) => `at(${code === REST ? 0 : time}, ${JSON.stringify(code)})`),
    `goTo(${told[0]?.time});`,
    ...told.slice(0, start).map(({ code }) => code),
  ];
  await writeFile(file, program.join(';\n'));
  const env = { ...process.env, TZ: zone };
  const { stdout } = await promisify(execFile)(engine, ['-w', '-O', '-eager', file], {
    env,
    maxBuffer: ROOM_FOR_OUTPUT,
  });
  const lines = stdout.trimEnd().split('\n');
  if (count(lines) !== count(said)) console.log('This session went another way when it was played again:');
  return lines;
}
