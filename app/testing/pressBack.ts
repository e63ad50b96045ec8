import { fireEvent } from '@testing-library/react';

/**
 * Ends the fade animations of dialogs, which don't finish opening or closing before that. jsdom only knows the event's
 * prefixed name.
 */
export function endFading(): void {
  for (const element of document.querySelectorAll('div')) {
    fireEvent(element, new Event('webkitAnimationEnd', { bubbles: true }));
  }
}

/** Presses the back button. Dialogs only react to it after they have faded in. */
export function pressBack(): void {
  endFading();
  fireEvent.keyDown(document.body, { key: 'Escape' });
  fireEvent.keyUp(document.body, { key: 'Escape' });
}
