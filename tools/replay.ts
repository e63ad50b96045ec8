import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';

import type { Recording } from '../journeys/device/Engine';

const FIRST_MESSAGE = '__receive';
const REST = '__rest()';
const ROOM_FOR_OUTPUT = 1e9;

/** At each line the clock stands as it stood when the line was sent. */
const CLOCK = `
  var later = setTimeout, deviceTime = Date.now, ahead = 0;
  Date.now = function () { return deviceTime() + ahead; };
  Date = class extends Date { constructor(...parts) { super(...(parts.length > 0 ? parts : [Date.now()])); } };
  function goTo(time) { ahead = time - deviceTime(); }
  function at(time, code) { later(function () { if (time) goTo(time); $262.evalScript(code); }, 0); }
`;

const count = (lines: readonly string[]): number => lines.filter((line) => line.includes('@@')).length;

/**
 * Plays a recorded session once more, as one program. On a device an app comes compiled; told line by line, the engine
 * compiles each function when it is first called, and a caregiver would seem to wait for that.
 */
export async function replay(engine: string, zone: string, { told, said }: Recording, file: string): Promise<string[]> {
  const start = told.findIndex(({ code }) => code.startsWith(FIRST_MESSAGE));
  const program = [
    CLOCK,
    // The bundle brings timers of its own. What a message took is read from the clock that it began with.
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
