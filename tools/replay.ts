import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';

import type { Recording } from '../journeys/device/Engine';

const FIRST_MESSAGE = '__receive';
const TIMES = /@@\{"times":(.*)\}/;
const ROOM_FOR_OUTPUT = 1e9;

/** Defines `then`, which runs each message separately. `later` is the engine's own timer, which the bundle replaces. */
const DEFINE_THEN = `
  var later = setTimeout;
  function then(code) { later(function () { $262.evalScript(code); }, 0); }
`;

const count = (lines: readonly string[]): number => lines.filter((line) => line.includes('@@')).length;

/**
 * Replays a recorded session as a single program, so that the engine compiles everything ahead of time, as in an app on
 * a device. If it received the code line by line, it would compile each function on its first call, and that would
 * count as waiting time.
 */
export async function replay(engine: string, zone: string, { told, said }: Recording, file: string): Promise<string[]> {
  const start = told.findIndex((code) => code.startsWith(FIRST_MESSAGE));
  const times = said.flatMap((line) => JSON.parse(TIMES.exec(line)?.[1] ?? '[]') as number[]);
  const program = [
    DEFINE_THEN,
    ...told.slice(start).map((code) => `then(${JSON.stringify(code)})`),
    `__times = ${JSON.stringify(times)}`,
    ...told.slice(0, start),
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
