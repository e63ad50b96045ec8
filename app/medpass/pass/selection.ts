import { getNarcoticEnableArray } from '../../emar/counts/countedDrugs';
import { isReadyInCup } from '../../emar/lists/rowTexts';
import { type TimeCheck, validateTime } from '../../emar/lists/timeChecks';
import { type CommunitySettings, isOn, type MedicationListName, type MedPassItem } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import type { PassTime } from '../../recording/types';
import { TimingMsg } from '../../shell/texts/medPassTexts';
import type { AllCounts, PassLists, Selection, SelectionQuestion, SelectionStep } from '../types';

/** Everything that determines whether a dose can be selected. */
export interface PassRules {
  settings: CommunitySettings;
  isPrePour: boolean;
  time: PassTime;
}

type Lists = Pick<PassLists, MedicationListName>;

const idOf = (row: MedPassItem): string => row.Unique_Id ?? '';
const isHeld = (row: MedPassItem): boolean => Boolean(row.Not_Given_Reason);

/** Whether a dose can't be poured in advance, because it is a controlled drug and its amount depends on a reading. */
export function cannotBePoured(row: MedPassItem, settings: CommunitySettings): boolean {
  return getNarcoticEnableArray(settings, row) && medHaveSpecialCondition(row.Medication_Detail);
}

/**
 * Whether to ask before selecting a dose, because its record would change from refused to given. Only applies to
 * controlled drugs that haven't been given since.
 */
function asksForChange(row: MedPassItem, settings: CommunitySettings): boolean {
  return row.isLastActionheld === true && !row.Given && getNarcoticEnableArray(settings, row);
}

/** Whether the community's settings allow selecting a missed or held dose. */
export function isAllowed(row: MedPassItem, { settings, isPrePour }: Omit<PassRules, 'time'>): boolean {
  if (isPrePour) return isOn(isHeld(row) ? settings.EMAR_HeldMed_AllowPrepour : settings.EMAR_MissedMed_AllowPrepour);
  return !isHeld(row) || isOn(settings.EMAR_AllowDeliveryOfHeldMeds);
}

const isPrior = (check: TimeCheck): boolean => check.message === TimingMsg.PRIOR_TIME;
const directionOf = (check: TimeCheck): 'early' | 'late' => (check.message.includes('early') ? 'early' : 'late');

function withRows(selection: Selection, ids: readonly string[], isScanned = false): Selection {
  return new Map([...selection, ...ids.map((id) => [id, { isScanned }] as const)]);
}

function withoutRows(selection: Selection, rows: readonly MedPassItem[]): Selection {
  const ids = new Set(rows.map(idOf));
  return new Map([...selection].filter(([id]) => !ids.has(id)));
}

/**
 * Applies the answer "Yes", which selects the doses in question. If the question was raised by an action, the selection
 * doesn't change, and only that action continues.
 */
export function answerYes(selection: Selection, { kind, ids, action }: SelectionQuestion): Selection {
  if (action) return selection;
  if (kind !== 'pouredToo') return withRows(selection, ids);
  const confirmed = { isScanned: false, isPreselected: true, isIncluded: true };
  return new Map([...selection, ...ids.map((id) => [id, confirmed] as const)]);
}

function questionOfMissedHeld(row: MedPassItem, rules: PassRules): SelectionQuestion | undefined {
  const ids = [idOf(row)];
  const change: SelectionQuestion | undefined = asksForChange(row, rules.settings)
    ? { kind: 'changeToGiven', ids }
    : undefined;
  // Ask about early or late doses only if the administration time was changed.
  const check = rules.time.isTimeChanged ? validateTime([row], rules.time, rules.isPrePour) : undefined;
  if (!check?.isShow) return change;
  if (isPrior(check)) return { kind: 'priorTime', ids: [] };
  const direction = directionOf(check);
  return change
    ? { kind: 'outsideWindow', direction, ids: [], next: change }
    : { kind: 'outsideWindow', direction, ids };
}

/** Whether any of the doses was poured after the selected administration time. */
export function isBeforePouring(rows: readonly MedPassItem[], { time, isPrePour }: PassRules): boolean {
  return rows.some((row) => isPrior(validateTime([row], time, isPrePour)));
}

/** Handles a tap on a dose: selects it, deselects it, or asks a question first. */
export function tapRow(selection: Selection, row: MedPassItem, rules: PassRules): SelectionStep {
  if (selection.has(idOf(row))) return { selection: withoutRows(selection, [row]) };
  if (row.Is_Missed_Held && !isAllowed(row, rules)) {
    return { selection, ...(!rules.isPrePour && { question: { kind: 'heldNotAllowed', ids: [] } }) };
  }
  // A stopped dose must be taken out of its cup, not poured again.
  if (rules.isPrePour && row.Is_Stopped) return { selection };
  if (rules.isPrePour && cannotBePoured(row, rules.settings)) {
    return { selection, question: { kind: 'cannotPour', ids: [] } };
  }
  const question = row.Is_Missed_Held ? questionOfMissedHeld(row, rules) : undefined;
  return question ? { selection, question } : { selection: withRows(selection, [idOf(row)]) };
}

/** Whether the dose hasn't been given or refused since the resident was opened. If it has, it can only be corrected. */
export function isUnrecorded(row: MedPassItem): boolean {
  return !(row.isRecentReflection && (row.Given || row.Is_Not_Given));
}

/** Whether "Select all" selects the dose. One that was stopped after it was poured must be selected individually. */
const isOneOfAll = (row: MedPassItem): boolean => isUnrecorded(row) && !row.Is_Stopped;

/** Whether the "Select all" checkbox is checked. */
export function isAllSelected(selection: Selection, rows: readonly MedPassItem[]): boolean {
  const open = rows.filter(isOneOfAll);
  return open.length > 0 && open.every((row) => selection.has(idOf(row)));
}

/** Selects all missed and held doses that can be selected now, or asks first. */
function allMissedHeld(selection: Selection, rows: readonly MedPassItem[], rules: PassRules): SelectionStep {
  const cleared = withoutRows(selection, rows);
  const allowed = rows.filter((row) => isAllowed(row, rules));
  if (allowed.length === 0 && rows.every(isHeld)) {
    return { selection: cleared, question: { kind: 'heldNotAllowed', ids: [] } };
  }
  const pourable = allowed.filter((row) => !rules.isPrePour || !cannotBePoured(row, rules.settings));
  const open = pourable.filter((row) => !isBeforePouring([row], rules));
  const refused = open.filter((row) => asksForChange(row, rules.settings)).map(idOf);
  const ids = open.map(idOf).filter((id) => !refused.includes(id));
  const change: SelectionQuestion | undefined =
    refused.length > 0 ? { kind: 'changeToGiven', ids: refused } : undefined;
  const next = change && { next: change };

  if (rules.isPrePour || !rules.time.isTimeChanged) {
    const question = pourable.length < allowed.length ? { kind: 'cannotPour' as const, ids: [], ...next } : change;
    return { selection: withRows(cleared, ids), ...(question && { question }) };
  }
  // If the administration time was changed, every dose is early or late, so ask before selecting any more of them. The
  // first dose that was poured after that time ends the check.
  const end = allowed.findIndex((row) => !open.includes(row));
  const checked = end === -1 ? allowed : allowed.slice(0, end + 1);
  const directions = checked.map((row) => directionOf(validateTime([row], rules.time, false)));
  const isMixed = directions.includes('early') && directions.includes('late');
  const direction = isMixed ? 'early/late' : (directions[0] ?? 'late');
  const outside: SelectionQuestion = { kind: 'outsideWindow', direction, ids, ...next };
  const kept = checked.filter((row) => open.includes(row) && selection.has(idOf(row))).map(idOf);
  const step = { selection: withRows(cleared, kept) };
  if (end === -1) return { ...step, question: outside };
  const missed = rows.filter((row) => !isHeld(row));
  const isAllPoured = missed.length > 0 && missed.every((row) => row.Is_Poured);
  return { ...step, question: { kind: 'priorTime', ids: [], ...(!isAllPoured && { next: outside }) } };
}

/** Handles a tap on "Select all": selects every dose that can be selected, or deselects all if they already are. */
export function tapAll(selection: Selection, listed: readonly MedPassItem[], rules: PassRules): SelectionStep {
  if (isAllSelected(selection, listed)) return { selection: withoutRows(selection, listed) };
  const rows = listed.filter(isOneOfAll);
  if (rows.length === 0) return { selection };
  if (rows[0]?.Is_Missed_Held) return allMissedHeld(selection, rows, rules);
  const refused = rules.isPrePour ? rows.filter((row) => cannotBePoured(row, rules.settings)) : [];
  const ids = rows.filter((row) => !refused.includes(row)).map(idOf);
  return {
    selection: withRows(withoutRows(selection, rows), ids),
    ...(refused.length > 0 && { question: { kind: 'cannotPour', ids: [] } }),
  };
}

/** Adds the doses matched by the scanner to the selection. */
export function takeScanned(selection: Selection, ids: readonly string[]): Selection {
  return withRows(selection, ids, true);
}

/**
 * Preselects the doses that were poured in advance, because the caregiver is there to give them. Leaves out those that
 * were stopped since.
 */
export function preselectPoured({ scheduledMedsArray, missedHeldList }: Lists, isPrePour: boolean): Selection {
  if (isPrePour) return new Map();
  const poured = [
    ...missedHeldList.filter((row) => isReadyInCup(row) && !row.Is_Not_Given),
    ...scheduledMedsArray.filter(isReadyInCup),
  ].filter((row) => !row.Is_Stopped);
  return new Map(poured.map((row) => [idOf(row), { isScanned: false, isPreselected: true }]));
}

/**
 * Adds a question if preselected doses are in a list that isn't on screen. Otherwise nobody would notice them. Also asks
 * about those on screen if a stopped dose is selected: it will be refused, and they would be refused with it.
 */
export function askAboutPoured(step: SelectionStep, shown: readonly MedPassItem[]): SelectionStep {
  const isRefusing = shown.some((row) => row.Is_Stopped && step.selection.has(idOf(row)));
  const inSight = new Set(isRefusing ? [] : shown.map(idOf));
  const poured = [...step.selection].filter(
    ([id, { isPreselected, isIncluded }]) => isPreselected && !isIncluded && !inSight.has(id),
  );
  if (poured.length === 0) return step;
  const question: SelectionQuestion = { kind: 'pouredToo', ids: poured.map(([id]) => id), isOnScreen: isRefusing };
  return { ...step, question: step.question ? { ...question, next: step.question } : question };
}

/** Resets the "Yes" about poured doses once no other dose is selected, so that the question is asked again. */
export function forgetYes(step: SelectionStep): SelectionStep {
  const chosen = [...step.selection];
  if (chosen.some(([, { isPreselected }]) => !isPreselected)) return step;
  return { ...step, selection: new Map(chosen.map(([id, choice]) => [id, { ...choice, isIncluded: false }])) };
}

/** Applies the answer "No". Deselects the poured doses if the question was about them, otherwise changes nothing. */
export function answerNo(selection: Selection, { kind, ids, next }: SelectionQuestion): SelectionStep {
  if (kind !== 'pouredToo') return { selection };
  return { selection: new Map([...selection].filter(([id]) => !ids.includes(id))), ...(next && { question: next }) };
}

/** Returns copies of the selected rows with their current values, in the order they were selected. */
export function selectedRows(selection: Selection, lists: Lists): MedPassItem[] {
  const rows = [...lists.scheduledMedsArray, ...lists.PRNList, ...lists.missedHeldList];
  const byId = new Map(rows.map((row) => [idOf(row), row]));
  return [...selection].flatMap(([id, { isScanned }]) => {
    const row = byId.get(id);
    return row ? [{ ...row, Is_Scanned: isScanned }] : [];
  });
}

export function countSelected(rows: readonly MedPassItem[]): AllCounts {
  const count = (isCounted: (row: MedPassItem) => boolean | undefined): number => rows.filter(isCounted).length;
  return {
    selectedScheduleCount: count((row) => row.Is_Scheduled),
    selectedPrnCount: count((row) => row.Is_Prn),
    selectedMissedHeldCount: count((row) => row.Is_Missed_Held),
    selectedMissedCount: count((row) => row.Is_Missed_Held && !isHeld(row)),
    selectedHeldCount: count((row) => row.Is_Missed_Held && isHeld(row)),
  };
}
