import { roundQuantity } from '../../database/countChain';
import { supplyOf } from '../../emar/counts/countLog';
import { getNarcoticCountRows } from '../../emar/counts/countRows';
import { cleanTypedText, withPoint } from '../../shell/typedText';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { NARCOTIC_VALIDATION_MSG, Narcotic } from '../../shell/texts/narcoticTexts';
import type { CountForm, FormRules, FormValues, RecordAction, TypedCount } from '../types';
import { withoutWitness } from './secondSignature';

export type CountField = 'Rx_Number' | 'Adjust_Qty' | 'Qty_Remaining' | 'Entered_Remaining';

/** A larger quantity from a single prescription is treated as a typo. */
const MOST_GIVEN = 1000;

/**
 * Whether the app calculates the remaining quantity, so the caregiver only has to confirm it. If a supply has no
 * balance yet, the caregiver has to type it.
 */
export function isCalculated({ rows }: Pick<CountForm, 'rows'>, settings: CommunitySettings): boolean {
  return (
    isOn(settings.NarcoticCount_CalcQtyRemain) && rows.every(({ source }) => source.Qty_RemainingActual !== undefined)
  );
}

/** Parses a quantity. A decimal point without digits counts as zero. */
const quantityOf = (text: string): number => Number(withPoint(text)) || 0;

/**
 * Whether a text is neither empty nor a plain number. Otherwise "3e8", a typo for 38, would count as 300 million, and
 * "1,250" as 1.25.
 */
export const isUnreadable = (text: string): boolean => !/^-?\d*(\.\d*|,\d{0,2})?$/.test(text.trim());

export function totalGiven({ rows }: Pick<CountForm, 'rows'>): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Adjust_Qty), 0));
}

/** Returns the fixed quantity of an order, or undefined if it varies. */
function specificQuantity(row: MedPassItem, isPrePour: boolean): number | undefined {
  const medication = row.Medication_Detail;
  const isDecided = !isPrePour && medHaveSpecialCondition(medication);
  return medication?.Specific_Or_Adjustable_Qty === 'Specific' && !isDecided
    ? (medication.Specific_Quantity ?? 0)
    : undefined;
}

/** Whether the quantity given can be edited. A fixed one can't, unless there are several prescriptions. */
export function isQuantityEditable(row: MedPassItem, count: CountForm, isPrePour: boolean): boolean {
  return !count.isReadOnly && (count.rows.length > 1 || specificQuantity(row, isPrePour) === undefined);
}

const textOf = (value: number | string | undefined): string => String(value ?? '');

/** Restores a count from an earlier action. */
function earlierRow(source: CountRow): TypedCount {
  return {
    source,
    takenBefore: 0,
    Rx_Number: source.Rx_Number ?? '',
    Adjust_Qty: textOf(source.Adjust_Qty),
    Qty_Remaining: textOf(source.Qty_Remaining),
    Entered_Remaining: textOf(source.Entered_Remaining),
  };
}

/** Creates a new count. If the prescription's balance is known, calculates what remains after a fixed quantity. */
function freshRow(source: CountRow, given: number | undefined, settings: CommunitySettings): TypedCount {
  const { Rx_Number = '', Qty_RemainingActual: before } = source;
  const isComputed = given !== undefined && before !== undefined && isOn(settings.NarcoticCount_CalcQtyRemain);
  return {
    source,
    takenBefore: 0,
    Rx_Number,
    Adjust_Qty: given ? String(given) : '',
    Qty_Remaining: isComputed ? String(roundQuantity(before - given)) : '',
    Entered_Remaining: '',
  };
}

/** Creates the count for a newly selected dose. Returns undefined if the dose isn't counted. */
export function openCount(row: MedPassItem, settings: CommunitySettings, isPrePour: boolean): CountForm | undefined {
  const { filteredMedCountLog, isNarcoticShow, countSetup, earlier } = getNarcoticCountRows(settings, row);
  if (!isNarcoticShow) return undefined;
  if (earlier) {
    return {
      rows: filteredMedCountLog.map(earlierRow),
      countSetup,
      Count_Is: (filteredMedCountLog[0]?.Count_Is ?? '') as CountForm['Count_Is'],
      isReadOnly: earlier === 'locked',
      isFilledIn: true,
    };
  }
  const given = filteredMedCountLog.length === 1 ? specificQuantity(row, isPrePour) : undefined;
  const rows = filteredMedCountLog.map((source) => freshRow(source, given, settings));
  return { rows, countSetup, Count_Is: '', isReadOnly: false, isFilledIn: false };
}

/** Returns the new text of a field. Keeps the previous text if the typed number can't be a quantity. */
function accepted(field: CountField, text: string, earlier: string): string {
  const typed = cleanTypedText(text);
  if (field === 'Rx_Number') return typed;
  const number = typed.replace(/^-/, '');
  // A supply can exceed 1,000, so a comma in its balance may separate thousands. Keep it as typed.
  const quantity = field === 'Adjust_Qty' ? withPoint(number) : number;
  // Don't strip other characters, because 1/2 would become 12. `countFault` reports them when an action is pressed.
  if (/[^\d.]/.test(quantity)) return quantity;
  const isTooMuch = field === 'Adjust_Qty' && Math.trunc(quantityOf(quantity)) > MOST_GIVEN;
  return /^\d*\.?\d{0,2}$/.test(quantity) && !isTooMuch ? quantity : earlier;
}

/** Stores the typed text. The remaining quantity is calculated later, in `commitCount`. */
export function typeCount(count: CountForm, index: number, field: CountField, text: string): CountForm {
  const rows = count.rows.map((row, position) =>
    position === index ? { ...row, [field]: accepted(field, text, row[field]) } : row,
  );
  return { ...count, rows, isFilledIn: true };
}

/** Calculates the remaining quantities. Called on blur and before every action. */
export function commitCount(count: CountForm, settings: CommunitySettings): CountForm {
  if (!isCalculated(count, settings)) return count;
  const isMissing = isQuantityMissing(count);
  const rows = count.rows.map((row) =>
    // Nothing is calculated until a quantity is typed. If it is deleted again, the full balance remains.
    isMissing && row.Qty_Remaining === ''
      ? row
      : { ...row, Qty_Remaining: String(roundQuantity(balanceBefore(row) - quantityOf(row.Adjust_Qty))) },
  );
  return { ...count, rows };
}

/** Returns the balance before the dose. If it isn't known, adds up the remaining quantity and the quantity given. */
function balanceBefore({ source, takenBefore, Adjust_Qty, Qty_Remaining }: TypedCount): number {
  const { Qty_RemainingActual: known } = source;
  return roundQuantity(known === undefined ? quantityOf(Qty_Remaining) + quantityOf(Adjust_Qty) : known - takenBefore);
}

/** Whether two counts of a dose start from the same balances. */
function isSameStart(left: CountForm, right: CountForm): boolean {
  const startOf = ({ rows }: CountForm): string =>
    rows.map(({ source }) => `${source.Rx_Number ?? ''} ${source.Qty_RemainingActual ?? ''}`).join();
  return startOf(left) === startOf(right);
}

/** Returns the given count, or a new one if the balance of its supply has changed in the meantime. */
export function keptCount(
  count: CountForm,
  row: MedPassItem,
  rules: Pick<FormRules, 'settings' | 'isPrePour'>,
): CountForm {
  const fresh = openCount(row, rules.settings, rules.isPrePour);
  return !fresh || isSameStart(count, fresh) ? count : fresh;
}

/** Moves a count to a different starting balance. The caregiver has to count the supply again. */
function startedAfter(row: TypedCount, takenBefore: number, settings: CommunitySettings): TypedCount {
  const moved = { ...row, takenBefore, Entered_Remaining: '' };
  const isComputed = isOn(settings.NarcoticCount_CalcQtyRemain) && row.Qty_Remaining !== '';
  const remaining = roundQuantity(balanceBefore(moved) - quantityOf(row.Adjust_Qty));
  return { ...moved, Qty_Remaining: isComputed ? String(remaining) : '' };
}

/** If several selected doses come from the same supply, each count starts with the balance left by the previous one. */
export function countInTurn(
  selected: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): FormValues {
  const taken = new Map<string, number>();
  let { rows: forms } = values;
  for (const row of selected) {
    const id = row.Unique_Id ?? '';
    const form = forms[id];
    if (!form?.count?.countSetup) continue;
    const { count } = form;
    const rows = count.rows.map((typed) => {
      const { source } = typed;
      const prescription = `${supplyOf(row)} ${source.Rx_Number ?? ''}`;
      const before = taken.get(prescription) ?? 0;
      // The quantity signed out at an earlier action is already subtracted from the balance.
      const signedOut = source.UUID ? Math.abs(source.Adjust_Qty ?? 0) : 0;
      if (count.isFilledIn || !count.isLeftOut) {
        taken.set(prescription, roundQuantity(before + quantityOf(typed.Adjust_Qty) - signedOut));
      }
      const isFixed = source.UUID !== undefined || count.isReadOnly || typed.takenBefore === before;
      return isFixed ? typed : startedAfter(typed, before, settings);
    });
    if (rows.every((typed, index) => typed === count.rows[index])) continue;
    forms = { ...forms, [id]: { ...form, ...withoutWitness(form), count: { ...count, rows, Count_Is: '' } } };
  }
  return forms === values.rows ? values : { ...values, rows: forms };
}

/** Calculates all counts before an action. Attempts and refusals skip the counts that nobody has started. */
export function takeCountsOver(
  action: RecordAction,
  selected: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): FormValues {
  const needsAll = action === 'Given' || action === 'Poured';
  const rows = Object.entries(values.rows).map(([id, form]) => {
    const { count } = form;
    const isLeftOut = !needsAll && count?.isFilledIn === false;
    return [id, count ? { ...form, count: { ...commitCount(count, settings), isLeftOut } } : form];
  });
  return countInTurn(selected, { ...values, rows: Object.fromEntries(rows) as FormValues['rows'] }, settings);
}

/**
 * Sets whether the count is correct, for all prescriptions at once. If the answer changes, the caregiver has to type
 * the counted quantities again.
 */
export function chooseCountIs(count: CountForm, Count_Is: 'Correct' | 'Incorrect'): CountForm {
  if (count.isReadOnly) return count;
  const rows = count.Count_Is === Count_Is ? count.rows : count.rows.map((row) => ({ ...row, Entered_Remaining: '' }));
  return { ...count, rows, Count_Is, isFilledIn: true };
}

/** Whether the quantity given is missing. It has to be entered for only one of the prescriptions. */
export const isQuantityMissing = ({ rows }: CountForm): boolean =>
  rows.every(({ Adjust_Qty }) => Adjust_Qty.trim() === '');

/** Returns the total remaining quantity of all prescriptions, or 0 until it is calculated. */
export function totalRemaining({ rows }: CountForm): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Qty_Remaining), 0));
}

/** Returns the total quantity that the caregiver has counted for all prescriptions. */
export function correctedTotal({ rows }: CountForm): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Entered_Remaining), 0));
}

/** The first invalid field of a count, such as "Rx_Number_0", and its error message. */
export interface CountFault {
  field: string;
  message: string;
}

export function countFault(count: CountForm, settings: CommunitySettings): CountFault | undefined {
  const { rows, countSetup, Count_Is, isReadOnly } = count;
  const isBlank = (text: string): boolean => text.trim() === '';
  const isMissing = (text: string): boolean => isBlank(text) || isUnreadable(text);
  const first = (field: CountField, message: string, isFaulty = isMissing): CountFault | undefined => {
    const index = rows.findIndex((row) => isFaulty(row[field]));
    return index === -1 ? undefined : { field: `${field}_${index}`, message };
  };
  const given = first('Adjust_Qty', NARCOTIC_VALIDATION_MSG.QTY_GIVEN_BLANK, isUnreadable);
  if (given) return given;
  // Some supplies have no number, and a locked one can't be typed.
  const prescription =
    countSetup || isReadOnly ? undefined : first('Rx_Number', NARCOTIC_VALIDATION_MSG.PRESCRIPTION_BLANK, isBlank);
  const remaining = first('Qty_Remaining', NARCOTIC_VALIDATION_MSG.REMAINING_QUANTITY);
  if (prescription ?? !isCalculated(count, settings)) return prescription ?? remaining;
  // The remaining quantity is calculated and can't be edited. Point to the quantity given instead.
  if (remaining) return { ...remaining, field: 'Adjust_Qty_0' };
  if (Count_Is === '') return { field: 'Count_Is', message: NARCOTIC_VALIDATION_MSG.COUNT_BLANK };
  return Count_Is === Narcotic.In_Correct
    ? first('Entered_Remaining', NARCOTIC_VALIDATION_MSG.ACTUAL_REMAINING_BLANK)
    : undefined;
}

/** Converts a count to the rows that the writers expect. Empty if nobody has started the count. */
export function countRowsOf(count: CountForm | undefined, settings: CommunitySettings, Emp_ID: string): CountRow[] {
  if (!count?.isFilledIn) return [];
  const isComputed = isCalculated(count, settings);
  const totalCorrection = correctedTotal(count);
  return count.rows.map((row) => {
    const before = balanceBefore(row);
    const given = quantityOf(row.Adjust_Qty);
    const remaining = roundQuantity(before - given);
    const counted = quantityOf(isComputed ? row.Entered_Remaining : row.Qty_Remaining);
    const compared = counted === remaining ? Narcotic.Correct : Narcotic.In_Correct;
    // Keep the signed result, even if the balance has been corrected since then.
    const Count_Is = isComputed ? count.Count_Is : (count.isReadOnly && row.source.Count_Is) || compared;
    return {
      ...row.source,
      NarcoticCountSetup: count.countSetup,
      Rx_Number: row.Rx_Number.trim(),
      Adjust_Qty: given === 0 ? 0 : -given,
      Qty_Dispensed: row.source.Qty_Dispensed ?? 0,
      Previous_Remaining: before,
      Qty_Remaining: remaining,
      Entered_Remaining: counted,
      Actual_Remaining: counted,
      totalCorrection,
      Count_Is,
      Active_Balance: !isComputed || Count_Is !== Narcotic.Correct,
      Emp_ID,
    };
  });
}
