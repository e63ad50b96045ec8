import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import type { TableInput } from '../../database/databaseOption';
import { wallText, whenOf } from '../../shell/wallClock';
import { deviceFile } from '../../platform/installation';
import type { Navigation } from '../../shell/navigationUtils';
import { processValues } from '../../shell/processValues';
import { ASYNC_STORAGE_CONSTANTS, getKeyValue, setKeyValues } from '../../shell/settingsStore';
import { RESIDENT_SCREEN_TEXT } from '../../shell/texts/syncTexts';
import { inTurn } from '../../sync/turns';
import type { MedPassRoutes } from '../types';
import { ResidentList } from './ResidentList';

vi.mock('../../platform/orientation', () => ({ lockToPortrait: vi.fn() }));

const DUE = '2026-12-20T08:00:00.000Z';
const dispatch = vi.fn();
let route: NonNullable<MedPassRoutes['ResidentList']>;

/** A resident with one dose at 8:00. */
const resident = (Res_Number: number, Sort_Name: string, more: object = {}): TableInput<'Resident'> => ({
  Res_Number,
  Sort_Name,
  isEMAR: true,
  Res_Medications: [{ Res_Med_ID: Res_Number, Specific_Quantity: 1, Last_Received_Qty: 1 }],
  MedDelivery: [
    {
      UUID: `D${Res_Number}`,
      Res_Number,
      Res_Med_ID: Res_Number,
      Scheduled_When: whenOf(DUE),
      Scheduled_Earliest_When: whenOf(DUE) - 30,
      Scheduled_Latest_When: whenOf(DUE) + 30,
      SchStartDT: wallText(DUE) ?? '',
      SchEndDT: wallText(DUE) ?? '',
      Pass_Time_Desc: '08:00 AM',
      Record_Items: '',
    },
  ],
  ...more,
});

const onLeave = {
  Res_Leave_of_Absence: [{ Unique_ID: 1, Start_Date_Time: '2026-12-19T09:00:00.000Z', From_Date: '12/19/2026' }],
};

async function open(): Promise<void> {
  await insertInDB('Session_Login', { Session_ID: '5' });
  const navigation = {
    dispatch,
    isFocused: () => true,
    setParams: (params: typeof route) => {
      route = params;
    },
  };
  render(<ResidentList navigation={navigation as unknown as Navigation} />);
  await screen.findByText('Adams');
}

const opened = () =>
  dispatch.mock.calls.map(
    ([action]) => (action as { payload: { params: MedPassRoutes['MedicationPass'] } }).payload.params,
  );
const refresh = () => new Promise<void>((resolve) => route.updateResident?.(resolve));

/** Switches between medication pass and pre-pour, as the drawer does. */
async function switchTo(prePour: object): Promise<void> {
  const stored = JSON.parse((await getKeyValue(ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA)) ?? '') as object;
  await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({ ...stored, prePour }) });
  await refresh();
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(new Date('2026-12-20T08:00:00'));
  dispatch.mockReset();
  processValues.DisableMoveToMedPass = false;
  await deleteEntireDatabase();
  await setKeyValues({
    [ASYNC_STORAGE_CONSTANTS.COMMUNITY_DATA]: JSON.stringify({
      selectedCommunity: { id: 'MAIN' },
      selectedCommunitySetting: { Med_Passing_Mnts_Before: 30, Med_Passing_Mnts_After: 30 },
      prePour: { isPrePourSelected: false },
    }),
    [ASYNC_STORAGE_CONSTANTS.PROVIDER_DATA]: JSON.stringify({ Shift_Start: '07:00 AM', Shift_End: '03:00 PM' }),
  });
  await insertInDB('Resident', [
    resident(1, 'Adams'),
    resident(2, 'Baker'),
    resident(3, 'Cole', { Discharge_Date_Time: '2026-12-20T07:00:00.000Z' }),
    resident(4, 'Dean', onLeave),
    resident(5, 'Evans', { Self_Administer_Meds: true }),
  ]);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('opens a resident with current data instead of the data in the list', async () => {
  await open();
  expect(screen.getAllByText('8:00 AM', { ignore: '[role=timer]' })).toHaveLength(2);
  await insertInDB('MedDelivery', { UUID: 'D1', Given: true }, true);
  fireEvent.click(screen.getByText('Adams'));
  fireEvent.click(screen.getByText('Baker'));
  await waitFor(() => expect(dispatch).toHaveBeenCalled());
  expect(opened()).toMatchObject([{ Res_Number: 1, selectedResident: { scheduleMedications: [] } }]);
});

it('does not open residents who are on leave or discharged', async () => {
  await open();
  for (const name of ['Cole', 'Evans']) expect(screen.queryByText(name)).toBeNull();
  fireEvent.click(screen.getByText('Dean'));
  await screen.findByText(/on LOA cannot be accessed in the Medication Pass/);
  fireEvent.click(screen.getByText('Ok'));
  await insertInDB('Resident', { Res_Number: 1, Discharge_Date_Time: '2026-12-20T07:30:00.000Z' }, true);
  fireEvent.click(screen.getByText('Adams'));
  await waitFor(() => expect(screen.queryByText('Adams')).toBeNull());
  expect(dispatch).not.toHaveBeenCalled();
});

it('waits for a running sync before it opens a resident', async () => {
  await open();
  let merge = (): void => undefined;
  processValues.DisableMoveToMedPass = true;
  const sync = inTurn(() => new Promise<void>((resolve) => (merge = resolve))).finally(() => {
    processValues.DisableMoveToMedPass = false;
  });
  fireEvent.click(screen.getByText('Adams'));
  fireEvent.click(screen.getByText('Adams'));
  await screen.findByRole('progressbar');
  await insertInDB('MedDelivery', { UUID: 'D1', Given: true }, true);
  expect(dispatch).not.toHaveBeenCalled();
  merge();
  await sync;
  await waitFor(() => expect(dispatch).toHaveBeenCalled());
  expect(opened()).toMatchObject([{ Res_Number: 1, selectedResident: { scheduleMedications: [] } }]);
});

it('does not open the resident if a sync starts after the tap', async () => {
  await open();
  fireEvent.click(screen.getByText('Adams'));
  processValues.DisableMoveToMedPass = true;
  await waitFor(() => expect(screen.queryByRole('progressbar')).toBeNull());
  expect(dispatch).not.toHaveBeenCalled();
});

it('counts the open doses of all residents, even during a search', async () => {
  await open();
  fireEvent.click(screen.getByRole('button', { name: 'Search' }));
  fireEvent.change(screen.getByLabelText('Search Residents'), { target: { value: 'bak' } });
  expect(screen.queryByText('Adams')).toBeNull();
  await refresh();
  expect(screen.queryByText('Adams')).toBeNull();
  const stored = async (key: string) => JSON.parse((await getKeyValue(key)) ?? '') as unknown;
  expect(await stored(ASYNC_STORAGE_CONSTANTS.RESIDENT_MED_CNT)).toMatchObject(
    [1, 2, 4].map((Res_Number) => ({ Res_Number, schCnt: 1, missedCnt: 0 })),
  );
  // Residents who are on leave or self-administer their medications aren't listed when the caregiver closes the pass.
  expect(await stored(ASYNC_STORAGE_CONSTANTS.MEDPASS_EXIT_MSG)).toMatchObject({ schMsg: ': Adams\n: Baker\n' });
});

it('updates as time passes, even during a search', async () => {
  await open();
  fireEvent.click(screen.getByRole('button', { name: 'Search' }));
  fireEvent.change(screen.getByLabelText('Search Residents'), { target: { value: 'bak' } });
  expect(screen.getByRole('button', { name: /Baker/ }).textContent).toContain('Due8:00 AM');
  vi.setSystemTime(new Date('2026-12-20T08:31:00'));
  const missed = await screen.findByRole('button', { name: /Missed1/ });
  expect(missed.textContent).toContain('Baker');
  expect(screen.queryByText('Adams')).toBeNull();
});

it('writes to the device only when the open doses change, not every minute', async () => {
  await open();
  await refresh();
  const commit = vi.spyOn(await deviceFile(), 'commit');
  vi.setSystemTime(new Date('2026-12-20T08:01:00'));
  await refresh();
  expect(commit).not.toHaveBeenCalled();
  vi.setSystemTime(new Date('2026-12-20T08:31:00'));
  await refresh();
  expect(commit).toHaveBeenCalled();
});

it('ignores an earlier read that finishes after a newer one', async () => {
  await open();
  const database = await localDatabase();
  const read = database.read.bind(database);
  let finishFirstRead = (): void => undefined;
  const held = new Promise<void>((resolve) => (finishFirstRead = resolve));
  const reading = vi.spyOn(database, 'read').mockImplementationOnce(async (...query) => {
    const rows = await read(...query);
    await held;
    return rows;
  });
  vi.setSystemTime(new Date('2026-12-20T08:01:00'));
  await waitFor(() => expect(reading).toHaveBeenCalled());
  const prePour = { isPrePourSelected: true, prePourTime: '09:00 AM', pouringDate: '12/20/2026' };
  await switchTo(prePour);
  finishFirstRead();
  await new Promise((resolve) => setTimeout(resolve, 200));
  fireEvent.click(screen.getByText('Adams'));
  await waitFor(() => expect(dispatch).toHaveBeenCalled());
  expect(opened()).toMatchObject([{ communityData: { prePour } }]);
});

it('shows the pour time above the list, since doses due now count as missed', async () => {
  await open();
  await switchTo({ isPrePourSelected: true, prePourTime: '09:00 AM', pouringDate: '12/20/2026' });
  await screen.findByText('Pouring For: 09:00 AM');
  expect(screen.getByRole('button', { name: /Adams.*Missed1/ })).toBeTruthy();
  await switchTo({ isPrePourSelected: false });
  await waitFor(() => expect(screen.queryByText(/^Pouring For/)).toBeNull());
});

it('in pre-pour, lists a resident whose poured dose was attempted, because it has to be poured again', async () => {
  await open();
  const poured = { Is_Poured: true, Poured_When: whenOf(DUE) - 60 };
  const attempted = { ...poured, Is_Attempted: true, Attempts_Log: '2026-12-20 07:45:00\tE1\r' };
  await insertInDB('MedDelivery', { UUID: 'D1', ...attempted }, true);
  await insertInDB('MedDelivery', { UUID: 'D2', ...poured }, true);
  await switchTo({ isPrePourSelected: true, prePourTime: '08:00 AM', pouringDate: '12/20/2026' });
  await waitFor(() => expect(screen.queryByText('Baker')).toBeNull());
  expect(screen.getByText('Adams')).toBeTruthy();
});

it('reports that the residents cannot be read instead of showing an empty list', async () => {
  await open();
  vi.spyOn(await localDatabase(), 'read').mockRejectedValue(new Error('disk I/O error'));
  await refresh();
  await screen.findByText(RESIDENT_SCREEN_TEXT.NOT_READ);
  expect(screen.getByText('Adams')).toBeTruthy();
  vi.restoreAllMocks();
  await refresh();
  await waitFor(() => expect(screen.queryByText(RESIDENT_SCREEN_TEXT.NOT_READ)).toBeNull());
});

it('reports missing doses after days without a sync instead of showing an empty list', async () => {
  await setKeyValues({ [ASYNC_STORAGE_CONSTANTS.DOSES_KNOWN_UNTIL]: whenOf('2026-12-21 15:00') });
  await open();
  expect(screen.queryByText(RESIDENT_SCREEN_TEXT.WITHOUT_DOSES)).toBeNull();
  vi.setSystemTime(new Date('2026-12-22T08:00:00'));
  await refresh();
  expect(await screen.findByText(RESIDENT_SCREEN_TEXT.WITHOUT_DOSES)).toBeTruthy();
  expect(screen.queryByText(RESIDENT_SCREEN_TEXT.NO_RESIDENT)).toBeNull();
});

it('opens and updates as time passes, even if the storage is full', async () => {
  await insertInDB('Session_Login', { Session_ID: '5' });
  vi.spyOn(await deviceFile(), 'commit').mockRejectedValue(new Error('database or disk is full'));
  await open();
  vi.setSystemTime(new Date('2026-12-20T08:31:00'));
  await refresh();
  expect(await screen.findAllByRole('button', { name: /Missed1/ })).toHaveLength(2);
  expect(screen.queryByText(RESIDENT_SCREEN_TEXT.NOT_READ)).toBeNull();
});
