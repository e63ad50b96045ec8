import type { DrawerContentComponentProps } from '@react-navigation/drawer';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { insertInDB } from '../database/accessLayer';
import { onBackPress } from '../platform/backButton';
import { emar, processValues } from '../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValues } from '../shell/settingsStore';
import { SIGNS_OF_WORK } from '../shell/signsOfWork';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { endFading, pressBack } from '../testing/pressBack';
import { DrawerContainer } from './DrawerContainer';

const network = vi.hoisted(() => ({ isConnected: false }));
vi.mock('../platform/networkState', () => ({ isConnected: () => Promise.resolve(network.isConnected) }));
vi.mock('../platform/deviceKind', async (original) => ({ ...(await original<object>()), isTabletWindow: true }));

const SCHEDULE = { Med_Prov_Sched_ID: 5, Start_Date: '03/05/2026' };
const REASONS = ['End of shift', 'Other <PromptUser>'];

const dispatch = vi.fn();
const resets = (): string => JSON.stringify(dispatch.mock.calls);

beforeEach(async () => {
  dispatch.mockReset();
  const ListName = 'Override Reason to Exit Medication Pass';
  await insertInDB('ChoiceList', { Unique_ID: 1, Facility: '', ListName, Items: REASONS.join('\r') });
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
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  network.isConnected = false;
});

interface Focus {
  name: string;
  isInFront: boolean;
  isDrawerOpen?: boolean;
}

function mount({ name, isInFront, isDrawerOpen = false }: Focus): void {
  const routes = [{ key: 'list', name: 'ResidentList', state: { routes: [{ name }] } }];
  const navigation = {
    isFocused: () => isInFront,
    getParent: () => undefined,
    getState: () => ({ key: 'app' }),
    dispatch,
  };
  const history = isDrawerOpen ? [{ type: 'drawer', status: 'open' }] : [];
  const props = { navigation, state: { index: 0, routes, history, default: 'closed' } };
  render(<DrawerContainer {...(props as unknown as DrawerContentComponentProps)} drawerContainer="residentMedPass" />);
}

async function open(focused: Focus): Promise<void> {
  mount(focused);
  await screen.findByText('Sync Data');
}

it('asks for a reason before it returns from the resident list to the module screen', async () => {
  await open({ name: 'ResidentList', isInFront: true });
  fireEvent.keyDown(document, { key: 'Escape' });
  expect(await screen.findByText('2A: Cole, Annette')).toBeTruthy();
  pressBack();
  endFading();
  expect(screen.queryByRole('dialog')).toBeNull();
  fireEvent.keyDown(document, { key: 'Escape' });
  fireEvent.click(await screen.findByText('Close Med Pass'));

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
  ['a screen on top of the list', { name: 'MedicationPass', isInFront: true }],
  ['a route on top of the drawer', { name: 'ResidentList', isInFront: false }],
])('leaves the back button to %s', async (_name, focused) => {
  await open(focused);
  fireEvent.keyDown(document, { key: 'Escape' });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(screen.queryByText('Close Med Pass')).toBeNull();
  expect(resets()).toBe('[]');
});

it('opens nothing after the login screen has replaced the list', async () => {
  await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG]: null });
  const leave = async (isReplaced: boolean): Promise<string> => {
    await open({ name: 'ResidentList', isInFront: true });
    fireEvent.keyDown(document, { key: 'Escape' });
    if (isReplaced) cleanup();
    await new Promise((resolve) => setTimeout(resolve, 50));
    return resets();
  };
  expect(await leave(true)).toBe('[]');
  expect(await leave(false)).toContain('ModuleScreen');
});

it('while it is open, handles the back button instead of the screen below', async () => {
  const askScreen = vi.fn(() => true);
  const stop = onBackPress(askScreen);
  await open({ name: 'MedicationPass', isInFront: true, isDrawerOpen: true });
  fireEvent.keyDown(document, { key: 'Escape' });
  stop();
  expect(resets()).toContain('CLOSE_DRAWER');
  expect(askScreen).not.toHaveBeenCalled();
});

describe('while the same page stays open', () => {
  const asked: string[] = [];
  let answer: object;

  beforeEach(async () => {
    asked.length = 0;
    answer = { active: true, exists: true };
    network.isConnected = true;
    emar.enableAutoSync = true;
    vi.useFakeTimers({ now: new Date(2026, 2, 5, 8, 0) });
    const selectedCommunity = {
      id: 'MAIN',
      communityDT: '2026-03-05 07:45:00',
      DateTimeOnSelection: '03/05/2026 08:00:00',
    };
    await setKeyValues({
      [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({
        selectedCommunity,
        selectedCommunitySetting: { Mobile_Auto_Sync_Minutes: 5 },
        prePour: { isPrePourSelected: false },
      }),
      [ASYNC_STORAGE_CONSTANTS.PROVIDER_SELECTED_CONFIG]: JSON.stringify({ medProviderSelected: true }),
      [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify({
        Med_Provider_ID: 1,
        Schedule: SCHEDULE,
      }),
      [ASYNC_STORAGE_CONSTANTS.LAST_SYNC_DT_TM]: '03/05/2026 07:45:00 AM',
      company: 'OAK',
      OAK: 'app',
    });
    vi.stubGlobal('fetch', (url: string) => {
      asked.push(url.slice(url.lastIndexOf('/')));
      return Promise.resolve(new Response(JSON.stringify(answer)));
    });
  });

  it('uploads recordings once the community’s sync interval has passed', async () => {
    mount({ name: 'ResidentList', isInFront: true });
    // Ignore calls to /graphql, because the drawer also uses it to request the community's time.
    const synced = () => asked.filter((call) => call !== '/graphql');
    await act(() => vi.advanceTimersByTimeAsync(4 * 60_000));
    expect(synced()).toEqual([]);
    await act(() => vi.advanceTimersByTimeAsync(2 * 60_000));
    expect(synced().slice(0, 2)).toEqual(['/validateSession', '/emarSyncUploadAPI']);
  });

  it('reports a missing connection once per sync interval', async () => {
    network.isConnected = false;
    mount({ name: 'ResidentList', isInFront: true });
    let alertCount = 0;
    for (let minute = 0; minute < 18; minute++) {
      await act(() => vi.advanceTimersByTimeAsync(60_000));
      const ok = screen.queryByText('Ok');
      if (!ok || getComputedStyle(ok).pointerEvents === 'none') continue;
      alertCount += 1;
      fireEvent.click(ok);
    }
    expect(alertCount).toBe(3);
    network.isConnected = true;
    await act(() => vi.advanceTimersByTimeAsync(60_000));
    expect(asked).toContain('/emarSyncUploadAPI');
  });

  it.each([
    ['the session check', '/validateSession', /^Data was not synced/],
    ['the upload', '/emarSyncUploadAPI', /did not complete due to connection issue/],
  ])('uploads once %s works again, even if nobody closes the message about it', async (_name, call, message) => {
    const respond = fetch;
    vi.stubGlobal('fetch', (url: string) =>
      url.endsWith(call) ? Promise.resolve(new Response('<html>')) : respond(url),
    );
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    expect(screen.getByText(message)).toBeTruthy();
    asked.length = 0;
    answer = { ...answer, message: 'success', data: {} };
    vi.stubGlobal('fetch', respond);
    await act(() => vi.advanceTimersByTimeAsync(5 * 60_000));
    expect(asked).toContain('/emarSyncUploadAPI');
    expect(screen.queryByText(/^Data was not synced/)).toBeNull();
  });

  /**
   * Presses "Logout" while requests to `call` fail. If `call` is empty, there is no connection. With `isConfirmed`, the
   * failure only starts when the caregiver confirms the logout. Returns a function that ends the failure.
   */
  async function failToLogOut(call: string, isConfirmed: boolean): Promise<() => void> {
    const press = (name: string) => {
      fireEvent.click(screen.getByRole('button', { name }));
      return act(() => vi.advanceTimersByTimeAsync(3_000));
    };
    answer = { ...answer, message: 'success', data: { listMedProviderSchedules: { results: [SCHEDULE] } } };
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.Med_Provider_Schedule]: SCHEDULE.Med_Prov_Sched_ID });
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(100));
    if (isConfirmed) await press('Logout');
    const respond = fetch;
    network.isConnected = call !== '';
    vi.stubGlobal('fetch', (url: string, { body }: { body?: string } = {}) =>
      `${url} ${body}`.includes(call) ? Promise.resolve(new Response('<html>')) : respond(url),
    );
    await press(isConfirmed ? 'Yes' : 'Logout');
    return () => {
      network.isConnected = true;
      vi.stubGlobal('fetch', respond);
    };
  }

  it.each([
    ['without a connection', '', false, /^Internet connection lost/],
    ['at its first session check', '/validateSession', false, /^Data was not synced/],
    ['at its second session check', '/validateSession', true, /^Data was not synced/],
    ['at its upload', '/emarSyncUploadAPI', true, /did not complete due to connection issue/],
    ['when it unlocks the schedule', 'UpdateMedProviderSchedule', true, /^Internet connection lost/],
  ])('a logout that fails %s is completed or keeps its message', async (_name, call, isConfirmed, message) => {
    const repair = await failToLogOut(call, isConfirmed);
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    expect([screen.queryByText(message) !== null, resets().includes('Login')]).toEqual([true, false]);
    repair();
    asked.length = 0;
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    expect(asked).toContain('/emarSyncUploadAPI');
    // A confirmed logout is completed. Otherwise the message stays, so that nobody else continues by mistake.
    expect([screen.queryByText(message) !== null, resets().includes('Login')]).toEqual([!isConfirmed, isConfirmed]);
  });

  it('"Ok" on the message about a failed logout keeps the session, even while the logout is repeated', async () => {
    const repair = await failToLogOut('/validateSession', true);
    repair();
    const respond = fetch;
    vi.stubGlobal('fetch', async (url: string) => {
      const response = await respond(url);
      await new Promise((resolve) => setTimeout(resolve, 3_000));
      return response;
    });
    asked.length = 0;
    while (!asked.includes('/validateSession')) await act(() => vi.advanceTimersByTimeAsync(1_000));
    fireEvent.click(screen.getByRole('button', { name: 'Ok' }));
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    expect(resets()).not.toContain('Login');
  });

  it.each([
    ['at its second session check', '/validateSession', 'Ok'],
    ['at its upload', '/emarSyncUploadAPI', 'Close'],
  ])(
    'a logout that fails %s and is given up is not completed later, behind another message',
    async (_name, call, button) => {
      const repair = await failToLogOut(call, true);
      fireEvent.click(screen.getByRole('button', { name: button }));
      await act(() => vi.advanceTimersByTimeAsync(3_000));
      repair();
      network.isConnected = false;
      fireEvent.click(screen.getByRole('button', { name: 'Logout' }));
      await act(() => vi.advanceTimersByTimeAsync(3_000));
      network.isConnected = true;
      await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
      expect([screen.queryByText(/^Internet connection lost/) !== null, resets()]).toEqual([true, '[]']);
    },
  );

  it('answers "Try again" without a connection, even if a message about a failed logout is behind the popup', async () => {
    const alert = vi.spyOn(await import('../platform/alert'), 'showOneButtonAlert').mockReturnValue();
    const repair = await failToLogOut('', false);
    repair();
    // The server doesn't confirm the next upload.
    answer = { active: true, exists: true };
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    network.isConnected = false;
    fireEvent.click(screen.getByText('Try again'));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    expect(alert.mock.calls.map(([, message]) => message)).toEqual([NO_NET_CONNECTION.NO_INTERNET]);
  });

  it('after a failed logout from an open resident, uploads doses once nobody touches the device for a minute', async () => {
    const provider = { Med_Provider_ID: 1, Schedule: SCHEDULE, Shift_Start: '01:00 AM', Shift_End: '07:40 AM' };
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify(provider) });
    answer = { ...answer, data: { listMedProviderSchedules: { results: [SCHEDULE] } } };
    mount({ name: 'MedicationPass', isInFront: true });
    // Until a resident is opened, doses are exchanged every half minute. That must not delay the upload after the failure.
    await act(() => vi.advanceTimersByTimeAsync(60_000));
    emar.enableAutoSync = false;
    await insertInDB('MedDelivery', { UUID: 'A', Facility: 'MAIN', Given: true, Is_Changed: true });
    network.isConnected = false;
    SIGNS_OF_WORK.onPointerDown();
    fireEvent.click(screen.getByRole('button', { name: 'Logout' }));
    await act(() => vi.advanceTimersByTimeAsync(100));
    network.isConnected = true;
    await act(() => vi.advanceTimersByTimeAsync(50_000));
    expect(asked).not.toContain('/emarSyncUploadAPI');
    await act(() => vi.advanceTimersByTimeAsync(50_000));
    const uploads = () => asked.filter((call) => call === '/emarSyncUploadAPI').length;
    await vi.waitFor(() => expect(uploads()).toBe(1));
    // The server doesn't confirm the upload, so it is repeated, but after longer and longer pauses.
    await act(() => vi.advanceTimersByTimeAsync(18 * 60_000));
    await vi.waitFor(() => expect(uploads()).toBe(6));
  });

  it("uploads doses if the question before a logout isn't answered within a minute", async () => {
    const provider = { Med_Provider_ID: 1, Schedule: SCHEDULE, Shift_Start: '01:00 AM', Shift_End: '11:00 AM' };
    await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify(provider) });
    answer = { ...answer, data: { listMedProviderSchedules: { results: [SCHEDULE] } } };
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    await insertInDB('MedDelivery', { UUID: 'A', Facility: 'MAIN', Given: true, Is_Changed: true });
    SIGNS_OF_WORK.onPointerDown();
    fireEvent.click(screen.getByRole('button', { name: 'Logout' }));
    await act(() => vi.advanceTimersByTimeAsync(50_000));
    expect(asked).not.toContain('/emarSyncUploadAPI');
    await act(() => vi.advanceTimersByTimeAsync(50_000));
    await vi.waitFor(() => expect(asked).toContain('/emarSyncUploadAPI'));
    endFading();
    screen.getByText(/Are you sure you want to Logout/);
  });

  it('keeps the answer to "Try again" without a connection on screen until a sync starts', async () => {
    const isShown = () => {
      endFading();
      return screen.queryByText(/^Internet connection lost/) !== null;
    };
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    network.isConnected = false;
    fireEvent.click(screen.getByText('Try again'));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    expect(isShown()).toBe(true);
    await act(() => vi.advanceTimersByTimeAsync(5 * 60_000));
    expect(isShown()).toBe(true);
    network.isConnected = true;
    await act(() => vi.advanceTimersByTimeAsync(5 * 60_000));
    expect(isShown()).toBe(false);
  });

  it('shows a loader above the popup after "Try again"', async () => {
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(6 * 60_000));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    vi.stubGlobal('fetch', () => new Promise(() => undefined));
    const button = screen.getByText('Try again');
    fireEvent.click(button);
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    // In browsers, the layer that comes last in the document is on top.
    const place = button.compareDocumentPosition(screen.getByRole('progressbar'));
    expect(place).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
  });

  it('returns to the login screen if a colleague has taken over the schedule', async () => {
    const schedule = {
      Med_Prov_Sched_ID: 5,
      Checked_Out: true,
      Checked_Out_By: { First_Name: 'Lee', Last_Name: 'Okafor' },
      Med_Provider_Sched_Logs: { results: [{ Date_Time: '2026-03-05 07:55:00' }] },
    };
    answer = { ...answer, data: { listMedProviderSchedules: { results: [schedule] } } };
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(100));
    fireEvent.click(screen.getByText('Sync Data'));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    const text = 'Med Provider Schedule has been checked-out on 03/05/26 07:55 AM by Okafor, Lee.';
    expect(screen.getByText(text)).toBeTruthy();
    expect(resets()).toBe('[]');
    fireEvent.click(screen.getByRole('button', { name: 'OK' }));
    expect(resets()).toContain('"name":"Login"');
  });

  it('replaces the login screen if a session ends after that screen has replaced the list', async () => {
    answer = { active: false, exists: false };
    processValues.startAnew = vi.fn();
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(100));
    fireEvent.click(screen.getByText('Sync Data'));
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    fireEvent.click(screen.getByRole('button', { name: 'Unlock Session' }));
    cleanup();
    await vi.advanceTimersByTimeAsync(1_000);
    expect(processValues.startAnew).toHaveBeenCalledOnce();
  });

  it('still shows refused recordings after the app was restarted', async () => {
    await insertInDB('MedDelivery', { UUID: 'A', Facility: 'MAIN', Is_Changed: true, Sync_Fail: true });
    mount({ name: 'ResidentList', isInFront: true });
    await act(() => vi.advanceTimersByTimeAsync(1_000));
    expect(screen.getByRole('button', { name: 'Failed in sync' })).toBeTruthy();
  });
});
