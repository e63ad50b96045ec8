import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import type { ResidentRow } from '../../database/types/residentTypes';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { createAppStore } from '../createAppStore';
import type { ServiceItem, ServicesRoutes, ServicesScreenProps } from '../servicesContracts';
import { ScheduledServiceDetail } from './ScheduledServiceDetail';

const vitals = vi.hoisted(() => ({ isRefused: false }));
vi.mock('../../database/scheduleTable', async (original) => {
  const table = await original<typeof import('../../database/scheduleTable')>();
  const refused = { success: false, error: 'full' } as const;
  return {
    ...table,
    confirmSchedule: (...[service, taken]: Parameters<typeof table.confirmSchedule>) =>
      vitals.isRefused && taken ? Promise.resolve(refused) : table.confirmSchedule(service, taken),
  };
});
vi.mock('../../database/vitalsTable', async (original) => {
  const table = await original<typeof import('../../database/vitalsTable')>();
  const refused = { success: false, error: 'full' } as const;
  return {
    ...table,
    confirmScheduleVitals: (taken: Parameters<typeof table.confirmScheduleVitals>[0]) =>
      vitals.isRefused ? Promise.resolve(refused) : table.confirmScheduleVitals(taken),
  };
});

const { USER_ID, SESSION_DATA, Mobile_Schedule_ID, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;
type Params = ServicesRoutes['ScheduledServiceDetail'];

/** Fires `transitionEnd`, as if the screen had finished sliding in. */
let arrive = (): void => undefined;
const refresh = vi.fn();
const goBack = vi.fn();
const ruth = { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Preferred_Name: 'Ruthie' };

/** Returns a service in the form in which the list by time passes it to this screen. */
async function rowOf(UUID: string): Promise<ServiceItem> {
  const { data } = await getDataDB('Schedule', { where: 'UUID = $0', args: [UUID] });
  return data[0] as ServiceItem;
}

function open(item: ServiceItem, more: Partial<Params> = {}, store = createAppStore()) {
  const residentDetailData = ruth as ResidentRow;
  const params: Params = {
    item,
    index: 3,
    mobileScheduleID: item.Mobile_Schedule_ID,
    residentData: { residentDetailData, pictureData: '', Picture_B64_FULL: '' },
    refresh,
    ...more,
  };
  const navigation = {
    goBack,
    setOptions: vi.fn(),
    addListener: (event: string, listener: () => void) => {
      if (event === 'transitionEnd') arrive = listener;
      return () => undefined;
    },
    isFocused: () => true,
  } as unknown as ServicesScreenProps<'ScheduledServiceDetail'>['navigation'];
  return render(
    <Provider store={store}>
      <ScheduledServiceDetail navigation={navigation} route={{ params }} />
    </Provider>,
  );
}

const setClock = (Clock_Option: string) => setKeyValue(SESSION_DATA, JSON.stringify({ Clock_Option }));
const field = (name: string): Promise<HTMLInputElement> => screen.findByLabelText(name, { selector: 'input,textarea' });
const type = async (name: string, value: string) => fireEvent.change(await field(name), { target: { value } });
const button = (name: string) => screen.findByRole('button', { name });
const press = async (name: string) => fireEvent.click(await button(name));
const stored = async () => (await getDataDB('Schedule')).data;

// Freeze the time. Otherwise the clock on the screen could show the same text as a service.
beforeAll(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-05T10:30:00') }));
afterAll(() => vi.useRealTimers());
beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [Mobile_Schedule_ID]: 0, [UNCONFIRMED_VITALS]: null });
  await setClock('ForceTimeToScheduled');
  const bath = { Res_Number: 101, Service_Type: 'BATH', Minutes_Service: 15 };
  await insertInDB('Service_Type', { Code: 'BATH', Description: 'Bathing', Schedule_Print_Note: 'Mind the step' });
  await insertInDB('Service_Plan', [
    { ...bath, Service_Plan_ID: 4, Record_Pulse: true, Instructions: 'Warm water' },
    { ...bath, Service_Plan_ID: 5, PRN: true },
  ]);
  await insertInDB('Schedule', [
    { ...bath, UUID: 'OPEN', Schedule_ID: 7, Service_Plan_ID: 4, Service_Time_Desc: '8:00 AM' },
    { ...bath, UUID: 'OTHER', Schedule_ID: 8, Service_Plan_ID: 4, Service_Time_Desc: '9:00 AM' },
  ]);
});
afterEach(() => {
  cleanup();
  vitals.isRefused = false;
  refresh.mockReset();
  goBack.mockReset();
});

it('stores the values entered for a planned service, but only once they are valid', async () => {
  open(await rowOf('OPEN'));
  await type('Pulse', '7x');
  for (const text of ['Ruth Oakley "Ruthie"', 'Bathing', '8:00 AM', '15 mins', 'Warm water\nMind the step']) {
    expect(screen.getByText(text, { normalizer: (shown) => shown })).toBeTruthy();
  }
  await press('Confirm');
  await type('Pulse', '72');
  await type('Note', ' fine');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect(refresh.mock.calls).toEqual([['OPEN', 3]]);
  const entered = { Completed: true, Record_Pulse: '72', Note: 'fine', Minutes_of_Service_Actual: 15 };
  expect(await stored()).toMatchObject([{ UUID: 'OPEN', Schedule_ID: 7, ...entered }, { Completed: false }]);
});

it("keeps the office's note of a planned service", async () => {
  await insertInDB('Schedule', { UUID: 'OPEN', Note: 'Ask her first' }, true);
  open(await rowOf('OPEN'));
  await type('Pulse', '72');
  expect((await field('Note')).value).toBe('Ask her first');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await stored())[0]).toMatchObject({ Completed: true, Note: 'Ask her first' });
});

it('blocks late taps after opening and after sliding in', async () => {
  const { container } = open(await rowOf('OPEN'));
  const isCovered = (): boolean =>
    [...container.querySelectorAll('div:empty')].some((view) => {
      const { position, top, left, right, bottom } = getComputedStyle(view);
      return position === 'absolute' && [top, left, right, bottom].every((edge) => edge === '0px');
    });
  // Check both together. On a busy machine, the cover could be gone by the time the button is found.
  await waitFor(() => expect([screen.queryByText('Confirm') !== null, isCovered()]).toEqual([true, true]));
  await waitFor(() => expect(isCovered()).toBe(false));
  act(arrive);
  expect(isCovered()).toBe(true);
  await waitFor(() => expect(isCovered()).toBe(false));
});

it('keeps the card open with the typed values if storing fails', async () => {
  await setKeyValue(USER_ID, '');
  open(await rowOf('OPEN'));
  await type('Pulse', '72');
  await press('Confirm');
  await screen.findByText('Failed to confirm');
  expect((await field('Pulse')).value).toBe('72');
  expect([refresh.mock.calls, goBack.mock.calls]).toEqual([[], []]);

  await setKeyValue(USER_ID, 'ann');
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await stored())[0]).toMatchObject({ Completed: true, Record_Pulse: '72' });
});

it('lets the caregiver correct the measured minutes, and stores the corrected ones', async () => {
  await setClock('Default');
  open(await rowOf('OPEN'));
  await type('Pulse', '72');
  await press('Confirm');
  await press('More');
  await press('More');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await stored())[0]).toMatchObject({ Completed: true, Minutes_of_Service_Actual: 3 });
});

async function cancel(): Promise<void> {
  await press('Cancel');
  fireEvent.click(await screen.findByText('Select'));
  await press('Done');
  await press('More');
  await press('Cancel Service');
}

it('cancels a service with a reason, and shows a message if no reasons are configured', async () => {
  open(await rowOf('OPEN'));
  await press('Cancel');
  await screen.findByText(/There are no Service Cancel Reasons configured/);
  await press('Ok');
  await insertInDB('Service_Cancel_Reason', { Canceled_Code: 'ASLEEP', Description: 'Resident is asleep' });
  await type('Note', 'snoring');
  await cancel();
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  const cancelled = { Completed: true, Canceled_Code: 'ASLEEP', Note: 'snoring', Minutes_of_Service_Actual: 1 };
  expect((await stored())[0]).toMatchObject(cancelled);
  expect(refresh.mock.calls).toEqual([['OPEN', 3]]);
});

it('if the vital signs can’t be stored, closes after a confirmation but stays open after a cancellation', async () => {
  await insertInDB('Service_Cancel_Reason', { Canceled_Code: 'ASLEEP', Description: 'Resident is asleep' });
  vitals.isRefused = true;
  open(await rowOf('OPEN'));
  await cancel();
  await screen.findByText('Error Inserting data into Vitals Table');
  expect(goBack).not.toHaveBeenCalled();
  // The service itself was canceled, so the list must be refreshed.
  expect(refresh.mock.calls).toEqual([['OPEN', 3]]);
  cleanup();

  open(await rowOf('OTHER'));
  await type('Pulse', '72');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
});

it.each([
  ['the arrow', () => press('Back')],
  ["the device's back button", () => Promise.resolve(fireEvent.keyDown(document, { key: 'Escape' }))],
])('%s closes an open form first, and asks before discarding entries', async (_case, goBackOnce) => {
  await insertInDB('Service_Cancel_Reason', { Canceled_Code: 'ASLEEP', Description: 'Resident is asleep' });
  await setClock('Default');
  open(await rowOf('OPEN'));
  await press('Cancel');
  await button('Cancel Service');
  await goBackOnce();
  await type('Pulse', '72');
  await press('Confirm');
  await screen.findByText('Device Clocked Time:');
  await goBackOnce();
  expect(screen.queryByText('Device Clocked Time:')).toBeNull();
  await goBackOnce();
  await press('No');
  expect((await field('Pulse')).value).toBe('72');
  await press('Back');
  expect(goBack).not.toHaveBeenCalled();
  const yes = await button('Yes');
  fireEvent.click(yes);
  fireEvent.click(yes);
  expect(goBack).toHaveBeenCalledOnce();
  cleanup();

  open(await rowOf('OPEN'));
  expect((await field('Pulse')).value).toBe('');
  // Retry, because the reopened screen may not handle the back button yet.
  await waitFor(async () => {
    await goBackOnce();
    expect(goBack.mock.calls.length).toBeGreaterThan(1);
  });
  expect((await stored())[0]).toMatchObject({ Completed: false });
});

it('shows an error if the service is no longer on the device', async () => {
  open({ ...(await rowOf('OPEN')), UUID: 'GONE' });
  expect(await screen.findByText(/could not be loaded/)).toBeTruthy();
});

it('adds an as-needed service to the list, and offers to confirm but not to cancel it', async () => {
  const { data } = await getDataDB('Service_Plan', { where: 'PRN = true' });
  open(data[0] as ServiceItem);
  await button('Confirm');
  expect(screen.queryByRole('button', { name: 'Cancel' })).toBeNull();
  expect(screen.queryByText('Scheduled Time:')).toBeNull();
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  const added = (await stored()).find(({ PRN }) => PRN);
  expect(added).toMatchObject({ Service_Plan_ID: 5, Mobile_Schedule_ID: 1, Completed: true });
  expect(refresh.mock.calls).toEqual([[added?.UUID, -1]]);
});

it.each([
  ['minutes are measured and read-only', 'ForceTimeToActual', false],
  ['bundles are enabled', 'Default', true],
])(
  'keeps the minutes of a confirmed service if the caregiver does not review them: %s',
  async (_case, clock, isBundle) => {
    await setClock(clock);
    const done = { Completed: true, Minutes_of_Service_Actual: 20, Record_Pulse: '80', Note: 'fine' };
    await insertInDB('Schedule', { UUID: 'OPEN', ...done }, true);
    open(await rowOf('OPEN'), { bundleEnabled: isBundle });
    expect((await field('Pulse')).value).toBe('80');
    await type('Note', 'better');
    await press('Confirm');
    await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
    expect((await stored())[0]).toMatchObject({ ...done, Note: 'better' });
  },
);

it('confirms a canceled service with its planned minutes, not those of the attempt', async () => {
  const cancelled = { Completed: true, Canceled_Code: 'ASLEEP', Minutes_of_Service_Actual: 2 };
  await insertInDB('Schedule', { UUID: 'OPEN', ...cancelled }, true);
  open(await rowOf('OPEN'));
  await type('Pulse', '72');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await stored())[0]).toMatchObject({ Completed: true, Canceled_Code: '', Minutes_of_Service_Actual: 15 });
});

it("opens only the tapped entry if its plan isn't on the device", async () => {
  open({ ...(await rowOf('OTHER')), Service_Plan_ID: 0 });
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect((await stored()).map(({ UUID, Completed, Service_Plan_ID }) => [UUID, Completed, Service_Plan_ID])).toEqual([
    ['OPEN', false, 4],
    ['OTHER', true, 4],
  ]);
});

it('never shows the service of the previously closed screen', async () => {
  const store = createAppStore();
  const left = open(await rowOf('OPEN'), {}, store);
  left.unmount();
  open(await rowOf('OTHER'), {}, store);
  expect(await screen.findByText('9:00 AM')).toBeTruthy();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(screen.queryByText('8:00 AM')).toBeNull();
});

it('hides the tabs without access to resident information, and otherwise keeps the card when switching tabs', async () => {
  open(await rowOf('OPEN'), { selectedCommunity: { id: 'MAIN', name: 'Main', excludeResidentInfo: true } });
  await field('Pulse');
  expect(screen.queryAllByRole('tab')).toEqual([]);
  cleanup();

  open(await rowOf('OPEN'));
  await type('Pulse', '72');
  fireEvent.click(screen.getByRole('tab', { name: 'Resident Info' }));
  fireEvent.click(screen.getByRole('tab', { name: 'Services' }));
  expect((await field('Pulse')).value).toBe('72');
});
