/** React has its work done by the device, piece by piece: between two of them a tap is answered. */
import { engine, setTimer } from './outside';

/** Runs until it answers nothing more to go on with. */
type Piece = (isLate: boolean) => unknown;
interface Task {
  callback: Piece | null;
}

/** In milliseconds: what may wait pauses as if somebody were always tapping. */
const SLICE = 5;
const PRIORITY = { immediate: 1, userBlocking: 2, normal: 3, low: 4, idle: 5 };
const current = { priority: PRIORITY.normal, began: 0 };

function run(task: Task, priority: number): void {
  const { callback } = task;
  if (!callback) return;
  task.callback = null;
  Object.assign(current, { priority, began: Date.now() });
  const next = callback(false);
  current.priority = PRIORITY.normal;
  if (typeof next === 'function') start(task, next as Piece, priority);
}

function start(task: Task, callback: Piece, priority: number): Task {
  task.callback = callback;
  setTimer(() => run(task, priority));
  return task;
}

engine.nativeRuntimeScheduler = {
  unstable_ImmediatePriority: PRIORITY.immediate,
  unstable_UserBlockingPriority: PRIORITY.userBlocking,
  unstable_NormalPriority: PRIORITY.normal,
  unstable_LowPriority: PRIORITY.low,
  unstable_IdlePriority: PRIORITY.idle,
  unstable_scheduleCallback: (priority: number, callback: Piece) => start({ callback: null }, callback, priority),
  unstable_cancelCallback: (task: Task) => {
    task.callback = null;
  },
  unstable_getCurrentPriorityLevel: () => current.priority,
  unstable_shouldYield: () => Date.now() - current.began > SLICE,
  unstable_requestPaint: () => undefined,
  unstable_now: () => Date.now(),
};
