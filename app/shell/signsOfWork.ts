type Listener = () => void;
const listeners = new Set<Listener>();

/** Tells of every touch, press and key, also in what lies in front of the screen; answers how to stop. */
export function onWork(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function tell(): void {
  for (const listener of listeners) listener();
}

/** Belongs to the view around the whole app. */
export const SIGNS_OF_WORK = {
  onTouchStartCapture: tell,
  onPointerDown: tell,
  onKeyDownCapture: tell,
  // TalkBack presses without a touch.
  onClickCapture: tell,
  // The keyboard on the screen types without a key.
  onChangeCapture: tell,
};
