import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { ASYNC_STORAGE_CONSTANTS, setKeyValue } from '../../shell/settingsStore';
import type { ServiceItem, ServiceReceiver, ServiceRecord } from '../servicesContracts';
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
      has_Record_Items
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

it('gives back what was typed when it is closed, and opens with it again', async () => {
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

it('hands a record over once, and again only when it was not taken', async () => {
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
])('asks for a note where the community wants one: %s', async (_case, kind, isRequired) => {
  await open({ ...bath, ...kind, Record_Pulse: false });
  expect((await button('Confirm')).disabled).toBe(isRequired);
  type('Note', '   ');
  expect((await button('Confirm')).disabled).toBe(isRequired);
  type('Note', 'slipped');
  expect((await button('Confirm')).disabled).toBe(false);
});

it("tells a type's instructions once, also where the service has them as its own", async () => {
  await insertInDB('Service_Type', { Code: 'WALK', Description: 'Walk', Schedule_Print_Note: 'Use the frame' });
  await open({ ...bath, Service_Type: 'WALK', Instructions: 'Use the frame' });
  screen.getByText('Use the frame');
});
