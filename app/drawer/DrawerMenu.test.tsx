import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import type { CommunityData, ShiftProvider } from '../emar/types';
import type { ServiceProvider } from '../network/graphqlCalls';
import { setPassOpen } from '../medpass/pass/openPass';
import type { DrawerFlow, DrawerKind } from './drawerFlow';
import { DrawerMenu } from './DrawerMenu';

afterEach(() => {
  cleanup();
  setPassOpen(false);
});

type Props = ComponentProps<typeof DrawerMenu>;

function open(kind: DrawerKind, module = '', props: Partial<Props> = {}, isPrePourSelected = false) {
  const calls = { syncData: vi.fn(), onSyncFailures: vi.fn() };
  const communityData = {
    selectedCommunity: { id: 'MAIN', name: 'Maple Court' },
    selectedCommunitySetting: { EMAR_PrePour: true },
    prePour: { isPrePourSelected },
  } as unknown as CommunityData;
  const medProvider = { Name: 'Nurses' } as ShiftProvider;
  const serviceProvider = { Name: 'care team' } as ServiceProvider;
  const isServices = kind === 'residentMedPass' && module === 'Service';
  render(
    <DrawerMenu
      kind={kind}
      isOpen
      session={{ communityData, module, ...(isServices ? { serviceProvider } : { medProvider }) }}
      user={{ fullName: 'Dana Reyes', company: 'MAPLE', hasOneCommunity: false }}
      flow={{ isServices, syncData: calls.syncData } as unknown as DrawerFlow}
      notSynced={0}
      isShowAlert={false}
      getSyncFailData={() => Promise.resolve()}
      onSyncFailures={calls.onSyncFailures}
      onDiscardServices={vi.fn()}
      onAbout={vi.fn()}
      onClose={vi.fn()}
      {...props}
    />,
  );
  return calls;
}

const items = (): string[] =>
  screen
    .getAllByRole('button')
    .map((button) => button.getAttribute('aria-label') ?? '')
    .filter((name) => !['Back', 'Logout', 'About VYN'].includes(name));

const LEAVE = ['Change Community', 'Change Provider'];

it.each<[DrawerKind, string, boolean, string[]]>([
  ['communityProvider', '', false, ['Reset Password']],
  ['medProvider', '', false, ['Change Community', 'Reset Password']],
  ['ModuleSelection', '', false, ['Sync Data', ...LEAVE, 'Reset Password']],
  ['residentMedPass', 'MedPass', false, ['Sync Data', ...LEAVE, 'Change to Pre-Pour', 'Reset Password']],
  ['residentMedPass', 'MedPass', true, ['Sync Data', ...LEAVE, 'Change to Med Pass', 'Reset Password']],
  ['residentMedPass', 'Service', false, ['Sync Data', ...LEAVE, 'Discard Services', 'Reset Password']],
])('the menu in %s %s (pre-pour: %s) offers %j', (kind, module, isPrePour, expected) => {
  open(kind, module, {}, isPrePour);
  expect(items()).toEqual(expected);
});

it('hides "Change Community" if there is only one, and shows the query log to developers', () => {
  open('residentMedPass', 'Service', { user: { fullName: '', company: 'ZIRIDODOR', hasOneCommunity: true } });
  expect(items()).not.toContain('Change Community');
  expect(items()).toContain('Query Details');
  expect(screen.getByText('Care Team')).toBeTruthy();
});

it('shows refused recordings without starting a sync, but not while a medication pass is open', () => {
  const { syncData, onSyncFailures } = open('residentMedPass', 'MedPass', { notSynced: 2 });
  fireEvent.click(screen.getByRole('button', { name: 'Failed in sync' }));
  expect([onSyncFailures.mock.calls.length, syncData.mock.calls.length]).toEqual([1, 0]);
  cleanup();

  setPassOpen(true);
  const during = open('residentMedPass', 'MedPass', { notSynced: 2 });
  fireEvent.click(within(document.body).getByRole('button', { name: 'Sync Data' }));
  expect(during.syncData).not.toHaveBeenCalled();
  expect(items()).toEqual(['Sync Data', ...LEAVE, 'Change to Pre-Pour']);
  // The menu may already be open while the medication pass is still closing.
  act(() => setPassOpen(false));
  fireEvent.click(within(document.body).getByRole('button', { name: 'Sync Data' }));
  expect(during.syncData).toHaveBeenCalledOnce();
});

it("can't be reached with the keyboard while it is closed", () => {
  open('residentMedPass', 'MedPass', { isOpen: false });
  expect(screen.getByRole('button', { name: 'Logout' }).closest('[inert]')).not.toBeNull();
  cleanup();
  open('residentMedPass', 'MedPass');
  expect(document.querySelector('[inert]')).toBeNull();
});
