type Listener = () => void;
const listeners = new Set<Listener>();

/** Calls the listener at every touch, press and key, including those in dialogs. Returns a function that removes it. */
export function onWork(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function notify(): void {
  for (const listener of listeners) listener();
}

/** Handlers for the view around the whole app. */
export const SIGNS_OF_WORK = {
  onTouchStartCapture: notify,
  onPointerDown: notify,
  onKeyDownCapture: notify,
  // A press with TalkBack sends no touch event.
  onClickCapture: notify,
  // The on-screen keyboard sends no key events.
  onChangeCapture: notify,
};
