import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { CommunityData, MedPassItem, MedPassResident } from '../../emar/types';
import { listedResidents, type ListReference, passTimeText, residentNeeds } from './residentNeeds';
import { defaultSort, nextSort, searchFilterFunction, type SortKey, sortResidentList } from './residentSort';

const COMMUNITY: CommunityData = {
  selectedCommunity: { id: 'MAIN', name: 'Main' },
  selectedCommunitySetting: {},
  prePour: { isPrePourSelected: false, medPassOrPrePour: 'Med Pass' },
  session: { sessionID: null },
};
const POURING: CommunityData = { ...COMMUNITY, prePour: { isPrePourSelected: true, medPassOrPrePour: 'Pre Pour' } };
const reference = (communityData = COMMUNITY): ListReference => ({ communityData, timeCodes: [] });

const doseAt = (time: string, more: MedPassItem = {}): MedPassItem => {
  const start = `2026-12-20T${time}:00.000Z`;
  return { SchStartDT: start, SchEndDT: start, Date_Time_Sort: Number(time.replace(':', '')), ...more };
};
const POURED = { Is_Poured: true };

function resident(Sort_Name: string, more: Partial<MedPassResident> = {}): MedPassResident {
  const lists = { scheduleMedications: [], missedMedications: [], heldMedications: [], futureMedications: [] };
  const open = { ...lists, holdMedications: [], resultDueMedications: [], ...more };
  const hasMedications = Object.entries(open).some(
    ([name, list]) => Array.isArray(list) && list.length > 0 && name.endsWith('Medications') && !name.startsWith('fut'),
  );
  return {
    Res_Number: 1,
    Sort_Name,
    SortBy: open.scheduleMedications[0]?.Date_Time_Sort ?? '',
    resultDue: open.resultDueMedications[0]?.blackCnt ?? 0,
    hasMedications,
    hasMedicationsWithFutureDue: hasMedications || open.futureMedications.length > 0,
    ...open,
  };
}

const onLeave = (From_Date: string, more = {}): Partial<MedPassResident> => ({
  Res_Leave_of_Absence: [
    { From_Date, To_Date: '', Start_Date_Time: '2026-12-19T09:00:00.000Z', End_Date_Time: null, ...more },
  ] as unknown as NonNullable<MedPassResident['Res_Leave_of_Absence']>,
});

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(new Date('2026-12-20T08:00:00'));
});
afterEach(() => {
  vi.useRealTimers();
});

it.each<[SortKey, string, string]>([
  ['Name', 'Adams Baker Cole', 'Cole Baker Adams'],
  // Units are sorted as text: 10, 12, 9.
  ['Unit', 'Baker Cole Adams', 'Adams Cole Baker'],
  ['Next_Due', 'Cole Baker Adams', 'Adams Baker Cole'],
  ['Result_Due', 'Adams Cole Baker', 'Baker Cole Adams'],
])('tapping %s sorts the list, and tapping it again reverses the order', (key, first, second) => {
  const residents = [
    resident('Baker', { Unit_Number: '10', scheduleMedications: [doseAt('09:00')] }),
    resident('Adams', { Unit_Number: '9', resultDueMedications: [{ Res_Number: 1, blackCnt: 2, redCnt: 0 }] }),
    resident('Cole', { Unit_Number: '12', scheduleMedications: [doseAt('08:00')] }),
  ];
  const names = (sort = defaultSort(key)) =>
    sortResidentList(residents, sort)
      .map(({ Sort_Name }) => Sort_Name)
      .join(' ');
  const other = defaultSort(key === 'Unit' ? 'Name' : 'Unit');
  expect([names(nextSort(other, key)), names(nextSort(nextSort(other, key), key))]).toEqual([first, second]);
});

it('the search is case-insensitive and finds parts of unit numbers', () => {
  const residents = [resident('Adams, Ruth', { Unit_Number: '3' }), resident('Cole', { Unit_Number: '12R' })];
  const found = (text: string) => searchFilterFunction(residents, text).map(({ Sort_Name }) => Sort_Name);
  expect([found('r'), found('ADA'), found('2r'), found('x'), found('')]).toEqual([
    ['Adams, Ruth', 'Cole'],
    ['Adams, Ruth'],
    ['Cole'],
    [],
    ['Adams, Ruth', 'Cole'],
  ]);
});

it.each<[string, Partial<MedPassResident>, CommunityData, now: boolean, withFuture: boolean]>([
  ['due', { scheduleMedications: [doseAt('08:00')] }, COMMUNITY, true, true],
  ['due later', { futureMedications: [doseAt('12:00')] }, COMMUNITY, false, true],
  ['on hold', { holdMedications: [doseAt('08:00')] }, COMMUNITY, false, false],
  ['on hold during a leave', { holdMedications: [doseAt('08:00')], ...onLeave('12/19/2026') }, COMMUNITY, true, true],
  [
    'due, but self-administered',
    { scheduleMedications: [doseAt('08:00')], Self_Administer_Meds: true },
    COMMUNITY,
    false,
    false,
  ],
  ['poured', { scheduleMedications: [doseAt('08:00', POURED)] }, POURING, false, true],
  ['missed and not poured yet', { missedMedications: [doseAt('07:00')] }, POURING, true, true],
])('decides whether to list a resident whose dose is %s', (_state, fields, community, now, withFuture) => {
  const isListed = (isFutureDue: boolean) =>
    listedResidents([resident('A', fields)], { isActiveResident: false, isFutureDue }, community).listed.length > 0;
  expect([isListed(false), isListed(true)]).toEqual([now, withFuture]);
});

it('shows when doses are due, how many, and what to measure', () => {
  const doses = [
    doseAt('09:00', { Pass_Time_Desc: '09:00 AM' }),
    doseAt('08:00', { Pass_Time_Desc: '08:00 AM', Record_Pulse: true }),
    doseAt('08:00', { Pass_Time_Desc: '08:00 AM', Record_Blood_Pressure: true, Record_Other: 'null' }),
    doseAt('08:00', { Pass_Time_Desc: '08:00 AM', Record_Pulse: true, Record_Other: 'Mood' }),
  ] as MedPassItem[];
  expect(passTimeText(doses, reference())).toBe('8:00 AM (3) (BP, Mood, P), 9:00 AM');
  const military = { ...COMMUNITY, selectedCommunitySetting: { Time_Use_Military_Format: 'true' } };
  expect(passTimeText(doses.slice(0, 1), reference(military))).toBe('0900');
});

it('shows a leave of absence instead of doses, and no urgency', () => {
  const open = { scheduleMedications: [doseAt('08:00')], missedMedications: [doseAt('07:00')] };
  const away = (leave: Partial<MedPassResident>) =>
    residentNeeds(resident('A', { ...open, ...leave }), reference(), true);
  const until = { To_Date: '12/22/2026', End_Date_Time: '2026-12-22T09:00:00.000Z' };
  expect(away(onLeave('12/19/2026', until))).toMatchObject({
    leave: 'LOA 12/19/26 to 12/22/26',
    due: '',
    missed: 0,
    urgency: 'none',
  });
  expect(away({})).toMatchObject({ leave: '', missed: 1, urgency: 'due' });
  expect(residentNeeds(resident('A', { missedMedications: [doseAt('07:00')] }), reference(), true).urgency).toBe(
    'missed',
  );
});

it('in pre-pour, counts only doses that still have to be poured', () => {
  const open = {
    scheduleMedications: [doseAt('08:00', POURED)],
    missedMedications: [doseAt('07:00'), POURED],
    heldMedications: [POURED, { ...POURED, isLastActionheld: true }],
  };
  expect(residentNeeds(resident('A', open), reference(POURING), true)).toMatchObject({
    due: '',
    missed: 1,
    held: 1,
    urgency: 'missed',
  });
});
