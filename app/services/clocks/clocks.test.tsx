import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Component, type ReactNode } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { ClockOption } from '../servicesContracts';
import { refusedMinutes, startMinutes } from './clockMinutes';
import { ClockOverrideModal } from './ClockOverrideModal';
import { ServiceClock } from './ServiceClock';

const RAISED: ClockOption = 'ForceTimeToScheduled_AllowOverride';

interface Props {
  clockOption: ClockOption;
  minutes?: number;
  isReviewing?: boolean;
}

/** Minimal form that holds the minutes, as the real ones do. */
class Form extends Component<Props, { minutes: number }> {
  override state = { minutes: this.props.minutes ?? 0 };

  private confirmedMinutesUpdate = (minutes: number): void => this.setState({ minutes });

  override render(): ReactNode {
    const { clockOption, isReviewing = false } = this.props;
    const { minutes } = this.state;
    const shared = { clockOption, confirmedMinutesUpdate: this.confirmedMinutesUpdate };
    return (
      <>
        <output>{minutes}</output>
        <button onClick={() => this.setState({ minutes: 40 })}>correct</button>
        {!isReviewing && (
          <ServiceClock
            {...shared}
            standardMinutes={minutes}
            scheduledMinutes={15}
            isScheduleCompleted={false}
            bundleEnabled={false}
          />
        )}
        <ClockOverrideModal
          {...shared}
          isVisible={isReviewing}
          title="Bathing"
          residentName="Ruth Oakley"
          serviceTypeName="Bathing"
          serviceTimeDesc="8:00 AM"
          estimatedTime={15}
          actualMinutes={minutes}
          handleClockOverrideConfirmButtonPress={confirm}
          onRequestClose={vi.fn()}
        />
      </>
    );
  }
}

const confirm = vi.fn();
const MINUTE = 60_000;
const held = (): string | null => document.querySelector('output')?.textContent ?? null;
async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 5) await act(() => vi.advanceTimersByTimeAsync(5000));
}
/** Simulates a sleeping device: its clock advances, but its timers don't fire. */
async function sleep(minutes: number): Promise<void> {
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  await pass(5);
}

beforeEach(() => {
  vi.useFakeTimers();
  confirm.mockReset();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it.each<[ClockOption, start: string, afterTwo: string, afterSleep: string]>([
  ['Default', '1', '3', '23'],
  ['ForceTimeToActual', '1', '3', '23'],
  ['ForceTimeToScheduled', '15', '15', '15'],
  [RAISED, '15', '15', '15'],
])('under %s the minutes are %s, then %s, and %s after the device has slept', async (clockOption, ...expected) => {
  render(<Form clockOption={clockOption} />);
  const shown = [held()];
  await pass(125);
  shown.push(held());
  await sleep(20);
  shown.push(held());
  expect(shown).toEqual(expected);
});

it('keeps counting after a correction and after the clock was set back, but not beyond 999', async () => {
  render(<Form clockOption="Default" />);
  await pass(65);
  fireEvent.click(screen.getByText('correct'));
  await pass(60);
  expect(held()).toBe('41');
  await sleep(-120);
  await pass(60);
  expect(held()).toBe('42');
  await sleep(5000);
  expect(held()).toBe('999');
});

const field = (): HTMLInputElement => screen.getByLabelText('Time Spent', { selector: 'input' });
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

it('accepts only digits as corrected minutes', () => {
  render(<Form clockOption="Default" minutes={7} isReviewing />);
  for (const text of ['-3', '1.5', '7x', ' 7']) type(text);
  expect([field().value, held()]).toEqual(['7', '7']);
  type('');
  expect(button('Confirm').disabled).toBe(true);
  fireEvent.click(button('Confirm'));
  expect(confirm).not.toHaveBeenCalled();
  type('998');
  fireEvent.click(button('More'));
  expect([held(), button('More').disabled]).toEqual(['999', true]);
  expect(screen.getByText('Device Clocked Time:', { exact: false }).parentElement?.textContent).toContain('7 mins');
  type('');
  fireEvent.blur(field());
  expect([held(), button('Less').disabled, button('Confirm').disabled]).toEqual(['1', true, false]);
  // A 0 is replaced by the minimum only on blur, so that another digit can be typed.
  type('0');
  type(`${field().value}5`);
  expect([field().value, held()]).toEqual(['5', '5']);
});

it('selects the minutes on focus, so that typing replaces them', async () => {
  render(<Form clockOption="Default" minutes={10} isReviewing />);
  field().focus();
  await vi.waitFor(() => expect([field().selectionStart, field().selectionEnd]).toEqual([0, 2]));
});

it('does not go below the planned minutes if they are the minimum', () => {
  render(<Form clockOption={RAISED} minutes={16} isReviewing />);
  fireEvent.click(button('Less'));
  expect([held(), button('Less').disabled]).toEqual(['15', true]);
});

it.each<[ClockOption, minutes: number, refused: string]>([
  [RAISED, 14, 'The minimum number of minutes that you can enter is 15.'],
  [RAISED, 15, ''],
  ['Default', 0, ''],
  ['Default', -1, 'Time spent minutes should not be negative.'],
  ['Default', Number.NaN, 'Time spent minutes should not be negative.'],
  [RAISED, Number.NaN, 'Time spent minutes should not be negative.'],
])('error message under %s with %d minutes: "%s"', (clockOption, minutes, refused) => {
  expect(refusedMinutes(clockOption, minutes, 15)).toBe(refused);
});

it.each<[ClockOption, ownMinutes: number, isScheduleCompleted: boolean, start: number]>([
  ['Default', 20, true, 20],
  ['Default', 0, true, 1],
  ['ForceTimeToScheduled', 5, true, 5],
  ['ForceTimeToScheduled', 0, true, 15],
  [RAISED, 5, false, 15],
  [RAISED, 20, false, 20],
])('initial minutes under %s, %d recorded, completed: %s', (clockOption, ownMinutes, isScheduleCompleted, start) => {
  expect(startMinutes({ clockOption, scheduledMinutes: 15, ownMinutes, isScheduleCompleted })).toBe(start);
});
