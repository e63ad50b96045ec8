import { roundQuantity } from '../../database/countChain';
import { supplyOf } from '../../emar/counts/countLog';
import { getNarcoticCountRows } from '../../emar/counts/countRows';
import { cleanTypedText, withPoint } from '../../shell/typedText';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { NARCOTIC_VALIDATION_MSG, Narcotic } from '../../shell/texts/narcoticTexts';
import type { CountForm, FormRules, FormValues, RecordAction, TypedCount } from '../types';

export type CountField = 'Rx_Number' | 'Adjust_Qty' | 'Qty_Remaining' | 'Entered_Remaining';

const RECORDED_ACTIONS: readonly (string | undefined)[] = ['Given', 'NotGiven', 'AllGiven'];
/** So much of one prescription is a slip of the finger. */
const MOST_GIVEN = 1000;

/**
 * The app works out what remains, and the caregiver says whether that is right. Of a supply that has no balance yet
 * only the caregiver can tell what remains.
 */
export function isCalculated({ rows }: Pick<CountForm, 'rows'>, settings: CommunitySettings): boolean {
  return (
    isOn(settings.NarcoticCount_CalcQtyRemain) && rows.every(({ source }) => source.Qty_RemainingActual !== undefined)
  );
}

/** A lone point counts as nothing. */
const quantityOf = (text: string): number => Number(text === '.' ? 0 : text) || 0;

export function totalGiven({ rows }: Pick<CountForm, 'rows'>): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Adjust_Qty), 0));
}

/** What the order gives each time. */
function specificQuantity(row: MedPassItem, isPrePour: boolean): number | undefined {
  const medication = row.Medication_Detail;
  const isDecided = !isPrePour && medHaveSpecialCondition(medication);
  return medication?.Specific_Or_Adjustable_Qty === 'Specific' && !isDecided
    ? (medication.Specific_Quantity ?? 0)
    : undefined;
}

/** The one quantity of a specific order is given as it is. */
export function isQuantityEditable(row: MedPassItem, count: CountForm, isPrePour: boolean): boolean {
  return !count.isReadOnly && (count.rows.length > 1 || specificQuantity(row, isPrePour) === undefined);
}

const textOf = (value: number | string | undefined): string => String(value ?? '');

/** A count that was entered before, with the balance that was there before it. */
function earlierRow(source: CountRow, isRecorded: boolean): TypedCount {
  const given = Math.abs(source.Adjust_Qty ?? 0);
  const before = Number(source.Qty_RemainingActual ?? roundQuantity(Number(source.Qty_Remaining ?? 0) + given));
  return {
    source: { ...source, Qty_RemainingActual: before, ...(!isRecorded && { last_Action: 'Attempted' }) },
    takenBefore: 0,
    Rx_Number: source.Rx_Number ?? '',
    Adjust_Qty: String(given),
    Qty_Remaining: textOf(source.Qty_Remaining),
    Entered_Remaining: textOf(source.Entered_Remaining),
  };
}

/** A new count goes on from the prescription's balance, if it has one; it takes nothing else of the entry before it. */
function freshRow(
  { Rx_Number = '', Qty_Remaining, NarcoticCountSetup }: CountRow,
  given: number | undefined,
  settings: CommunitySettings,
): TypedCount {
  const before = Number(Qty_Remaining ?? 0);
  const isComputed = NarcoticCountSetup === true && isOn(settings.NarcoticCount_CalcQtyRemain);
  return {
    source: { Rx_Number, ...(NarcoticCountSetup && { Qty_RemainingActual: before, NarcoticCountSetup }) },
    takenBefore: 0,
    Rx_Number,
    Adjust_Qty: given ? String(given) : '',
    Qty_Remaining: given !== undefined && isComputed ? String(roundQuantity(before - given)) : '',
    Entered_Remaining: '',
  };
}

/** The count with which a dose is selected; nothing where nothing is counted. */
export function openCount(row: MedPassItem, settings: CommunitySettings, isPrePour: boolean): CountForm | undefined {
  const { filteredMedCountLog, isNarcoticShow, countSetup } = getNarcoticCountRows(settings, row);
  const [first] = filteredMedCountLog;
  if (!isNarcoticShow || !first) return undefined;
  const isUnfinished = row.Is_Attempted === true || row.Is_Poured === true;
  const isKept = first.isNotGivenWithoutWasted === true;
  const isRecorded = RECORDED_ACTIONS.includes(first.last_Action) || isKept;
  const isComplete = !isOn(settings.NarcoticCount_CalcQtyRemain) || Boolean(first.Count_Is);
  // An attempt at which a reading held the dose back has left everything in the supply: it is counted when it is taken.
  const isTaken = filteredMedCountLog.some(({ Adjust_Qty }) => Adjust_Qty !== 0);
  const isEarlier =
    first.moreData === true &&
    (isUnfinished ? isComplete && isTaken : isRecorded && (countSetup ? !row.Is_Prn : isComplete));
  const sources = filteredMedCountLog.map((source) => ({ ...source, ...(countSetup && { NarcoticCountSetup: true }) }));
  if (!isEarlier) {
    const given = sources.length === 1 ? specificQuantity(row, isPrePour) : undefined;
    const rows = sources.map((source) => freshRow(source, given, settings));
    return { rows, Count_Is: '', isReadOnly: false, isReported: false };
  }
  return {
    rows: sources.map((source) => earlierRow(source, !isUnfinished)),
    Count_Is: (first.Count_Is ?? '') as CountForm['Count_Is'],
    isReadOnly: isUnfinished || isKept,
    isReported: true,
  };
}

/** The text that a field takes for what was typed: the earlier one, where that can't be a quantity. */
function accepted(field: CountField, text: string, earlier: string): string {
  const typed = cleanTypedText(text);
  if (field === 'Rx_Number') return typed;
  const quantity = withPoint(typed.replace(/^-/, ''));
  return /^\d*\.?\d{0,2}$/.test(quantity) && Math.trunc(quantityOf(quantity)) <= MOST_GIVEN ? quantity : earlier;
}

/** While a quantity is typed, what remains stays as it was. */
export function typeCount(count: CountForm, index: number, field: CountField, text: string): CountForm {
  const rows = count.rows.map((row, position) =>
    position === index ? { ...row, [field]: accepted(field, text, row[field]) } : row,
  );
  return { ...count, rows, isReported: true };
}

/** Takes typed quantities over: when a field is left, and at an action at the latest. */
export function commitCount(count: CountForm, settings: CommunitySettings): CountForm {
  if (!isCalculated(count, settings) || count.isReadOnly || !count.isReported) return count;
  const isMissing = isQuantityMissing(count);
  const rows = count.rows.map((row) =>
    // Without any quantity nothing is worked out yet; one that was taken back gives the balance again.
    isMissing && row.Qty_Remaining === ''
      ? row
      : { ...row, Qty_Remaining: String(roundQuantity(balanceBefore(row) - quantityOf(row.Adjust_Qty))) },
  );
  return { ...count, rows };
}

/** Where no balance is known, it is what is there now and what was taken out. */
function balanceBefore({ source, takenBefore, Adjust_Qty, Qty_Remaining }: TypedCount): number {
  const { Qty_RemainingActual: known } = source;
  return roundQuantity(
    known === undefined ? quantityOf(Qty_Remaining) + quantityOf(Adjust_Qty) : Number(known) - takenBefore,
  );
}

/** Whether two counts of a dose start from the same balances. */
function isSameStart(left: CountForm, right: CountForm): boolean {
  const startOf = ({ rows }: CountForm): string =>
    rows.map(({ source }) => `${source.Rx_Number ?? ''} ${source.Qty_RemainingActual ?? ''}`).join();
  return startOf(left) === startOf(right);
}

/** What was typed for a count; begun anew where its supply's log has changed since. */
export function keptCount(
  count: CountForm,
  row: MedPassItem,
  rules: Pick<FormRules, 'settings' | 'isPrePour'>,
): CountForm {
  const fresh = openCount(row, rules.settings, rules.isPrePour);
  return !fresh || isSameStart(count, fresh) ? count : fresh;
}

/** A count from another balance: what was counted there has to be counted again. */
function startedAfter(row: TypedCount, takenBefore: number, settings: CommunitySettings): TypedCount {
  const moved = { ...row, takenBefore, Entered_Remaining: '' };
  const isComputed = isOn(settings.NarcoticCount_CalcQtyRemain) && row.Qty_Remaining !== '';
  const remaining = roundQuantity(balanceBefore(moved) - quantityOf(row.Adjust_Qty));
  return { ...moved, Qty_Remaining: isComputed ? String(remaining) : '' };
}

/** Of several selected doses from one supply each starts where the one before it ends. */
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
    if (!form?.count) continue;
    const { count } = form;
    const rows = count.rows.map((typed) => {
      const { source } = typed;
      if (!source.NarcoticCountSetup) return typed;
      const prescription = `${supplyOf(row)} ${source.Rx_Number ?? ''}`;
      const before = taken.get(prescription) ?? 0;
      const isLogged = source.UUID !== undefined && source.last_Action !== 'AllGiven';
      // What an earlier action has signed out is in the balance already.
      const signedOut = isLogged ? Math.abs(source.Adjust_Qty ?? 0) : 0;
      if (count.isReported || !count.isLeftOut) {
        taken.set(prescription, roundQuantity(before + quantityOf(typed.Adjust_Qty) - signedOut));
      }
      const isFixed = isLogged || count.isReadOnly || typed.takenBefore === before;
      return isFixed ? typed : startedAfter(typed, before, settings);
    });
    if (rows.every((typed, index) => typed === count.rows[index])) continue;
    forms = { ...forms, [id]: { ...form, count: { ...count, rows, Count_Is: '' } } };
  }
  return forms === values.rows ? values : { ...values, rows: forms };
}

/** Takes all typed quantities over for an action; an attempt and a refusal can go without an untouched count. */
export function takeCountsOver(
  action: RecordAction,
  selected: readonly MedPassItem[],
  values: FormValues,
  settings: CommunitySettings,
): FormValues {
  const needsAll = action === 'Given' || action === 'Poured';
  const rows = Object.entries(values.rows).map(([id, form]) => {
    const { count } = form;
    const isLeftOut = !needsAll && count?.isReported === false;
    return [id, count ? { ...form, count: { ...commitCount(count, settings), isLeftOut } } : form];
  });
  return countInTurn(selected, { ...values, rows: Object.fromEntries(rows) as FormValues['rows'] }, settings);
}

/** The answer holds for all prescriptions; another one asks anew what is there. */
export function chooseCountIs(count: CountForm, Count_Is: 'Correct' | 'Incorrect'): CountForm {
  if (count.isReadOnly) return count;
  const rows = count.Count_Is === Count_Is ? count.rows : count.rows.map((row) => ({ ...row, Entered_Remaining: '' }));
  return { ...count, rows, Count_Is, isReported: true };
}

/** One prescription with a quantity is enough. */
export const isQuantityMissing = ({ rows }: CountForm): boolean =>
  rows.every(({ Adjust_Qty }) => Adjust_Qty.trim() === '');

/** What all prescriptions hold together; 0 until a quantity is taken over. */
export function totalRemaining({ rows }: CountForm): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Qty_Remaining), 0));
}

/** What the caregiver has counted of all prescriptions together. */
export function correctedTotal({ rows }: CountForm): number {
  return roundQuantity(rows.reduce((sum, row) => sum + quantityOf(row.Entered_Remaining), 0));
}

/** Where an action stops, and which field it points to: "Rx_Number_0". */
export interface CountFault {
  field: string;
  message: string;
}

export function countFault(count: CountForm, settings: CommunitySettings): CountFault | undefined {
  const { rows, Count_Is } = count;
  const first = (field: CountField, message: string): CountFault | undefined => {
    const index = rows.findIndex((row) => row[field].trim() === '');
    return index === -1 ? undefined : { field: `${field}_${index}`, message };
  };
  const isSetUp = rows[0]?.source.NarcoticCountSetup === true;
  const prescription = isSetUp ? undefined : first('Rx_Number', NARCOTIC_VALIDATION_MSG.PRESCRIPTION_BLANK);
  const remaining = first('Qty_Remaining', NARCOTIC_VALIDATION_MSG.REMAINING_QUANTITY);
  if (prescription ?? !isCalculated(count, settings)) return prescription ?? remaining;
  // What remains is worked out from the quantity given, which is what can be typed.
  if (remaining) return { ...remaining, field: 'Adjust_Qty_0' };
  if (Count_Is === '') return { field: 'Count_Is', message: NARCOTIC_VALIDATION_MSG.COUNT_BLANK };
  return Count_Is === Narcotic.In_Correct
    ? first('Entered_Remaining', NARCOTIC_VALIDATION_MSG.ACTUAL_REMAINING_BLANK)
    : undefined;
}

/** The count as its writer takes it; none while it is untouched. */
export function countRowsOf(count: CountForm | undefined, settings: CommunitySettings, Emp_ID: string): CountRow[] {
  if (!count?.isReported) return [];
  const isComputed = isCalculated(count, settings);
  const totalCorrection = correctedTotal(count);
  return count.rows.map((row) => {
    const before = balanceBefore(row);
    const given = quantityOf(row.Adjust_Qty);
    const remaining = roundQuantity(before - given);
    const counted = quantityOf(isComputed ? row.Entered_Remaining : row.Qty_Remaining);
    const compared = counted === remaining ? Narcotic.Correct : Narcotic.In_Correct;
    // What was signed stays, though the balance may have been corrected since.
    const Count_Is = isComputed ? count.Count_Is : (count.isReadOnly && row.source.Count_Is) || compared;
    return {
      ...row.source,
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
