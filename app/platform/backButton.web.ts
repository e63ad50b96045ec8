import { isLayerInFront } from './layersInFront';

const listeners: (() => boolean)[] = [];

/** A layer above the screen keeps the press, as on a device. */
function handleKey(event: KeyboardEvent): void {
  if (event.key === 'Escape' && !isLayerInFront()) listeners.findLast((listener) => listener());
}

/**
 * In a field, the first press only leaves the field, just as it hides the keyboard on a device. `handleKey` doesn't get
 * that press, since fields stop their key events.
 */
function leaveField({ key, target }: KeyboardEvent): void {
  if (key === 'Escape' && !isLayerInFront() && target instanceof HTMLElement) target.blur();
}

/** Escape is the browser's back button. */
export function onBackPress(listener: () => boolean): () => void {
  if (listeners.length === 0) {
    document.addEventListener('keydown', leaveField, true);
    document.addEventListener('keydown', handleKey);
  }
  listeners.push(listener);
  return () => {
    const position = listeners.lastIndexOf(listener);
    if (position >= 0) listeners.splice(position, 1);
    if (listeners.length > 0) return;
    document.removeEventListener('keydown', leaveField, true);
    document.removeEventListener('keydown', handleKey);
  };
}

/** A browser closes only the windows that a page has opened itself. */
export function closeApp(): void {
  window.close();
}
