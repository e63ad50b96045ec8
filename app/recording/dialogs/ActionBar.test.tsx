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

it('a pressed action stays in its place and records nothing, as long as it is pressed again', () => {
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

it('it works at once for the next dose, and goes at once with a dose that is taken back', () => {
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
  ['at once, which still means the dose that lay there', 300, 0],
  ['after a look', 600, 1],
])('after the tick of a dose an action is pressed %s', (_how, pause, presses) => {
  const { rerender } = render(bar(false));
  pass(1000);
  rerender(bar(true));
  pass(pause);
  fireEvent.click(screen.getByRole('toolbar').lastElementChild ?? document.body);
  expect(onPress).toHaveBeenCalledTimes(presses);
});
