import { afterEach, expect, it, vi } from 'vitest';

import { watchBackgroundLimit } from './backgroundLimit';

const app = vi.hoisted(() => ({ change: (_state: string): void => undefined }));
vi.mock('../platform/appLifecycle', () => ({
  currentAppState: () => 'active',
  onAppStateChange: (listener: (state: string) => void) => {
    app.change = listener;
    return () => undefined;
  },
}));

const MINUTE = 60_000;

afterEach(() => {
  vi.useRealTimers();
});

it.each([
  [[89], 0],
  [[90], 1],
  // Returning to the app resets the timeout.
  [[89, 89], 0],
  [[90, 10], 1],
])('requires a new login only after 90 minutes in the background: %j', (absences, times) => {
  vi.useFakeTimers();
  const onExpired = vi.fn();
  watchBackgroundLimit(onExpired);
  for (const minutes of absences) {
    app.change('inactive');
    vi.advanceTimersByTime(MINUTE / 2);
    app.change('background');
    vi.advanceTimersByTime((minutes - 0.5) * MINUTE);
    app.change('active');
  }
  expect(onExpired).toHaveBeenCalledTimes(times);
});
