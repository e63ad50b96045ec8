import { StackActions } from '@react-navigation/native';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { getDataDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue, setKeyValues } from '../../shell/settingsStore';
import { createAppStore } from '../createAppStore';
import { recordOfNote } from '../record/serviceRecord';
import type { ServiceRecord, ServicesScreenProps } from '../servicesContracts';
import { FinalBundleConfirmation } from './FinalBundleConfirmation';
import { bundleTotals } from './residentBundle';

const { USER_ID, SESSION_DATA, Mobile_Schedule_ID, UNCONFIRMED_VITALS } = ASYNC_STORAGE_CONSTANTS;

const dispatch = vi.fn();
const updateResidentServices = vi.fn();
const navigation = {
  addListener: () => () => undefined,
  dispatch,
  getState: () => ({ routes: [{ params: { updateResidentServices } }] }),
} as unknown as ServicesScreenProps<'FinalBundleConfirmation'>['navigation'];

const start = { Res_Number: 101, ActualStart_DateTime: '2024-03-05 14:05:00' };
const entry = (UUID: string, Minutes_Service: number, more: Partial<ServiceRecord> = {}): ServiceRecord => ({
  ...start,
  UUID,
  Res_Vitals_UUID: `VITALS ${UUID}`,
  Service_Type: 'BATH',
  Service_Plan_ID: 4,
  PRN: false,
  Completed: true,
  Minutes_Service,
  Minutes_of_Service_Actual: Minutes_Service,
  ...more,
});
const note = recordOfNote({ ...start, H4L_Type: 'Weight Change (W)' });
const prn = entry('PRN', 5, { PRN: true, Service_Plan_ID: 5 });
const cancelled = entry('CANCELLED', 30, { Canceled_Code: 'OUT', Minutes_of_Service_Actual: 0 });

async function open(entries: readonly ServiceRecord[], Clock_Option: string): Promise<void> {
  await setKeyValue(SESSION_DATA, JSON.stringify({ Clock_Option, Time_Use_Military_Format: true }));
  const totals = bundleTotals(entries, 'ForceTimeToScheduled_AllowOverride');
  const params = { ...totals, residentName: 'Ruth Oakley', startTime: start.ActualStart_DateTime };
  const page = (
    <Provider store={createAppStore()}>
      <FinalBundleConfirmation navigation={navigation} route={{ params }} />
    </Provider>
  );
  const { rerender } = render(page);
  await waitFor(() => expect(screen.getByRole('button', { name: 'Confirm' }).ariaDisabled).toBeNull());
  // Rerender to flush React's effects, which a busy machine can delay. The button doesn't work before they have run.
  rerender(page);
}

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });
const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
const stored = async () => (await getDataDB('Schedule')).data;

beforeEach(async () => {
  await deleteEntireDatabase();
  await setKeyValues({ [USER_ID]: 'ann', [Mobile_Schedule_ID]: 0, [UNCONFIRMED_VITALS]: null });
});
afterEach(() => {
  cleanup();
  dispatch.mockReset();
  updateResidentServices.mockReset();
});

it('stays open until everything is stored, and creates no duplicates on retry', async () => {
  await setKeyValue(USER_ID, '');
  await open([entry('BATH', 20), prn, cancelled, note], 'ForceTimeToScheduled_AllowOverride');
  type('Minutes', '35');
  type('Attempt Time', '4');
  press('Confirm');
  await screen.findByText('Error Inserting data into Vitals Table');
  expect(screen.getAllByText('Error Confirming Schedules 11')).toHaveLength(3);
  expect(dispatch).not.toHaveBeenCalled();

  await setKeyValue(USER_ID, 'ann');
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  press('Confirm');
  await screen.findByText('Schedules Confirmed Successfully');
  // Returns to the same list, with new counts. A new list would start at the first resident.
  expect(dispatch.mock.calls).toEqual([[StackActions.popToTop()]]);
  expect(updateResidentServices).toHaveBeenCalledOnce();
  const groups = (await getDataDB('Service_Confirm_Group')).data;
  const group = { Start_Date: '2024-03-05', Start_Time: '14:05:00', Total_Minutes: 39, Refused_Minutes: 4 };
  expect(groups).toMatchObject([{ ...group, Employee_ID: 'ann' }]);
  const id = groups[0]?.Service_Confirm_Group_ID;
  expect(
    (await stored()).map((row) => [row.UUID, row.Minutes_of_Service_Actual, row.Service_Confirm_Group_ID]),
  ).toEqual([
    [note.UUID, 0, ''],
    ['PRN', 7, id],
    ['BATH', 28, id],
    ['CANCELLED', 4, id],
  ]);
});

it('stores a visit in a single write, so that it is never partially stored', async () => {
  const second = entry('SECOND PRN', 5, { PRN: true, Service_Plan_ID: 5, ActualStart_DateTime: '2024-03-05 14:06:00' });
  const pulse = { Record_Pulse: '72' };
  await open([entry('BATH', 20, pulse), prn, second, cancelled, note], 'ForceTimeToScheduled');
  const write = vi.spyOn(await localDatabase(), 'write');
  press('Confirm');
  await waitFor(() => expect(dispatch).toHaveBeenCalledOnce());
  expect(write).toHaveBeenCalledOnce();
  write.mockRestore();
  expect((await getDataDB('Service_Confirm_Group')).data).toHaveLength(1);
  expect((await stored()).map((row) => [row.UUID, row.Mobile_Schedule_ID])).toEqual([
    [note.UUID, 0],
    ['PRN', 1],
    ['SECOND PRN', 2],
    ['BATH', 0],
    ['CANCELLED', 0],
  ]);
  expect((await getDataDB('Vitals')).data.map((row) => row.Pulse)).toEqual(['', '', '72']);
});

it.each<[string, refused: Partial<ServiceRecord>, kept: string[]]>([
  ['one service', { Record_Pulse: true as unknown as string }, ['BATH', 'CANCELLED']],
  ['the readings of one service', { ActualStart_DateTime: '' }, ['BATH', 'REFUSED', 'CANCELLED']],
])('stores everything else and shows an error if %s can’t be stored', async (_case, refused, kept) => {
  await open([entry('BATH', 20), entry('REFUSED', 20, refused), cancelled], 'ForceTimeToScheduled');
  press('Confirm');
  await screen.findByText('Error Inserting data into Vitals Table');
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect((await stored()).map((row) => row.UUID)).toEqual(kept);
  expect(dispatch).not.toHaveBeenCalled();
});

it('rejects fewer minutes than planned, and an attempt that is longer than planned', async () => {
  await open([entry('BATH', 20), cancelled], 'ForceTimeToScheduled_AllowOverride');
  type('Minutes', '19');
  press('Confirm');
  screen.getByText('The minimum number of minutes that you can enter is 20.');
  press('Ok');
  type('Minutes', '20');
  type('Attempt Time', '31');
  screen.getByText(/only 30 minutes\.$/);
  expect(field('Attempt Time').value).toBe('0');
  expect(await stored()).toEqual([]);
});

it('stores notes without a confirmation group if there are no services', async () => {
  await open([note], 'Default');
  press('Confirm');
  await waitFor(() => expect(dispatch).toHaveBeenCalledOnce());
  expect(await stored()).toMatchObject([{ UUID: note.UUID }]);
  expect((await getDataDB('Service_Confirm_Group')).data).toEqual([]);
});
