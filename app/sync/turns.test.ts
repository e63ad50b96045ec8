import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { post } from '../network/post';
import { inTurn } from './turns';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  [3_000, undefined],
  [1_000, 1_000],
])('aborts an abandoned request after the next one has waited for %i ms', async (wait, patience) => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined));
  const order: string[] = [];
  const first = inTurn(() => post('/upload', {}, '', 300_000).catch(() => order.push('unanswered')), patience);
  await vi.advanceTimersByTimeAsync(60_000);
  const next = inTurn(() => Promise.resolve(order.push('next')));
  await vi.advanceTimersByTimeAsync(wait - 1);
  expect(order).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  await Promise.all([first, next]);
  expect(order).toEqual(['unanswered', 'next']);
});
