import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';

import { AlertModal } from './AlertModal';

it('asks its parent to close it, then runs the callback', () => {
  const calls: string[] = [];
  render(
    <AlertModal
      isVisible
      alertMessage="Saved"
      onRequestClose={() => calls.push('close')}
      callBackHandler={() => calls.push('go on')}
    />,
  );
  expect(screen.getByRole('dialog', { name: 'Alert' }).textContent).toContain('Saved');
  fireEvent.click(screen.getByRole('button', { name: 'Ok' }));
  expect(calls).toEqual(['close', 'go on']);
});
