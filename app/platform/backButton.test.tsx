import { fireEvent, render, screen } from '@testing-library/react';
import { TextInput } from 'react-native';
import { expect, it, vi } from 'vitest';

import { onBackPress } from './backButton';

it('leaves the field first, then the screen', () => {
  const goBack = vi.fn(() => true);
  const stop = onBackPress(goBack);
  render(<TextInput aria-label="Pulse" autoFocus />);
  const field = screen.getByRole('textbox');
  expect(document.activeElement).toBe(field);

  fireEvent.keyDown(field, { key: 'Escape' });
  expect(document.activeElement).toBe(document.body);
  expect(goBack).not.toHaveBeenCalled();

  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(goBack).toHaveBeenCalledOnce();
  stop();
});
