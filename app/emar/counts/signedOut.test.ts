import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getDataDB, insertInDB } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import { deleteEntireDatabase } from '../../database/deletes';
import { chooseCountIs, commitCount, countRowsOf, openCount, typeCount } from '../../recording/rules/countForm';
import type { CountForm } from '../../recording/types';
import { assignUniqueId, getMedicationsDates, getMedicationsDetails } from '../lists/medicationLists';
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
import { notGivenAction } from '../writers/notGivenWriter';
import { updateListOnPour } from '../writers/pouredWriter';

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

/** A resident with one dose at eight, of a drug of which ten are left. */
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

/** The dose's row as the medication pass shows it when the resident is opened. */
async function openedRow(settings: CommunitySettings): Promise<MedPassItem> {
  const communityData: CommunityData = {
    selectedCommunity: COMMUNITY,
    selectedCommunitySetting: settings,
    prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
    session: { sessionID: '1' },
  };
  const [resident] = (await getDataDB('Resident')).data;
  const lists = getMedicationsDetails(resident ?? {}, getMedicationsDates(SHIFT, communityData));
  const orders = resident?.Res_Medications ?? [];
  const [row] = [
    ...assignUniqueId(lists.scheduleMedications, 'scheduled', orders),
    ...assignUniqueId([...lists.missedMedications, ...lists.heldMedications], 'missedHeld', orders),
  ];
  return row as MedPassItem;
}

/** A caregiver takes one out, where the form doesn't show an earlier count. */
function takeOne(count: CountForm, settings: CommunitySettings): CountForm {
  if (count.isReported) return count;
  const before = count.rows[0]?.source.Qty_RemainingActual;
  const named = count.rows[0]?.Rx_Number ? count : typeCount(count, 0, 'Rx_Number', 'R1');
  const taken = typeCount(named, 0, 'Adjust_Qty', '1');
  // Without a balance the caregiver has to count.
  if (before === undefined) return typeCount(taken, 0, 'Qty_Remaining', '9');
  if (settings.NarcoticCount_CalcQtyRemain) return chooseCountIs(commitCount(taken, settings), 'Correct');
  return typeCount(taken, 0, 'Qty_Remaining', String(Number(before) - 1));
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
    // The server tells of every dose that was ever poured that it is.
    const [dose] = (await getDataDB('MedDelivery')).data;
    await insertInDB('MedDelivery', { UUID: 'DOSE', Is_Poured: Boolean(dose?.Poured_When) }, true);
    return;
  }
  const row = await openedRow(settings);
  const count = openCount(row, settings, step === 'poured');
  const host: RecordFormHost = {
    selectedMedicationList: [row],
    communityDT: `12/20/2026 ${new Date().toTimeString().slice(0, 5)}`,
    isTimeChanged: false,
    changedDateTime: '',
    communityPermissions: settings,
    selectedCommunity: COMMUNITY,
    selectedProvider: { Med_Provider_ID: 1 },
    loginEmployeeDetails: { Initials_Display: 'DC', ID: 'E1' },
    updateMedicationList: () => undefined,
  };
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
    ])('when it is given after %j', async (steps) => {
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
