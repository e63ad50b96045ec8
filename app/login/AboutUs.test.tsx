import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';

import type { Navigation } from '../shell/navigationUtils';
import { emar } from '../shell/processValues';
import { AboutUs } from './AboutUs';

it('makes up for a skipped automatic sync once the screen is closed', () => {
  vi.useFakeTimers();
  const goBack = vi.fn();
  emar.syncUpdateHandler = vi.fn();
  render(<AboutUs navigation={{ goBack } as unknown as Navigation} />);
  expect(screen.getByText(/^Version .+\. Last Updated 11\/06\/2023$/)).toBeTruthy();
  fireEvent.keyDown(document, { key: 'Escape' });
  vi.advanceTimersByTime(999);
  expect(goBack).toHaveBeenCalledOnce();
  expect(emar.syncUpdateHandler).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(emar.syncUpdateHandler).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
