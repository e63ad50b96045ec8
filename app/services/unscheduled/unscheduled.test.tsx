import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { processValues } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import { createAppStore } from '../createAppStore';
import type { ListedResident, ServiceReceiver, ServicesScreenProps } from '../servicesContracts';
import { readServiceTypeEntries } from './serviceTypeEntries';
import { UnscheduledListModal } from './UnscheduledListModal';
import { UnscheduledServiceDetail } from './UnscheduledServiceDetail';

const { USER_ID, SESSION_DATA, COMMUNITY_DATA, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;

const goBack = vi.fn();
const dispatch = vi.fn<(action: { payload?: unknown }) => void>();
const refresh = vi.fn();
const item = { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Preferred_Name: '' } as ListedResident;

function open() {
  const addListener = () => () => undefined;
  const navigation = {
    goBack,
    dispatch,
    addListener,
  } as unknown as ServicesScreenProps<'UnscheduledServiceDetail'>['navigation'];
  return render(
    <Provider store={createAppStore()}>
      <UnscheduledServiceDetail navigation={navigation} route={{ params: { item, refresh } }} />
    </Provider>,
  );
}

const setSession = (session: object) => setKeyValue(SESSION_DATA, JSON.stringify(session));
const field = (name: string) => screen.findByLabelText<HTMLInputElement>(name, { selector: 'input,textarea' });
const type = async (name: string, value: string) => fireEvent.change(await field(name), { target: { value } });
const button = (name: string) => screen.findByRole<HTMLButtonElement>('button', { name });
const press = async (name: string) => fireEvent.click(await button(name));
const stored = async () => (await getDataDB('Schedule')).data;
const listed = () => ['Bathing', 'Linen', 'Snack'].filter((name) => screen.queryByRole('button', { name }));

beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [COMMUNITY_DATA]: null, [UNCONFIRMED_VITALS]: null });
  await setSession({ Clock_Option: 'ForceTimeToScheduled', Service_Unsched_RequireNote: true });
  processValues.selectedServiceProviderCode = 'CARE';
  await insertInDB('Service_Type', [
    {
      Code: 'BATH',
      Description: 'Bathing',
      Provider_Codes: 'NURSE\rCARE',
      Standard_Minutes: 15,
      Schedule_Print_Note: 'Mind the step',
      Record_Pulse: true,
      Record_Other_1: 'Mood',
    },
    { Code: 'SNACK', Description: 'Snack', Provider_Codes: 'CARE', Standard_Minutes: 5 },
    { Code: 'LINEN', Description: 'Linen', Provider_Codes: 'CARETAKER' },
    { Code: 'PLANNED', Description: 'Planned only', Provider_Codes: 'CARE', Exclude_From_Unscheduled: true },
  ]);
});
afterEach(() => {
  cleanup();
  for (const mock of [goBack, dispatch, refresh]) mock.mockReset();
});

it("lists the provider's service types or all of them, and searches by part of the name", async () => {
  open();
  await button('Bathing');
  expect(listed()).toEqual(['Bathing', 'Snack']);
  await type('Find', 'BATH');
  expect(listed()).toEqual(['Bathing']);
  fireEvent.click(screen.getByRole('switch'));
  expect([(await field('Find')).value, listed()]).toEqual(['', ['Bathing', 'Linen', 'Snack']]);
  expect(screen.queryByText('Planned only')).toBeNull();
});

it('closes when "Back" is pressed', async () => {
  open();
  await press('Back');
  expect(goBack).toHaveBeenCalledOnce();
});

it('shows an error if the services can’t be read', async () => {
  const database = await localDatabase();
  const read = vi.spyOn(database, 'read').mockRejectedValue(new Error('disk I/O error'));
  open();
  expect((await screen.findByRole('alert')).textContent).toBe(SERVICE_MESSAGES.NOT_READ);
  read.mockRestore();
});

it('hides resident information without access to it', async () => {
  await setKeyValue(COMMUNITY_DATA, JSON.stringify({ selectedCommunity: { excludeResidentInfo: true } }));
  open();
  await button('Bathing');
  expect(screen.queryByText('Resident Info')).toBeNull();
});

it('stores a service with the entered values, and keeps the form open if that fails', async () => {
  open();
  await press('Bathing');
  await type('Pulse', '72');
  await type('Mood', 'fine');
  expect((await button('Confirm')).disabled).toBe(true);
  await type('Note', ' asked for it');
  await setKeyValue(USER_ID, '');
  await press('Confirm');
  await screen.findByText('Failed to confirm');
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect([(await field('Pulse')).value, (await field('Note')).value]).toEqual(['72', 'asked for it']);
  expect([await stored(), refresh.mock.calls, goBack.mock.calls]).toEqual([[], [], []]);

  await setKeyValue(USER_ID, 'ann');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  const services = await stored();
  expect(services).toMatchObject([
    {
      Res_Number: 101,
      Service_Type: 'BATH',
      Schedule_ID: -3,
      Service_Plan_ID: 0,
      Completed: true,
      Created_From_App: true,
      Minutes_Service: 15,
      Minutes_of_Service_Actual: 15,
      Instructions: 'Mind the step',
      Note: 'asked for it',
      Record_Pulse: '72',
      Record_Other_Name: 'Mood',
      Record_Other_Data: 'fine',
    },
  ]);
  expect(refresh.mock.calls).toEqual([[services[0]?.UUID, -1]]);
  expect((await getDataDB('Vitals')).data).toMatchObject([{ Res_Number: 101, Pulse: '72' }]);
});

it('asks before discarding entries', async () => {
  open();
  await press('Bathing');
  await button('Confirm');
  await press('Close');
  expect(screen.queryByRole('button', { name: 'Confirm' })).toBeNull();
  await press('Bathing');
  await type('Pulse', '72');
  await press('Close');
  await press('No');
  expect((await field('Pulse')).value).toBe('72');
  await press('Close');
  await press('Yes');
  await press('Bathing');
  expect((await field('Pulse')).value).toBe('');
});

it('lets the caregiver correct the measured minutes before it stores them', async () => {
  await setSession({ Clock_Option: 'Default' });
  open();
  await press('Snack');
  await press('Confirm');
  await type('Time Spent', '25');
  await press('Confirm');
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  expect(await stored()).toMatchObject([{ Service_Type: 'SNACK', Minutes_of_Service_Actual: 25 }]);
});

it.each([
  ['ByUnit', 'starts a bundle'],
  ['ByTime', 'is stored with its corrected minutes, since there are no bundles by time'],
])('with bundles and the order %s, a service %s', async (Schedule_Order) => {
  await setSession({ Service_Mobile_ConfirmInBundle: true, Schedule_Order });
  open();
  await press('Snack');
  await press('Confirm');
  const isBundle = Schedule_Order === 'ByUnit';
  if (!isBundle) {
    await type('Time Spent', '25');
    await press('Confirm');
  }
  await waitFor(() => expect([...dispatch.mock.calls, ...goBack.mock.calls]).toHaveLength(1));
  expect(await stored()).toMatchObject(isBundle ? [] : [{ Minutes_of_Service_Actual: 25 }]);
  const confirmedSchedule = { Service_Type: 'SNACK', Completed: true };
  const opened = { name: 'ScheduledServiceDetailSortByUnit', params: { item, bundleEnabled: true, confirmedSchedule } };
  if (isBundle) expect(dispatch.mock.lastCall?.[0].payload).toMatchObject(opened);
});

it('creates a new service each time, and closes only after it was accepted', async () => {
  const take = vi.fn<ServiceReceiver['handleConfirmButtonPress']>();
  const close = vi.fn();
  const { all, ofProvider } = await readServiceTypeEntries();
  render(
    <UnscheduledListModal
      isVisible
      serviceTypeList={all}
      applicableProviderServiceTypeList={ofProvider}
      currentResidentDetail={item}
      handleConfirmButtonPress={take}
      onRequestClose={close}
    />,
  );
  await setSession({ Service_Mobile_ConfirmInBundle: true, Schedule_Order: 'ByUnit' });
  take.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await press('Snack');
  await screen.findByText('Ruth Oakley');
  await type('Note', 'hungry');
  await press('Confirm');
  await waitFor(() => expect(take).toHaveBeenCalledOnce());
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect([close.mock.calls, (await field('Note')).value]).toEqual([[], 'hungry']);
  await press('Confirm');
  await waitFor(() => expect(close).toHaveBeenCalledOnce());
  await press('Snack');
  await press('Confirm');
  await waitFor(() => expect(take).toHaveBeenCalledTimes(3));
  const [first, again, next] = take.mock.calls.map(([record]) => record.UUID);
  expect([first === again, first === next]).toEqual([true, false]);
});
