import { fireEvent, render, screen } from '@testing-library/react';
import { Text, TextInput } from 'react-native';
import { expect, it, vi } from 'vitest';

import { showOneButtonAlert } from './alert';
import { onBackPress } from './backButton';
import { Layer } from './Layer';

it('leaves the focused field first, then the screen', () => {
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

it('does not reach the screen behind a dialog that is opening, open or closing', () => {
  const goBack = vi.fn(() => true);
  const stop = onBackPress(goBack);
  const press = (): void => void fireEvent.keyDown(document.body, { key: 'Escape' });
  const question = (isVisible: boolean) => (
    <Layer isVisible={isVisible} isFading>
      <Text>Are you sure?</Text>
    </Layer>
  );
  const { rerender } = render(question(true));
  press();
  showOneButtonAlert('Alert', 'Nothing was saved.', 'OK');
  rerender(question(false));
  press();
  expect(goBack).not.toHaveBeenCalled();

  fireEvent.click(screen.getByText('OK'));
  press();
  expect(goBack).toHaveBeenCalledOnce();
  stop();
});
