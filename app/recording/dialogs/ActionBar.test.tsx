import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { PressFilter } from '../../platform/PressFilter';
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

it.each<[string, { pause: number; clientY: number; presses: number }]>([
  ['there, in a double tap', { pause: 300, clientY: 705, presses: 0 }],
  ['there, after a look', { pause: 600, clientY: 705, presses: 1 }],
  ['elsewhere, which still means the dose that lay there', { pause: 300, clientY: 800, presses: 0 }],
])('after the tick of a dose an action is pressed %s', (_how, { pause, clientY, presses }) => {
  const screenOf = (isOffered: boolean) => (
    <PressFilter>
      <button>Dose</button>
      {bar(isOffered)}
    </PressFilter>
  );
  const { rerender } = render(screenOf(false));
  pass(1000);
  fireEvent.click(screen.getByText('Dose'), { detail: 1, clientX: 300, clientY: 700 });
  rerender(screenOf(true));
  pass(pause);
  const onTop = screen.getByRole('toolbar').lastElementChild ?? document.body;
  fireEvent.click(onTop, { detail: 1, clientX: 300, clientY });
  expect(onPress).toHaveBeenCalledTimes(presses);
});
