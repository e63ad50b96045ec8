/** Connection to the host process outside the engine, which provides the files, the network and the timers. */
import { realTime, newTimes } from './clock';

declare const print: (line: string) => void;

export type Members = Record<string, unknown>;
export type Work = (...args: unknown[]) => unknown;

export const engine = globalThis as unknown as Members;
export const nothing = (): undefined => undefined;

/**
 * How long the engine was busy: in total, and the longest time without a pause in which it could have handled a tap.
 */
const work = { began: 0, aside: 0, isAside: false, total: 0, longest: 0 };

/** Runs code that takes no time on a real device, so that it isn't measured as work. */
export function aside<Result>(does: () => Result): Result {
  if (work.isAside) return does();
  const start = realTime();
  work.isAside = true;
  const result = does();
  work.isAside = false;
  work.aside += realTime() - start;
  return result;
}

export function tell(message: Members): void {
  aside(() => print(`@@${JSON.stringify(message)}`));
}

const calls = new Map<number, { resolve: Work; reject: (error: Error) => void }>();
let lastCall = 0;

/** Calls a function of the host process, which does what a real device would do itself. */
export function call(name: string, args: unknown): Promise<unknown> {
  return new Promise((resolve, reject) => {
    lastCall += 1;
    calls.set(lastCall, { resolve, reject });
    tell({ call: lastCall, name, args });
  });
}

interface Timer {
  run: () => void;
  /** Delay in ms. `Infinity` for an interval. */
  delay: number;
}

const timers = new Map<number, Timer>();
let lastTimer = 0;
let areTimersStopped = false;

/** Stops all timers, as Android does while the app is in the background. */
export function stopTimers(): void {
  areTimersStopped = true;
}

function startTimer(work: Work, delay: unknown, args: unknown[], repeats: boolean): number {
  lastTimer += 1;
  const timer = lastTimer;
  const wait = (): void => tell({ timer, delay: Number(delay) || 0 });
  const run = (): void => {
    if (repeats) wait();
    else timers.delete(timer);
    work(...args);
  };
  timers.set(timer, { run, delay: repeats ? Infinity : Number(delay) || 0 });
  wait();
  return timer;
}

export const setTimer = (work: Work, delay = 0): number => startTimer(work, delay, [], false);
const clearTimer = (timer: number): unknown => timers.delete(timer);

/** Runs a function and reports uncaught errors, because they would crash the app on a real device. */
export function guard(work: () => void): void {
  try {
    work();
  } catch (error) {
    tell({ failure: String((error as Error).stack ?? error) });
  }
}

/**
 * Clock that the app uses to measure the time between events. Only `pause` advances it, so that a busy machine makes no
 * difference.
 */
let clock = 0;
export const clockTime = (): number => clock;

/** Commands that the host process can send. */
export const commands: Record<string, (...args: never[]) => unknown> = {
  /** Advances the clock. If a call is in flight or a timer is due within this time, returns false instead. */
  pause: (milliseconds: number) => {
    const isOver = calls.size === 0 && [...timers.values()].every(({ delay }) => delay > milliseconds);
    if (isOver) clock += milliseconds;
    return isOver;
  },
  /** Returns the work since the last call. */
  workDone: () => {
    const { total, longest } = work;
    Object.assign(work, { total: 0, longest: 0 });
    return { total, longest };
  },
};

interface Message {
  timer?: number;
  call?: number;
  result?: unknown;
  error?: string;
  command?: string;
  args?: never[];
}

function take({ timer, call: id, result, error, command, args = [] }: Message): void {
  if (command !== undefined) tell({ answer: commands[command]?.(...args) ?? null });
  else if (timer !== undefined) {
    if (!areTimersStopped) timers.get(timer)?.run();
  } else if (id !== undefined) {
    if (error === undefined) calls.get(id)?.resolve(result);
    else calls.get(id)?.reject(new Error(error));
    calls.delete(id);
  }
}

Object.assign(engine, {
  setTimeout: (work: Work, delay: unknown, ...args: unknown[]) => startTimer(work, delay, args, false),
  setInterval: (work: Work, delay: unknown, ...args: unknown[]) => startTimer(work, delay, args, true),
  clearTimeout: clearTimer,
  clearInterval: clearTimer,
  requestAnimationFrame: (work: Work) => setTimer(() => work(Date.now()), 16),
  cancelAnimationFrame: clearTimer,
  __receive: (message: Message) => {
    Object.assign(work, { began: realTime(), aside: 0 });
    guard(() => take(message));
  },
  /** Called after each message, once everything that it triggered is done. */
  __rest: () => {
    const took = realTime() - work.began - work.aside;
    work.total += took;
    work.longest = Math.max(work.longest, took);
    const times = newTimes();
    if (times.length > 0) tell({ times });
  },
});

const missed = new Set<string>();

/** Reports something that the app tried to use but that isn't simulated. Each is reported only once. */
export function miss(what: string): void {
  if (!missed.has(what)) tell({ missed: what });
  missed.add(what);
}

/** Wraps an object, and reports members that the app tries to use but that aren't simulated. */
export function named<Known extends object>(name: string, members: Known): Known {
  return new Proxy(members, {
    get(found, key) {
      if (!(key in found) && typeof key === 'string') miss(`${name}.${key}`);
      return Reflect.get(found, key) as unknown;
    },
  });
}

/** Creates an object that has every member. Each one is a function that returns `answer`. */
export const anything = (answer?: unknown): Members => new Proxy({}, { get: () => () => answer, has: () => true });
