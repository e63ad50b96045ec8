import { getNarcoticCountRows, roundQuantity } from '../../emar/counts/countRows';
import { cleanTypedText } from '../../shell/emoji';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem } from '../../emar/types';
import { medHaveSpecialCondition } from '../../emar/writers/recordItemData';
import { NARCOTIC_VALIDATION_MSG, Narcotic } from '../../shell/texts/narcoticTexts';
import type { CountForm, TypedCount } from '../types';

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
function earlierRow(source: CountRow, settings: CommunitySettings, isRecorded: boolean): TypedCount {
  const given = Math.abs(source.Adjust_Qty ?? 0);
  const known = isOn(settings.NarcoticCount_CalcQtyRemain) ? undefined : source.Qty_RemainingActual;
  const before = Number(known ?? roundQuantity(Number(source.Qty_Remaining ?? 0) + given));
  return {
    source: { ...source, Qty_RemainingActual: before, ...(!isRecorded && { last_Action: 'Attempted' }) },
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
  const isEarlier =
    first.moreData === true && (isUnfinished ? isComplete : isRecorded && (countSetup ? !row.Is_Prn : isComplete));
  const sources = filteredMedCountLog.map((source) => ({ ...source, ...(countSetup && { NarcoticCountSetup: true }) }));
  if (!isEarlier) {
    const given = sources.length === 1 ? specificQuantity(row, isPrePour) : undefined;
    const rows = sources.map((source) => freshRow(source, given, settings));
    return { rows, Count_Is: '', isReadOnly: false, isReported: false };
  }
  return {
    rows: sources.map((source) => earlierRow(source, settings, !isUnfinished)),
    Count_Is: (first.Count_Is ?? '') as CountForm['Count_Is'],
    isReadOnly: isUnfinished || isKept,
    isReported: true,
  };
}

/** The text that a field takes for what was typed: the earlier one, where that can't be a quantity. */
function accepted(field: CountField, text: string, earlier: string): string {
  const typed = cleanTypedText(text);
  if (field === 'Rx_Number') return typed;
  const quantity = typed.replace(/^-/, '');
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
function balanceBefore({ source, Adjust_Qty, Qty_Remaining }: TypedCount): number {
  return Number(source.Qty_RemainingActual ?? roundQuantity(quantityOf(Qty_Remaining) + quantityOf(Adjust_Qty)));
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
    const isRight = isComputed ? count.Count_Is === Narcotic.Correct : counted === remaining;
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
      Count_Is: isComputed ? count.Count_Is : isRight ? Narcotic.Correct : Narcotic.In_Correct,
      Active_Balance: !isComputed || !isRight,
      Emp_ID,
    };
  });
}
