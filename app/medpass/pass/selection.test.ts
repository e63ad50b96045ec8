import { describe, expect, it } from 'vitest';

import type { CommunitySettings, MedPassItem } from '../../emar/types';
import { whenOf } from '../../shell/wallClock';
import type { Selection, SelectionQuestion } from '../types';
import {
  answerNo,
  answerYes,
  askAboutPoured,
  forgetYes,
  isAllSelected,
  type PassRules,
  preselectPoured,
  tapAll,
  tapRow,
} from './selection';

const NOW = '03/05/2026 09:30:00 AM';
const COUNTED = { NarcoticCount_Include: true };
const BY_READING = { ...COUNTED, RecordItems_MoreInfo: '{"Pulse (P)":[]}' };
const READING_ALONE = { RecordItems_MoreInfo: '{"Pulse (P)":[]}' };

const row = (Unique_Id: string, more: MedPassItem): MedPassItem => ({ Unique_Id, ...more });
const due = (id: string, more: MedPassItem = {}) => row(id, { Is_Scheduled: true, ...more });
const missed = (id: string, more: MedPassItem = {}) =>
  row(id, { Is_Missed_Held: true, Is_Missed: true, Scheduled_Latest_When: whenOf('03/05/2026 09:00:00 AM'), ...more });
const held = (id: string, more: MedPassItem = {}) =>
  missed(id, { Is_Missed: false, Is_Held: true, Not_Given_Reason: 'Away', ...more });

function rules(settings: CommunitySettings = {}, more: Partial<PassRules> & { changed?: string } = {}): PassRules {
  const { changed, ...rest } = more;
  const time = { communityDT: NOW, isTimeChanged: changed !== undefined, changedDateTime: changed ?? '' };
  return { settings: { NarcoticCount_Enable: true, ...settings }, isPrePour: false, time, ...rest };
}

const none: Selection = new Map();
const chosen = (...ids: string[]): Selection => new Map(ids.map((id) => [id, { isScanned: false }]));
const ids = (selection: Selection) => [...selection.keys()];

/** The kinds of question until all are answered with "Yes" or "Ok", and what is selected then. */
function answered(step: { selection: Selection; question?: SelectionQuestion }) {
  const asked: string[] = [];
  let { selection } = step;
  for (let question = step.question; question; question = question.next) {
    asked.push(question.direction ? `${question.kind} ${question.direction}` : question.kind);
    selection = answerYes(selection, question);
  }
  return { asked, selected: ids(selection) };
}

const HELD_ALLOWED = { EMAR_AllowDeliveryOfHeldMeds: true };
const POUR_ALL = { EMAR_HeldMed_AllowPrepour: true, EMAR_MissedMed_AllowPrepour: true };
const POUR_HELD = rules({ EMAR_HeldMed_AllowPrepour: true }, { isPrePour: true });
const POUR_MISSED = rules({ EMAR_MissedMed_AllowPrepour: true }, { isPrePour: true });
const refused = { isLastActionheld: true, Medication_Detail: COUNTED };

describe('a tap on a dose', () => {
  it.each<[string, MedPassItem, PassRules, string[], string[]]>([
    ['due', due('A'), rules(), [], ['A']],
    ['missed', missed('A'), rules(), [], ['A']],
    ['held, where that is not allowed', held('A'), rules(), ['heldNotAllowed'], []],
    ['held', held('A'), rules(HELD_ALLOWED), [], ['A']],
    ['refused and counted', held('A', refused), rules(HELD_ALLOWED), ['changeToGiven'], ['A']],
    [
      'missed, at an earlier time',
      missed('A'),
      rules({}, { changed: '03/05/2026 08:30 AM' }),
      ['outsideWindow early'],
      ['A'],
    ],
    [
      'refused and counted, at another time',
      held('A', refused),
      rules(HELD_ALLOWED, { changed: '03/05/2026 09:10 AM' }),
      ['outsideWindow late', 'changeToGiven'],
      ['A'],
    ],
    [
      'poured after the time of administration',
      missed('A', { Is_Poured: true, Poured_When: whenOf(NOW) }),
      rules({}, { changed: '03/05/2026 09:10 AM' }),
      ['priorTime'],
      [],
    ],
    [
      'to pour, decided by a reading',
      due('A', { Medication_Detail: BY_READING }),
      rules({}, { isPrePour: true }),
      ['cannotPour'],
      [],
    ],
    [
      'to pour, a reading without a count',
      due('A', { Medication_Detail: READING_ALONE }),
      rules({}, { isPrePour: true }),
      [],
      ['A'],
    ],
    ['to pour, missed where that is not allowed', missed('A'), rules({}, { isPrePour: true }), [], []],
  ])('%s', (_name, dose, rule, asked, selected) => {
    const step = tapRow(none, dose, rule);
    expect(answered(step)).toEqual({ asked, selected });
    if (asked.length > 0) expect(ids(step.selection)).toEqual([]);
    expect(ids(tapRow(chosen('A', 'B'), dose, rule).selection)).toEqual(['B']);
  });
});

describe('the box over a list', () => {
  const given = { isRecentReflection: true, Given: true };
  it.each<[string, MedPassItem[], PassRules, string[], string[], string[]]>([
    ['every due dose', [due('A'), due('B')], rules(), ['A', 'B'], [], ['A', 'B']],
    ['leaves out what was just given', [due('A', given), due('B')], rules(), ['B'], [], ['B']],
    ['leaves held doses where they are not allowed', [missed('A'), held('B')], rules(), ['A'], [], ['A']],
    ['only held doses', [held('A'), held('B')], rules(), [], ['heldNotAllowed'], []],
    ['only held doses, to pour missed ones', [held('A')], POUR_MISSED, [], ['heldNotAllowed'], []],
    [
      'asks once about all doses at another time',
      [missed('A'), missed('B', { Scheduled_Latest_When: whenOf(NOW) }), held('C', refused)],
      rules(HELD_ALLOWED, { changed: '03/05/2026 09:10 AM' }),
      [],
      ['outsideWindow early/late', 'changeToGiven'],
      ['A', 'B', 'C'],
    ],
    [
      'stops at a dose that was poured later',
      [missed('A'), missed('B', { Is_Poured: true, Poured_When: whenOf(NOW) }), missed('C')],
      rules({}, { changed: '03/05/2026 09:10 AM' }),
      [],
      ['priorTime', 'outsideWindow late'],
      ['A', 'C'],
    ],
    [
      'pours what needs no reading',
      [missed('A', { Medication_Detail: BY_READING }), missed('B'), held('C', refused)],
      rules(POUR_ALL, { isPrePour: true }),
      ['B'],
      ['cannotPour', 'changeToGiven'],
      ['B', 'C'],
    ],
    ['pours held doses that are not given here', [held('A')], POUR_HELD, ['A'], [], ['A']],
    ['pours held doses alone', [missed('A'), held('B')], POUR_HELD, ['B'], [], ['B']],
    ['pours missed doses alone', [missed('A'), held('B')], POUR_MISSED, ['A'], [], ['A']],
  ])('%s', (_name, rows, rule, atOnce, asked, afterwards) => {
    const step = tapAll(none, rows, rule);
    expect(ids(step.selection)).toEqual(atOnce);
    expect(answered(step)).toEqual({ asked, selected: afterwards });
  });

  it('is ticked when nothing open is left out, and clears the list then', () => {
    const rows = [due('A', given), due('B')];
    expect([isAllSelected(none, rows), isAllSelected(chosen('B'), rows)]).toEqual([false, true]);
    expect(isAllSelected(none, [due('A', given)])).toBe(false);
    expect(ids(tapAll(chosen('A', 'B', 'X'), rows, rules()).selection)).toEqual(['X']);
  });
});

it('doses that were poured ahead are selected when the pass opens', () => {
  const lists = {
    scheduledMedsArray: [due('A', { Is_Poured: true }), due('B', { Is_Poured: true, Is_Attempted: true }), due('C')],
    missedHeldList: [missed('D', { Is_Poured: true }), held('E', { Is_Poured: true, Is_Not_Given: true })],
    PRNList: [],
  };
  expect(ids(preselectPoured(lists, false))).toEqual(['D', 'A']);
  expect(ids(preselectPoured(lists, true))).toEqual([]);
});

it.each<[string, MedPassItem[], string[]]>([
  ['in the list in sight', [due('A'), due('X')], []],
  ['in another list, which is asked about', [due('X')], ['pouredToo']],
])('a dose is selected, and a poured one %s', (_name, shown, asked) => {
  const selection: Selection = new Map([['A', { isScanned: false, isPreselected: true }], ...chosen('X')]);
  const step = askAboutPoured({ selection }, shown);
  // What is typed for it stays as long as it is selected.
  expect(ids(step.selection)).toEqual(['A', 'X']);
  expect(answered(step)).toEqual({ asked, selected: ['A', 'X'] });
  if (step.question) expect(answerNo(step.selection, step.question)).toEqual({ selection: chosen('X') });
});

it('"Yes" to a pressed action is for that press: the next one asks again, from whichever list', () => {
  const poured: Selection = new Map(['A', 'M'].map((id) => [id, { isScanned: false, isPreselected: true }]));
  const selection = answerYes(poured, { kind: 'pouredToo', ids: ['M'], action: 'Given' });
  expect(askAboutPoured({ selection }, []).question?.ids).toEqual(['A', 'M']);
});

it('"Yes" beside a ticked dose goes with its tick', () => {
  const ticked: Selection = new Map([['A', { isScanned: false, isPreselected: true }], ...chosen('X')]);
  const selection = answerYes(ticked, { kind: 'pouredToo', ids: ['A'] });
  expect(askAboutPoured({ selection }, []).question).toBeUndefined();
  const unticked = forgetYes(tapRow(selection, due('X'), rules()));
  expect(askAboutPoured(unticked, []).question?.ids).toEqual(['A']);
  expect(askAboutPoured(tapRow(unticked.selection, due('X'), rules()), []).question?.ids).toEqual(['A']);
});

it('"No" to a poured dose answers nothing else', () => {
  const selection: Selection = new Map([['A', { isScanned: false, isPreselected: true }]]);
  const rows = [missed('M'), held('R', refused)];
  const step = askAboutPoured(tapAll(selection, rows, rules(HELD_ALLOWED)), rows);
  expect(answered(step)).toEqual({ asked: ['pouredToo', 'changeToGiven'], selected: ['A', 'M', 'R'] });
  const next = step.question && answerNo(step.selection, step.question);
  expect(next && answered(next)).toEqual({ asked: ['changeToGiven'], selected: ['M', 'R'] });
});
