/**
 * Gives the app the date and time, and records them. A replay returns the recorded ones. With other times, the app could
 * behave differently, for example because it uses them to decide when to pause rendering.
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
