import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { insertInDB } from '../../database/accessLayer';
import { deleteEntireDatabase } from '../../database/deletes';
import { NO_RESIDENT } from '../../shell/texts/servicesTexts';
import type { ServicesRoutes, ServicesScreenProps } from '../servicesContracts';
import { Heedwell } from './Heedwell';
import { Unscheduled } from './Unscheduled';

type Picker = 'Unscheduled' | 'Heedwell';
interface Opened {
  name: string;
  params: ServicesRoutes['CreateHeedwellService'];
}

const dispatch = vi.fn();
const goBack = vi.fn();
const refresh = vi.fn();

async function open(name: Picker): Promise<void> {
  const props = { route: { params: { refresh } } };
  const navigation = {
    dispatch,
    goBack,
    isFocused: () => true,
  } as unknown as ServicesScreenProps<Picker>['navigation'];
  render(
    name === 'Heedwell' ? (
      <Heedwell navigation={navigation} {...props} />
    ) : (
      <Unscheduled navigation={navigation} {...props} />
    ),
  );
  await screen.findByText('Pine, Ben');
}

async function found(text: string): Promise<(string | null)[]> {
  fireEvent.click(screen.getByRole('button', { name: 'Search' }));
  fireEvent.change(await screen.findByLabelText('Search by Name/Unit'), { target: { value: text } });
  return screen.queryAllByRole('button', { name: /\d\d/ }).map((card) => card.textContent);
}

beforeEach(async () => {
  await deleteEntireDatabase();
  await insertInDB('Resident', [
    { Res_Number: 101, First_Name: 'Ruth', Last_Name: 'Oakley', Preferred_Name: 'Bee', Unit_Number: '112' },
    { Res_Number: 102, First_Name: 'Ben', Last_Name: 'Pine', Unit_Number: '30' },
    { Res_Number: 103, Unit_Number: '12A' },
  ]);
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
});

it.each<[Picker, string, string[]]>([
  ['Unscheduled', 'be', ['Oakley, Ruth112', 'Pine, Ben30']],
  ['Unscheduled', '12', ['12A', 'Oakley, Ruth112']],
  // Observation notes are only possible for residents with a name.
  ['Heedwell', '12', ['Oakley, Ruth112']],
  ['Heedwell', 'x', []],
])('%s searches by name, unit and preferred name: %s', async (name, text, cards) => {
  await open(name);
  expect(await found(text)).toEqual(cards);
  expect(screen.queryByText(NO_RESIDENT) !== null).toBe(cards.length === 0);
});

it.each<[Picker, string]>([
  ['Unscheduled', 'UnscheduledServiceDetail'],
  ['Heedwell', 'CreateHeedwellService'],
])('%s opens %s and refreshes the list when that screen has saved something', async (picker, route) => {
  await open(picker);
  await found('pine');
  fireEvent.click(screen.getByText('Pine, Ben'));
  const { name, params } = (dispatch.mock.lastCall as [{ payload: Opened }])[0].payload;
  expect([name, params.item.Res_Number]).toEqual([route, 102]);
  await waitFor(() => expect(screen.getByText('Oakley, Ruth')).toBeTruthy());
  params.refresh('NEW', -1);
  expect(refresh).toHaveBeenCalledWith('NEW', -1);
  expect(goBack).toHaveBeenCalledOnce();
});
