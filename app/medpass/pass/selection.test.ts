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
  isBeforePouring,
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
  missed(id, { Is_Missed: false, Is_Held: true, Is_Not_Given: true, Not_Given_Reason: 'Away', ...more });

function rules(settings: CommunitySettings = {}, more: Partial<PassRules> & { changed?: string } = {}): PassRules {
  const { changed, ...rest } = more;
  const time = { communityDT: NOW, isTimeChanged: changed !== undefined, changedDateTime: changed ?? '' };
  return { settings: { NarcoticCount_Enable: true, ...settings }, isPrePour: false, time, ...rest };
}

const none: Selection = new Map();
const chosen = (...ids: string[]): Selection => new Map(ids.map((id) => [id, { isScanned: false }]));
const ids = (selection: Selection) => [...selection.keys()];

/** Answers every question with "Yes" or "Ok". Returns the kinds of the questions and the final selection. */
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
    ['stopped after it was poured', due('A', { Is_Stopped: true }), rules(), [], ['A']],
    ['a controlled drug that depends on a reading', due('A', { Medication_Detail: BY_READING }), rules(), [], ['A']],
    ['missed', missed('A'), rules(), [], ['A']],
    ['held, in a community that does not allow selecting it', held('A'), rules(), ['heldNotAllowed'], []],
    ['held', held('A'), rules(HELD_ALLOWED), [], ['A']],
    ['a refused controlled drug', held('A', refused), rules(HELD_ALLOWED), ['changeToGiven'], ['A']],
    ['a refused controlled drug, given since', held('A', { ...refused, Given: true }), rules(HELD_ALLOWED), [], ['A']],
    [
      'missed, at an earlier time',
      missed('A'),
      rules({}, { changed: '03/05/2026 08:30 AM' }),
      ['outsideWindow early'],
      ['A'],
    ],
    [
      'a refused controlled drug, at another time',
      held('A', refused),
      rules(HELD_ALLOWED, { changed: '03/05/2026 09:10 AM' }),
      ['outsideWindow late', 'changeToGiven'],
      ['A'],
    ],
    [
      'poured after the administration time',
      missed('A', { Is_Poured: true, Poured_When: whenOf(NOW) }),
      rules({}, { changed: '03/05/2026 09:10 AM' }),
      ['priorTime'],
      [],
    ],
    [
      'in pre-pour, a controlled drug that depends on a reading',
      due('A', { Medication_Detail: BY_READING }),
      rules({}, { isPrePour: true }),
      ['cannotPour'],
      [],
    ],
    [
      'in pre-pour, another drug that depends on a reading',
      due('A', { Medication_Detail: READING_ALONE }),
      rules({}, { isPrePour: true }),
      [],
      ['A'],
    ],
    [
      'in pre-pour, stopped after it was poured',
      due('A', { Is_Stopped: true }),
      rules({}, { isPrePour: true }),
      [],
      [],
    ],
    ['in pre-pour, missed, if the community does not allow it', missed('A'), rules({}, { isPrePour: true }), [], []],
  ])('%s', (_name, dose, rule, asked, selected) => {
    const step = tapRow(none, dose, rule);
    expect(answered(step)).toEqual({ asked, selected });
    if (asked.length > 0) expect(ids(step.selection)).toEqual([]);
    expect(isBeforePouring([dose], rule)).toBe(asked.includes('priorTime'));
    expect(ids(tapRow(chosen('A', 'B'), dose, rule).selection)).toEqual(['B']);
  });
});

describe('"Select all"', () => {
  const given = { isRecentReflection: true, Given: true };
  it.each<[string, MedPassItem[], PassRules, string[], string[], string[]]>([
    ['selects every due dose', [due('A'), due('B')], rules(), ['A', 'B'], [], ['A', 'B']],
    ['leaves out doses that were just given', [due('A', given), due('B')], rules(), ['B'], [], ['B']],
    ['leaves out due doses that were stopped', [due('A', { Is_Stopped: true }), due('B')], rules(), ['B'], [], ['B']],
    [
      'leaves out a due controlled drug in pre-pour if it depends on a reading',
      [due('A', { Medication_Detail: BY_READING }), due('B')],
      rules({}, { isPrePour: true }),
      ['B'],
      ['cannotPour'],
      ['B'],
    ],
    ['leaves out held doses if they are not allowed', [missed('A'), held('B')], rules(), ['A'], [], ['A']],
    ['explains why it selects nothing if all are held', [held('A'), held('B')], rules(), [], ['heldNotAllowed'], []],
    [
      'explains in pre-pour why it selects nothing if all are held',
      [held('A')],
      POUR_MISSED,
      [],
      ['heldNotAllowed'],
      [],
    ],
    [
      'asks only once about all doses outside their time window',
      [missed('A'), missed('B', { Scheduled_Latest_When: whenOf(NOW) }), held('C', refused)],
      rules(HELD_ALLOWED, { changed: '03/05/2026 09:10 AM' }),
      [],
      ['outsideWindow early/late', 'changeToGiven'],
      ['A', 'B', 'C'],
    ],
    [
      'leaves out a dose that was poured after the administration time',
      [missed('A'), missed('B', { Is_Poured: true, Poured_When: whenOf(NOW) }), missed('C')],
      rules({}, { changed: '03/05/2026 09:10 AM' }),
      [],
      ['priorTime', 'outsideWindow late'],
      ['A', 'C'],
    ],
    [
      'leaves out a dose that cannot be poured in advance',
      [missed('A', { Medication_Detail: BY_READING }), missed('B'), held('C', refused)],
      rules(POUR_ALL, { isPrePour: true }),
      ['B'],
      ['cannotPour', 'changeToGiven'],
      ['B', 'C'],
    ],
    ['selects held doses in pre-pour, even if they cannot be given', [held('A')], POUR_HELD, ['A'], [], ['A']],
    ['selects only held doses if only those can be poured', [missed('A'), held('B')], POUR_HELD, ['B'], [], ['B']],
    ['selects only missed doses if only those can be poured', [missed('A'), held('B')], POUR_MISSED, ['A'], [], ['A']],
  ])('%s', (_name, rows, rule, immediately, asked, afterwards) => {
    const step = tapAll(none, rows, rule);
    expect(ids(step.selection)).toEqual(immediately);
    expect(answered(step)).toEqual({ asked, selected: afterwards });
  });

  it('is checked once every open dose is selected, and then deselects them all', () => {
    const rows = [due('A', given), due('B'), due('C')];
    const selections = [none, chosen('B'), chosen('B', 'C')];
    expect(selections.map((selection) => isAllSelected(selection, rows))).toEqual([false, false, true]);
    expect(isAllSelected(none, [due('A', given)])).toBe(false);
    expect(ids(tapAll(chosen('A', 'B', 'C', 'X'), rows, rules()).selection)).toEqual(['X']);
  });
});

it('doses poured in advance are preselected when the resident is opened, unless they were attempted or stopped', () => {
  const attempt = { Is_Attempted: true, Attempts_Log: '2026-03-05 08:10:00\tE3\r2026-03-05 08:30:00\tE1\r' };
  const before = { Is_Poured: true, Poured_When: whenOf('2026-03-05 08:20:00'), ...attempt };
  const since = { ...before, Poured_When: whenOf('2026-03-05 08:40:00') };
  const stopped = { Is_Poured: true, Is_Stopped: true };
  const lists = {
    scheduledMedsArray: [due('A', { Is_Poured: true }), due('B', before), due('C'), due('D', since), due('I', stopped)],
    missedHeldList: [
      missed('E', { Is_Poured: true }),
      held('F', { Is_Poured: true, Is_Not_Given: true }),
      missed('G', before),
      missed('H', since),
      missed('J', stopped),
    ],
    PRNList: [],
  };
  const selection = preselectPoured(lists, false);
  expect(ids(selection)).toEqual(['E', 'H', 'A', 'D']);
  // On a page that doesn't show them, the caregiver is asked about all of them.
  expect(askAboutPoured({ selection }, []).question?.ids).toEqual(['E', 'H', 'A', 'D']);
  expect(ids(preselectPoured(lists, true))).toEqual([]);
});

it.each<[string, MedPassItem[], string[]]>([
  ['in the same list is included without a question', [due('A'), due('X')], []],
  ['in another list raises a question', [due('X')], ['pouredToo']],
  [
    'in the same list raises a question if the selected one was stopped in its cup',
    [due('A'), due('X', { Is_Stopped: true })],
    ['pouredToo'],
  ],
])('when the caregiver selects a dose, a preselected one %s', (_name, shown, asked) => {
  const selection: Selection = new Map([['A', { isScanned: false, isPreselected: true }], ...chosen('X')]);
  const step = askAboutPoured({ selection }, shown);
  // Both stay selected, so that nothing typed for them is lost.
  expect(ids(step.selection)).toEqual(['A', 'X']);
  expect(answered(step)).toEqual({ asked, selected: ['A', 'X'] });
  if (step.question) expect(answerNo(step.selection, step.question)).toEqual({ selection: chosen('X') });
});

it('"Yes" after pressing an action applies to that press only, and the next press asks again', () => {
  const poured: Selection = new Map(['A', 'M'].map((id) => [id, { isScanned: false, isPreselected: true }]));
  const selection = answerYes(poured, { kind: 'pouredToo', ids: ['M'], action: 'Given' });
  expect(askAboutPoured({ selection }, []).question?.ids).toEqual(['A', 'M']);
});

it('"Yes" about poured doses is reset once no other dose is selected', () => {
  const ticked: Selection = new Map([['A', { isScanned: false, isPreselected: true }], ...chosen('X')]);
  const selection = answerYes(ticked, { kind: 'pouredToo', ids: ['A'] });
  expect(askAboutPoured(forgetYes({ selection }), []).question).toBeUndefined();
  const unticked = forgetYes(tapRow(selection, due('X'), rules()));
  expect(askAboutPoured(unticked, []).question?.ids).toEqual(['A']);
  expect(askAboutPoured(tapRow(unticked.selection, due('X'), rules()), []).question?.ids).toEqual(['A']);
});

it('after "No" to the poured doses, the remaining questions are still asked', () => {
  const selection: Selection = new Map([['A', { isScanned: false, isPreselected: true }]]);
  const rows = [missed('M'), held('R', refused)];
  const step = askAboutPoured(tapAll(selection, rows, rules(HELD_ALLOWED)), rows);
  expect(answered(step)).toEqual({ asked: ['pouredToo', 'changeToGiven'], selected: ['A', 'M', 'R'] });
  const next = step.question && answerNo(step.selection, step.question);
  expect(next && answered(next)).toEqual({ asked: ['changeToGiven'], selected: ['M', 'R'] });
});
