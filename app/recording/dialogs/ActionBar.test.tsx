import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { ActionBar } from './ActionBar';

const onPress = vi.fn();
const bar = (isOffered: boolean) => (
  <ActionBar
    names={isOffered ? { Attempted: '', NotGiven: 'Not Given', GivenOrPoured: 'Given' } : undefined}
    onPress={onPress}
  />
);
const press = () => fireEvent.click(screen.getByRole('button', { name: 'Given' }));
const isShown = () => screen.queryByRole('toolbar') !== null;
const pass = (time: number): void => {
  act(() => {
    vi.advanceTimersByTime(time);
  });
};

beforeEach(() => {
  vi.useFakeTimers();
  onPress.mockClear();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('a pressed action stays in place and ignores further presses', () => {
  const { rerender } = render(bar(true));
  press();
  rerender(bar(false));
  for (let presses = 0; presses < 4; presses++) {
    pass(1000);
    const cover = screen.getByRole('toolbar').lastElementChild ?? document.body;
    fireEvent.mouseDown(cover);
    fireEvent.mouseUp(cover);
    press();
  }
  expect(onPress).toHaveBeenCalledTimes(1);
  pass(1500);
  expect(isShown()).toBe(false);
});

it('the bar works immediately for the next dose, and disappears immediately if a dose is deselected', () => {
  const { rerender } = render(bar(true));
  press();
  rerender(bar(false));
  rerender(bar(true));
  press();
  expect(onPress).toHaveBeenCalledTimes(2);
  rerender(bar(false));
  pass(1500);
  rerender(bar(true));
  rerender(bar(false));
  expect(isShown()).toBe(false);
});

it.each([
  ['too soon after selecting a dose records nothing', 300, 0],
  ['a moment later records the dose', 600, 1],
])('an action pressed %s', (_how, pause, presses) => {
  const { rerender } = render(bar(false));
  pass(1000);
  rerender(bar(true));
  pass(pause);
  fireEvent.click(screen.getByRole('toolbar').lastElementChild ?? document.body);
  expect(onPress).toHaveBeenCalledTimes(presses);
});
