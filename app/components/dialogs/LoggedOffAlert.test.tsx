import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { LoggedOffAlert } from './LoggedOffAlert';

afterEach(cleanup);

it('ignores the back button because ending the session deletes the data on the device', () => {
  const unlock = vi.fn();
  render(<LoggedOffAlert message="Session number 1 has already been logged off." onUnlock={unlock} />);
  fireEvent.keyDown(document, { key: 'Escape' });
  expect(unlock).not.toHaveBeenCalled();
  fireEvent.click(screen.getByRole('button', { name: 'Unlock Session' }));
  expect(unlock).toHaveBeenCalledOnce();
});
