import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import * as localDatabase from '../../database/localDatabase';
import { emar } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, cleanKeyValueStore, setKeyValue } from '../../shell/settingsStore';
import { EMPTY_RESIDENT_MESSAGE, SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { createAppStore } from '../createAppStore';
import type { ServicesRoutes, ServicesScreenProps } from '../servicesContracts';
import { ScheduleByTime } from './ScheduleByTime';
import { ScheduleByType } from './ScheduleByType';

type Home = 'ScheduleByTime' | 'ScheduleByType';
interface Opened {
  name: keyof ServicesRoutes;
  params: ServicesRoutes['ScheduledServiceDetail'];
}

const dispatch = vi.fn();
const setParams = vi.fn<(params: NonNullable<ServicesRoutes[Home]>) => void>();
const listeners = new Set<[event: string, listener: () => void]>();
const emit = (event: 'focus' | 'blur') => {
  act(() => {
    for (const [name, listener] of listeners) if (name === event) listener();
  });
};

async function open(name: Home): Promise<void> {
  const Screen = name === 'ScheduleByTime' ? ScheduleByTime : ScheduleByType;
  const navigation = {
    dispatch,
    setParams,
    // The screen loses focus as soon as it opens another one.
    isFocused: () => dispatch.mock.calls.length === 0,
    addListener: (event: string, listener: () => void) => {
      const entry: [string, () => void] = [event, listener];
      listeners.add(entry);
      return () => listeners.delete(entry);
    },
  } as unknown as ServicesScreenProps<Home>['navigation'];
  render(
    <Provider store={createAppStore()}>
      <Screen navigation={navigation} route={{ params: undefined }} />
    </Provider>,
  );
  await waitFor(() => expect(setParams).toHaveBeenCalled());
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
}

const opened = (): Opened => (dispatch.mock.lastCall as [{ payload: Opened }])[0].payload;
const rows = () => screen.getAllByRole('button', { name: /Bathing|S: / }).map((row) => row.textContent);
const back = () => fireEvent.keyDown(document, { key: 'Escape' });
const isAsked = () => screen.queryByText('Are you sure you want to close the app ?') !== null;

async function search(text: string): Promise<void> {
  fireEvent.click(screen.getByRole('button', { name: 'Search' }));
  fireEvent.change(await screen.findByLabelText('Search By Name'), { target: { value: text } });
}

const bath = { Service_Type: 'BATH', Service_Plan_ID: 1 };

beforeEach(async () => {
  await deleteEntireDatabase();
  await cleanKeyValueStore();
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, JSON.stringify({ Heedwell_Enable: true }));
  await insertInDB('Service_Type', { Code: 'BATH', Description: 'Bathing' });
  await insertInDB('Service_Plan', { ...bath, Res_Number: 101 });
  await insertInDB('Resident', [
    { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Unit_Number: '2' },
    { Res_Number: 102, First_Name: 'Ben', Last_Name: 'Pine', Unit_Number: '1' },
  ]);
  await insertInDB('Schedule', [
    { ...bath, UUID: 'A', Res_Number: 101, DateTime: '2026-03-05 08:00:00', Service_Time_Desc: '8:00 AM' },
    { ...bath, UUID: 'B', Res_Number: 102, DateTime: '2026-03-05 09:00:00', Service_Time_Desc: '9:00 AM' },
  ]);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  dispatch.mockReset();
  setParams.mockReset();
});

it('opens a service found by the search, and updates the list with saved services', async () => {
  await open('ScheduleByTime');
  await search('pine');
  expect(rows()).toEqual(['1Ben PineBathing9:00 AM']);
  fireEvent.click(screen.getByText('Ben Pine'));
  const { name, params } = opened();
  expect([name, params.item.UUID, params.index]).toEqual(['ScheduledServiceDetail', 'B', 1]);
  expect(params.residentData?.residentDetailData.Last_Name).toBe('Pine');
  await waitFor(() => expect(rows()).toHaveLength(2));

  const saved = { Completed: true, ActualStart_DateTime: '2026-03-05 08:10:00' };
  await insertInDB('Schedule', { UUID: 'A', ...saved }, true);
  await insertInDB('Schedule', { ...bath, ...saved, UUID: 'NEW', Res_Number: 102, PRN: true, Canceled_Code: 'REF' });
  params.refresh('A', 0);
  params.refresh('NEW', -1);
  await waitFor(() =>
    expect(rows()).toEqual([
      '1Ben PineBathing9:00 AM',
      '2Ruth OakleyBathing8:00 AM (08:10 AM)',
      '1Ben PineBathingPRN (08:10 AM)',
    ]),
  );
  // Screen readers must announce the icons.
  for (const name of [/8:00 AM.*Confirmed/, /PRN.*Cancelled/]) screen.getByRole('button', { name });
});

const OF_PAST_DAY = 'These are the Services for 3/5/26.';

it.each([
  ['during the night shift', '2026-03-06 03:00:00', undefined],
  ['after the night shift', '2026-03-06 09:00:00', OF_PAST_DAY],
  [
    'during the next night shift',
    '2026-03-06 23:00:00',
    `${OF_PAST_DAY} To see today's Services, change the provider.`,
  ],
])("shows %s whether the schedule is from a past day, and how to get today's", async (_name, communityDT, message) => {
  const provider = { Shift_Begin_Time: '10:00 PM', Shift_End_Time: '6:00 AM', scheduleDate: '2026-03-05' };
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SERVICE_PROVIDER_DATA, JSON.stringify(provider));
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA, JSON.stringify({ selectedCommunity: { communityDT } }));
  await open('ScheduleByTime');
  await waitFor(() => expect(screen.queryByText(/^These are the Services for/)?.textContent).toBe(message));
});

it('updates the counts of each resident after a service was recorded', async () => {
  await open('ScheduleByType');
  expect(rows()).toEqual(['Pine, Ben1S: 1 PRN: 09:00 AM', 'Oakley, Ruth2S: 1 PRN: 08:00 AM']);
  await search('ruth');
  fireEvent.click(screen.getByText('Oakley, Ruth'));
  const { name, params } = opened();
  expect([name, params.item.Res_Number]).toEqual(['ScheduledServiceDetailSortByUnit', 101]);
  await insertInDB('Schedule', { UUID: 'A', Completed: true }, true);
  params.refresh(0);
  await waitFor(() => expect(rows()).toEqual(['Pine, Ben1S: 1 PRN: 09:00 AM', 'Oakley, Ruth2S: 0 PRN: 0']));
});

it.each<[Home, first: string, second: string]>([
  ['ScheduleByTime', 'Ruth Oakley', 'Ben Pine'],
  ['ScheduleByType', 'Oakley, Ruth', 'Pine, Ben'],
])('%s opens only the first of two rows pressed in quick succession', async (home, first, second) => {
  await open(home);
  fireEvent.click(screen.getByText(first));
  fireEvent.click(screen.getByText(second));
  expect(dispatch).toHaveBeenCalledOnce();
  expect(opened().params.item.Res_Number).toBe(101);
});

it.each<Home>(['ScheduleByTime', 'ScheduleByType'])(
  '%s handles the back button only while it is focused',
  async (name) => {
    await open(name);
    emit('focus');
    emit('blur');
    back();
    expect(isAsked()).toBe(false);
    emit('focus');
    back();
    expect(isAsked()).toBe(true);
  },
);

it('makes up for a skipped automatic sync each time the list is shown again', async () => {
  await open('ScheduleByTime');
  vi.useFakeTimers();
  const syncUpdateHandler = vi.fn();
  emar.syncUpdateHandler = syncUpdateHandler;
  emit('focus');
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  delete emar.syncUpdateHandler;
  expect(syncUpdateHandler).toHaveBeenCalledOnce();
});

/** Simulates a damaged database file. */
function breakDatabase(): void {
  vi.spyOn(localDatabase, 'localDatabase').mockRejectedValue(new Error('broken'));
}

it.each<Home>(['ScheduleByTime', 'ScheduleByType'])('%s lets a sync continue if loading fails', async (name) => {
  await open(name);
  vi.useFakeTimers();
  breakDatabase();
  const done = vi.fn();
  setParams.mock.lastCall?.[0].updateResidentServices?.(done);
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(2000);
    expect(done).toHaveBeenCalledOnce();
  });
  vi.useRealTimers();
  expect(rows()).toHaveLength(2);
  expect(screen.getByRole('alert').textContent).toBe(SERVICE_MESSAGES.NOT_READ);
});

it.each<Home>(['ScheduleByTime', 'ScheduleByType'])(
  '%s shows an error instead of an empty list if the services can’t be read',
  async (name) => {
    breakDatabase();
    await open(name);
    expect(screen.getByRole('alert').textContent).toBe(SERVICE_MESSAGES.NOT_READ);
    expect(screen.queryByText(EMPTY_RESIDENT_MESSAGE)).toBeNull();
  },
);

it.each<[Home, unreadable: string]>([
  ['ScheduleByTime', 'PRN_On_Hold'],
  ['ScheduleByTime', 'Res_Leave_of_Absence'],
  ['ScheduleByType', 'PRN_On_Hold'],
])('%s hides services that may be on hold or during a leave if %s can’t be read', async (name, unreadable) => {
  const database = await localDatabase.localDatabase();
  const read = database.read.bind(database);
  vi.spyOn(database, 'read').mockImplementation((type, query) =>
    type.name === unreadable ? Promise.reject(new Error('disk I/O error')) : read(type, query),
  );
  await open(name);
  expect(screen.getByRole('alert').textContent).toBe(SERVICE_MESSAGES.NOT_READ);
  expect(screen.queryByText('Bathing')).toBeNull();
});

it('shows a message if there are no services', async () => {
  await deleteEntireDatabase();
  await open('ScheduleByTime');
  expect(await screen.findByText(EMPTY_RESIDENT_MESSAGE)).toBeTruthy();
});
