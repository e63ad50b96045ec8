import { currentEntries, roundQuantity } from '../../database/countChain';
import type { MedCountLogRow } from '../../database/types/medicationTypes';
import { isSameCode } from '../../shell/commonUtils';
import { Narcotic } from '../../shell/texts/narcoticTexts';
import { getNarcoticEnableArray } from './countedDrugs';
import { rowsOf } from '../lists/orders';
import { quantityOf, type StoredCount, storedCountOf } from './storedCount';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../types';

/*
 * A tablet is signed out only once, however often its dose is recorded. What has happened to the dose decides what its
 * count form starts with, and what the next action does to the count log:
 *
 * | the dose was                   | the form starts with       | the log                                |
 * | ------------------------------ | -------------------------- | -------------------------------------- |
 * | not recorded                   | a new count                | gets an entry                          |
 * | attempted, poured or refused   | the same count, `locked`   | keeps the entry, with the new action   |
 * | given or refused in this visit | the same count, `editable` | keeps the entry, with the new quantity |
 * | refused and wasted             | a new count                | keeps the entry and gets another one   |
 *
 * A visit starts when the resident is opened. There are three exceptions:
 *
 * - An attempted, poured or refused dose gets a new count if no tablet was taken.
 * - If the dose's last action before this visit was a refusal, its count stays `locked` when it is refused again.
 * - Every dose of an as-needed order gets a new count.
 *
 * How a count gets from the form to the log:
 *
 * 1. This file decides what the form starts with.
 * 2. `recording/rules/countForm.ts` has the rules for what the caregiver types.
 * 3. `storedCount.ts` converts the result to what is stored with the dose, `countLog.ts` to log entries.
 * 4. `database/countChain.ts` calculates the balances of the log.
 * 5. `updateEpochMedCountLogData` in `database/epochMerges.ts` merges colleagues' counts.
 *
 * After changing a rule, run `GAMES=150 npm run unit -- app/emar/counts/signedOut.test.ts`. It records and corrects doses
 * in random order, and compares the balances with what is left in the package.
 */

/** Whether the dose was wasted. Its count entry is then kept, because giving the dose later takes another tablet. */
export const isWasted = (row: MedPassItem): boolean => storedCountOf(row)?.isWasted === true;

/** Checks whether a refused dose is still on hand, that is, signed out but not wasted. Also returns its stored count. */
export function checkNotGivenWithoutWasted(row: MedPassItem): {
  narcoticCountData: StoredCount | undefined;
  isNotGivenWithoutWasted: boolean;
} {
  const stored = storedCountOf(row);
  const isKept = stored?.isTaken === true && stored.isWasted === false;
  return { narcoticCountData: stored, isNotGivenWithoutWasted: row.isLastActionheld === true && isKept };
}

/** What the count form of a dose starts with. */
export interface CountStart {
  /** One row per prescription. */
  filteredMedCountLog: CountRow[];
  /** Whether the dose is counted. */
  isNarcoticShow: boolean;
  /** Whether the order has a count set up, with known prescriptions and balances. */
  countSetup: boolean;
  /** Whether the count from an earlier action can be changed. Undefined if the dose needs a new count. */
  earlier?: 'locked' | 'editable' | undefined;
}

/** Returns how the form continues the dose's stored count, or undefined if the dose needs a new count. */
function stateOf(row: MedPassItem, stored: StoredCount, isCalculated: boolean): CountStart['earlier'] {
  if (row.Given) return 'editable';
  if (!stored.isTaken) return undefined;
  // If neither the dose nor the log has a balance, the caregiver has to count what is left.
  const numbers = rowsOf(row.Medication_Detail?.Med_Count_Log).map(({ Rx_Number }) => Rx_Number);
  if (stored.rows.some((entry) => entry.Qty_Remaining === '' && !numbers.includes(entry.Rx_Number))) return undefined;
  // If the server doesn't say whether a refused tablet was wasted, the caregiver has to count again.
  const isKept = row.Is_Attempted || row.Is_Poured || (row.isLastActionheld && stored.isWasted === false);
  if (!isKept) return row.isNotGivenTrigger ? 'editable' : undefined;
  // If the community has switched from typed to calculated balances since, the caregiver still has to confirm this one.
  return isCalculated && stored.Count_Is === '' ? 'editable' : 'locked';
}

/**
 * Restores the rows of an earlier count. Calculates the balances again, because another dose from the same supply may
 * have been corrected since. A typed balance that was incorrect is kept.
 */
function earlierRows(row: MedPassItem, stored: StoredCount, isSetUp: boolean, isCalculated: boolean): CountRow[] {
  const log = rowsOf(row.Medication_Detail?.Med_Count_Log);
  // An entry that was corrected to 0 stays in the log, and the next count of the dose gets its own entry.
  const ofDose = log.filter(
    (entry) => entry.Med_Delivery_UUID === row.UUID && entry.Action !== 'Wasted' && entry.Adjust_Qty !== 0,
  );
  const current = isSetUp ? currentEntries(log) : [];
  const recorder = row.Is_Poured ? row.Poured_Employee_ID : row.Given_or_Recorded_Person_ID;
  return stored.rows.map((entered) => {
    const { Rx_Number, Adjust_Qty, Qty_Remaining: typed } = entered;
    const isSame = (entry: MedCountLogRow): boolean => entry.Rx_Number === Rx_Number;
    // If two people have counted the same dose, each of them has an entry in the log, in any order. The dose itself only
    // has room for one count, so prefer the entries with the quantity of that count.
    const all = ofDose.filter(isSame);
    const sameQuantity = all.filter((entry) => quantityOf(entry.Adjust_Qty) === Adjust_Qty);
    const entries = sameQuantity.length > 0 ? sameQuantity : all;
    const own = entries.filter(({ Emp_ID }) => isSameCode(Emp_ID, recorder)).at(-1);
    const logged = Adjust_Qty === 0 ? undefined : (own ?? entries[0]);
    const known = logged ? logged.Previous_Remaining : current.find(isSame)?.Qty_Remaining;
    const Qty_RemainingActual = known ?? roundQuantity(Number(typed) + Adjust_Qty);
    const remaining = String(roundQuantity(Qty_RemainingActual - Adjust_Qty));
    const counted = {
      ...entered,
      Count_Is: stored.Count_Is,
      Qty_RemainingActual,
      Qty_Remaining: remaining,
      ...(logged && { UUID: logged.UUID }),
    };
    if (isCalculated) return counted;
    const isRight = Number(typed) === Number(remaining);
    const Count_Is = logged?.Count_Is || (isRight ? Narcotic.Correct : Narcotic.In_Correct);
    const shown = Count_Is === Narcotic.Correct ? remaining : typed;
    return { ...counted, Count_Is, Qty_Remaining: shown, Entered_Remaining: shown };
  });
}

/**
 * Returns the prescriptions that have a balance, always in the same order. In the log, the one that was used last is at
 * the end. If their fields swapped places from dose to dose, the caregiver would count the wrong package.
 */
function currentRows(row: MedPassItem): CountRow[] {
  return currentEntries(rowsOf(row.Medication_Detail?.Med_Count_Log))
    .filter((entry) => entry.Qty_Remaining !== 0)
    .sort((left, right) => (left.Rx_Number < right.Rx_Number ? -1 : 1))
    .map(({ Rx_Number, Qty_Remaining }) => ({ Rx_Number, Qty_RemainingActual: Qty_Remaining }));
}

/** Returns what the count form of a dose starts with. */
export function getNarcoticCountRows(settings: CommunitySettings | null | undefined, row: MedPassItem): CountStart {
  if (!getNarcoticEnableArray(settings, row)) {
    return { filteredMedCountLog: [], isNarcoticShow: false, countSetup: false };
  }
  const isCalculated = isOn(settings?.NarcoticCount_CalcQtyRemain);
  const isSetUp = row.Medication_Detail?.NarcoticCount_Include === true;
  // A wasted tablet is gone, and the count stored in the row of an as-needed order belongs to the previous dose.
  const stored = isWasted(row) || row.Is_Prn ? undefined : storedCountOf(row);
  const earlier = stored && stateOf(row, stored, isCalculated);
  if (earlier) {
    const filteredMedCountLog = earlierRows(row, stored, isSetUp, isCalculated);
    const known = currentEntries(rowsOf(row.Medication_Detail?.Med_Count_Log)).map(({ Rx_Number }) => Rx_Number);
    // A prescription number without a balance in the log was typed by the caregiver, who must be able to correct it. An
    // empty number wasn't typed: some supplies have no number.
    const isTyped = stored.rows.some(({ Rx_Number }) => Rx_Number !== '' && !known.includes(Rx_Number));
    return { filteredMedCountLog, isNarcoticShow: true, countSetup: isSetUp && !isTyped, earlier };
  }
  const current = isSetUp ? currentRows(row) : [];
  const countSetup = current.length > 0;
  // Offer the prescription that was typed for this dose before, even if nothing was taken out of the supply.
  const typed = { Rx_Number: stored?.rows[0]?.Rx_Number ?? '' };
  return { filteredMedCountLog: countSetup ? current : [typed], isNarcoticShow: true, countSetup };
}

/** Returns the counts that took something out of the supply. Only these can be wasted. */
export function getMedCountLogForWaste(rows: readonly CountRow[]): CountRow[] {
  return rows.filter((row) => quantityOf(row.Adjust_Qty) !== 0);
}
