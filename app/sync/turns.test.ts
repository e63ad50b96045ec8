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

it('aborts an abandoned request after the next one has waited for a few seconds', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined));
  const order: string[] = [];
  const first = inTurn(() => post('/upload', {}, '', 300_000).catch(() => order.push('unanswered')));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(order).toEqual([]);
  const next = inTurn(() => Promise.resolve(order.push('next')));
  await vi.advanceTimersByTimeAsync(5_000);
  await Promise.all([first, next]);
  expect(order).toEqual(['unanswered', 'next']);
});
