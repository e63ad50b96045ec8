import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { MedPassItem } from '../emar/types';
import { MedicationDetails } from './MedicationDetails';
import type { RecordFormProps, RecordScreen } from './types';

vi.mock('../platform/deviceKind', async (original) => ({ ...(await original<object>()), isTabletWindow: true }));

/** Returns a function that changes the selection. */
function open(selected: readonly MedPassItem[], more: Partial<RecordFormProps> = {}) {
  const props = {
    isPrePour: false,
    selectedDropDownName: 'scheduled',
    collapsibleRecordItem: false,
    collapsibleNote: true,
    communityData: { selectedCommunitySetting: {} },
    loginEmployeeDetails: { ID: 'E1' },
    employeeList: [],
    communityDT: '03/05/2026 09:30:00 AM',
    screen: {},
    ...more,
  };
  const form = (rows: readonly MedPassItem[]) => (
    <MedicationDetails {...(props as unknown as RecordFormProps)} selected={rows} />
  );
  const { rerender } = render(form(selected));
  return (rows: readonly MedPassItem[]): void => rerender(form(rows));
}

const field = (name: string): HTMLInputElement => screen.getByRole('textbox', { name });
const isFocused = (name: string) => waitFor(() => expect(document.activeElement).toBe(field(name)));

afterEach(cleanup);

it('moves the focus immediately after "Next" or a complete blood pressure, and blurs the last field', () => {
  open([{ Unique_Id: 'A', Medication_Detail: { Record_Blood_Pressure: true, Record_Pulse: true } }]);
  field('Systolic').focus();
  fireEvent.keyDown(field('Systolic'), { key: 'Enter' });
  // The focus must move synchronously because a fast typist enters the next digit right away.
  expect(document.activeElement).toBe(field('Diastolic'));
  fireEvent.change(field('Diastolic'), { target: { value: '80' } });
  expect(document.activeElement).toBe(field('Diastolic'));
  fireEvent.change(field('Diastolic'), { target: { value: '101' } });
  expect(document.activeElement).toBe(field('Pulse'));
  fireEvent.keyDown(field('Pulse'), { key: 'Enter' });
  expect(document.activeElement).toBe(document.body);
});

it('says which dose a field belongs to, because several doses have fields with the same name', () => {
  const order = (Medication: string) => ({ Medication, Record_Amount: true });
  open([
    { Unique_Id: 'A', Medication_Detail: order('Insulin lispro') },
    { Unique_Id: 'B', Medication_Detail: order('Insulin glargine') },
  ]);
  for (const description of ['Insulin lispro', 'Insulin glargine']) {
    expect(screen.getAllByRole('textbox', { name: 'Amount', description })).toHaveLength(1);
  }
});

it.each([
  ['gets the focus back after the question is closed', undefined, 'Pulse'],
  ['does not take the focus from a field touched in the meantime', 'Respiration', 'Respiration'],
])('a value that the caregiver wants to change %s', async (_name, touched, focused) => {
  const ranges = { FromNum: [60], ToNum: [100], To: ['100'], Action: ['Give Medication'], Quantity: ['1'] };
  const RecordItems_MoreInfo = JSON.stringify({ 'Pulse (P)': ranges });
  open([{ Unique_Id: 'A', Medication_Detail: { Record_Pulse: true, Record_Respiration: true, RecordItems_MoreInfo } }]);
  fireEvent.change(field('Pulse'), { target: { value: '150' } });
  field('Pulse').focus();
  field('Respiration').focus();
  const focusedAtMoves: unknown[] = [];
  Object.assign(Element.prototype, { scroll: () => focusedAtMoves.push(document.activeElement) });
  fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  if (touched) {
    fireEvent.mouseDown(field(touched));
    field(touched).focus();
    await new Promise((resolve) => setTimeout(resolve, 700));
  }
  await isFocused(focused);
  // The form scrolled while the question was still open, so nothing moves when the caregiver taps next.
  expect(focusedAtMoves.length).toBeGreaterThan(0);
  expect(focusedAtMoves[0]).not.toBe(field('Pulse'));
  expect(screen.queryByRole('button', { name: 'Yes' })).toBeNull();
});

it.each([
  ['not for poured doses preselected in another list', ['A'], false],
  ['for a dose selected by the caregiver', ['A', 'B'], true],
])('the PRN list offers actions: %s', (_name, ids, isOffered) => {
  const selection = new Map([
    ['A', { isPreselected: true }],
    ['B', {}],
  ]);
  open(
    ids.map((Unique_Id) => ({ Unique_Id, Is_Prn: true, Medication_Detail: {} })),
    { selectedDropDownName: 'prn', selection },
  );
  expect(screen.queryByRole('button', { name: 'Given' }) !== null).toBe(isOffered);
});

it('removes the mark for missing items when the dose that blocked the action is deselected', async () => {
  const handleErrorMarkMobile = vi.fn();
  const doses = [{ Record_Pulse: true }, {}].map((Medication_Detail, index) => ({
    Unique_Id: String(index),
    Is_Scheduled: true,
    Medication_Detail,
  }));
  const host = { handleErrorMarkMobile, asksAboutPoured: () => false, changeRecordView: vi.fn() };
  const select = open(doses, { screen: host as unknown as RecordScreen });
  fireEvent.click(screen.getByRole('button', { name: 'Given' }));
  await waitFor(() => expect(handleErrorMarkMobile).toHaveBeenLastCalledWith(true));
  select(doses.slice(1));
  expect(handleErrorMarkMobile).toHaveBeenLastCalledWith(false);
});

it('names the missed doses when it asks why they are late, and the held doses when it asks why they are given', async () => {
  const dose = (Medication: string, more: MedPassItem): MedPassItem => ({
    Unique_Id: Medication,
    Is_Missed_Held: true,
    Medication_Detail: { Medication },
    ...more,
  });
  open([dose('Warfarin', { Is_Missed: true }), dose('Calcium', { Is_Held: true })], {
    communityData: { selectedCommunitySetting: { EMAR_RequireReasonForMissedMed: true } },
    choiceList: {
      'Medication Late Entry Reason': { Items: 'Other' },
      'Previously Held Med Given Reason': { Items: 'Other' },
    },
    selectedResident: {},
    screen: { asksAboutPoured: () => false, changeRecordView: vi.fn() },
  } as unknown as Partial<RecordFormProps>);
  fireEvent.click(screen.getByRole('button', { name: 'Given' }));
  const isNamed = (name: string): boolean => document.body.textContent.includes(name);
  await screen.findByText('Select Medication Late Entry Reason');
  expect([isNamed('Warfarin'), isNamed('Calcium')]).toEqual([true, false]);
  fireEvent.click(screen.getByRole('radio', { name: 'Other' }));
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText('Select Previously Held Med Given Reason');
  expect([isNamed('Warfarin'), isNamed('Calcium')]).toEqual([false, true]);
});
