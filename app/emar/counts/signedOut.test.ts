import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import { currentEntries } from '../../database/countChain';
import type { TableInput } from '../../database/databaseOption';
import { deleteEntireDatabase } from '../../database/deletes';
import type { MedCountLogRow } from '../../database/types/medicationTypes';
import type { EmployeeRow } from '../../database/types/sessionTypes';
import { checkAction } from '../../recording/rules/checks';
import {
  chooseCountIs,
  commitCount,
  countRowsOf,
  openCount,
  takeCountsOver,
  typeCount,
} from '../../recording/rules/countForm';
import { changeCount, EMPTY_FORM, withSelection, withTyped, writtenCounts } from '../../recording/rules/formValues';
import { openSignature } from '../../recording/rules/secondSignature';
import type { CountForm, FormRules, FormValues, RecordAction } from '../../recording/types';
import { assignUniqueId, getMedicationsDates, getMedicationsDetails } from '../lists/medicationLists';
import { filterPrnList } from '../lists/prnLists';
import type {
  CommunityData,
  CommunitySettings,
  CountRowsByRow,
  MedPassItem,
  RecordFormHost,
  RecordFormState,
} from '../types';
import { wallText, whenOf } from '../../shell/wallClock';
import { updateLocalDbAttempt } from '../writers/attemptedWriter';
import { givenAction } from '../writers/givenWriter';
import { readMoreData } from '../writers/moreData';
import { notGivenAction } from '../writers/notGivenWriter';
import { updateListOnPour } from '../writers/pouredWriter';
import { removePrnRecord } from '../writers/prnRemoval';

const STATE: RecordFormState = {
  medPassNote: '',
  notes: new Map(),
  medSpecificFormVal: {},
  selectedNotGivenReasonName: 'Refused',
  selectedHeldNotGivenReasonName: 'Asked again',
  selectedMissedNotGivenReasonName: '',
};
const WITNESS = { narcotic: { SecondSig_Employee_ID: 'E2', SecondSig_When: 1 } };
const COMMUNITY = { id: 'MAIN', name: 'Main' };
const SHIFT = { Shift_Start: '7:00 AM', Shift_End: '3:00 PM' };
const ORDERS = {
  'its own count': { NarcoticCount_Include: true },
  'its schedule alone': { Drug_Schedule: '2' },
};

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-20T07:35:00') });
  await deleteEntireDatabase();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Creates a resident with one dose due at 8 AM and ten tablets of the drug left. */
function residentWith(order: object): TableInput<'Resident'> {
  const Scheduled_When = whenOf('12/20/2026 08:00 AM');
  const time = wallText('12/20/2026 08:00 AM');
  const window = { Scheduled_Earliest_When: Scheduled_When - 30, Scheduled_Latest_When: Scheduled_When + 30 };
  const none = { Adjust_Qty: 0, Qty_Dispensed: 0, Actual_Remaining: 0, Previous_Remaining: 0, Entered_Remaining: 0 };
  const Med_Count_Log = [
    { ...none, UUID: 'FIRST', Res_Med_ID: 1, Rx_Number: 'R1', Qty_Remaining: 10, Most_Current: true },
  ];
  return {
    Res_Number: 1,
    Res_Medications: [{ Res_Med_ID: 1, Specific_Quantity: 0, Last_Received_Qty: 0, Med_Count_Log, ...order }],
    MedDelivery: [
      { UUID: 'DOSE', Res_Number: 1, Res_Med_ID: 1, Scheduled_When, ...window, SchStartDT: time, SchEndDT: time },
    ],
  };
}

const time = (): string => `12/20/2026 ${new Date().toTimeString().slice(0, 8)}`;

/** Returns the rows that the medication pass shows when the resident is opened. */
async function openedRows(settings: CommunitySettings): Promise<MedPassItem[]> {
  const communityData: CommunityData = {
    selectedCommunity: COMMUNITY,
    selectedCommunitySetting: settings,
    prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
    session: { sessionID: '1' },
  };
  const [resident] = (await getDataDB('Resident')).data;
  const lists = getMedicationsDetails(resident ?? {}, getMedicationsDates(SHIFT, communityData));
  const orders = resident?.Res_Medications ?? [];
  return [
    ...assignUniqueId(lists.scheduleMedications, 'scheduled', orders),
    ...assignUniqueId([...lists.missedMedications, ...lists.heldMedications], 'missedHeld', orders),
    ...filterPrnList(orders, time(), resident?.MedDelivery.filter(({ PRN }) => PRN) ?? [], undefined),
  ];
}

function hostOf(
  settings: CommunitySettings,
  selectedMedicationList: readonly MedPassItem[],
  updateMedicationList: RecordFormHost['updateMedicationList'] = () => undefined,
): RecordFormHost {
  return {
    selectedMedicationList,
    communityDT: time(),
    isTimeChanged: false,
    changedDateTime: '',
    communityPermissions: settings,
    selectedCommunity: COMMUNITY,
    selectedProvider: { Med_Provider_ID: 1 },
    loginEmployeeDetails: { Initials_Display: 'DC', ID: 'E1' },
    updateMedicationList,
  };
}

/** Fills in the count form as if the caregiver took out one tablet. If there is an earlier count, only confirms it. */
function takeOne(count: CountForm, settings: CommunitySettings): CountForm {
  if (count.isFilledIn) return settings.NarcoticCount_CalcQtyRemain ? chooseCountIs(count, 'Correct') : count;
  const before = count.rows[0]?.source.Qty_RemainingActual;
  const named = count.rows[0]?.Rx_Number ? count : typeCount(count, 0, 'Rx_Number', 'R1');
  const taken = typeCount(named, 0, 'Adjust_Qty', '1');
  // Without a previous balance, the caregiver has to count the tablets and type the result.
  if (before === undefined) return typeCount(taken, 0, 'Qty_Remaining', '9');
  if (settings.NarcoticCount_CalcQtyRemain) return chooseCountIs(commitCount(taken, settings), 'Correct');
  return typeCount(taken, 0, 'Qty_Remaining', String(before - 1));
}

const ACTIONS = {
  attempted: (host: RecordFormHost, counts: CountRowsByRow) => updateLocalDbAttempt(STATE, host, counts),
  poured: (host: RecordFormHost, counts: CountRowsByRow) => updateListOnPour(host, counts),
  refused: (host: RecordFormHost, counts: CountRowsByRow) => notGivenAction(STATE, host, counts, { isCounted: true }),
  wasted: (host: RecordFormHost, counts: CountRowsByRow) =>
    notGivenAction(STATE, host, counts, { isCounted: true, witness: WITNESS }),
  given: (host: RecordFormHost, counts: CountRowsByRow) => givenAction(STATE, host, counts),
};
type Step = keyof typeof ACTIONS | 'synced';

async function play(step: Step, settings: CommunitySettings): Promise<void> {
  vi.setSystemTime(Date.now() + 5 * 60_000);
  if (step === 'synced') {
    // Once a dose has been poured, the server keeps reporting it as poured.
    const [dose] = (await getDataDB('MedDelivery')).data;
    await insertInDB('MedDelivery', { UUID: 'DOSE', Is_Poured: Boolean(dose?.Poured_When) }, true);
    return;
  }
  const [row = {}] = await openedRows(settings);
  const count = openCount(row, settings, step === 'poured');
  const host = hostOf(settings, [row]);
  const counts = { [row.Unique_Id ?? '']: countRowsOf(count && takeOne(count, settings), settings, 'E1') };
  expect(await ACTIONS[step](host, counts)).toBe(true);
}

describe.each([true, false])('with computed balances: %s', (NarcoticCount_CalcQtyRemain) => {
  const settings: CommunitySettings = {
    NarcoticCount_Enable: true,
    NarcoticCount_CalcQtyRemain,
    EMAR_Treat_Sched_As_ContrSub: '2',
    Med_Passing_Mnts_Before: 30,
  };
  describe.each(Object.entries(ORDERS))('a tablet counted by %s is signed out once', (_name, order) => {
    it.each<[Step[]]>([
      [['attempted', 'poured']],
      [['poured', 'synced']],
      [['refused', 'synced']],
      [['refused', 'poured']],
      [['poured', 'refused', 'synced']],
      [['attempted', 'poured', 'refused', 'synced', 'refused']],
      [['wasted', 'refused']],
      [['poured', 'wasted', 'synced', 'poured']],
    ])('when the dose is given after %j', async (steps) => {
      expect(await insertInDB('Resident', residentWith(order))).toBe(true);
      for (const step of [...steps, 'given'] as const) await play(step, settings);
      const { data } = await getDataDB('Med_Count_Log', { where: 'Med_Delivery_UUID = $0', args: ['DOSE'] });
      const wasted = steps.filter((step) => step === 'wasted').map(() => ['Wasted', -1]);
      expect(data.map((entry) => [entry.Action, entry.Adjust_Qty])).toEqual([...wasted, ['Given', -1]]);
      for (const entry of data) expect(entry.Qty_Remaining).toBe(entry.Previous_Remaining - 1);
      expect(data.filter((entry) => ![8, 9].includes(entry.Qty_Remaining))).toEqual([]);
    });
  });
});

it.each(Object.entries(ORDERS))(
  'a tablet counted by %s is signed out only once if the community switches from typed to calculated balances',
  async (_name, order) => {
    const settings = { NarcoticCount_Enable: true, EMAR_Treat_Sched_As_ContrSub: '2', Med_Passing_Mnts_Before: 30 };
    for (const step of ['attempted', 'poured', 'refused'] as const) {
      await deleteEntireDatabase();
      expect(await insertInDB('Resident', residentWith(order))).toBe(true);
      await play(step, { ...settings, NarcoticCount_CalcQtyRemain: false });
      await play('given', { ...settings, NarcoticCount_CalcQtyRemain: true });
      const { data } = await getDataDB('Med_Count_Log', { where: 'Med_Delivery_UUID = $0', args: ['DOSE'] });
      expect(data).toMatchObject([{ Action: 'Given', Adjust_Qty: -1, Qty_Remaining: 9, Count_Is: 'Correct' }]);
    }
  },
);

it("the witness of a wasted tablet hasn't signed for the next one", async () => {
  const settings: CommunitySettings = { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: true };
  const order = { ...ORDERS['its own count'], SecondSig_Validation: true };
  expect(await insertInDB('Resident', residentWith(order))).toBe(true);
  await play('refused', settings);
  let [row = {}] = await openedRows(settings);
  const host = hostOf(settings, [row], (change) => {
    row = change(row) ?? row;
  });
  await ACTIONS.wasted(host, { [row.Unique_Id ?? '']: countRowsOf(openCount(row, settings, false), settings, 'E1') });
  const employees = [{ ID: 'E2', Login_Name: 'sam' } as EmployeeRow];
  const rules = { employees, currentUser: { userName: 'dana', ID: 'E1' }, communityDT: time() };
  expect(row.SecondSig_Employee_ID).toBe('E2');
  expect(openSignature(row, settings, rules).state).toBe('empty');
});

const FIRST_BALANCE = 100;
const STEPS = Number(process.env.STEPS ?? 80);
const PRESSED = { given: 'Given', poured: 'Poured', attempted: 'Attempted', refused: 'NotGiven' } as const;

function randomOf(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return (state >>> 8) / 2 ** 24;
  };
}

/** Stores a resident with six scheduled doses of one order, and an as-needed order that uses the same packet. */
async function storeResident(quantity: number): Promise<void> {
  const none = { Adjust_Qty: 0, Qty_Dispensed: 0, Actual_Remaining: 0, Previous_Remaining: 0, Entered_Remaining: 0 };
  const first = {
    ...none,
    UUID: 'FIRST',
    Res_Med_ID: 1,
    Group_Res_Med_ID: 1,
    Rx_Number: 'R1',
    Qty_Remaining: FIRST_BALANCE,
  };
  const Med_Count_Log = [{ ...first, Most_Current: true, When: whenOf('12/19/2026 08:00 AM') }];
  const specific = { Specific_Or_Adjustable_Qty: quantity ? 'Specific' : 'Adjustable', Specific_Quantity: quantity };
  const order = { Res_Number: 1, NarcoticCount_Include: true, Last_Received_Qty: 0, ...specific };
  const doses = [8, 9, 10, 11, 12, 13].map((hour) => {
    const time = `12/20/2026 ${String(hour).padStart(2, '0')}:00`;
    const Scheduled_When = whenOf(time);
    const window = { Scheduled_Earliest_When: Scheduled_When - 300, Scheduled_Latest_When: Scheduled_When + 300 };
    const range = { SchStartDT: wallText(time), SchEndDT: wallText(time) };
    return { UUID: `D${hour}`, Res_Number: 1, Res_Med_ID: 1, Scheduled_When, ...window, ...range };
  });
  const resident = {
    Res_Number: 1,
    Res_Medications: [
      { ...order, Res_Med_ID: 1, NarcoticCount_Link_Meds: true, Med_Count_Log },
      { ...order, Res_Med_ID: 2, NarcoticCount_Linked_ResMedID: 1, PRN_Scheduled: true, Med_Count_Log },
    ],
    MedDelivery: doses,
  };
  expect(await insertInDB('Resident', resident)).toBe(true);
}

/** Simulates a caregiver who holds the actual packet and works through the resident's lists. */
class Pass {
  private rows: MedPassItem[] = [];
  private inPacket = FIRST_BALANCE;
  private isPrePour = false;

  constructor(
    private readonly settings: CommunitySettings,
    private readonly random: () => number,
    /** Quantity per dose; 0 if the caregiver decides. */
    private readonly quantity: number,
  ) {}

  private readonly pick = <Item>(items: readonly Item[]): Item | undefined =>
    items[Math.floor(this.random() * items.length)];

  async open(): Promise<void> {
    this.rows = await openedRows(this.settings);
  }

  private readonly update: RecordFormHost['updateMedicationList'] = (change) => {
    this.rows = this.rows.flatMap((row) => change(row) ?? []);
  };

  /**
   * Fills in the count form and takes out the tablets that aren't signed out yet. For attempts and refusals, sometimes
   * leaves the count untouched.
   */
  private fillIn(selected: readonly MedPassItem[], action: RecordAction, rules: FormRules): FormValues {
    const { settings } = rules;
    let values = withSelection(EMPTY_FORM, selected, rules);
    const change = (id: string, typed: (count: CountForm) => CountForm): void => {
      values = withSelection(changeCount(values, id, typed), selected, rules);
    };
    const mayBeUntouched = action === 'Attempted' || action === 'NotGiven';
    const taken = selected.flatMap(({ Unique_Id = '', Given }) => {
      const count = values.rows[Unique_Id]?.count;
      // The caregiver can still correct a dose that was just given.
      if (Given) expect(count?.isReadOnly).toBe(false);
      const isUntouched = mayBeUntouched && count?.isFilledIn === false && this.random() < 0.5;
      return count && !count.isReadOnly && !isUntouched ? [{ id: Unique_Id, earlier: count.rows[0]?.source }] : [];
    });
    for (const { id, earlier } of taken) {
      const isReturned = earlier?.UUID !== undefined && this.random() < 0.3;
      const given = this.quantity || (isReturned ? 0 : this.random() < 0.3 ? 2 : 1);
      this.inPacket -= given - Math.abs(earlier?.Adjust_Qty ?? 0);
      change(id, (count) => typeCount(count, 0, 'Adjust_Qty', String(given)));
    }
    // Pressing the action button the first time shows which questions are still unanswered.
    values = takeCountsOver(action, selected, values, settings);
    for (const { id } of taken) {
      change(id, (count) => {
        if (settings.NarcoticCount_CalcQtyRemain) return chooseCountIs(count, 'Correct');
        const { source, takenBefore = 0, Adjust_Qty } = count.rows[0] ?? {};
        const left = Number(source?.Qty_RemainingActual) - takenBefore - Number(Adjust_Qty);
        return typeCount(count, 0, 'Qty_Remaining', String(left));
      });
    }
    values = takeCountsOver(action, selected, values, settings);
    expect(checkAction(action, selected, values, settings)?.kind).not.toBe('count');
    return values;
  }

  private async record(): Promise<string> {
    const action = this.pick(['given', 'given', 'poured', 'attempted', 'refused'] as const) ?? 'given';
    // Pouring uses its own mode, so reopen the resident when the mode changes.
    if (this.isPrePour !== (action === 'poured')) await this.open();
    this.isPrePour = action === 'poured';
    const open = this.rows.filter((row) => !row.Is_Prn || action === 'given');
    const isDone = (row: MedPassItem): boolean =>
      row.isRecentReflection === true && (row.Given || row.Is_Not_Given) === true;
    const one = this.pick(open);
    if (!one) return 'nothing left';
    // A dose that was already recorded since the resident was opened is corrected on its own.
    const other = this.pick(open.filter((row) => row !== one && !isDone(row)));
    const selected = other && !isDone(one) && this.random() < 0.4 ? [one, other] : [one];
    const rules: FormRules = {
      settings: this.settings,
      isPrePour: this.isPrePour,
      employees: [],
      currentUser: { userName: 'dana', ID: 'E1' },
      communityDT: time(),
    };
    const values = this.fillIn(selected, PRESSED[action], rules);
    const typed = selected.flatMap((row) => {
      const form = values.rows[row.Unique_Id ?? ''];
      return form ? [withTyped(row, form, this.settings)] : [];
    });
    const counts = writtenCounts(values, this.settings, 'E1');
    const host = hostOf(this.settings, typed, this.update);
    const isWasted = action === 'refused' && this.random() < 0.5;
    expect(await ACTIONS[isWasted ? 'wasted' : action](host, counts)).toBe(true);
    for (const { Unique_Id } of selected) if (counts[Unique_Id ?? '']) this.checkSummary(Unique_Id);
    return `${action}${isWasted ? ' and wasted' : ''}: ${selected.map((row) => row.UUID ?? 'as needed').join()}`;
  }

  /** Checks that the stored summary matches the count log, since the caregiver confirmed or corrected the balance. */
  private checkSummary(Unique_Id: string | undefined): void {
    const row = this.rows.find((listed) => listed.Unique_Id === Unique_Id);
    const { NC_QtyGiven_var, NC_QtyRemain_var } = readMoreData(row?.MoreData_ob).NarcCountData ?? {};
    const ofDose = row?.Medication_Detail?.Med_Count_Log?.filter((entry) => entry.Med_Delivery_UUID === row.UUID) ?? [];
    expect([Math.abs(ofDose.at(-1)?.Adjust_Qty ?? 0), String(ofDose.at(-1)?.Qty_Remaining)]).toEqual([
      NC_QtyGiven_var,
      NC_QtyRemain_var,
    ]);
  }

  private async remove(): Promise<string | undefined> {
    const dose = this.rows.find((row) => row.Is_Prn && row.UUID && row.Given);
    if (!dose) return undefined;
    const { data } = await getDataDB('Med_Count_Log', { where: 'Med_Delivery_UUID = $0', args: [dose.UUID ?? ''] });
    this.inPacket -= data.reduce((sum, entry) => sum + entry.Adjust_Qty, 0);
    expect(await removePrnRecord(hostOf(this.settings, [], this.update), dose)).toBe(true);
    return 'taken back';
  }

  async step(): Promise<string> {
    vi.setSystemTime(Date.now() + Math.floor(this.random() * 3) * 60_000);
    if (this.random() < 0.2) await this.open();
    return (this.random() < 0.2 && (await this.remove())) || this.record();
  }

  async check(history: string): Promise<void> {
    const log = (await getDataDB('Med_Count_Log')).data;
    const shown = this.rows.map((row) => row.Medication_Detail?.Med_Count_Log ?? []);
    const balances = [log, ...shown].map((entries) => currentEntries(entries).map((entry) => entry.Qty_Remaining));
    expect(new Set(balances.flat()), history).toEqual(new Set([this.inPacket]));
    const recorded = log.filter(({ UUID }) => UUID !== 'FIRST');
    expect(FIRST_BALANCE + recorded.reduce((sum, entry) => sum + entry.Adjust_Qty, 0), history).toBe(this.inPacket);
    const isRight = (entry: MedCountLogRow): boolean =>
      entry.Count_Is === 'Correct' && entry.Previous_Remaining + entry.Adjust_Qty === entry.Qty_Remaining;
    expect(
      recorded.filter((entry) => !isRight(entry)),
      history,
    ).toEqual([]);
  }
}

const SEEDS = Array.from(
  { length: Number(process.env.GAMES ?? 10) },
  (_, index) => index + Number(process.env.SEED ?? 1),
);

it.each(SEEDS)(
  'the balance matches the packet after any sequence of recordings, corrections and removals (SEED=%d)',
  async (seed) => {
    const settings: CommunitySettings = { NarcoticCount_Enable: true, NarcoticCount_CalcQtyRemain: seed % 2 === 1 };
    const quantity = seed % 4 < 2 ? 1 : 0;
    await storeResident(quantity);
    const pass = new Pass(settings, randomOf(seed), quantity);
    await pass.open();
    const course: string[] = [];
    for (let step = 0; step < STEPS; step += 1) {
      course.push(await pass.step());
      await pass.check(course.join('\n'));
    }
  },
);
