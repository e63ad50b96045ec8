type Listener = () => void;
const listeners = new Set<Listener>();

/**
 * Calls the listener on every touch, click and key press, including those in dialogs. Returns a function that removes
 * it.
 */
export function onWork(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function notify(): void {
  for (const listener of listeners) listener();
}

/** Event handlers for the app's root view, used to detect user activity. */
export const SIGNS_OF_WORK = {
  onTouchStartCapture: notify,
  onPointerDown: notify,
  onKeyDownCapture: notify,
  // Presses with TalkBack don't send touch events.
  onClickCapture: notify,
  // The on-screen keyboard doesn't send key events.
  onChangeCapture: notify,
};
