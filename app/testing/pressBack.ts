import { fireEvent } from '@testing-library/react';

/** Dialogs come and go with it; jsdom has the event under its old name. */
export function endFading(): void {
  for (const element of document.querySelectorAll('div')) {
    fireEvent(element, new Event('webkitAnimationEnd', { bubbles: true }));
  }
}

/** A dialog answers the back button once it has faded in. */
export function pressBack(): void {
  endFading();
  fireEvent.keyDown(document.body, { key: 'Escape' });
  fireEvent.keyUp(document.body, { key: 'Escape' });
}
