import { currentEntries, roundQuantity } from '../../database/countChain';
import type { MedCountLogRow } from '../../database/types/medicationTypes';
import { Narcotic } from '../../shell/texts/narcoticTexts';
import { isCountedSchedule } from './countedDrugs';
import { rowsOf } from '../lists/orders';
import { readMoreData } from '../writers/moreData';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem, type NarcCountData } from '../types';

const quantityOf = (value: number | string | undefined): number => Math.abs(Number(value ?? 0)) || 0;

/**
 * Suffix of a prescription's fields in `NarcCountData`: empty for the first prescription, 2 for the second, and so on.
 */
type Suffix = number | '';
const suffixOf = (position: number): Suffix => (position === 0 ? '' : position + 1);
const suffixes = (summary: NarcCountData): Suffix[] =>
  Array.from({ length: Math.max(1, summary.RxCount ?? 1) }, (_entry, position) => suffixOf(position));

function countDataOf(row: MedPassItem): NarcCountData | undefined {
  return readMoreData(row.MoreData_ob || row.Medication_Detail?.MoreData_ob).NarcCountData;
}

/** Whether the dose was wasted. Its count entry is then kept, because giving the dose later takes another tablet. */
export const isWasted = (row: MedPassItem): boolean => Number(countDataOf(row)?.Wasted_cb) === 1;

/** Quantity that was taken out of the supply, from all prescriptions together. */
const takenBy = (summary: NarcCountData): number =>
  suffixes(summary).reduce<number>((sum, suffix) => sum + quantityOf(summary[`NC_QtyGiven_var${suffix}`]), 0);

/** Checks whether a refused dose is still on hand, that is, signed out but not wasted. Also returns its stored count. */
export function checkNotGivenWithoutWasted(row: MedPassItem): {
  narcoticCountData: NarcCountData | undefined;
  isNotGivenWithoutWasted: boolean;
} {
  const summary = countDataOf(row);
  const isKept = summary?.Wasted_cb !== undefined && Number(summary.Wasted_cb) === 0 && takenBy(summary) !== 0;
  return { narcoticCountData: summary, isNotGivenWithoutWasted: row.isLastActionheld === true && isKept };
}

export interface CountForm {
  filteredMedCountLog: CountRow[];
  isNarcoticShow: boolean;
  countSetup: boolean;
}

const NO_COUNT: CountForm = { filteredMedCountLog: [], isNarcoticShow: false, countSetup: false };
const newCount = (): CountForm => ({
  filteredMedCountLog: [{ Rx_Number: '', Qty_Remaining: 0 }],
  isNarcoticShow: true,
  countSetup: false,
});

/** What was entered for one prescription, read from the dose's stored summary. */
interface Entered {
  Rx_Number: string;
  Adjust_Qty: number;
  Qty_Remaining: string;
}

/** Rebuilds the count form's rows for a dose that was already recorded, with the values entered at that time. */
class EarlierCount {
  private readonly isCalculated: boolean;
  private readonly isNotGivenWithoutWasted: boolean;

  constructor(
    settings: CommunitySettings,
    private readonly row: MedPassItem,
    private readonly summary: NarcCountData,
    private readonly log: readonly MedCountLogRow[],
  ) {
    this.isCalculated = isOn(settings.NarcoticCount_CalcQtyRemain);
    this.isNotGivenWithoutWasted = checkNotGivenWithoutWasted(row).isNotGivenWithoutWasted;
  }

  /** Returns one row per prescription. Used for orders with a count set up. */
  withSetup(): CountRow[] {
    const current = currentEntries(this.log);
    return suffixes(this.summary).map((suffix) => {
      const count = this.entered(this.summary[`NC_PrescriptionNum_var${suffix}`] ?? '', suffix);
      const logged = this.loggedEntry(count);
      const before = logged
        ? logged.Previous_Remaining
        : current.find((entry) => entry.Rx_Number === count.Rx_Number)?.Qty_Remaining;
      return {
        ...count,
        ...(logged && { UUID: logged.UUID, Most_Current: logged.Most_Current }),
        ...(before !== undefined && this.balanceFrom(before, count, logged)),
      };
    });
  }

  /** Returns a single row. Used for drugs that are counted only because of their drug schedule. */
  withoutSetup(): CountRow[] {
    const count = this.entered(this.summary.NarcCount_Presc_var ?? '', '');
    const logged = this.loggedEntry(count);
    return [
      {
        ...count,
        ...(logged && { UUID: logged.UUID, ...this.balanceFrom(logged.Previous_Remaining, count, logged) }),
      },
    ];
  }

  private entered(Rx_Number: string, suffix: Suffix) {
    const { summary, isCalculated } = this;
    const balance = summary[`NC_QtyRemain_var${suffix}`] ?? '';
    const isCorrected = summary.CountIs_var === Narcotic.In_Correct;
    return {
      moreData: true,
      Rx_Number,
      Adjust_Qty: quantityOf(summary[`NC_QtyGiven_var${suffix}`]),
      Qty_Remaining: balance,
      Count_Is: summary.CountIs_var ?? '',
      Active_Balance: false,
      isNotGivenWithoutWasted: this.isNotGivenWithoutWasted,
      ...(!isCalculated && { Entered_Remaining: balance }),
      ...(isCalculated && isCorrected && { Entered_Remaining: summary[`Corr_ActualRemaining_var${suffix}`] ?? '' }),
    };
  }

  private loggedEntry({ Rx_Number, Adjust_Qty }: Entered): MedCountLogRow | undefined {
    if (Adjust_Qty === 0) return undefined;
    return this.log.find(
      (entry) =>
        entry.Med_Delivery_UUID === this.row.UUID && entry.Rx_Number === Rx_Number && entry.Action !== 'Wasted',
    );
  }

  /**
   * Recalculates the balances, because an earlier dose from the same supply may have been corrected since. If the count
   * was marked as incorrect, the typed balance is kept.
   */
  private balanceFrom(before: number, count: Entered, logged: MedCountLogRow | undefined): Partial<CountRow> {
    const remaining = String(roundQuantity(before - count.Adjust_Qty));
    const balance = { Qty_RemainingActual: before, Qty_Remaining: remaining };
    if (this.isCalculated) return balance;
    const isRight = Number(count.Qty_Remaining) === Number(remaining);
    const Count_Is = logged?.Count_Is || (isRight ? Narcotic.Correct : Narcotic.In_Correct);
    const typed = Count_Is === Narcotic.Correct ? remaining : count.Qty_Remaining;
    return { ...balance, Count_Is, Qty_Remaining: typed, Entered_Remaining: typed };
  }
}

/** Returns the initial rows of a dose's count form. */
export function getNarcoticCountRows(settings: CommunitySettings | null | undefined, row: MedPassItem): CountForm {
  if (!settings || !isOn(settings.NarcoticCount_Enable)) return NO_COUNT;
  const medication = row.Medication_Detail;
  const isSetUp = medication?.NarcoticCount_Include === true;
  if (!isSetUp && !isCountedSchedule(settings, medication)) return NO_COUNT;

  const log = rowsOf(medication?.Med_Count_Log);
  const { narcoticCountData: summary, isNotGivenWithoutWasted } = checkNotGivenWithoutWasted(row);
  const isActedOn =
    isNotGivenWithoutWasted ||
    row.Is_Attempted === true ||
    row.Is_Poured === true ||
    (row.Given === true && !row.Is_Prn) ||
    row.isNotGivenTrigger === true;
  const earlier = isActedOn && summary && !isWasted(row) ? new EarlierCount(settings, row, summary, log) : undefined;

  if (isSetUp) {
    // Sort the prescriptions, because the one that was used last is at the end of the log. If their fields swapped places
    // from dose to dose, the caregiver would count the wrong package.
    const current = currentEntries(log)
      .filter((entry) => entry.Qty_Remaining !== 0)
      .sort((left, right) => (left.Rx_Number < right.Rx_Number ? -1 : 1));
    const rows: CountRow[] = earlier
      ? earlier.withSetup()
      : current.map(({ Rx_Number, Qty_Remaining }) => ({ Rx_Number, Qty_Remaining }));
    return rows.length > 0 ? { filteredMedCountLog: rows, isNarcoticShow: true, countSetup: true } : newCount();
  }
  const isCounted =
    !row.Is_Not_Given || row.Is_Poured === true || row.isNotGivenTrigger === true || isNotGivenWithoutWasted;
  return earlier && isCounted
    ? { filteredMedCountLog: earlier.withoutSetup(), isNarcoticShow: true, countSetup: false }
    : newCount();
}

/** Returns the counts that took something out of the supply. Only these can be wasted. */
export function getMedCountLogForWaste(rows: readonly CountRow[]): CountRow[] {
  return rows.filter((row) => quantityOf(row.Adjust_Qty) !== 0);
}

/** Builds the count summary that is stored with the dose. */
export function getNarcoticMoreData(
  rows: readonly CountRow[],
  settings: CommunitySettings | null | undefined,
): { NarcCountData: NarcCountData } {
  const isCalculated = isOn(settings?.NarcoticCount_CalcQtyRemain);
  const [first] = rows;
  const isCorrected = isCalculated && first?.Count_Is === Narcotic.In_Correct;
  const balanceOf = (row: CountRow): number =>
    roundQuantity(Number((isCalculated ? row.Qty_Remaining : row.Entered_Remaining) ?? 0));
  const data: NarcCountData = {
    RxCount: rows.length,
    NarcCount_Presc_var: first?.Rx_Number ?? '',
    CountIs_var: isCalculated ? (first?.Count_Is ?? '') : '',
    'Total Correction': 0,
    NotMatchReq_var1: '',
    Wasted_cb: 0,
  };
  rows.forEach((row, position) => {
    const suffix = suffixOf(position);
    data[`NC_PrescriptionNum_var${suffix}`] = row.Rx_Number ?? '';
    data[`NC_QtyGiven_var${suffix}`] = roundQuantity(quantityOf(row.Adjust_Qty));
    data[`NC_QtyRemain_var${suffix}`] = String(balanceOf(row));
    if (isCorrected) {
      data[`Corr_ActualRemaining_var${suffix}`] = String(roundQuantity(Number(row.Entered_Remaining ?? 0)));
      data[`Corr_PrescriptionNum_var${suffix}`] = row.Rx_Number ?? '';
    }
  });
  if (rows.length > 1) {
    const total = roundQuantity(rows.reduce((sum, row) => sum + balanceOf(row), 0));
    data.TotalRemaining_var = total;
    if (isCorrected) {
      data.Corr_CorrectedTotal_var = first.totalCorrection ?? 0;
      data['Total Correction'] = roundQuantity(total - data.Corr_CorrectedTotal_var);
    }
  }
  return { NarcCountData: data };
}
