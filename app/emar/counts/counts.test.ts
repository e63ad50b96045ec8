import { describe, expect, it } from 'vitest';

import { withEntry, withoutEntry } from '../../database/countChain';
import type { MedCountLogRow } from '../../database/types/medicationTypes';
import { addMedCountLogsToLinkedMeds, handleNarcoticMedications } from './countLog';
import { checkNotGivenWithoutWasted, getNarcoticCountRows } from './countRows';
import { getNarcoticMoreData } from './storedCount';
import { getNarcoticEnableArray } from './countedDrugs';
import type { CommunitySettings, CountRow, MedPassItem, NarcCountData } from '../types';

const SETTINGS: CommunitySettings = { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: true };
const SCHEDULE_TWO_COUNTED: CommunitySettings = { ...SETTINGS, EMAR_Treat_Sched_As_ContrSub: '2' };
const OF_SCHEDULE_TWO = { Drug_Schedule: '2' };
const logged = (UUID: string, Rx_Number: string, Qty_Remaining: number, more: object = {}) => ({
  UUID,
  Rx_Number,
  Qty_Remaining,
  Previous_Remaining: Qty_Remaining + 1,
  Most_Current: true,
  ...more,
});
const row = (medication: object, more: MedPassItem = {}): MedPassItem => ({
  UUID: 'DOSE',
  Res_Med_ID: 7,
  ...more,
  Medication_Detail: { Res_Med_ID: 7, Med_Count_Log: [], ...medication },
});

it.each([
  ['', '2', false],
  ['3,4', '2', true],
  ['3,4', '4', true],
  ['3, 4', '4', false],
  ['3,4', '5', false],
])(
  'if the community counts the schedules "%s", a drug of schedule %s is counted: %s',
  (EMAR_Treat_Sched_As_ContrSub, Drug_Schedule, is) => {
    const settings = { ...SETTINGS, EMAR_Treat_Sched_As_ContrSub };
    expect(getNarcoticEnableArray(settings, row({ Drug_Schedule }))).toBe(is);
    expect(getNarcoticEnableArray({ ...settings, NarcoticCount_Enable: false }, row({ Drug_Schedule }))).toBe(false);
    expect(getNarcoticCountRows(settings, row({ Drug_Schedule })).isNarcoticShow).toBe(is);
  },
);

describe('the stored count summary', () => {
  const rows: CountRow[] = [10, 20, 30].map((balance, position) => ({
    Rx_Number: `R${position + 1}`,
    Adjust_Qty: -1.1,
    Qty_Remaining: balance,
    Entered_Remaining: position === 0 ? 9 : balance,
    Count_Is: 'Incorrect',
    totalCorrection: 59,
  }));

  it('adds up the balances and includes the total correction', () => {
    expect(getNarcoticMoreData(rows, SETTINGS).NarcCountData).toMatchObject({
      RxCount: 3,
      NarcCount_Presc_var: 'R1',
      NC_QtyGiven_var: 1.1,
      NC_PrescriptionNum_var2: 'R2',
      NC_QtyRemain_var3: '30',
      Corr_ActualRemaining_var: '9',
      TotalRemaining_var: 60,
      'Total Correction': 1,
    });
  });

  it('uses typed balances, even if they are text', () => {
    const typed = rows.map((entry) => ({ ...entry, Entered_Remaining: String(entry.Entered_Remaining) }));
    const settings = { ...SETTINGS, NarcoticCount_CalcQtyRemain: 'false' };
    const { NarcCountData } = getNarcoticMoreData(typed, settings);
    expect(NarcCountData).toMatchObject({ CountIs_var: '', TotalRemaining_var: 59, 'Total Correction': 0 });
  });
});

describe('the count form of a dose', () => {
  const summary: NarcCountData = {
    RxCount: 2,
    NarcCount_Presc_var: 'R1',
    NC_PrescriptionNum_var: 'R1',
    NC_PrescriptionNum_var2: 'R2',
    NC_QtyGiven_var: 1,
    NC_QtyGiven_var2: 0,
    NC_QtyRemain_var: '0.1',
    NC_QtyRemain_var2: '20',
    CountIs_var: '',
    Wasted_cb: 0,
  };
  const MoreData_ob = JSON.stringify({ NarcCountData: summary });
  const log = [
    logged('A', 'R1', 0.1, { Previous_Remaining: 1.1, Med_Delivery_UUID: 'DOSE' }),
    logged('B', 'R2', 20, { Previous_Remaining: 0 }),
    logged('C', 'R3', 0),
  ];
  const medication = { NarcoticCount_Include: true, Med_Count_Log: log };

  it.each([[log], [[...log].reverse()]])(
    'lists the current prescriptions that have a balance, whichever was used last',
    (Med_Count_Log) => {
      const { filteredMedCountLog: fresh } = getNarcoticCountRows(SETTINGS, row({ ...medication, Med_Count_Log }));
      expect(fresh.map((entry) => entry.Rx_Number)).toEqual(['R1', 'R2']);
    },
  );

  it.each([
    ['both quantities subtracted if two devices counted from the same balance', 28, 25],
    ['the balance of the entry that builds on the other one, even if the other dose was given later', 27, 26],
    ['all quantities subtracted if one of the two devices has counted before', 29, 24],
  ])('lists each prescription only once, with %s', (_which, Previous_Remaining, Qty_RemainingActual) => {
    const Med_Count_Log = [
      logged('A', 'R1', 27, { When: 9 }),
      logged('B', 'R1', 26, { When: 5, Previous_Remaining }),
      logged('C', 'R1', 28, { When: 4, Most_Current: false }),
      logged('OTHER', 'R2', 28, { When: 3, Previous_Remaining: 90, Most_Current: false }),
    ];
    const { filteredMedCountLog } = getNarcoticCountRows(SETTINGS, row({ ...medication, Med_Count_Log }));
    expect(filteredMedCountLog).toEqual([{ Rx_Number: 'R1', Qty_RemainingActual }]);
  });

  it('shows the earlier count and its log entry', () => {
    const settings = { ...SETTINGS, NarcoticCount_CalcQtyRemain: false };
    const { filteredMedCountLog } = getNarcoticCountRows(
      settings,
      row(medication, { Is_Attempted: true, MoreData_ob }),
    );
    expect(filteredMedCountLog).toMatchObject([
      { UUID: 'A', Adjust_Qty: 1, Qty_RemainingActual: 1.1, Count_Is: 'Correct' },
      { Adjust_Qty: 0, Qty_RemainingActual: 20, Count_Is: 'Correct' },
    ]);
    expect(filteredMedCountLog[1]?.UUID).toBeUndefined();
  });

  it.each<[string, boolean, Partial<NarcCountData>, CountRow]>([
    ['calculated', true, { CountIs_var: 'Incorrect', Corr_ActualRemaining_var: '5' }, { Qty_Remaining: '0.1' }],
    ['typed', false, { NC_QtyRemain_var: '5' }, { Qty_Remaining: '5' }],
  ])('shows what was really left if the %s balance was incorrect', (_kind, isCalculated, counted, left) => {
    const settings = { ...SETTINGS, NarcoticCount_CalcQtyRemain: isCalculated };
    const given = { Given: true, MoreData_ob: { NarcCountData: { ...summary, ...counted } } };
    const [first] = getNarcoticCountRows(settings, row(medication, given)).filteredMedCountLog;
    expect(first).toMatchObject({ UUID: 'A', Count_Is: 'Incorrect', Entered_Remaining: '5', ...left });
  });

  it('ignores the log for a quantity of 0 if the order has no count set up', () => {
    const counted = { ...summary, RxCount: 1, NC_QtyGiven_var: 0, NC_QtyRemain_var: '7' };
    const given = { Given: true, MoreData_ob: { NarcCountData: counted } };
    const order = { ...OF_SCHEDULE_TWO, Med_Count_Log: log };
    const [first] = getNarcoticCountRows(SCHEDULE_TWO_COUNTED, row(order, given)).filteredMedCountLog;
    expect([first?.UUID, first?.Qty_RemainingActual]).toEqual([undefined, 7]);
  });

  const refused = { Is_Not_Given: true, isLastActionheld: true };
  const refusedNow = { Is_Not_Given: true, isNotGivenTrigger: true };
  const nothingTaken = { NC_QtyGiven_var: 0 };
  const unknown = { Wasted_cb: undefined };

  it.each<[string, 'new' | 'locked' | 'editable', MedPassItem, Partial<NarcCountData>?]>([
    ['attempted', 'locked', { Is_Attempted: true }],
    ['attempted without taking a tablet', 'new', { Is_Attempted: true }, nothingTaken],
    ['attempted again after it was wasted', 'new', { Is_Attempted: true }, { Wasted_cb: 1 }],
    ['poured', 'locked', { Is_Poured: true }],
    ['refused', 'locked', refused],
    ['refused without taking a tablet', 'new', refused, nothingTaken],
    ['refused and wasted', 'new', refused, { Wasted_cb: 1 }],
    ["refused, and the server doesn't say whether it was wasted", 'new', refused, unknown],
    ['refused and attempted, which says nothing about waste', 'locked', { ...refused, Is_Attempted: true }, unknown],
    ['refused since the resident was opened', 'editable', refusedNow],
    ['refused since the resident was opened, without taking a tablet', 'new', refusedNow, nothingTaken],
    ['wasted since the resident was opened', 'new', refusedNow, { Wasted_cb: 1 }],
    ['given', 'editable', { Given: true }],
    ['given without taking a tablet', 'editable', { Given: true }, nothingTaken],
    ['given after a refusal', 'editable', { Given: true, isLastActionheld: true }],
    ['given as needed, so the next one is another dose', 'new', { Given: true, Is_Prn: true }],
    ['reopened by the office', 'new', {}],
  ])('after a dose was %s, the count is %s', (_state, expected, state, counted) => {
    const NarcCountData = { ...summary, CountIs_var: 'Correct', ...counted };
    const dose = { ...state, MoreData_ob: { NarcCountData } };
    // An order that is only counted because of its schedule has no balances, but the same rules apply.
    for (const order of [medication, OF_SCHEDULE_TWO]) {
      expect(getNarcoticCountRows(SCHEDULE_TWO_COUNTED, row(order, dose)).earlier ?? 'new').toBe(expected);
    }
  });

  it('starts a new count with the prescription number that was typed for the dose before', () => {
    const attempted = { Is_Attempted: true, MoreData_ob: { NarcCountData: { ...summary, ...nothingTaken } } };
    const { filteredMedCountLog } = getNarcoticCountRows(SCHEDULE_TWO_COUNTED, row(OF_SCHEDULE_TWO, attempted));
    expect(filteredMedCountLog).toEqual([{ Rx_Number: 'R1' }]);
  });

  it('treats a dose as still on hand if it was refused but not wasted', () => {
    const held = (part: Partial<NarcCountData>, isLastActionheld = true): boolean =>
      checkNotGivenWithoutWasted({
        isLastActionheld,
        MoreData_ob: { NarcCountData: { ...summary, ...part } },
      }).isNotGivenWithoutWasted;
    expect([held({}), held({ Wasted_cb: 1 }), held({ NC_QtyGiven_var: 0 }), held({}, false)]).toEqual([
      true,
      false,
      false,
      false,
    ]);
  });
});

describe('the count log after an action', () => {
  const given = (counted: CountRow[], settings = SETTINGS) => {
    // Another drug that was recorded with this dose
    const other = { UUID: 'OTHER', Res_Med_ID: 8, Group_Res_Med_ID: 0, Rx_Number: 'R8', Most_Current: true };
    const entries: CountRow[] = [other];
    const dose = row({
      NarcoticCount_Link_Meds: true,
      Med_Count_Log: [logged('A', 'R1', 10), logged('B', 'R2', 20)],
    });
    const saved = handleNarcoticMedications(
      counted,
      dose,
      { ...dose, UUID: '' },
      { settings, fill: () => ({ Action: 'Given' }) },
      entries,
    );
    return { entries: entries.slice(1), log: saved.Medication_Detail?.Med_Count_Log ?? [] };
  };

  it('gets a new current entry for each prescription with a quantity', () => {
    const counted = { NarcoticCountSetup: true, Rx_Number: 'R1', Adjust_Qty: -1, Qty_Remaining: 9 };
    const { entries, log } = given([counted, { ...counted, Rx_Number: 'R2', Adjust_Qty: 0 }]);
    expect(entries).toMatchObject([
      { Rx_Number: 'R1', Group_Res_Med_ID: 7, Most_Current: true, Med_Delivery_UUID: '0'.repeat(32), Is_Changed: true },
    ]);
    expect(log.map((entry) => [entry.Rx_Number, entry.Most_Current])).toEqual([
      ['R1', false],
      ['R2', true],
      ['R1', true],
    ]);
  });

  it('keeps the entry from an earlier attempt', () => {
    const attempted = { UUID: 'A', NarcoticCountSetup: true, Rx_Number: 'R1', Adjust_Qty: -1 };
    const { entries, log } = given([attempted]);
    expect(entries).toMatchObject([{ UUID: 'A', Action: 'Given' }]);
    expect(log.map((entry) => [entry.UUID, entry.Most_Current])).toEqual([
      ['A', true],
      ['B', true],
    ]);
  });

  it.each([
    ['Correct', 0],
    ['Incorrect', 8],
  ])('has what was really left only if a typed balance was incorrect: %s', (Count_Is, left) => {
    const counted = { Adjust_Qty: -1, Count_Is, Entered_Remaining: 8, Actual_Remaining: 8 };
    const { entries } = given([counted], { ...SETTINGS, NarcoticCount_CalcQtyRemain: false });
    expect(entries).toMatchObject([{ Entered_Remaining: left, Actual_Remaining: left }]);
  });

  it('has no current entry if the order has no count set up', () => {
    expect(given([{ Rx_Number: 'R3', Adjust_Qty: -1 }]).entries).toMatchObject([{ Most_Current: false }]);
  });

  it("doesn't contain the counts of other drugs", () => {
    const drugs = [7, 8].map((Res_Med_ID) => row({ Res_Med_ID }));
    const counted = { ...logged('A', 'R1', 9), Res_Med_ID: 7, Group_Res_Med_ID: 0 };
    const logs = addMedCountLogsToLinkedMeds(drugs, [counted])?.map((drug) => drug.Medication_Detail?.Med_Count_Log);
    expect(logs).toMatchObject([[{ UUID: 'A' }], []]);
  });
});

it.each<[string, (log: MedCountLogRow[], entry: MedCountLogRow) => MedCountLogRow[], string[]]>([
  [
    'corrected',
    (log, entry) => withEntry(log, { ...entry, Qty_Remaining: 6 }),
    ['R1: 10 to 9', 'R2: 8 to 7', 'R1: 9 to 6', 'R1: 6 to 5', 'R1: 5 to 4'],
  ],
  ['removed', (log, { UUID }) => withoutEntry(log, UUID), ['R1: 10 to 9', 'R2: 8 to 7', 'R1: 9 to 8', 'R1: 8 to 7']],
])('after a count was %s, all later balances of its prescription are shifted', (_name, change, balances) => {
  const log = [
    logged('A', 'R1', 9, { When: 10, Most_Current: false }),
    logged('X', 'R2', 7, { When: 35 }),
    logged('B', 'R1', 8, { When: 20, Most_Current: false }),
    logged('C', 'R1', 7, { When: 30, Most_Current: false }),
    logged('D', 'R1', 6, { When: 40 }),
  ] as unknown as MedCountLogRow[];
  const after = change(log, log[2] as MedCountLogRow);
  expect(after.map((row) => `${row.Rx_Number}: ${row.Previous_Remaining} to ${row.Qty_Remaining}`)).toEqual(balances);
});
