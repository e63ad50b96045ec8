import { fireEvent } from '@testing-library/react';

/** A dialog answers the back button once it has faded in; jsdom has that event under its old name. */
export function pressBack(): void {
  for (const element of document.querySelectorAll('div')) {
    fireEvent(element, new Event('webkitAnimationEnd', { bubbles: true }));
  }
  fireEvent.keyDown(document.body, { key: 'Escape' });
  fireEvent.keyUp(document.body, { key: 'Escape' });
}
