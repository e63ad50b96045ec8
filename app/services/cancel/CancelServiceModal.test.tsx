import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Component, type ReactNode } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { ServiceCancelReasonRow } from '../../database/types/servicesTypes';
import type { Cancellation } from '../record/serviceRecord';
import { CancelServiceModal } from './CancelServiceModal';

const reason = (Canceled_Code: string, Description: string, Require_Note_When_Confirming = false) =>
  ({ Canceled_Code, Description, Require_Note_When_Confirming }) as ServiceCancelReasonRow;
const reasons = [reason('OUT', 'Out'), reason('OTHER', 'Other', true), reason('AWAY', 'Out')];

const handleCancelButtonPress = vi.fn<(cancellation: Cancellation) => void>();

/** Minimal parent that holds the note, as the real card does. */
class Card extends Component<{ bundleEnabled: boolean }> {
  override state = { isVisible: true, note: '' };

  private show = (isVisible: boolean): void => this.setState({ isVisible });

  override render(): ReactNode {
    return (
      <>
        <button onClick={() => this.show(true)}>open</button>
        <button onClick={() => this.show(false)}>hide</button>
        <CancelServiceModal
          isVisible={this.state.isVisible}
          reasons={reasons}
          bundleEnabled={this.props.bundleEnabled}
          cancelNotes={this.state.note}
          setNotes={(note) => this.setState({ note })}
          handleCancelButtonPress={handleCancelButtonPress}
          dismissCancelServiceModal={() => this.show(false)}
        />
      </>
    );
  }
}

const open = (bundleEnabled = false) => render(<Card bundleEnabled={bundleEnabled} />);
const press = (text: string) => fireEvent.click(screen.getByText(text));
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name, { selector: 'input,textarea' });
const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
const cancelButton = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Cancel Service' });
function choose(shown: string, position?: number): void {
  press(shown);
  const choice = position === undefined ? undefined : screen.getAllByRole('radio')[position];
  if (choice) fireEvent.click(choice);
  press('Done');
}

const MINUTES = 'Attempt Time: (in mins)';

beforeEach(() => handleCancelButtonPress.mockReset());
afterEach(cleanup);

it('submits reason, minutes and note together, but only once the form is complete', () => {
  open();
  expect(cancelButton().disabled).toBe(true);
  choose('Select', 1);
  type('Note', '  ');
  expect(cancelButton().disabled).toBe(true);
  type('Note', ' asleep ');
  type(MINUTES, '-3');
  type(MINUTES, '12');
  choose('Other');
  fireEvent.click(cancelButton());
  choose('Other', 0);
  type('Note', '');
  fireEvent.click(cancelButton());
  expect(handleCancelButtonPress.mock.calls).toEqual([
    [{ Canceled_Code: 'OTHER', Note: ' asleep ', minutes: 12 }],
    // Two reasons have the same text, so the code of the later one is used.
    [{ Canceled_Code: 'AWAY', Note: '', minutes: 12 }],
  ]);
});

it('rejects an empty minutes field', () => {
  open();
  choose('Select');
  type(MINUTES, '');
  fireEvent.click(cancelButton());
  expect(handleCancelButtonPress).not.toHaveBeenCalled();
  expect(screen.getByText('Time spent minutes should not be negative.')).toBeTruthy();
  press('OK');
  fireEvent.blur(field(MINUTES));
  fireEvent.click(cancelButton());
  expect(handleCancelButtonPress).toHaveBeenCalledWith({ Canceled_Code: 'AWAY', Note: '', minutes: 0 });
});

it('does not ask for minutes in a bundle', () => {
  open(true);
  choose('Select');
  expect(screen.queryByLabelText(MINUTES)).toBeNull();
  fireEvent.click(cancelButton());
  expect(handleCancelButtonPress.mock.lastCall?.[0].minutes).toBe(0);
});

it('keeps the reason while the form is hidden, and the note even after the form is closed', () => {
  open();
  choose('Select', 1);
  type('Note', 'asleep');
  type(MINUTES, '5');
  press('hide');
  expect(screen.queryByText('Reason:')).toBeNull();
  press('open');
  expect([screen.queryByText('Other') !== null, field(MINUTES).value]).toEqual([true, '0']);
  fireEvent.click(screen.getByLabelText('Close'));
  press('open');
  expect([screen.queryByText('Select') !== null, field('Note').value]).toEqual([true, 'asleep']);
});
