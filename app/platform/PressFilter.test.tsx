import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { Pressable, Text, TextInput, View } from 'react-native';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';

import { Popover } from '../components/Popover';
import { showOneButtonAlert } from './alert';
import { Layer } from './Layer';
import { addLayer } from './layersInFront';
import { PressFilter } from './PressFilter';

beforeAll(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.advanceTimersByTime(1000);
});
afterAll(() => {
  vi.useRealTimers();
});

interface Props {
  opensNext: boolean;
  /** Whether the "Behind" button is in a dialog below the other one. */
  isStacked?: boolean;
  onPress: () => void;
}

const button = (name: string, press: () => void): ReactNode => (
  <Pressable role="button" onPress={press}>
    <Text>{name}</Text>
  </Pressable>
);

/** Renders a dialog above the "Behind" button, or a menu that opens another dialog. */
function Screen({ opensNext, isStacked = false, onPress }: Props): ReactNode {
  const [step, setStep] = useState(0);
  return (
    <PressFilter>
      {!opensNext && !isStacked && button('Behind', onPress)}
      <Layer isVisible={isStacked}>{button('Behind', onPress)}</Layer>
      <Layer isVisible={step === 0}>{button('Ok', () => setStep(1))}</Layer>
      <Layer isVisible={opensNext && step === 1}>{button('Behind', onPress)}</Layer>
    </PressFilter>
  );
}

const click = (target: Element, detail: number, clientX: number): void =>
  void fireEvent.click(target, { detail, clientX, clientY: 200 });
const press = (name: string, detail: number, clientX: number): void => click(screen.getByText(name), detail, clientX);

/**
 * Functions that open a layer, keyed by description. Each returns the element that closes the layer, or undefined if
 * that is the "Ok" button.
 */
const DIALOGS: Record<string, (onPress: () => void) => Element | undefined> = {
  'a dialog': (onPress) => void render(<Screen opensNext={false} onPress={onPress} />),
  'a dialog over another one': (onPress) => void render(<Screen opensNext={false} isStacked onPress={onPress} />),
  'an alert that opened above a loader': (onPress) => {
    const removeLoader = addLayer();
    render(<Screen opensNext={false} onPress={onPress} />);
    removeLoader();
  },
  'the area outside a menu': (onPress) => {
    render(
      <PressFilter>
        {button('Behind', onPress)}
        <Popover
          sizeOf={() => ({ width: 10, height: 10 })}
          renderControl={({ ref, open }) => <View ref={ref}>{button('Open', open)}</View>}
          renderContent={() => null}
        />
      </PressFilter>,
    );
    press('Open', 0, 0);
    act(() => void vi.runOnlyPendingTimers());
    return screen.getByLabelText('Close');
  },
  'a menu that opens a dialog': (onPress) => void render(<Screen opensNext onPress={onPress} />),
  "the browser's alert": (onPress) => {
    render(<Screen opensNext={false} onPress={onPress} />);
    press('Ok', 0, 0);
    showOneButtonAlert('Alert', 'Nothing was saved.', 'Ok');
  },
};

it.each<[string, string, { pause: number; x?: number; detail?: number; taken: boolean[] }]>([
  ['a dialog', 'in the same place, again and again', { pause: 600, x: 110, taken: [false, false, false] }],
  ['a dialog', 'in the same place, after a pause', { pause: 900, taken: [true] }],
  ['a dialog', 'next to it', { pause: 100, x: 140, taken: [true] }],
  ['a dialog', 'by keyboard', { pause: 100, detail: 0, taken: [true] }],
  ['a dialog over another one', 'in the same place, again and again', { pause: 450, taken: [false, false, false] }],
  [
    'an alert that opened above a loader',
    'in the same place, again and again',
    { pause: 450, taken: [false, false, false] },
  ],
  ['the area outside a menu', 'in the same place, immediately', { pause: 300, taken: [false, true] }],
  ['the area outside a menu', 'in the same place, half a second later', { pause: 500, taken: [true] }],
  ['a menu that opens a dialog', 'in the same place, immediately', { pause: 300, taken: [false] }],
  ["the browser's alert", 'in the same place, immediately', { pause: 300, taken: [false] }],
])('after a press in %s, another press %s', (dialog, _how, { pause, x = 100, detail = 1, taken }) => {
  const onPress = vi.fn();
  click(DIALOGS[dialog]?.(onPress) ?? screen.getByText('Ok'), 1, 100);
  const wasTaken = taken.map(() => {
    vi.advanceTimersByTime(pause);
    onPress.mockClear();
    press('Behind', detail, x);
    return onPress.mock.calls.length > 0;
  });
  expect(wasTaken).toEqual(taken);
});

it.each([
  ['ignores Enter right after opening', { pause: 300, key: 'Enter', isTaken: false }],
  ['ignores Enter while it is held down', { pause: 500, key: 'Enter', repeat: true, isTaken: false }],
  ['takes Enter later', { pause: 500, key: 'Enter', isTaken: true }],
  ['takes the space bar for a checkbox', { pause: 500, key: ' ', isTaken: true }],
])('a dialog %s', (_name, { pause, isTaken, ...pressed }) => {
  const onPress = vi.fn();
  render(
    <PressFilter>
      <Layer isVisible>
        <Pressable role="checkbox" onPress={onPress} />
      </Layer>
    </PressFilter>,
  );
  vi.advanceTimersByTime(pause);
  fireEvent.keyDown(screen.getByRole('checkbox'), pressed);
  fireEvent.keyUp(screen.getByRole('checkbox'), pressed);
  expect(onPress).toHaveBeenCalledTimes(isTaken ? 1 : 0);
});

it('after a dialog, a second Enter does not press the control behind it that has the focus again', () => {
  const onPress = vi.fn();
  const screenWith = (isOpen: boolean): ReactNode => (
    <PressFilter>
      <Pressable role="checkbox" onPress={onPress} />
      <Layer isVisible={isOpen}>{null}</Layer>
    </PressFilter>
  );
  const { rerender } = render(screenWith(true));
  vi.advanceTimersByTime(1000);
  rerender(screenWith(false));
  const pressed = [300, 200].map((pause) => {
    vi.advanceTimersByTime(pause);
    fireEvent.keyDown(screen.getByRole('checkbox'), { key: 'Enter' });
    fireEvent.keyUp(screen.getByRole('checkbox'), { key: 'Enter' });
    return onPress.mock.calls.length;
  });
  expect(pressed).toEqual([0, 1]);
});

function showNote() {
  const onPress = vi.fn();
  render(
    <PressFilter>
      <TextInput aria-label="Note" />
      {button('Given', onPress)}
    </PressFilter>,
  );
  return { field: screen.getByLabelText('Note'), onPress };
}

it.each<[string, { pause: number; x?: number; hadFocus?: boolean; isTyped?: boolean; isTaken: boolean }]>([
  ['in the same place is ignored', { pause: 1400, isTaken: false }],
  ['in the same place counts after typing', { pause: 1000, isTyped: true, isTaken: true }],
  ['in the same place counts after a pause', { pause: 1600, isTaken: true }],
  ['next to it counts', { pause: 300, x: 140, isTaken: true }],
  ['in the same place counts if the field already had the focus', { pause: 300, hadFocus: true, isTaken: true }],
])('after a tap on a text field, a press on a button %s', (_how, { pause, x = 100, hadFocus, isTyped, isTaken }) => {
  const { field, onPress } = showNote();
  if (hadFocus) field.focus();
  fireEvent.pointerDown(field);
  field.focus();
  click(field, 1, 100);
  if (isTyped) fireEvent.input(field, { target: { value: '1' } });
  vi.advanceTimersByTime(pause);
  fireEvent.pointerDown(screen.getByText('Given'));
  screen.getByRole('button').focus();
  press('Given', 1, x);
  expect(onPress).toHaveBeenCalledTimes(isTaken ? 1 : 0);
  // After an ignored press, the field must have the focus again. Otherwise the next press would count.
  expect(document.activeElement === field).toBe(!isTaken);
});

it('after a tap on a text field, further taps press no button there until there is a pause', () => {
  const { field, onPress } = showNote();
  field.focus();
  click(field, 1, 100);
  const counts = [...Array<number>(8).fill(300), 800].map((pause) => {
    vi.advanceTimersByTime(pause);
    fireEvent.pointerDown(screen.getByText('Given'));
    press('Given', 1, 100);
    return onPress.mock.calls.length;
  });
  expect(counts).toEqual([0, 0, 0, 0, 0, 0, 0, 0, 1]);
});

it('a tap on the next text field, right after a tap on the edge of the wrong one, counts', () => {
  const onPress = vi.fn();
  render(
    <PressFilter>
      <TextInput aria-label="Pulse" />
      <TextInput aria-label="Respiration" onClick={onPress} />
    </PressFilter>,
  );
  for (const [name, x] of [
    ['Pulse', 100],
    ['Respiration', 115],
  ] as const) {
    const field = screen.getByLabelText(name);
    fireEvent.pointerDown(field);
    field.focus();
    click(field, 1, x);
    vi.advanceTimersByTime(600);
  }
  expect(onPress).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(screen.getByLabelText('Respiration'));
});
