import { act, fireEvent, render, screen } from '@testing-library/react';
import { useStore } from 'react-redux';
import { expect, it, vi } from 'vitest';

import { App } from './App';
import { post } from './network/post';

const login = vi.hoisted(() => vi.fn());
vi.mock('react-native-gesture-handler', () => ({ GestureHandlerRootView: 'div' }));
vi.mock('./AppStackNavigator', () => ({ AppStackNavigator: login }));
vi.mock('./shell/fonts', () => ({ loadFonts: () => Promise.resolve() }));

it('shows an error when a screen fails to render, and restarts at the login', async () => {
  const console = vi.spyOn(globalThis.console, 'error').mockReturnValue();
  const stores = new Set<unknown>();
  login.mockImplementation(function Login() {
    stores.add(useStore());
    if (stores.size === 1) throw new Error('no such row');
    return 'the login';
  });
  render(<App />);
  expect(await screen.findByText(/check what you recorded last/)).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Ok' }));
  expect(await screen.findByText('the login')).toBeTruthy();
  console.mockRestore();
});

it.each([
  [89, 'still typed', false],
  [91, '', true],
])('after %i minutes in the background, the form contains "%s", and requests are aborted: %s', async (...expected) => {
  const [minutes, text, areAborted] = expected;
  login.mockImplementation(() => <input aria-label="form" />);
  const request = vi.fn<typeof fetch>(() => new Promise(() => undefined));
  vi.stubGlobal('fetch', request);
  render(<App />);
  const send = () => post('http://localhost/logout', {}, '');
  // An aborted logout goes on to its next request.
  send()
    .catch(send)
    .catch(() => undefined);
  const field = () => screen.findByLabelText<HTMLInputElement>('form');
  fireEvent.change(await field(), { target: { value: 'still typed' } });
  const start = Date.now();
  for (const [state, time] of [
    ['hidden', start],
    ['visible', start + minutes * 60_000],
  ] as const) {
    vi.setSystemTime(time);
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    act(() => void document.dispatchEvent(new Event('visibilitychange')));
  }
  expect((await field()).value).toBe(text);
  await vi.waitFor(() => {
    expect(request.mock.calls.map(([, options]) => options?.signal?.aborted)).not.toContain(!areAborted);
  });
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
