import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CommunityEntry } from '../emar/types';
import type { Navigation } from '../shell/navigationUtils';
import { setKeyValues } from '../shell/settingsStore';
import type { MedicationLock, ProviderSelectionHost } from './providerSelection';
import { ProviderScreen } from './ProviderScreen';

const selection = vi.hoisted(() => ({
  host: undefined as ProviderSelectionHost | undefined,
  handleProviderItemClick: vi.fn(),
  handleServiceProviderItemClick: vi.fn(),
  unlockMedProviderSchedule: vi.fn(),
}));
const CARE = { Code: 'CARE', Name: 'care team', Shift_Start: '07:00 AM', Shift_End: '03:00 PM' };
const services = vi.hoisted((): { answer: object } => ({ answer: {} }));
vi.mock('./providerSelection', () => ({
  ProviderSelection: function (_data: unknown, _time: string, host: unknown) {
    return Object.assign(selection, { host });
  },
}));
vi.mock('./providerLists', async (importOriginal) => ({
  ...(await importOriginal<typeof import('./providerLists')>()),
  getMedicationProviders: () =>
    Promise.resolve({
      providers: [{ Med_Provider_ID: 1, Name: 'East Wing', Shift_Start: '07:00 AM', Shift_End: '03:00 PM' }],
    }),
  getServiceShifts: () => Promise.resolve(services.answer),
}));
vi.mock('../platform/orientation', () => ({ lockToPortrait: vi.fn() }));

const LOCK: MedicationLock = {
  providerId: 1,
  time: '03/05/26 10:30 AM',
  holder: 'Hale, Lee',
  sessionId: '7',
  employeeId: 'E2',
  scheduleId: 5,
  isPrePour: false,
};
const BOTH = { isMedPassAccess: true, services: true };
const dispatch = vi.fn();
const button = (name: string) => screen.findByRole('button', { name });
const press = async (name: string): Promise<void> => void fireEvent.click(await button(name));
const lastRoute = (): string => JSON.stringify(dispatch.mock.lastCall);

async function open(rights: Partial<CommunityEntry>): Promise<void> {
  const selectedCommunity = { id: 'MAIN', name: 'Maple Court', ...rights };
  await setKeyValues({ CommunityData: JSON.stringify({ selectedCommunity, selectedCommunitySetting: {} }) });
  const navigation = { getParent: () => undefined, getState: () => ({ key: 'app' }), dispatch };
  render(<ProviderScreen navigation={navigation as unknown as Navigation} />);
}

/** Simulates a colleague who has taken the provider since the list was loaded. The next tap then finds it locked. */
function holdProvider(): void {
  selection.handleProviderItemClick.mockImplementationOnce(() => {
    selection.host?.showMedicationLock(LOCK);
    return Promise.resolve(false);
  });
}

beforeEach(() => {
  vi.resetAllMocks();
  services.answer = { providers: [CARE] };
});
afterEach(cleanup);

it('takes only the provider selected last', async () => {
  selection.handleServiceProviderItemClick.mockResolvedValue(true);
  await open(BOTH);
  fireEvent.click(await screen.findByRole('radio', { name: /East Wing/ }));
  fireEvent.click(screen.getByRole('tab', { name: 'Services' }));
  fireEvent.click(screen.getByRole('radio', { name: /Care Team/ }));
  await press('Next');
  await waitFor(() => expect(lastRoute()).toContain('ModuleScreen'));
  expect(selection.handleProviderItemClick).not.toHaveBeenCalled();
});

it('distinguishes a module without providers from one that failed to load', async () => {
  services.answer = { providers: [], failure: 'Not loaded' };
  await open(BOTH);
  fireEvent.click(await screen.findByRole('tab', { name: 'Services' }));
  expect(screen.getByText('Not loaded')).toBeTruthy();
  cleanup();
  services.answer = { providers: [] };
  await open({ services: true });
  expect(await screen.findByText(/^No Providers are available/)).toBeTruthy();
});

it('shows who has locked a provider, and lets users with the permission unlock it', async () => {
  holdProvider();
  selection.unlockMedProviderSchedule.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await open({ isMedPassAccess: true, vynUnlockProviderInfo: true });
  fireEvent.click(await screen.findByText('East Wing'));
  const message = 'Med Provider Schedule has been checked-out on 03/05/26 10:30 AM by Hale, Lee.';
  expect(await screen.findByText(message)).toBeTruthy();
  expect(screen.getByRole('img', { name: 'Locked', hidden: true })).toBeTruthy();
  await press('Unlock');
  await press('Yes');
  await waitFor(() => expect(selection.unlockMedProviderSchedule).toHaveBeenCalledExactlyOnceWith(LOCK));
  expect(screen.getByText(message)).toBeTruthy();
  await waitFor(async () => {
    await press('Yes');
    expect(selection.unlockMedProviderSchedule).toHaveBeenCalledTimes(2);
  });
  await waitFor(() => expect(getComputedStyle(screen.getByText(message)).pointerEvents).toBe('none'));
  expect(dispatch).not.toHaveBeenCalled();
});

it('does not offer to unlock a provider without the permission', async () => {
  holdProvider();
  await open({ isMedPassAccess: true });
  fireEvent.click(await screen.findByText('East Wing'));
  await button('OK');
  expect(screen.queryByRole('button', { name: 'Unlock' })).toBeNull();
});

it('reports an error and stays open if the selection can’t be stored', async () => {
  selection.handleProviderItemClick.mockRejectedValueOnce(new Error('No room'));
  await open({ isMedPassAccess: true });
  fireEvent.click(await screen.findByText('East Wing'));
  expect(await screen.findByText('Downloading did not complete due to the database operation issue.')).toBeTruthy();
  await press('OK');
  expect(dispatch).not.toHaveBeenCalled();
});

it.each([
  ['1', 0],
  ['3', 1],
])('returns to the community list only if there are several communities: %s', async (communityListLength, resets) => {
  const close = vi.spyOn(window, 'close').mockReturnValue();
  await setKeyValues({ communityListLength });
  await open(BOTH);
  await screen.findByText('East Wing');
  await waitFor(() => expect(document.querySelector('[aria-modal="true"]')).toBeNull());
  fireEvent.keyDown(document, { key: 'Escape' });
  await waitFor(() => expect(dispatch.mock.calls.length + close.mock.calls.length).toBe(1));
  expect(dispatch).toHaveBeenCalledTimes(resets);
});

it('does not open the modules after the login screen has replaced the list', async () => {
  const taken = Promise.withResolvers<boolean>();
  selection.handleProviderItemClick.mockReturnValueOnce(taken.promise);
  await open(BOTH);
  fireEvent.click(await screen.findByRole('radio', { name: /East Wing/ }));
  await press('Next');
  cleanup();
  taken.resolve(true);
  await new Promise(setImmediate);
  expect(selection.handleProviderItemClick).toHaveBeenCalledOnce();
  expect(dispatch).not.toHaveBeenCalled();
});
