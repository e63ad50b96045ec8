/**
 * Simulates the device's scheduler. React splits its work into small tasks, so that a tap can be handled between two of
 * them.
 */
import { engine, setTimer } from './outside';

/** Part of a task. If there is more to do, it returns the next part. */
type Piece = (isLate: boolean) => unknown;
interface Task {
  callback: Piece | null;
}

/** Time slice in ms. After it, React pauses work that can wait, as if the caregiver was always tapping. */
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
