import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { entryText } from '../side/passMenu';
import type { PassActions, PassView } from '../types';
import { columnStart, fitTapped } from './MedTable';
import { MissedHeldList } from './MissedHeldList';
import { PrnList } from './PrnList';
import { ScheduleList } from './ScheduleList';

vi.mock('../../platform/deviceKind', async (original) => ({ ...(await original<object>()), isTabletWindow: true }));

const NOW = '03/05/2026 09:30:00 AM';
const at = (time: string): string => `2026-03-05T${time}:00.000Z`;

const row = (Unique_Id: string, more: MedPassItem = {}, medication: MedPassItem['Medication_Detail'] = {}) => ({
  Unique_Id,
  Res_Med_ID: 1,
  ...more,
  Medication_Detail: { Medication: Unique_Id, Pass_Time_Desc: '09:00 AM', ...medication },
});
const due = (id: string, more: MedPassItem = {}) =>
  row(id, { Is_Scheduled: true, SchStartDT: at('09:00'), SchEndDT: at('09:00'), ...more });

const actions = {
  tapRow: vi.fn(),
  refill: vi.fn<PassActions['refill']>(),
  showPrnMedResultModal: vi.fn(),
  typeNote: vi.fn(),
};

interface Shown {
  settings?: CommunitySettings;
  isPrePour?: boolean;
  selected?: readonly string[];
  notes?: PassView['notes'];
}

function show(
  List: typeof PrnList | typeof ScheduleList,
  rows: readonly MedPassItem[],
  { settings = {}, isPrePour = false, selected = [], notes = new Map() }: Shown = {},
): void {
  const order = { sortOn: 'Medication', sortAsc: true };
  const view = {
    lists: { scheduledMedsArray: rows, PRNList: rows, missedHeldList: rows, recentPrnList: [] },
    communityData: { selectedCommunity: {}, selectedCommunitySetting: settings },
    communityDT: NOW,
    drugImages: new Map(),
    selection: new Map(selected.map((id) => [id, { isScanned: false }])),
    medSortDetails: { scheduledMedsArray: order, PRNList: order, missedHeldList: order },
    notes,
    isPrePour,
  };
  render(<List view={view as unknown as PassView} actions={actions as unknown as PassActions} />);
}

const lineOf = (name: string): HTMLElement => screen.getByRole('checkbox', { name: new RegExp(name) });

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
  vi.useRealTimers();
});

it('a due dose shows its time, and whether it was given or held', () => {
  const recorded = { isRecentReflection: true, Given_or_Recorded_DT: at('09:25'), EmployeeInitial: 'DN' };
  show(ScheduleList, [
    due('Aspirin'),
    due('Lasix', { ...recorded, Given: true, SchStartDT: at('08:45'), SchEndDT: at('08:45') }),
    due('Senna', { ...recorded, Is_Not_Given: true, Not_Given_Reason: 'Refused' }),
  ]);
  expect(lineOf('Aspirin').textContent).toBe('9:00 AMAspirin');
  expect(lineOf('Lasix').textContent).toContain('Given');
  expect(lineOf('Senna').textContent).toContain('Held');
  expect(screen.getByText('09:25 AM DN')).toBeTruthy();
  expect(screen.getByText('09:25 AM DN: Held: Refused')).toBeTruthy();
});

it('a missed dose is no longer shown as missed once it is given', () => {
  const given = { Given: true, isRecentReflection: true, Given_or_Recorded_Date: at('09:25'), EmployeeInitial: 'DN' };
  show(MissedHeldList, [due('Aspirin', { Scheduled_Date: '03/04/2026' }), due('Lasix', given)]);
  expect(lineOf('Aspirin').textContent).toBe('03/04/26\n9:00 AMAspirin');
  expect(lineOf('Lasix').textContent).toContain('Given');
  expect(screen.getAllByText('Missed')).toHaveLength(1);
  expect(screen.getByText('09:25 AM DN')).toBeTruthy();
});

it('a missed or held dose shows that its order has ended, but not once it is given', () => {
  const order = { Prescription_End_Date: '03/05/2026', Prescription_End_Time: '09:10:00 AM' };
  show(MissedHeldList, [
    row('Aspirin', {}, order),
    row('Lasix', { Given: true }, order),
    row('Senna', { Not_Given_Reason: 'Refused' }, { Prescription_End_Date: '01/01/2099' }),
  ]);
  expect(screen.getAllByText(/Order ended/).map((text) => text.textContent)).toEqual([
    'Missed\nOrder ended 03/05/26 09:10 AM',
  ]);
});

it('a due dose shows that it was stopped after it was poured, but not once it is recorded', () => {
  const stopped = { Is_Poured: true, Is_Stopped: true };
  const endsAt = (time: string) => ({ Prescription_End_Date: '03/05/2026', Prescription_End_Time: time });
  vi.setSystemTime(new Date('2026-03-05T09:30:00'));
  show(ScheduleList, [
    row('Aspirin', stopped, endsAt('09:10 AM')),
    row('Lasix', stopped, endsAt('09:45 AM')),
    row('Senna', { ...stopped, On_Hold: true }),
    row('Warfarin', { ...stopped, Is_Not_Given: true, isRecentReflection: true }, endsAt('09:10 AM')),
  ]);
  expect(screen.getAllByText(/Order|On hold/).map((text) => text.textContent.trim())).toEqual([
    'Order ended 03/05/26 09:10 AM',
    'Order ends 03/05/26 09:45 AM',
    'On hold',
  ]);
});

it('a poured dose that was then refused is held until it is poured again', () => {
  const held = { Is_Poured: true, Not_Given_Reason: 'Refused' };
  show(MissedHeldList, [
    due('Aspirin', { ...held, isLastActionheld: true }),
    due('Lasix', { ...held, isLastActionheld: false }),
    due('Senna', { ...held, isLastActionheld: true, isRecentReflection: true }),
  ]);
  const stateOf = (name: string) => /Held|Poured/.exec(lineOf(name).textContent)?.[0];
  expect(['Aspirin', 'Lasix', 'Senna'].map(stateOf)).toEqual(['Held', 'Poured', 'Poured']);
});

it('doses that the community excludes from pre-pour cannot be tapped there', () => {
  const rows = [due('Missed one'), due('Held one', { Not_Given_Reason: 'Away' })].map((dose) => ({
    ...dose,
    Is_Missed_Held: true,
  }));
  show(MissedHeldList, rows, { isPrePour: true, settings: { EMAR_MissedMed_AllowPrepour: true } });
  for (const name of ['Held one', 'Missed one']) fireEvent.click(lineOf(name));
  expect(actions.tapRow.mock.calls).toEqual([[rows[0]]]);
});

it('only a selected dose has an editable note, which names the drug; typing or clearing it overrides the stored one', () => {
  const stored = { isRecentReflection: true, Given: true, Note: 'with water\nfor the whole pass' };
  const rows = [1, 2, 3].map((Res_Med_ID) => due(`M${Res_Med_ID}`, { ...stored, Res_Med_ID }));
  show(ScheduleList, rows, {
    selected: ['M2'],
    notes: new Map([
      ['M2', 'late'],
      ['M3', ''],
    ]),
  });
  const fields = [1, 2, 3].map((id) => screen.getByLabelText<HTMLTextAreaElement>(`Note: M${id}`));
  expect(fields.map(({ value, readOnly, placeholder }) => [value, readOnly, placeholder])).toEqual([
    ['with water', true, ''],
    ['late', false, 'M2'],
    ['', true, ''],
  ]);
});

it('two doses of the same drug are distinguished by their time', () => {
  const times = ['08:00', '09:00'].map((time) => ({ SchStartDT: at(time), SchEndDT: at(time) }));
  show(
    ScheduleList,
    times.map((time, index) => row(`M${index}`, time, { Medication: 'Aspirin', Pass_Time_Desc: '' })),
  );
  expect(screen.getAllByLabelText(/^Note/).map((field) => field.getAttribute('aria-label'))).toEqual([
    'Note: Aspirin 8:00 AM',
    'Note: Aspirin 9:00 AM',
  ]);
});

it.each([
  [true, 'true', 0],
  [false, 'false', 1],
])('the refill switch shows the saved value (%s)', async (isStored, expected, alerts) => {
  actions.refill.mockResolvedValue(isStored);
  const before = due('Aspirin');
  show(ScheduleList, [before], { settings: { EMAR_AllowRefill_FromMedPassing: true } });
  const toggle = (): HTMLElement => screen.getByRole('checkbox', { name: 'Needs Refill' });
  fireEvent.click(toggle());
  expect(toggle().getAttribute('aria-checked')).toBe('true');
  expect(actions.refill).toHaveBeenCalledExactlyOnceWith(before, 'Needs Refill');
  // The screen updates the row once the choice is saved.
  if (isStored) Object.assign(before.Medication_Detail, { Needs_Refill: true });
  await act(() => Promise.resolve());
  expect(toggle().getAttribute('aria-checked')).toBe(expected);
  expect(screen.queryAllByText('This was not saved. Please try again.')).toHaveLength(alerts);
});

const given = (Given_or_Recorded_DT: string, more: MedPassItem = {}) =>
  row('Ibuprofen', { Given: true, WaitingResults: true, Given_or_Recorded_DT, ...more }, { PRN_Frequency: 60 });

it.each<[string, MedPassItem, boolean]>([
  ['with a reason', given(at('08:00'), { PRN_Reason_Given: 'Pain' }), true],
  ['without a reason', given(at('08:00')), true],
  ['a day ago', given('2026-03-04T09:30:00.000Z'), false],
  ['with its result', given(at('08:00'), { PRN_Results: 'Effective', WaitingResults: false }), false],
])('the result of an as-needed dose can be entered for one day: %s', (_name, dose, isDue) => {
  show(PrnList, [dose]);
  expect(screen.queryByRole('button', { name: 'Enter Result' }) !== null).toBe(isDue);
  expect(lineOf('Ibuprofen').textContent.includes('Enter Result')).toBe(isDue);
  fireEvent.click(lineOf('Ibuprofen'));
  expect(actions.showPrnMedResultModal).toHaveBeenCalledTimes(isDue ? 1 : 0);
  expect(actions.tapRow).toHaveBeenCalledTimes(isDue ? 0 : 1);
});

it.each([
  ['never passed', true, '', '03/05 09:00 AM DN'],
  ['passed the day before', true, '2026-03-04 08:00:00', '03/05 09:00 AM DN'],
  // When an as-needed dose is given, the order keeps the text about the dose before.
  ['passed at the same time', true, '2026-03-05 09:00:30', '03/05 09:00 AM DN'],
  ['passed later', true, '2026-03-05 09:01:00', 'As the order says'],
  [
    'passed the day before, if the office has corrected the dose to "not given"',
    false,
    '2026-03-04 08:00:00',
    'As the order says',
  ],
])('with a dose at 9:00 AM, shows the newest previous pass of an order that was %s', (_name, Given, time, shown) => {
  const order = { Most_Recent_Pass_DateTime: time, prevInfo: 'As the order says' };
  const dose = given(at('09:00'), { PRN_Results: 'Effective', WaitingResults: false, EmployeeInitial: 'DN', Given });
  show(PrnList, [{ ...dose, ...order, immediateReflect: shown === 'As the order says', Medication_Detail: order }]);
  expect(screen.getByText(shown)).toBeTruthy();
});

it.each([[[]], [['Ibuprofen']]])(
  'an as-needed medication cannot be selected before its interval has passed',
  (selected) => {
    show(PrnList, [given(at('09:00'), { PRN_Results: 'Effective' })], { selected });
    fireEvent.click(lineOf('Ibuprofen'));
    expect(screen.getByText(/It will be available in 30 minutes\./)).toBeTruthy();
    expect(actions.tapRow).not.toHaveBeenCalled();
  },
);

it.each([
  [{ title: 'Scheduled', count: 0 }, 'Scheduled (0)'],
  [{ title: 'PRN', count: 2, waiting: 0 }, 'PRN (2)'],
  [{ title: 'PRN', count: 2, waiting: 1 }, 'PRN (2) 1 Waiting Result'],
  [{ title: 'PRN', count: 2, waiting: 2 }, 'PRN (2) 2 Waiting Results'],
  [{ title: 'Missed/Held', count: 3, held: 0 }, 'Missed/Held (3)'],
  [{ title: 'Missed/Held', count: 0, held: 2 }, 'Missed/Held (0/2)'],
])('a tab shows the counts of its list: %o', (entry, expected) => {
  expect(entryText(entry)).toBe(expected);
});

it.each([
  ['there is enough room', 514, 355],
  ['a tablet is in portrait mode', 310, 310],
  ['its minimum width is reached', 150, 225],
])('the medication column makes room for the record form: %s', (_name, room, end) => {
  const field = (title: string, width: number) => ({ title, width, content: () => '' });
  const columns = { tapped: [field('Time', 100), field('Medication', 230)], others: [field('Description', 170)] };
  expect(columnStart(fitTapped(columns, room), 'Description')).toBe(end);
});
