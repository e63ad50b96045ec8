import { isLayerInFront } from './layersInFront';

const listeners: (() => boolean)[] = [];

/** Ignores Escape while a dialog is open. The dialog handles it, as on a device. */
function handleKey(event: KeyboardEvent): void {
  if (event.key === 'Escape' && !isLayerInFront()) listeners.findLast((listener) => listener());
}

/**
 * Blurs the focused field on the first press, just as a device hides the keyboard. `handleKey` doesn't receive that
 * press, because fields stop the propagation of their key events.
 */
function leaveField({ key, target }: KeyboardEvent): void {
  if (key === 'Escape' && !isLayerInFront() && target instanceof HTMLElement) target.blur();
}

/** Adds a listener for the Escape key, which serves as the back button in the browser. */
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

/** Tries to close the window. Browsers only allow that for windows that were opened by a page. */
export function closeApp(): void {
  window.close();
}
