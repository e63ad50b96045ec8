import type { DrawerContentComponentProps } from '@react-navigation/drawer';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';
import { DrawerContainer } from './DrawerContainer';

vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(false) }));

const REASONS = ['End of shift', 'Other <PromptUser>'];
vi.mock('../emar/lists/listBuilders', () => ({
  createChoiceListData: () => ({ 'Override Reason to Exit Medication Pass': { Items: REASONS.join('\r') } }),
}));

const dispatch = vi.fn();
const resets = (): string => JSON.stringify(dispatch.mock.calls);

beforeEach(async () => {
  dispatch.mockReset();
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({
      selectedCommunity: { id: 'MAIN' },
      selectedCommunitySetting: { EMAR_RequireCompletion: true },
      prePour: { isPrePourSelected: false },
    }),
    [ASYNC_STORAGE_CONSTANTS.MODULE_SELECTION]: 'MedPass',
    [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: JSON.stringify({
      keyType: 'object',
      message: 'object',
      schMsg: '',
      missMsg: '2A: Cole, Annette\n',
      resultDueMsg: '',
    }),
  });
});
afterEach(cleanup);

async function open(focused: { name: string; isInFront: boolean }): Promise<void> {
  const routes = [{ key: 'list', name: 'ResidentList', state: { routes: [{ name: focused.name }] } }];
  const navigation = {
    isFocused: () => focused.isInFront,
    getParent: () => undefined,
    getState: () => ({ key: 'app' }),
    dispatch,
  };
  const props = { navigation, state: { index: 0, routes, history: [], default: 'closed' } };
  render(<DrawerContainer {...(props as unknown as DrawerContentComponentProps)} drawerContainer="residentMedPass" />);
  await screen.findByText('Sync Data');
}

it('leads from the resident list back to the modules, for a reason', async () => {
  await open({ name: 'ResidentList', isInFront: true });
  fireEvent.keyDown(document, { key: 'Escape' });
  expect(await screen.findByText('2A: Cole, Annette')).toBeTruthy();
  fireEvent.click(screen.getByText('Close Med Pass'));

  fireEvent.click(await screen.findByText('Other'));
  const apply = await screen.findByText('Apply');
  fireEvent.change(screen.getByLabelText('Specify'), { target: { value: '  ' } });
  fireEvent.click(apply);
  fireEvent.click(screen.getAllByLabelText('Cancel').at(-1) as HTMLElement);
  expect(resets()).not.toContain('ModuleScreen');

  fireEvent.click(screen.getByRole('radio', { name: 'End of shift' }));
  fireEvent.click(screen.getByRole('radio', { name: 'End of shift' }));
  await waitFor(() => expect(resets()).toContain('ModuleScreen'));
});

it.each([
  ['a screen over the list', { name: 'MedicationPass', isInFront: true }],
  ['a route over the drawer', { name: 'ResidentList', isInFront: false }],
])('leaves the back button to %s', async (_name, focused) => {
  await open(focused);
  fireEvent.keyDown(document, { key: 'Escape' });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(screen.queryByText('Close Med Pass')).toBeNull();
  expect(resets()).toBe('[]');
});
