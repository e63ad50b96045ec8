/**
 * Date and time for the app. The app decides by them, such as when to pause rendering, so a session only goes the same
 * way when it is replayed if the app gets the recorded times.
 */
const { now } = Date;

/** Real time, even in a replay. Measures how long something took. */
export const realTime = (): number => now();

/** Times that the app gets. A replay starts with the recorded ones. Undefined if the session isn't being recorded. */
const { __times: times } = globalThis as { __times?: number[] };
let used = 0;
let reported = 0;

function nextTime(): number {
  if (!times) return now();
  if (used === times.length) times.push(now());
  used += 1;
  return times[used - 1] ?? 0;
}

/** Returns the times that the app got since the last call. */
export function newTimes(): number[] {
  const since = times?.slice(reported, used) ?? [];
  reported = used;
  return since;
}

if (times) {
  Date.now = nextTime;
  globalThis.Date = class extends Date {
    constructor(...parts: [] | [number]) {
      super(...(parts.length === 0 ? ([nextTime()] as const) : parts));
    }
  } as DateConstructor;
}
