import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { setKeyValues } from '../shell/settingsStore';
import { pressBack } from '../testing/pressBack';
import { type PasswordChange } from './passwordChange';
import { ResetPasswordView } from './ResetPassword';

const server = vi.hoisted(() => ({ changes: [] as unknown[], answer: 'changed' }));
vi.mock('./passwordChange', async (original) => ({
  ...(await original<object>()),
  changePassword: (change: PasswordChange, isAtLogin: boolean) => {
    server.changes.push([change, isAtLogin]);
    return Promise.resolve(server.answer);
  },
}));

beforeEach(async () => {
  Object.assign(server, { changes: [], answer: 'changed' });
  await setKeyValues({ fullName: 'Dana Reed', ResetPassword: JSON.stringify({ Passwords_Min_Length: 8 }) });
});
afterEach(cleanup);

const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
const valueOf = (label: string): string => screen.getByLabelText<HTMLInputElement>(label).value;
const save = () => fireEvent.click(screen.getByRole('button', { name: 'Save' }));

it('sends a voluntary change only once, and keeps the fields filled in if it is rejected', async () => {
  server.answer = 'Error on saving the record.';
  const succeeded = vi.fn();
  const close = vi.fn();
  render(<ResetPasswordView visible request="DrawerMenu" passwordChangeSuccess={succeeded} closeModal={close} />);
  await screen.findByText('Login: Dana Reed');
  await screen.findByText('Minimum 8 character');
  type('New Password', 'sun flower');
  type('Confirm Password', 'sun flower');
  save();
  expect(server.changes).toEqual([]);
  type('Current Password', 'old one ');
  save();
  save();
  fireEvent.click(screen.getByLabelText('Back'));
  await screen.findByText(server.answer);
  expect(close).not.toHaveBeenCalled();
  const change = { currentPassword: 'old one ', newPassword: 'sun flower', isForced: false };
  expect(server.changes).toEqual([[change, false]]);
  expect([valueOf('Current Password'), valueOf('New Password')]).toEqual(['old one ', 'sun flower']);
  expect(succeeded).not.toHaveBeenCalled();
  // The fields must be empty for the next user who opens the dialog.
  pressBack();
  expect(close).toHaveBeenCalledOnce();
  expect([valueOf('Current Password'), valueOf('New Password')]).toEqual(['', '']);
});

it('uses the login password as the current one if the server requires the change', async () => {
  const succeeded = vi.fn();
  render(
    <ResetPasswordView
      visible
      request="Login"
      passwordStatus="expire"
      loginPassword="starter1"
      passwordChangeSuccess={succeeded}
      closeModal={vi.fn()}
    />,
  );
  await screen.findByText('Your password has expired. Reset your password to continue.');
  expect(screen.queryByLabelText('Current Password')).toBeNull();
  type('New Password', 'sunflower');
  type('Confirm Password', 'sunflowes');
  save();
  expect(server.changes).toEqual([]);
  type('Confirm Password', 'sunflower');
  save();
  await waitFor(() => expect(succeeded).toHaveBeenCalledOnce());
  expect(server.changes).toMatchObject([[{ currentPassword: 'starter1', isForced: true }, true]]);
  expect(valueOf('New Password')).toBe('');
});

it('reports a missing connection', async () => {
  server.answer = 'offline';
  render(
    <ResetPasswordView
      visible
      request="Login"
      passwordStatus="changeRequired"
      passwordChangeSuccess={vi.fn()}
      closeModal={vi.fn()}
    />,
  );
  type('New Password', 'sunflower');
  type('Confirm Password', 'sunflower');
  save();
  expect(await screen.findByText(/^Internet connection lost/)).toBeTruthy();
  expect(valueOf('New Password')).toBe('sunflower');
});
