import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import * as toast from '../../shell/toastUtil';
import { createAppStore } from '../createAppStore';
import type { ListedResident, ServicesRoutes, ServicesScreenProps } from '../servicesContracts';
import { CreateHeedwellService } from './CreateHeedwellService';
import { HeedwellModal } from './HeedwellModal';

const { USER_ID, SESSION_DATA, COMMUNITY_DATA } = ASYNC_STORAGE_CONSTANTS;
const ruth = { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley' };
const onRequestClose = vi.fn();
const onStored = vi.fn();
const showToast = vi.spyOn(toast, 'showToast').mockReturnValue(undefined);

const setSession = (session: object) => setKeyValue(SESSION_DATA, JSON.stringify(session));
const notes = async () => (await getDataDB('Schedule')).data;
const confirmButton = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Confirm' });
const noteField = () => screen.getByLabelText<HTMLInputElement>('HEEDWELL Note');
const write = (text: string) => fireEvent.change(noteField(), { target: { value: text } });
const isEnabled = () => confirmButton().getAttribute('aria-disabled') !== 'true';

async function choose(name: string): Promise<void> {
  if (!screen.queryByRole('radio', { name }))
    fireEvent.click(await screen.findByRole('button', { name: /^H4L Type: / }));
  fireEvent.click(screen.getByRole('radio', { name }));
  const done = screen.queryByRole('button', { name: 'Done' });
  if (done) fireEvent.click(done);
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T14:05:00') });
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [COMMUNITY_DATA]: null });
  await setSession({});
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
  vi.useRealTimers();
});

it('keeps the typed text until the note is stored', async () => {
  await setKeyValue(USER_ID, '');
  const form = { currentResidentDetail: ruth, isHeedwellIncludeNotes: true, onStored, onRequestClose };
  render(<HeedwellModal isVisible {...form} />);
  await choose('Mobility Change (M)');
  write('  ');
  expect(isEnabled()).toBe(false);
  write(' limps ');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(showToast).toHaveBeenCalledWith(SERVICE_MESSAGES.NOT_STORED));
  expect(onRequestClose).not.toHaveBeenCalled();
  expect(noteField().value).toBe(' limps ');

  await setKeyValue(USER_ID, 'ann');
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  fireEvent.click(confirmButton());
  await waitFor(() => expect(onRequestClose).toHaveBeenCalledOnce());
  const [note, ...others] = await notes();
  expect(others).toEqual([]);
  expect(note).toMatchObject({
    Res_Number: 101,
    Service_Type: 'H4L',
    H4L_Type: 'Mobility Change (M)',
    H4L_Note: ' limps ',
    Completed: true,
    Is_Changed: true,
  });
  expect(onStored).toHaveBeenCalledWith(note?.UUID, true);
});

it('updates a reopened note instead of adding a second one', async () => {
  const stored = {
    ...{ UUID: 'N1', Res_Number: 101, Service_Type: 'H4L', H4L_Type: 'Weight Change (W)', Completed: true },
    ActualStart_DateTime: '2026-03-05T08:00:00',
  };
  await insertInDB('Schedule', { ...stored, H4L_Note: 'thinner' });
  const item = { ...stored, H4L_Note: 'thinner' };
  const form = { currentResidentDetail: ruth, isHeedwellIncludeNotes: false, item, onStored, onRequestClose };
  render(<HeedwellModal isVisible isFromSortByTime {...form} />);
  expect(noteField().value).toBe('thinner');
  write('');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(onStored).toHaveBeenCalledWith('N1', false));
  const note = { UUID: 'N1', H4L_Type: 'Weight Change (W)', H4L_Note: '' };
  expect(await notes()).toMatchObject([{ ...note, ActualStart_DateTime: '2026-03-05 08:00:00' }]);
});

it('stays open until the screen has accepted the note', async () => {
  const handleConfirmButtonPress = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const form = { currentResidentDetail: ruth, isHeedwellIncludeNotes: false, handleConfirmButtonPress, onRequestClose };
  render(<HeedwellModal isVisible {...form} />);
  await choose('Mobility Change (M)');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(handleConfirmButtonPress).toHaveBeenCalledOnce());
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect(onRequestClose).not.toHaveBeenCalled();
  fireEvent.click(confirmButton());
  await waitFor(() => expect(onRequestClose).toHaveBeenCalledOnce());
  expect(await notes()).toEqual([]);
});

it('asks before discarding a note, unless nothing was changed', async () => {
  const item = { UUID: 'N1', Res_Number: 101, Service_Type: 'H4L', Completed: true, H4L_Note: 'thinner' };
  render(
    <HeedwellModal
      isVisible
      {...{ currentResidentDetail: ruth, isHeedwellIncludeNotes: false, item, onRequestClose }}
    />,
  );
  const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));
  await press('Close');
  expect(onRequestClose).toHaveBeenCalledOnce();
  write('thinner, and pale');
  await press('Close');
  await press('No');
  expect(noteField().value).toBe('thinner, and pale');
  await press('Close');
  expect(onRequestClose).toHaveBeenCalledOnce();
  await press('Yes');
  expect(onRequestClose).toHaveBeenCalledTimes(2);
});

const dispatch = vi.fn();
const goBack = vi.fn();
const refresh = vi.fn();

async function openScreen(more: object = {}): Promise<void> {
  const params: ServicesRoutes['CreateHeedwellService'] = { item: ruth as ListedResident, refresh, ...more };
  const navigation = {
    dispatch,
    goBack,
    setOptions: vi.fn(),
    addListener: () => () => undefined,
    isFocused: () => true,
  } as unknown as ServicesScreenProps<'CreateHeedwellService'>['navigation'];
  render(
    <Provider store={createAppStore()}>
      <CreateHeedwellService navigation={navigation} route={{ params }} />
    </Provider>,
  );
  await screen.findByLabelText('HEEDWELL Note');
}

it('keeps a new note open until it is stored, with the time at which it was started', async () => {
  await setSession({ Time_Use_Military_Format: true, Service_Mobile_ConfirmInBundle: true });
  await openScreen({ isHeedwellIncludeNotes: true });
  await choose('Intake Change (I)');
  expect(isEnabled()).toBe(false);
  write('no lunch');
  vi.setSystemTime(new Date('2026-03-05T14:30:00'));
  await setKeyValue(USER_ID, '');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(showToast).toHaveBeenCalledWith(SERVICE_MESSAGES.NOT_STORED));
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect(goBack).not.toHaveBeenCalled();
  await setKeyValue(USER_ID, 'ann');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  const [note] = await notes();
  expect(note).toMatchObject({ ActualStart_DateTime: '2026-03-05 14:05:00', Service_Time_Desc: '1405' });
  expect(refresh).toHaveBeenCalledWith(note?.UUID, -1);
});

it('asks before discarding a new note', async () => {
  const back = () => fireEvent.keyDown(document, { key: 'Escape' });
  await openScreen();
  back();
  expect(goBack).toHaveBeenCalledOnce();
  write('no lunch');
  back();
  fireEvent.click(await screen.findByRole('button', { name: 'No' }));
  expect(goBack).toHaveBeenCalledOnce();
  fireEvent.click(screen.getByRole('button', { name: 'Yes' }));
  expect(goBack).toHaveBeenCalledTimes(2);
});

it('starts a bundle with the note if bundles are enabled', async () => {
  await setSession({ Schedule_Order: 'Unit', Service_Mobile_ConfirmInBundle: true });
  await openScreen();
  await choose('Intake Change (I)');
  fireEvent.click(confirmButton());
  await waitFor(() => expect(dispatch).toHaveBeenCalledOnce());
  expect(dispatch.mock.lastCall).toMatchObject([
    {
      payload: {
        name: 'ScheduledServiceDetailSortByUnit',
        params: {
          item: ruth,
          bundleEnabled: true,
          confirmedSchedule: { H4L_Type: 'Intake Change (I)', Res_Number: 101 },
        },
      },
    },
  ]);
  expect(await notes()).toEqual([]);
  expect(goBack).not.toHaveBeenCalled();
});
