import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getKeyValue, setKeyValues } from '../shell/settingsStore';
import { ServerSettings } from './ServerSettings';

const closeModal = vi.fn();
const onChangeTextIpAddress = vi.fn();
const settings = (isOpen: boolean) => (
  <ServerSettings isOpen={isOpen} closeModal={closeModal} onChangeTextIpAddress={onChangeTextIpAddress} />
);
const press = async (name: string): Promise<void> => void fireEvent.click(await screen.findByRole('button', { name }));
const choose = (name: RegExp): void => void fireEvent.click(screen.getByRole('radio', { name }));
const address = () => screen.getByLabelText<HTMLInputElement>('IP Address', { selector: 'input' });
const stored = async () => [await getKeyValue('selectedServerOption'), await getKeyValue('server')];

/** Mounts the settings closed and opens them afterwards, as the login screen does. */
async function open() {
  const view = render(settings(false));
  await act(stored);
  view.rerender(settings(true));
  return view;
}

beforeEach(() => setKeyValues({ selectedServerOption: '0', server: '' }));
afterEach(() => {
  cleanup();
  vi.resetAllMocks();
});

it('stores a custom server only if it has an address, and remembers that address', async () => {
  await open();
  choose(/custom/);
  await press('Save');
  await screen.findByText('IP Address cannot be left blank');
  await press('Ok');
  expect(await stored()).toEqual(['0', '']);
  fireEvent.change(address(), { target: { value: '10.0.0.7' } });
  await press('Save');
  await screen.findByText('Settings Saved');
  expect(await stored()).toEqual(['1', '10.0.0.7']);
  expect(closeModal).not.toHaveBeenCalled();
  await press('Ok');
  expect(closeModal).toHaveBeenCalledOnce();
  choose(/default/);
  await press('Save');
  await waitFor(async () => expect(await stored()).toEqual(['0', '10.0.0.7']));
});

it.each(['10.0.0.7 ', 'my-server', 'http://10.0.0.7', '10.0.0.7@', 'sérver', '😀'])(
  'rejects the address "%s"',
  async (text) => {
    await open();
    choose(/custom/);
    fireEvent.change(address(), { target: { value: 'nurse1.home:80' } });
    fireEvent.change(address(), { target: { value: text } });
    expect(address().value).toBe('nurse1.home:80');
    expect(onChangeTextIpAddress).toHaveBeenCalledExactlyOnceWith('nurse1.home:80');
  },
);

it('discards an address that was not saved', async () => {
  await setKeyValues({ server: '10.0.0.7' });
  const { rerender } = await open();
  choose(/custom/);
  await waitFor(() => expect(address().value).toBe('10.0.0.7'));
  fireEvent.change(address(), { target: { value: '10.0.0.8' } });
  await press('Cancel');
  rerender(settings(false));
  rerender(settings(true));
  await waitFor(() => expect(address().value).toBe('10.0.0.7'));
  expect(await stored()).toEqual(['0', '10.0.0.7']);
});
