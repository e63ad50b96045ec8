import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { localDatabase } from '../../database/localDatabase';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import { SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import type { ClockOption, ServiceItem, ServiceReceiver, ServiceRecord } from '../servicesContracts';
import { SliderEntry } from './SliderEntry';

const bath: ServiceItem = { UUID: 'A', Res_Number: 101, Service_Type: 'BATH', Service_Plan_ID: 4, Record_Pulse: true };

let draft: Partial<ServiceRecord> | undefined;
const dismissCurrentPage = vi.fn();
const handleConfirmButtonPress = vi.fn<ServiceReceiver['handleConfirmButtonPress']>();
const receiver: ServiceReceiver = {
  handleConfirmButtonPress,
  handleCancelButtonPress: vi.fn(),
  updateCarouselData: (_index, values) => {
    draft = values;
  },
  dismissCurrentPage,
};

async function open(item: ServiceItem, bundleEnabled = true): Promise<void> {
  cleanup();
  render(
    <SliderEntry
      item={item}
      residentName="Ruth Oakley"
      bundleEnabled={bundleEnabled}
      receiver={receiver}
      draft={draft}
    />,
  );
  await button('Confirm');
}

const field = (name: string): HTMLInputElement => screen.getByLabelText(name, { selector: 'input,textarea' });
const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
const button = (name: string) => screen.findByRole<HTMLButtonElement>('button', { name });
const press = async (name: string) => fireEvent.click(await button(name));

beforeEach(async () => {
  draft = undefined;
  dismissCurrentPage.mockReset();
  handleConfirmButtonPress.mockReset();
  await deleteEntireDatabase();
  await insertInDB('Service_Type', { Code: 'BATH', Description: 'Bathing' });
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, JSON.stringify({ Service_Unsched_RequireNote: true }));
});
afterEach(cleanup);

it('saves a draft when it is closed, and restores it when it is reopened', async () => {
  await open(bath);
  type('Pulse', '7');
  type('Note', 'asks for tea');
  await press('Close');
  expect(dismissCurrentPage).toHaveBeenCalledOnce();
  expect(bath).toMatchObject({ Record_Pulse: true });
  await open(bath);
  expect([field('Pulse').value, field('Note').value]).toEqual(['7', 'asks for tea']);
  type('Note', '');
  await press('Close');
  await open(bath);
  expect(field('Note').value).toBe('');
});

it('submits a record only once, unless storing it failed', async () => {
  const answers: ((isTaken: boolean) => void)[] = [];
  handleConfirmButtonPress.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  await open(bath);
  type('Pulse', '72');
  const confirm = await button('Confirm');
  fireEvent.click(confirm);
  fireEvent.click(confirm);
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  fireEvent.click(confirm);
  fireEvent.click(await button('Close'));
  expect(dismissCurrentPage).not.toHaveBeenCalled();

  await act(async () => {
    answers[0]?.(false);
    await Promise.resolve();
  });
  expect(field('Pulse').value).toBe('72');
  await press('Confirm');
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  const [first, second] = handleConfirmButtonPress.mock.calls.map(([record]) => record);
  expect(first).toMatchObject({ UUID: 'A', Completed: true, Record_Pulse: '72', Canceled_Code: '' });
  expect(first?.serviceTypeDetail).toMatchObject({ data: { Description: 'Bathing' } });
  expect(second).toEqual(first);
});

it.each<[string, Partial<ServiceItem>, isRequired: boolean]>([
  ['unscheduled', { Service_Plan_ID: 0 }, true],
  ['planned', {}, false],
  ['as needed', { PRN: true }, false],
])('requires a note only for an unscheduled service: %s', async (_case, kind, isRequired) => {
  await open({ ...bath, ...kind, Record_Pulse: false });
  expect((await button('Confirm')).disabled).toBe(isRequired);
  type('Note', '   ');
  expect((await button('Confirm')).disabled).toBe(isRequired);
  type('Note', 'slipped');
  expect((await button('Confirm')).disabled).toBe(false);
});

it.each<[ClockOption, Partial<ServiceItem>, typed: string | undefined, minutes: number]>([
  ['Default', { Completed: true }, undefined, 35],
  ['ForceTimeToScheduled_AllowOverride', { Completed: true }, undefined, 35],
  ['ForceTimeToScheduled_AllowOverride', { Completed: true, Minutes_of_Service_Actual: 20 }, undefined, 20],
  ['ForceTimeToActual', { Completed: true }, undefined, 35],
  ['Default', { Completed: true, Canceled_Code: 'REF' }, undefined, 3],
  ['Default', {}, undefined, 3],
  ['Default', {}, '0', 1],
])('under %s a service %j is confirmed with its minutes', async (Clock_Option, done, typed, minutes) => {
  await setKeyValue(ASYNC_STORAGE_CONSTANTS.SESSION_DATA, JSON.stringify({ Clock_Option }));
  const service = { ...bath, Record_Pulse: '72', Minutes_Service: 30, Minutes_of_Service_Actual: 35, ...done };
  vi.useFakeTimers({ shouldAdvanceTime: true });
  await open(done.Completed ? service : { ...service, Minutes_of_Service_Actual: 0 }, false);
  type('Note', 'well');
  await act(() => vi.advanceTimersByTimeAsync(61_000));
  await act(() => vi.advanceTimersByTimeAsync(61_000));
  vi.useRealTimers();
  await press('Confirm');
  if (typed !== undefined) fireEvent.change(await screen.findByLabelText('Time Spent'), { target: { value: typed } });
  if (Clock_Option !== 'ForceTimeToActual') fireEvent.click((await screen.findAllByText('Confirm')).at(-1) as Element);
  await vi.waitFor(() => expect(handleConfirmButtonPress).toHaveBeenCalledOnce());
  expect(handleConfirmButtonPress.mock.lastCall?.[0]).toMatchObject({
    Minutes_of_Service_Actual: minutes,
    Canceled_Code: '',
  });
});

it('shows an error if the cancellation reasons can’t be read', async () => {
  await open(bath);
  vi.spyOn(await localDatabase(), 'read').mockRejectedValueOnce(new Error('disk I/O error'));
  await press('Cancel');
  expect(await screen.findByText(SERVICE_MESSAGES.NOT_READ)).toBeTruthy();
});

it("shows the service type's instructions only once, even if the service repeats them", async () => {
  await insertInDB('Service_Type', { Code: 'WALK', Description: 'Walk', Schedule_Print_Note: 'Use the frame' });
  await open({ ...bath, Service_Type: 'WALK', Instructions: 'Use the frame' });
  screen.getByText('Use the frame');
});
