import { cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { LayerMark } from '../../platform/layersInFront';
import { Presses } from './presses';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it.each<[string, number, [x: number, y: number], boolean[]]>([
  ['there at once', 300, [110, 205], [true, true, true, false]],
  ['there, after a look at the list', 1000, [110, 205], [false]],
  ['beside it', 300, [140, 205], [false]],
])('a tick after a press in a dialog, %s', (_where, pause, [x, y], expected) => {
  const presses = new Presses();
  const dialog = render(<LayerMark />);
  presses.follow(100, 200);
  dialog.unmount();
  const areSlips = expected.map(() => {
    vi.advanceTimersByTime(pause);
    presses.follow(x, y);
    return presses.isSlip('Aspirin');
  });
  expect(areSlips).toEqual(expected);
});

it('a tick without a touch, soon after one in a dialog', () => {
  const presses = new Presses();
  render(<LayerMark />).unmount();
  expect(presses.isSlip('Aspirin')).toBe(false);
  const dialog = render(<LayerMark />);
  presses.follow(100, 200);
  dialog.unmount();
  expect(presses.isSlip('Metformin')).toBe(false);
});
