import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import * as scheduleTable from '../../database/scheduleTable';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { FinalBundleConfirmation } from '../bundle/FinalBundleConfirmation';
import { createAppStore } from '../createAppStore';
import { recordOfNote } from '../record/serviceRecord';
import type { BundleTotals, ListedResident, ServicesRoutes, ServicesScreenProps } from '../servicesContracts';
import { ScheduledServiceDetailSortByUnit } from './ScheduledServiceDetailSortByUnit';

const { USER_ID, SESSION_DATA, COMMUNITY_DATA, Mobile_Schedule_ID, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;
type Params = ServicesRoutes['ScheduledServiceDetailSortByUnit'];

const refresh = vi.fn();
const goBack = vi.fn();
const dispatch = vi.fn<(action: { type: string; payload?: { params?: unknown } }) => void>();
const navigation = {
  goBack,
  dispatch,
  setOptions: vi.fn(),
  addListener: () => () => undefined,
  // The screen loses focus as soon as it opens another one.
  isFocused: () => dispatch.mock.calls.length === 0,
  getState: () => ({ routes: [{}] }),
} as unknown as ServicesScreenProps<'FinalBundleConfirmation'>['navigation'];

const ruth = { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Unit_Number: '21' } as ListedResident;

function open(more: Partial<Params> = {}, store = createAppStore()) {
  const params: Params = { item: ruth, index: 2, is24HourFormat: false, refresh, ...more };
  return render(
    <Provider store={store}>
      <ScheduledServiceDetailSortByUnit navigation={navigation} route={{ params }} />
    </Provider>,
  );
}

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const press = async (name: string | RegExp) => fireEvent.click(await button(name));
const field = (name: string): Promise<HTMLInputElement> => screen.findByLabelText(name, { selector: 'input,textarea' });
const type = async (name: string, value: string) => fireEvent.change(await field(name), { target: { value } });
const closed = () => waitFor(() => expect(screen.queryByLabelText('Note')).toBeNull());
/** Presses "Confirm" on the card. The screen behind it can have a button with the same label. */
const confirmCard = async () => {
  await field('Note');
  fireEvent.click(screen.getAllByRole('button', { name: 'Confirm' }).at(-1) as HTMLElement);
};
const rows = () => screen.getAllByRole('button', { name: /mins|Change/ }).map(({ textContent }) => textContent);
const stored = async () => (await getDataDB('Schedule')).data;

// Freeze the time. Otherwise the clock on the screen could show the same text as a service.
beforeAll(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-05T10:30:00') }));
afterAll(() => vi.useRealTimers());
beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [Mobile_Schedule_ID]: 0, [UNCONFIRMED_VITALS]: null, [COMMUNITY_DATA]: null });
  await setKeyValue(SESSION_DATA, JSON.stringify({ Clock_Option: 'ForceTimeToScheduled', Schedule_Order: 'Unit' }));
  const bath = { Res_Number: 101, Service_Type: 'BATH', Minutes_Service: 15, Service_Plan_ID: 4 };
  await insertInDB('Service_Type', [
    { Code: 'BATH', Description: 'Bathing' },
    { Code: 'WALK', Description: 'Walk' },
  ]);
  await insertInDB('Service_Plan', [
    { ...bath, Record_Pulse: true },
    { Res_Number: 101, Service_Type: 'WALK', Minutes_Service: 10, Service_Plan_ID: 5, PRN: true },
    { Res_Number: 101, Service_Type: 'BATH', Minutes_Service: 10, Service_Plan_ID: 6, PRN: true },
  ]);
  await insertInDB('PRN_On_Hold', {
    Service_Plan_ID: 6,
    Start_Date_Time: new Date(0),
    End_Date_Time: new Date('2100-01-01'),
  });
  const done = { Completed: true, Minutes_of_Service_Actual: 12, ActualStart_DateTime: '2024-03-05 07:10:00' };
  await insertInDB('Schedule', [
    { ...bath, ...done, UUID: 'DONE', DateTime: '2024-03-05 07:00', Service_Time_Desc: '7:00 AM' },
    { ...bath, UUID: 'LATER', DateTime: '2024-03-05 09:00', Service_Time_Desc: '9:00 AM' },
    { ...bath, UUID: 'OPEN', DateTime: '2024-03-05 08:00', Service_Time_Desc: '8:00 AM', Instructions: 'Never alone' },
  ]);
});
afterEach(() => {
  cleanup();
  for (const mock of [refresh, goBack, dispatch]) mock.mockReset();
});

it('stores a service immediately, moves it to the end of the list, and restores the draft of a closed card', async () => {
  open();
  await button(/8:00 AM/);
  expect(rows()).toEqual([
    '8:00 AMBathing15 mins',
    '9:00 AMBathing15 mins',
    '7:00 AMBathing12 mins (07:10 AM)',
    'PRNWalk10 mins',
  ]);
  await button(/7:00 AM.*Confirmed/);
  await press(/8:00 AM/);
  await type('Pulse', '72');
  await press('Close');
  await closed();
  await press(/PRN/);
  await confirmCard();
  await closed();
  await press(/9:00 AM/);
  expect((await field('Pulse')).value).toBe('');
  await press('Close');
  await press(/8:00 AM/);
  expect((await field('Pulse')).value).toBe('72');
  await confirmCard();
  await closed();
  expect(rows().at(-2)).toMatch(/^8:00 AMBathing15 mins \(/);
  expect(rows().at(-1)).toBe('PRNWalk10 mins');
  expect(await stored()).toMatchObject([
    { UUID: 'DONE' },
    { UUID: 'LATER', Completed: false },
    { UUID: 'OPEN', Completed: true, Record_Pulse: '72', Minutes_of_Service_Actual: 15 },
    { PRN: true, Completed: true, Mobile_Schedule_ID: 1, Service_Plan_ID: 5 },
  ]);
  await press('Back');
  expect([refresh.mock.calls, goBack.mock.calls]).toEqual([[[2]], [[]]]);
});

it('starts with an empty card when an as-needed service is given again', async () => {
  open();
  await press(/PRN/);
  await type('Note', 'to the garden');
  await press('Close');
  await closed();
  await press(/PRN/);
  await confirmCard();
  await closed();
  await press(/PRN.*mins$/);
  expect((await field('Note')).value).toBe('');
  expect(await stored()).toContainEqual(expect.objectContaining({ PRN: true, Note: 'to the garden' }));
});

it('asks before closing with unrecorded entries', async () => {
  open();
  await press(/8:00 AM/);
  await type('Pulse', '72');
  await press('Close');
  await closed();
  await press('Back');
  await press('No');
  expect(goBack).not.toHaveBeenCalled();
  await press('Back');
  await press('Yes');
  expect(goBack).toHaveBeenCalledOnce();
});

it('keeps the record passed by another screen if the services can’t be read', async () => {
  vi.spyOn(scheduleTable, 'getAllScheduleForResidentOrderByDateTime').mockRejectedValueOnce(new Error('broken'));
  const [H4L_Type, ActualStart_DateTime] = ['Weight Change (W)', '2024-03-05 10:00:00'];
  open({ bundleEnabled: true, confirmedSchedule: recordOfNote({ Res_Number: 101, H4L_Type, ActualStart_DateTime }) });
  expect((await screen.findByRole('alert')).textContent).toBe(SERVICE_MESSAGES.NOT_READ);
  await waitFor(() => expect(rows()).toEqual([expect.stringMatching(/^H4L/)]));
});

it('keeps the card open and the row unchanged if storing fails', async () => {
  await setKeyValue(USER_ID, '');
  open();
  await press(/8:00 AM/);
  await type('Pulse', '72');
  await confirmCard();
  await screen.findByText('Failed to confirm');
  expect((await field('Pulse')).value).toBe('72');
  expect((await stored()).filter(({ Completed }) => Completed)).toHaveLength(1);
});

it('stores a bundle only when the visit is confirmed, and can’t be left before that', async () => {
  const store = createAppStore();
  const note = recordOfNote({
    Res_Number: 101,
    H4L_Type: 'Weight Change (W)',
    ActualStart_DateTime: '2024-03-05 10:00:00',
  });
  const left = open({ bundleEnabled: true, confirmedSchedule: note }, store);
  await press(/8:00 AM/);
  await type('Pulse', '72');
  await confirmCard();
  await closed();
  expect(rows().slice(2)).toEqual([
    expect.stringMatching(/^H4LHEEDWELLWeight Change/),
    expect.stringMatching(/^8:00 AMBathing15 mins \(/),
    'PRNWalk10 mins',
  ]);
  expect(((await button(/7:00 AM/)) as HTMLButtonElement).getAttribute('aria-disabled')).toBe('true');
  expect(screen.queryByRole('button', { name: 'Back' })).toBeNull();
  fireEvent.keyDown(document, { key: 'Escape' });
  expect([goBack.mock.calls, await stored()]).toMatchObject([[], { length: 3 }]);

  // Reopening the entry corrects it instead of adding a second one.
  const end = await button('Confirm');
  await press(/8:00 AM/);
  expect((await field('Pulse')).value).toBe('72');
  // A late tap on the button behind the card must not end the visit.
  fireEvent.click(end);
  expect(dispatch).not.toHaveBeenCalled();
  screen.getByText('Never alone');
  await type('Pulse', '74');
  await confirmCard();
  await closed();
  await press('Confirm');
  const totals = dispatch.mock.lastCall?.[0].payload?.params as BundleTotals;
  expect(totals).toMatchObject({ residentName: 'Ruth Oakley', completedServiceCount: 1, h4LServiceCount: 1 });
  // A late tap on the list must not open a card on top of the summary.
  await press(/9:00 AM/);
  expect(await stored()).toHaveLength(3);
  expect(store.getState().scheduledServiceDetailSortByUnitProvider.isCarouselModal).toBe(false);
  dispatch.mockReset();
  left.unmount();

  render(
    <Provider store={store}>
      <FinalBundleConfirmation navigation={navigation} route={{ params: totals }} />
    </Provider>,
  );
  await waitFor(() => expect(screen.getAllByText('15')).toHaveLength(2));
  await press('Confirm');
  await screen.findByText('Schedules Confirmed Successfully');
  expect(dispatch).toHaveBeenCalledOnce();
  const [group] = (await getDataDB('Service_Confirm_Group')).data;
  expect(group).toMatchObject({ Total_Minutes: 15, Refused_Minutes: 0, Employee_ID: 'ann', Created_on_TVX: true });
  const { Service_Confirm_Group_ID } = group ?? {};
  expect((await stored()).slice(2)).toMatchObject([
    { UUID: 'OPEN', Record_Pulse: '74', Minutes_of_Service_Actual: 15, Service_Confirm_Group_ID, Is_Changed: true },
    { UUID: note.UUID, H4L_Type: 'Weight Change (W)', Service_Confirm_Group_ID: '' },
  ]);
  expect((await getDataDB('Vitals')).data).toMatchObject([{ Pulse: '74' }]);
});

it('asks before ending a visit if a closed card has unconfirmed entries', async () => {
  open({ bundleEnabled: true });
  await press(/PRN/);
  await confirmCard();
  await closed();
  await press(/8:00 AM/);
  await type('Pulse', '72');
  await press('Close');
  await closed();
  await press('Confirm');
  screen.getByText(/not confirmed:\s8:00 AM Bathing\s/);
  await press('No');
  expect(dispatch).not.toHaveBeenCalled();

  await press(/8:00 AM/);
  expect((await field('Pulse')).value).toBe('72');
  await press('Close');
  await closed();
  await press('Confirm');
  await press('Yes');
  const totals = dispatch.mock.lastCall?.[0].payload?.params;
  expect(totals).toMatchObject({ completedServiceCount: 1, confirmedScheduleList: [{ Service_Type: 'WALK' }] });
});

it('asks before discarding a bundle', async () => {
  open({ bundleEnabled: true });
  await press(/PRN/);
  await confirmCard();
  await closed();
  await press('Reset');
  await press('No');
  expect(rows()).toHaveLength(5);
  expect(dispatch).not.toHaveBeenCalled();
  await press('Reset');
  await press('Yes');
  expect(dispatch).toHaveBeenCalledOnce();
  expect(await stored()).toHaveLength(3);
});

it('hides resident information without access to it, regardless of what the previous screen passed', async () => {
  const selectedCommunity = { id: 'MAIN', name: 'Main', excludeResidentInfo: true };
  await setKeyValue(COMMUNITY_DATA, JSON.stringify({ selectedCommunity }));
  open();
  await button(/8:00 AM/);
  expect(screen.queryAllByRole('tab')).toEqual([]);
});

it.each([
  [false, ['Unscheduled']],
  [true, ['Unscheduled', 'HEEDWELL']],
])('offers observation notes only if the community uses them: %s', async (isHeedwellEnabled, entries) => {
  open({ isHeedwellEnabled });
  await press('Add');
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(entries);
});
