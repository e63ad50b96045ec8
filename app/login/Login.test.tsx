import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../database/accessLayer';
import { deleteEntireDatabase } from '../database/deletes';
import type { Navigation } from '../shell/navigationUtils';
import { processValues } from '../shell/processValues';
import { cleanKeyValueStore, setKeyValues } from '../shell/settingsStore';
import { SYNC_STATUS } from '../shell/texts/syncTexts';
import { AT_REST } from '../sync/syncState';
import { LockedSession, type LockedSessionHost } from './lockedSession';
import { Login } from './Login';
import type { NewLoginHost, PasswordStatus } from './newLogin';

const newLogin = vi.hoisted(() => ({
  host: undefined as NewLoginHost | undefined,
  startNewLoginProcess: vi.fn(),
  proceedWithLogin: vi.fn(),
}));
vi.mock('./newLogin', () => ({
  NewLogin: function (host: unknown) {
    return Object.assign(newLogin, { host });
  },
}));
vi.mock('../platform/orientation', () => ({ lockToPortrait: vi.fn(), onOrientationChange: () => vi.fn() }));

const dispatch = vi.fn();
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name, { selector: 'input' });
const type = (name: string, value: string): void => void fireEvent.change(field(name), { target: { value } });
const press = (name: string): void => void fireEvent.click(screen.getByRole('button', { name }));

function open(): void {
  const navigation = { getParent: () => undefined, getState: () => ({ key: 'app' }), dispatch, navigate: vi.fn() };
  const login = (start: number) => <Login key={start} navigation={navigation as unknown as Navigation} />;
  let starts = 0;
  const { rerender } = render(login(starts));
  processValues.startAnew = () => rerender(login(++starts));
}

/** Replaces the login screen with a new one, as the app does after too long in the background. */
const expire = (): void => processValues.startAnew?.();

async function storeSession(): Promise<void> {
  await insertInDB('Session_Login', { Login_EmployeeID: 'E1' });
  await setKeyValues({
    company: 'MAPLE',
    userName: 'dana',
    Provider_Selection_Config: JSON.stringify({ medProviderSelected: false, serviceProviderSelected: true }),
    selectedServiceProviderName: 'care team',
    selectedServiceProviderDate: '2026-03-05',
    selectedServiceProviderCode: 'CARE',
  });
}

beforeEach(async () => {
  vi.resetAllMocks();
  await deleteEntireDatabase();
  await cleanKeyValueStore();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('reports missing fields one at a time, and does not trim the password', () => {
  open();
  press('Login');
  expect(screen.getByText('Please enter company code')).toBeTruthy();
  type('Company Code', ' MAPLE ');
  type('Login', '   ');
  type('Password', '  ');
  press('Login');
  expect(screen.getByText('Please enter your Login name')).toBeTruthy();
  type('Login', 'dana😀');
  expect(screen.queryByText('Please enter your Login name')).toBeNull();
  press('Login');
  expect(newLogin.startNewLoginProcess).toHaveBeenCalledExactlyOnceWith({
    company: 'MAPLE',
    userName: 'dana',
    password: '  ',
  });
});

it('lets only the session’s own user reopen it, whatever was typed before the fields were locked', async () => {
  const openSession = vi.spyOn(LockedSession.prototype, 'handleCurrentSessionPress').mockResolvedValue();
  await storeSession();
  open();
  type('Company Code', 'MA');
  await screen.findByRole('button', { name: 'Open' });
  type('Company Code', 'MAPLEA');
  expect([field('Company Code').value, field('Login').value]).toEqual(['MAPLE', 'dana']);
  expect(screen.getByText('Care Team 03/05/2026')).toBeTruthy();
  expect(processValues.selectedServiceProviderCode).toBe('CARE');
  type('Password', 'maple2026');
  press('Open');
  const credentials = { company: 'MAPLE', userName: 'dana', password: 'maple2026' };
  await waitFor(() => expect(openSession).toHaveBeenCalledExactlyOnceWith(credentials));
  expect(newLogin.startNewLoginProcess).not.toHaveBeenCalled();
});

it.each(['Password', 'Login'])(
  'focuses the password field unless the user has tapped another one: %s',
  async (name) => {
    await setKeyValues({ company: 'MAPLE', userName: 'dana' });
    vi.useFakeTimers({ shouldAdvanceTime: true });
    open();
    if (name !== 'Password') field(name).focus();
    await act(() => vi.advanceTimersByTimeAsync(1000));
    expect(document.activeElement).toBe(field(name));
  },
);

it.each<[string, PasswordStatus | undefined, left: string]>([
  ['clears a password left in its field', undefined, ''],
  ['keeps the password during a required password change', 'changeRequired', 'maple2026'],
])('%s', async (_name, status, left) => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  open();
  for (const [name, text] of [
    ['Company Code', 'MAPLE'],
    ['Login', 'dana'],
    ['Password', 'maple2026'],
  ] as const) {
    type(name, text);
  }
  await act(() => vi.advanceTimersByTimeAsync(100_000));
  press('Login');
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(field('Password').value).toBe('maple2026');
  act(() => (status ? newLogin.host?.askNewPassword(status) : newLogin.host?.showNoNetwork()));
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(field('Password').value).toBe(left);
});

it('clears a forgotten password when the device wakes up, because timers stand still while it sleeps', () => {
  vi.useFakeTimers();
  open();
  type('Password', 'maple2026');
  for (const [minutes, left] of [
    [1, 'maple2026'],
    [2, ''],
  ] as const) {
    vi.setSystemTime(Date.now() + minutes * 60_000);
    act(() => void document.dispatchEvent(new Event('visibilitychange')));
    expect(field('Password').value).toBe(left);
  }
});

it('shows the open session if it caused a new login to fail', async () => {
  open();
  await storeSession();
  act(() => newLogin.host?.authenticationError());
  expect(await screen.findByRole('button', { name: 'Open' })).toBeTruthy();
  expect(screen.getByText('Error trying to login')).toBeTruthy();
});

it.each([
  [1, '1 day.'],
  [3, '3 days.'],
])('continues after warning that the password will expire: %s', async (days, text) => {
  open();
  act(() => newLogin.host?.warnOfExpiry(days));
  expect(screen.getByText(`Your password will expire in ${text} Please reset your password.`)).toBeTruthy();
  fireEvent.click(await screen.findByRole('button', { name: 'Ok' }));
  expect(newLogin.proceedWithLogin).toHaveBeenCalledOnce();
});

it('clears the password and cancels a login waiting for an answer after too long in the background', () => {
  open();
  type('Password', 'maple2026');
  act(() => newLogin.host?.warnOfExpiry(3));
  expire();
  expect(field('Password').value).toBe('');
  expect(screen.queryByText(/will expire in/)).toBeNull();
});

it('ignores a login that is still running after too long in the background', () => {
  open();
  const running = newLogin.host;
  expire();
  running?.resetTo('CommunityList');
  expect(dispatch).not.toHaveBeenCalled();
  newLogin.host?.resetTo('CommunityList');
  expect(dispatch).toHaveBeenCalledOnce();
});

/** Presses "Open" on a locked session that stays busy. Returns the callbacks with which it reports to the login screen. */
async function pressOpen(): Promise<LockedSessionHost> {
  const host = Promise.withResolvers<LockedSessionHost>();
  vi.spyOn(LockedSession.prototype, 'handleCurrentSessionPress').mockImplementation(function (this: unknown) {
    host.resolve((this as { host: LockedSessionHost }).host);
    return Promise.resolve();
  });
  await storeSession();
  open();
  await screen.findByRole('button', { name: 'Open' });
  type('Password', 'maple2026');
  press('Open');
  return host.promise;
}

it('does not offer to retry a failed sync after too long in the background, because that would open the session', async () => {
  const session = await pressOpen();
  act(() => session.onSync({ ...AT_REST, isShown: true, syncStatus: SYNC_STATUS.FAILED }));
  await screen.findByRole('button', { name: 'Try again' });
  expire();
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
});

it('shows the normal login if a logout finishes after too long in the background', async () => {
  const session = await pressOpen();
  expire();
  await screen.findByRole('button', { name: 'Open' });
  await deleteEntireDatabase();
  act(session.onUnlocked);
  expect(await screen.findByRole('button', { name: 'Login' })).toBeTruthy();
});

it('shows that a logout is running until the server answers', async () => {
  await storeSession();
  await setKeyValues({ MAPLE: 'app' });
  const answer = Promise.withResolvers<Response>();
  vi.stubGlobal('fetch', () => answer.promise);
  open();
  await screen.findByRole('button', { name: 'Open' });
  press('Logout');
  expect(await screen.findByRole('progressbar')).toBeTruthy();
  answer.reject(new Error('no answer'));
  await screen.findByText(/Data was not synced/);
  expect(screen.queryByRole('progressbar')).toBeNull();
});
