import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { getKeyValue, setKeyValue } from '../../shell/settingsStore';
import {
  assignUniqueId,
  getGivenNotGivenMergeList,
  getMedicationsDates,
  getMedicationsDetails,
  getResultDueWithColour,
} from './medicationLists';
import { getOnHoldList } from './holds';
import { isMedicationNew, isMedicationUpdated, medicationLabel } from './medicationLabel';
import { filterPrnList, filterRecentPrn } from './prnLists';
import {
  filterResident,
  getMedPassCloseMessage,
  residentListHasMedications,
  sortByDueMedications,
  sortObjArray,
  type StoredResident,
  updateResidentMedCnt,
} from './dueResidents';
import { getQuarantineIsolationCheck } from './residentStatus';
import type {
  ClassifiedMedications,
  CommunityData,
  CommunitySettings,
  Delivery,
  Medication,
  MedPassItem,
  MedPassResident,
} from '../types';
import { wallText, whenOf } from '../../shell/wallClock';

const DAY = '12/20/2026';
const SHIFT = { Shift_Start: '7:00 AM', Shift_End: '3:00 PM' };
const COMMUNITY: CommunityData = {
  selectedCommunity: { id: 'MAIN', name: 'Main' },
  selectedCommunitySetting: {
    Med_Passing_Mnts_Before: 30,
    Med_Passing_Mnts_After: 60,
    EMAR_PRNResults_RecordWind: 'true',
    EMAR_PRNResults_WindFrom_Mnts: 30,
    EMAR_PRNResults_WindTo_Mnts: 60,
  },
  prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
  session: { sessionID: '1' },
};

const at = (time: string): string => `${DAY} ${time}`;
/** Creates a dose that can be given between `from` and `to` on `DAY`. */
function dose(Res_Med_ID: number, time: string, from: string, to: string, more: Delivery = {}): Delivery {
  return {
    UUID: `D${Res_Med_ID}-${time}`,
    Res_Med_ID,
    Scheduled_When: whenOf(at(time)),
    Scheduled_Earliest_When: whenOf(at(from)),
    Scheduled_Latest_When: whenOf(at(to)),
    Date_Time_Sort: whenOf(at(time)),
    SchStartDT: wallText(at(time)),
    SchEndDT: wallText(at(time)),
    Not_Given_Reason: '',
    ...more,
  };
}
const resident = (
  Res_Number: number,
  Sort_Name: string,
  Unit_Number: string,
  doses: Delivery[],
  more: Partial<StoredResident> = {},
): StoredResident => ({
  Res_Number,
  Sort_Name,
  Unit_Number,
  MedDelivery: doses.map((entry) => ({ ...entry, Res_Number })) as StoredResident['MedDelivery'],
  Res_Medications: [...new Set(doses.map((entry) => entry.Res_Med_ID))].map((Res_Med_ID) => ({
    Res_Med_ID,
    Medication: `M${Res_Med_ID ?? ''}`,
  })) as StoredResident['Res_Medications'],
  ...more,
});

const METOPROLOL = dose(1, '08:00 AM', '07:30 AM', '08:30 AM');
const morning = (): StoredResident[] => [
  resident(101, 'Adams, Ruth', '12A', [METOPROLOL]),
  resident(102, 'Baker, Tom', '3', [
    dose(2, '07:05 AM', '06:35 AM', '07:35 AM'),
    dose(3, '07:00 AM', '07:00 AM', '10:00 AM', { SchEndDT: wallText(at('10:00 AM')) }),
  ]),
  resident(103, 'Cole, Ann', '9', [
    {
      UUID: 'PRN',
      Res_Med_ID: 4,
      PRN: true,
      Given: true,
      Given_or_Recorded_When: whenOf(at('07:05 AM')),
      Given_or_Recorded_DT: wallText(at('07:05 AM')),
      Not_Given_Reason: '',
    },
  ]),
  resident(104, 'Dean, Joe', '10', [dose(5, '07:45 AM', '07:15 AM', '08:15 AM')], {
    Res_Leave_of_Absence: [
      { Start_Date_Time: '2026-12-19T09:00:00.000Z', End_Date_Time: null },
    ] as StoredResident['Res_Leave_of_Absence'],
  }),
  resident(105, 'Evans, May', '', [dose(6, '12:00 PM', '11:30 AM', '12:30 PM')]),
];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(new Date('2026-12-20T07:45:00'));
});
afterEach(() => {
  vi.useRealTimers();
});

const names = (residents: readonly MedPassResident[] | undefined): string[] =>
  (residents ?? []).map(({ Sort_Name = '' }) => Sort_Name.split(',')[0] ?? '');

describe('the resident list', () => {
  it('sorts residents by their next due dose, with those who have nothing due last', () => {
    const sorted = sortByDueMedications(COMMUNITY, SHIFT, morning()) ?? [];
    expect(names(residentListHasMedications(sorted, false))).toEqual(['Baker', 'Adams', 'Cole', 'Dean']);
    expect(names(residentListHasMedications(sorted, true))).toEqual(['Baker', 'Adams', 'Cole', 'Evans', 'Dean']);
  });

  it('contains residents until they move out, and in pre-pour only those who are still there at the pour time', () => {
    const leaving = ['2026-12-20 07:30:00', '2026-12-20 23:59:00', '2026-12-21 14:00:00'];
    const residents = leaving.map((Discharge_Date_Time) => ({ Discharge_Date_Time }));
    const tomorrow = {
      isPrePourSelected: true,
      medPassOrPrePour: '',
      pouringDate: '12/21/2026',
      prePourTime: '08:00 AM',
    };
    expect(filterResident(residents, COMMUNITY)).toEqual(residents.slice(1));
    expect(filterResident(residents, { ...COMMUNITY, prePour: tomorrow })).toEqual(residents.slice(2));
  });

  it('reports the open items when the pass is closed', async () => {
    const message = async (residents: readonly MedPassResident[]) => {
      await getMedPassCloseMessage(residents, COMMUNITY.selectedCommunity, COMMUNITY.selectedCommunitySetting);
      return JSON.parse((await getKeyValue('medPassExitMessage')) ?? '') as Record<string, string>;
    };
    const sorted = sortByDueMedications(COMMUNITY, SHIFT, morning()) ?? [];
    expect(await message(sorted)).toEqual({
      schMsg: '3: Baker, Tom\n12A: Adams, Ruth\n',
      missMsg: '3: Baker, Tom\n',
      resultDueMsg: '9: Cole, Ann\n',
      description: 'Closed with Residents have due or missed meds that need recording: 4',
      message: 'object',
      keyType: 'object',
    });
    const [baker] = sorted;
    const busy = { ...(baker as MedPassResident), resultDueMedications: [{ Res_Number: 1, blackCnt: 5, redCnt: 0 }] };
    expect(await message([busy])).toEqual({
      message: 'There are 1 Residents with medications that need attention.',
      keyType: 'string',
    });
    expect(await message([])).toEqual({ message: '', keyType: 'string' });
  });

  it('sorts units as text, with residents without a unit first', () => {
    const units = [{ Unit_Number: '10' }, { Unit_Number: '9' }, { Unit_Number: '' }];
    expect(sortObjArray(units, 'Unit', 'Name').map((entry) => entry.Unit_Number)).toEqual(['', '10', '9']);
  });

  it('subtracts scheduled and missed doses from the open doses once they are given, but not held ones', async () => {
    await setKeyValue('ResidentMedCnt', JSON.stringify([{ Res_Number: 1, schCnt: 2, missedCnt: 2 }]));
    const given = { Res_Number: 1, Given: true, Not_Given_Reason: '' };
    await updateResidentMedCnt([{ ...given, Is_Scheduled: true }, given, { ...given, Is_Held: true }]);
    expect(JSON.parse((await getKeyValue('ResidentMedCnt')) ?? '')).toEqual([
      { Res_Number: 1, schCnt: 1, missedCnt: 1 },
    ]);
  });
});

type ListName = keyof ReturnType<typeof getMedicationsDetails>;

/** Returns the names of the lists that contain the dose at the given time. */
function listsAt(time: string, entry: Delivery, medication: Medication = {}): string[] {
  vi.setSystemTime(new Date(`2026-12-20T${time}:00`));
  const lists = getMedicationsDetails(
    { MedDelivery: [entry], Res_Medications: [{ Res_Med_ID: 1, ...medication }] },
    getMedicationsDates(SHIFT, COMMUNITY),
  );
  const found: ListName[] = [
    'scheduleMedications',
    'missedMedications',
    'heldMedications',
    'futureMedications',
    'holdMedications',
    'resultDueMedications',
  ];
  return found.filter((name) => lists[name].length > 0);
}

/** Replaces the dose's own order with an unrelated one, as if its order had been deleted. */
const DELETED: Medication = { Res_Med_ID: 9 };
const AS_NEEDED: Delivery = {
  ...{ Res_Med_ID: 1, PRN: true, Given: true },
  ...{ Given_or_Recorded_When: whenOf(at('07:05 AM')), Given_or_Recorded_DT: wallText(at('07:05 AM')) },
};

describe('a dose', () => {
  const held = { Not_Given_Reason: 'Refused', Is_Not_Given: true };
  const range = dose(1, '07:00 AM', '07:00 AM', '10:00 AM', { SchEndDT: wallText(at('10:00 AM')) });
  const ended = { Prescription_End_Date: DAY, Prescription_End_Time: '07:40 AM' };
  const poured = { ...METOPROLOL, Is_Poured: true, Poured_When: whenOf(at('07:00 AM')) };
  it.each<[string, Delivery, Medication, string[]]>([
    ['08:29', METOPROLOL, {}, ['scheduleMedications']],
    ['08:30', METOPROLOL, {}, ['missedMedications']],
    ['07:20', METOPROLOL, {}, ['futureMedications']],
    ['07:45', { ...METOPROLOL, Given: true }, {}, []],
    ['07:45', { ...METOPROLOL, On_Hold: true }, {}, ['holdMedications']],
    ['08:45', { ...METOPROLOL, On_Hold: true }, {}, []],
    ['07:45', METOPROLOL, { TV_Waiting_Approval: true }, []],
    ['08:45', METOPROLOL, { TV_Waiting_Approval: true }, []],
    ['08:45', METOPROLOL, { Is_Passed_Elsewhere: true }, []],
    ['08:45', METOPROLOL, DELETED, []],
    ['08:45', { ...METOPROLOL, ...held }, DELETED, []],
    ['07:20', METOPROLOL, ended, []],
    ['07:35', METOPROLOL, ended, []],
    ['07:45', METOPROLOL, ended, []],
    ['08:45', METOPROLOL, ended, []],
    ['08:45', METOPROLOL, { ...ended, Prescription_End_Time: '08:10 AM' }, ['missedMedications']],
    ['08:45', METOPROLOL, { ...ended, Prescription_End_Time: 'noon' }, ['missedMedications']],
    ['08:00', METOPROLOL, { ...ended, Prescription_End_Time: 'noon' }, ['scheduleMedications']],
    ['07:59', METOPROLOL, { ...ended, Prescription_End_Time: '08:00 AM' }, ['scheduleMedications']],
    ['08:00', METOPROLOL, { ...ended, Prescription_End_Time: '08:00 AM' }, ['missedMedications']],
    ['08:00', { ...METOPROLOL, ...held, Given_or_Recorded_When: whenOf(at('07:50 AM')) }, {}, ['heldMedications']],
    ['07:45', { ...METOPROLOL, ...held, Given_or_Recorded_When: whenOf(at('07:50 AM')) }, {}, []],
    ['08:00', { ...METOPROLOL, ...held, Given_or_Recorded_When: whenOf(at('07:35 AM')) }, ended, []],
    ['14:30', dose(1, '02:20 PM', '01:50 PM', '02:50 PM'), { ...ended, Prescription_End_Time: '14:00 PM' }, []],
    ['07:45', dose(1, '06:40 AM', '06:10 AM', '07:00 AM'), {}, ['missedMedications']],
    ['07:45', dose(1, '06:30 AM', '06:00 AM', '07:00 AM'), {}, []],
    ['08:45', poured, ended, ['missedMedications']],
    ['08:45', { ...poured, On_Hold: true }, {}, ['missedMedications']],
    [
      '07:45',
      { ...poured, Is_Attempted: true, Attempts_Log: '2026-12-20 07:35:00\tE1\r' },
      ended,
      ['scheduleMedications'],
    ],
    ['10:00', range, {}, ['scheduleMedications']],
    ['10:01', range, {}, ['missedMedications']],
    ['08:45', { ...poured, ...held, Given_or_Recorded_When: whenOf(at('07:50 AM')) }, ended, []],
    ['08:45', { ...METOPROLOL, ...held, On_Hold: true }, {}, []],
    ['06:45', dose(1, '06:30 AM', '06:00 AM', '07:00 AM'), {}, []],
    ['07:45', AS_NEEDED, ended, ['resultDueMedications']],
    ['07:45', AS_NEEDED, DELETED, []],
    ['07:45', { ...AS_NEEDED, PRN_Results: 'Effective' }, {}, []],
    ['07:45', { ...AS_NEEDED, Given_or_Recorded_When: whenOf('12/19/2026 07:40 AM') }, {}, []],
  ])('at %s is in the right list', (time, entry, medication, lists) => {
    expect(listsAt(time, entry, medication)).toEqual(lists);
  });

  const pouredAgain = { Not_Given_Reason: 'Refused', Given_or_Recorded_When: whenOf(at('06:50 AM')) };
  const attempted = { Is_Poured: false, Is_Attempted: true, Attempts_Log: '2026-12-20 08:05:00\tE1\r' };
  it.each<[string, Delivery, end: string, keyof ClassifiedMedications, Is_Stopped?: true]>([
    ['has not been stopped', {}, '09:00 AM', 'scheduleMedications'],
    ['is on hold', { On_Hold: true }, '09:00 AM', 'scheduleMedications', true],
    ['is on hold after an attempt', { On_Hold: true, ...attempted }, '09:00 AM', 'scheduleMedications', true],
    ['is planned after the end of its order', {}, '07:40 AM', 'scheduleMedications', true],
    ['was planned before its order ended', {}, '08:05 AM', 'scheduleMedications', true],
    ['is the last one of its order', {}, '08:00 AM', 'missedMedications'],
    ['was refused before it was poured', pouredAgain, '07:40 AM', 'heldMedications', true],
  ])('that was poured and %s is listed, and marked if it was stopped', (_name, more, end, list, mark) => {
    vi.setSystemTime(new Date('2026-12-20T08:10:00'));
    const order = { Res_Med_ID: 1, Prescription_End_Date: DAY, Prescription_End_Time: end };
    const given = { MedDelivery: [{ ...poured, ...more }], Res_Medications: [order] };
    const rows: MedPassItem[] = getMedicationsDetails(given, getMedicationsDates(SHIFT, COMMUNITY))[list];
    expect(rows.map((row) => row.Is_Stopped)).toEqual([mark]);
  });

  it('that is ready in its cup is not marked in pre-pour just because its order ends before the pour time', () => {
    vi.setSystemTime(new Date('2026-12-20T08:10:00'));
    const order = { Res_Med_ID: 1, Prescription_End_Date: DAY, Prescription_End_Time: '09:00 AM' };
    const prePour = {
      isPrePourSelected: true,
      medPassOrPrePour: 'Pre Pour',
      pouringDate: DAY,
      prePourTime: '10:00 AM',
    };
    const { missedMedications } = getMedicationsDetails(
      { MedDelivery: [poured], Res_Medications: [order] },
      getMedicationsDates(SHIFT, { ...COMMUNITY, prePour }),
    );
    expect(missedMedications).toEqual([{ ...poured, Is_Missed: true }]);
  });

  it('that is on hold in its cup does not hide the next dose of its order', () => {
    vi.setSystemTime(new Date('2026-12-20T08:10:00'));
    const next = dose(1, '08:30 AM', '08:00 AM', '09:00 AM');
    const given = { MedDelivery: [{ ...poured, On_Hold: true }, next], Res_Medications: [{ Res_Med_ID: 1 }] };
    const { scheduleMedications } = getMedicationsDetails(given, getMedicationsDates(SHIFT, COMMUNITY));
    expect(scheduleMedications.map((row) => row.UUID)).toEqual([poured.UUID, next.UUID]);
  });

  it('that is on hold because of a leave is not listed after the leave, because the resident took the cup along', () => {
    vi.setSystemTime(new Date('2026-12-20T08:10:00'));
    const given = {
      MedDelivery: [{ ...poured, On_Hold: true }],
      Res_Medications: [{ Res_Med_ID: 1 }],
      Res_Leave_of_Absence: [{ Start_Date_Time: wallText(at('08:00 AM')), End_Date_Time: wallText(at('08:05 AM')) }],
    };
    const lists = getMedicationsDetails(given, getMedicationsDates(SHIFT, COMMUNITY));
    expect([lists.scheduleMedications, lists.holdMedications.length]).toEqual([[], 1]);
  });

  it.each<[string, Delivery]>([
    ['with the usual window', METOPROLOL],
    ['with a narrow window', dose(1, '08:00 AM', '07:45 AM', '08:15 AM')],
    ['with a wide window', dose(1, '08:00 AM', '07:00 AM', '09:00 AM')],
    ['with a time range', range],
    ['with a time range, scheduled for its middle', { ...range, Scheduled_When: whenOf(at('08:30 AM')) }],
    ['at noon', dose(1, '12:00 PM', '11:30 AM', '12:30 PM')],
    ['at the end of the shift', dose(1, '03:00 PM', '02:30 PM', '03:30 PM')],
  ])('%s moves from the future list to due and then to missed, without a gap', (_name, entry) => {
    const seen: string[] = [];
    for (let minute = 6 * 60; minute <= 16 * 60; minute += 1) {
      const clock = [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':');
      const lists = listsAt(clock, entry).join() || `none at ${clock}`;
      if (seen.at(-1) !== lists) seen.push(lists);
    }
    expect(seen).toEqual(['futureMedications', 'scheduleMedications', 'missedMedications']);
  });

  it.each([
    ['07:35 AM', true],
    ['07:55 AM', false],
  ])('refused at 7:50 and poured at %s counts as refused: %s', (time, isLastActionheld) => {
    const Given_or_Recorded_When = whenOf(at('07:50 AM'));
    const poured = { ...METOPROLOL, ...held, Given_or_Recorded_When, Is_Poured: true, Poured_When: whenOf(at(time)) };
    vi.setSystemTime(new Date('2026-12-20T08:00:00'));
    const given = { MedDelivery: [poured], Res_Medications: [{ Res_Med_ID: 1 }] };
    const { heldMedications } = getMedicationsDetails(given, getMedicationsDates(SHIFT, COMMUNITY));
    expect(heldMedications).toMatchObject([{ isLastActionheld, Is_Poured: true }]);
  });

  it('that is due later has the record items that its order requires', () => {
    const order = { Res_Med_ID: 1, Record_Pulse: true, Record_Other: 'Mood' };
    const later = dose(1, '12:00 PM', '11:30 AM', '12:30 PM');
    const lists = getMedicationsDetails(
      { MedDelivery: [later, { ...later, On_Hold: true }], Res_Medications: [order] },
      getMedicationsDates(SHIFT, COMMUNITY),
    );
    expect(lists.futureMedications).toMatchObject([{ Record_Pulse: true, Record_Other: 'Mood' }]);
    expect(lists.holdMedications).toMatchObject([{ Record_Pulse: true, Record_Other: 'Mood' }]);
  });

  it('refused early in its time range is immediately in the held list', () => {
    const refused = { ...held, Scheduled_When: whenOf(at('08:30 AM')), Given_or_Recorded_When: whenOf(at('07:40 AM')) };
    for (const time of ['07:40', '08:10', '08:30', '10:30']) {
      expect(listsAt(time, { ...range, ...refused }), time).toEqual(['heldMedications']);
    }
  });

  it('refused in its time range is no longer listed the next day, even if the session is still open', () => {
    vi.setSystemTime(new Date('2026-12-21T08:00:00'));
    const refused = { ...range, ...held, Given_or_Recorded_When: whenOf(at('07:40 AM')) };
    const lists = getMedicationsDetails(
      { MedDelivery: [refused], Res_Medications: [{ Res_Med_ID: 1 }] },
      getMedicationsDates(SHIFT, COMMUNITY),
    );
    expect(lists.heldMedications).toEqual([]);
  });

  it('of an order that ends today without an end time is still in the future list', () => {
    const ending = { Prescription_End_Date: DAY, Prescription_End_Time: '', Prescription_EndDT: wallText(DAY) ?? '' };
    expect(listsAt('07:00', METOPROLOL, ending)).toEqual(['futureMedications']);
  });

  it('missed in the evening stays in the missed list after midnight, until the extra minutes of its shift are over', () => {
    const evening = { Shift_Start: '3:00 PM', Shift_End: '11:30 PM' };
    vi.setSystemTime(new Date('2026-12-21T00:10:00'));
    const lists = getMedicationsDetails(
      { MedDelivery: [dose(1, '11:00 PM', '10:30 PM', '11:30 PM')], Res_Medications: [{ Res_Med_ID: 1 }] },
      getMedicationsDates(evening, COMMUNITY),
    );
    expect(lists.missedMedications).toHaveLength(1);
  });

  it("is listed only if it is the earliest of its medication's due doses", () => {
    const doses = [dose(1, '08:05 AM', '07:30 AM', '08:30 AM'), METOPROLOL];
    const lists = getMedicationsDetails(
      { MedDelivery: doses, Res_Medications: [{ Res_Med_ID: 1 }] },
      getMedicationsDates(SHIFT, COMMUNITY),
    );
    expect(lists.scheduleMedications.map(({ UUID }) => UUID)).toEqual([METOPROLOL.UUID]);
  });

  it.each([
    ['06:00 AM', '12/20/2026'],
    ['06:30 AM', '12/21/2026'],
  ])('poured for tomorrow at %s belongs to the shift of %s', (prePourTime, day) => {
    vi.setSystemTime(new Date('2026-12-20T21:00:00'));
    const prePour = { isPrePourSelected: true, medPassOrPrePour: 'Pre Pour', pouringDate: '12/21/2026', prePourTime };
    const { missedDiff } = getMedicationsDates(SHIFT, { ...COMMUNITY, prePour });
    expect(missedDiff.providerActualStart).toBe(whenOf(`${day} 07:00 AM`));
  });
});

it.each([
  ['10:20', 0, 0],
  ['10:30', 2, 0],
  ['11:29', 2, 0],
  ['11:30', 0, 2],
])('at %s, %i results are due and %i are overdue', (time, blackCnt, redCnt) => {
  const given = { Res_Number: 1, Given_or_Recorded_DT: '2026-12-20T10:00:00.0Z' };
  const now = `2026-12-20T${time}:00.0Z`;
  const countsWith = (settings: CommunitySettings) => getResultDueWithColour([given, given], settings, now);
  expect(countsWith(COMMUNITY.selectedCommunitySetting)).toEqual([{ Res_Number: 1, blackCnt, redCnt }]);
  // Without a time window for results, they are due immediately.
  expect(countsWith({})).toEqual([{ Res_Number: 1, blackCnt: 2, redCnt: 0 }]);
});

describe('the label of an order', () => {
  const reference = '2026-12-20 12:00:00';
  it.each([
    ['12/20/2026', '11:50 AM', false],
    ['12/20/2026', '10:00 AM', true],
    ['12/17/2026', '12:40 PM', true],
    ['12/17/2026', '12:20 PM', false],
    ['12/20/2026', '14:00 PM', true],
    ['12/20/2026', '10:00AM', true],
    ['', '10:00 AM', false],
  ])('effective %s %s is new: %s', (Effective_Date, Effective_Time, isNew) => {
    expect(isMedicationNew({ Effective_Date, Effective_Time }, reference)).toBe(isNew);
  });

  it('shows an update for three days after the day of the change', () => {
    const changed = (day: string): boolean => isMedicationUpdated(String(whenOf(`12/${day}/2026 11:00 PM`)), reference);
    expect([changed('17'), changed('18'), changed('20'), isMedicationUpdated('', reference)]).toEqual([
      false,
      true,
      true,
      false,
    ]);
  });
});

it('keeps only open doses in the scheduled list, but all of them in pre-pour', () => {
  const rows = () => [{ Res_Med_ID: 1 }, { Res_Med_ID: 1, Is_Not_Given: true }];
  const medications = [{ Res_Med_ID: 1, Medication: 'Metoprolol' }];
  const kept = assignUniqueId(rows(), 'scheduled', medications);
  expect(kept).toHaveLength(1);
  expect(kept[0]).toMatchObject({ Is_Scheduled: true, Medication_Label: 'Metoprolol' });
  expect(kept[0]?.Unique_Id).toMatch(/^Scheduled_1_[a-z0-9]+$/);
  expect(assignUniqueId(rows(), 'scheduled', medications, { isPrePour: true })).toHaveLength(2);
});

it("uses the order's current name and strength for a dose, unless it was already poured", () => {
  const orders = [{ Res_Med_ID: 1, Medication: 'Metoprolol 50 mg' }];
  const planned = [{ Res_Med_ID: 1 }, { Res_Med_ID: 2 }, { Res_Med_ID: 1, Is_Poured: true }].map((dose) => ({
    ...dose,
    Medication: 'Metoprolol 25 mg',
  }));
  const names = assignUniqueId(planned, 'scheduled', orders).map((row) => [
    row.Medication_Label,
    row.Medication_Detail?.Medication,
  ]);
  expect(names).toEqual([
    ['Metoprolol 50 mg', 'Metoprolol 50 mg'],
    ['Metoprolol 25 mg', 'Metoprolol 25 mg'],
    ['Metoprolol 25 mg', 'Metoprolol 25 mg'],
  ]);
});

it("doesn't modify the resident's doses, so that the lists can be rebuilt from them", () => {
  const given = { Res_Med_ID: 1, PRN: true, Given: true, Given_or_Recorded_DT: '2026-12-20T07:00:00.0Z' };
  const doses = [METOPROLOL, given].map((entry) => ({ ...entry }));
  const medications = [{ Res_Med_ID: 1, Medication: 'Metoprolol' }];
  expect(assignUniqueId(doses, 'prn', medications)).toMatchObject([{ PRN: true, Is_Prn: true }]);
  expect(filterRecentPrn(doses, '2026-12-13 08:00:00', medications, undefined)).toMatchObject([
    { Medication_Label: 'Metoprolol', Medication_Detail: { Medication: 'Metoprolol', Given: true } },
  ]);
  expect(doses).toEqual([METOPROLOL, given]);
});

describe('an as-needed medication', () => {
  const hold = (start: string, end = ''): Medication => ({
    Res_Med_ID: 1,
    PRN_Scheduled: true,
    On_Hold_List: `12/18/2026 08:00 AM\t12/19/2026 08:00 AM\tLab\r${start}\t${end}\tSurgery`,
  });
  it('is on hold while one of its holds is in effect', () => {
    const now = '2026-12-20 08:00:00';
    const listed = (medication: Medication, isPrePour = false) =>
      getOnHoldList(now, isPrePour, { Res_Medications: [medication] }).map((entry) => entry.On_Hold_Reason);
    expect(listed(hold('12/19/2026 09:00 AM'))).toEqual(['Surgery']);
    expect(listed(hold('12/20/2026 09:00 AM'))).toEqual([]);
    expect(listed(hold('12/19/2026 09:00 AM', '12/20/2026 07:59 AM'))).toEqual([]);
    expect(listed(hold('12/19/2026 09:00 AM'), true)).toEqual([]);
  });

  const asNeeded = { Res_Med_ID: 1, PRN_Scheduled: true };
  it.each([
    ['on hold', hold('12/19/2026 09:00 AM')],
    ['ended', { ...asNeeded, Prescription_End_Date: '12/19/2026' }],
    ['no longer approved', { ...asNeeded, TV_Waiting_Approval: true }],
    ['now passed by other providers', { ...asNeeded, Is_Passed_Elsewhere: true }],
  ])('that is %s stays in the as-needed list only while a dose is waiting for its result', (_name, order) => {
    const given = {
      Res_Med_ID: 1,
      Given: true,
      WaitingResults: true,
      PRN_Reason_Given: 'Pain',
      Given_or_Recorded_DT: '2026-12-19T12:00:00.0Z',
    };
    const rows = (doses: object[]) => filterPrnList([order], '2026-12-20 08:00:00', doses, undefined);
    expect(rows([given])).toHaveLength(1);
    expect(rows([{ ...given, PRN_Results: 'Effective' }])).toHaveLength(0);
    expect(rows([])).toHaveLength(0);
  });

  it('shows the current order, not the order as of the last dose', () => {
    const order = { ...asNeeded, Medication: 'Acetaminophen 500 mg tablet' };
    const last = { Res_Med_ID: asNeeded.Res_Med_ID, Medication: 'Acetaminophen 325 mg tablet', Given: true };
    const [row] = filterPrnList([order], '2026-12-20 08:00:00', [last], undefined);
    expect([row?.Medication, row?.Medication_Detail?.Medication]).toEqual([order.Medication, order.Medication]);
  });

  it.each([
    ['', '', 1],
    ['00/00/0000', '', 1],
    ['12/20/2026', '', 1],
    ['12/19/2026', '', 0],
    ['12/20/2026', '08:00 AM', 0],
    ['12/20/2026', '08:01 AM', 1],
  ])(
    'that ends on "%s" at "%s" has %i rows in the as-needed list',
    (Prescription_End_Date, Prescription_End_Time, count) => {
      const order = { ...asNeeded, Prescription_End_Date, Prescription_End_Time };
      expect(filterPrnList([order], '2026-12-20 08:00:00', [], undefined)).toHaveLength(count);
    },
  );

  it.each([
    ['12/21/2026', '', 0],
    ['12/20/2026', '', 1],
    ['12/20/2026', '08:01AM', 0],
    ['12/20/2026', '08:00 AM', 1],
    ['00/00/0000', '08:00 AM', 1],
  ])('that begins on "%s" at "%s" has %i rows in the as-needed list', (Effective_Date, Effective_Time, count) => {
    const order = { ...asNeeded, Effective_Date, Effective_Time };
    expect(filterPrnList([order], '2026-12-20 08:00:00', [], undefined)).toHaveLength(count);
  });
});

const RECORDED = { Given: true, Med_Provider_ID: 1 };
const NIGHT_RANGE = { SchStartDT: wallText(at('05:00 AM')), SchEndDT: wallText(at('09:00 AM')) };
it.each<[string, Delivery, time: string, isListed: boolean]>([
  ['a dose of the shift', METOPROLOL, '08:00 AM', true],
  ['a refused dose', { ...METOPROLOL, Given: false, Not_Given_Reason: 'Refused' }, '08:00 AM', true],
  ['a dose that is still open', { ...METOPROLOL, Given: false }, '08:00 AM', false],
  ['an as-needed dose', { ...METOPROLOL, PRN: true }, '08:00 AM', false],
  ['a dose whose time range began before the shift', { ...METOPROLOL, ...NIGHT_RANGE }, '07:40 AM', true],
  ['the next shift’s first dose, given early', dose(1, '03:10 PM', '02:40 PM', '03:40 PM'), '02:50 PM', true],
  ['a dose given in the previous shift', dose(1, '06:20 AM', '05:50 AM', '06:50 AM'), '06:20 AM', false],
  ['a dose whose order has been deleted', { ...METOPROLOL, Res_Med_ID: 9 }, '08:00 AM', true],
  ['a dose given by a colleague', { ...METOPROLOL, Med_Provider_ID: 2 }, '08:00 AM', false],
  ['a dose on hold', { ...METOPROLOL, On_Hold: true }, '08:00 AM', false],
  ['a dose on hold that was in its cup', { ...METOPROLOL, On_Hold: true, Poured_When: 1 }, '08:00 AM', true],
])('the summary of a shift contains only what this provider recorded: %s', (_name, entry, time, isListed) => {
  const recorded = { ...RECORDED, ...entry, Given_or_Recorded_When: whenOf(at(time)) };
  const given = { MedDelivery: [recorded], Res_Medications: [{ Res_Med_ID: 1 }] };
  const listed = getGivenNotGivenMergeList(given, '2026-12-20 06:30:00', '2026-12-20 15:00:00', 1);
  expect(listed).toHaveLength(Number(isListed));
});

it('the summary of a shift shows the name under which a dose was recorded, even if the order has changed since', () => {
  const recorded = { ...METOPROLOL, ...RECORDED, Medication: 'Metoprolol 25 mg' };
  const changed = { Medication: 'Metoprolol 50 mg', Most_Recent_KeyFieldUpdate_When: String(whenOf(DAY)) };
  const given = { MedDelivery: [recorded], Res_Medications: [{ Res_Med_ID: 1, ...changed }] };
  const [row = {}] = getGivenNotGivenMergeList(given, '2026-12-20 06:30:00', '2026-12-20 15:00:00', 1);
  expect(medicationLabel(row, `${DAY} 12:00 PM`)).toBe('Metoprolol 25 mg');
});

it('shows a quarantine until the day after its end, unless there is one without an end', () => {
  const check = (...rows: [string, string][]) =>
    getQuarantineIsolationCheck(
      rows.map(([Quarantine_Start, Quarantine_End]) => ({ Quarantine_Start, Quarantine_End })),
      {},
    );
  expect(check(['12/16/2026', ''], ['12/15/2026', '12/24/2026'])).toMatchObject({
    isQuarantine: true,
    quarantineStDate: '12/16/2026',
    quarantineEndDate: '',
  });
  expect(check(['12/10/2026', '12/19/2026'])).toMatchObject({ isQuarantine: true, quarantineEndDate: '12/19/2026' });
  expect(check(['12/10/2026', '12/18/2026'], ['12/21/2026', ''])).toMatchObject({
    isQuarantine: false,
    isIsolate: false,
  });
});
