/** The line to the process around the engine: it has the files, the network and the timers. */
declare const print: (line: string) => void;

export type Members = Record<string, unknown>;
export type Work = (...args: unknown[]) => unknown;

export const engine = globalThis as unknown as Members;
export const nothing = (): undefined => undefined;

/** How long the engine was at work, and how long at most without a pause in which it could have answered a tap. */
const work = { began: 0, aside: 0, isAside: false, total: 0, longest: 0 };

/** What takes no time on a device. */
export function aside<Result>(does: () => Result): Result {
  if (work.isAside) return does();
  const start = Date.now();
  work.isAside = true;
  const result = does();
  work.isAside = false;
  work.aside += Date.now() - start;
  return result;
}

export function tell(message: Members): void {
  aside(() => print(`@@${JSON.stringify(message)}`));
}

const calls = new Map<number, { resolve: Work; reject: (error: Error) => void }>();
let lastCall = 0;

/** Asks the process outside for what a device would do itself. */
export function call(name: string, args: unknown): Promise<unknown> {
  return new Promise((resolve, reject) => {
    lastCall += 1;
    calls.set(lastCall, { resolve, reject });
    tell({ call: lastCall, name, args });
  });
}

interface Timer {
  run: () => void;
  /** For ever, for one that comes again and again. */
  delay: number;
}

const timers = new Map<number, Timer>();
let lastTimer = 0;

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

/** What is thrown where nobody catches it ends an app. */
export function guard(work: () => void): void {
  try {
    work();
  } catch (error) {
    tell({ failure: String((error as Error).stack ?? error) });
  }
}

/** Tells how soon one thing follows another. Only a pause moves it: it doesn't matter how long a busy machine takes. */
let clock = 0;
export const clockTime = (): number => clock;

/** What can be asked of the device from outside. */
export const commands: Record<string, (...args: never[]) => unknown> = {
  /** Is over once all is done that was under way or due within it; answers whether it is. */
  pause: (milliseconds: number) => {
    const isOver = calls.size === 0 && [...timers.values()].every(({ delay }) => delay > milliseconds);
    if (isOver) clock += milliseconds;
    return isOver;
  },
  /** Since it was last asked. */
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
  else if (timer !== undefined) timers.get(timer)?.run();
  else if (id !== undefined) {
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
    Object.assign(work, { began: Date.now(), aside: 0 });
    guard(() => take(message));
  },
  /** Comes after each message, once everything that followed from it is done. */
  __rest: () => {
    const took = Date.now() - work.began - work.aside;
    work.total += took;
    work.longest = Math.max(work.longest, took);
  },
});

const missed = new Set<string>();

/** Names what is asked for in vain, once. */
export function miss(what: string): void {
  if (!missed.has(what)) tell({ missed: what });
  missed.add(what);
}

/** Names the members that are asked for in vain. */
export function named<Known extends object>(name: string, members: Known): Known {
  return new Proxy(members, {
    get(found, key) {
      if (!(key in found) && typeof key === 'string') miss(`${name}.${key}`);
      return Reflect.get(found, key) as unknown;
    },
  });
}

/** Has every member: a function with the same answer. */
export const anything = (answer?: unknown): Members => new Proxy({}, { get: () => () => answer, has: () => true });
