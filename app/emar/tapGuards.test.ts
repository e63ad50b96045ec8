import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { processValues } from '../shell/processValues';
import { preventSimultaneousClick, setActionPerformedOnMedication } from './tapGuards';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it.each([
  ['AnyActionPerformed', preventSimultaneousClick, 1000],
  ['medActionPerformed', setActionPerformedOnMedication, 2500],
] as const)('sets %s for a moment, counted from the first call', (flag, guard, duration) => {
  guard();
  vi.advanceTimersByTime(duration - 500);
  guard();
  vi.advanceTimersByTime(499);
  expect(processValues[flag]).toBe(true);
  vi.advanceTimersByTime(1);
  expect(processValues[flag]).toBe(false);
});
