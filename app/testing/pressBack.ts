import { fireEvent } from '@testing-library/react';

/** Ends the fading of dialogs, which open and close with it. jsdom knows this event only by its old name. */
export function endFading(): void {
  for (const element of document.querySelectorAll('div')) {
    fireEvent(element, new Event('webkitAnimationEnd', { bubbles: true }));
  }
}

/** Presses the back button. Dialogs react to it only once they have faded in. */
export function pressBack(): void {
  endFading();
  fireEvent.keyDown(document.body, { key: 'Escape' });
  fireEvent.keyUp(document.body, { key: 'Escape' });
}
