import { roundQuantity } from '../../database/countChain';
import { Narcotic } from '../../shell/texts/narcoticTexts';
import { readMoreData } from '../writers/moreData';
import { type CommunitySettings, type CountRow, isOn, type MedPassItem, type NarcCountData } from '../types';

/*
 * Each dose stores its last count as `NarcCountData`, with field names defined by the office's server. This file
 * converts counts to that format and back.
 */

/** The last count of a dose, with the quantities as they were entered. */
export interface StoredCount {
  /** One row per prescription. */
  rows: readonly {
    Rx_Number: string;
    /** Quantity that was taken out of the supply, as a positive number. */
    Adjust_Qty: number;
    Qty_Remaining: string;
    /** What was really left, if the calculated balance was incorrect. */
    Entered_Remaining: string;
  }[];
  /** Empty if the balances were typed instead of calculated. */
  Count_Is: string;
  /** Whether something was taken out of the supply. */
  isTaken: boolean;
  /** Whether that quantity was wasted after a refusal. Undefined if the server doesn't say. */
  isWasted: boolean | undefined;
}

export const quantityOf = (value: number | string | undefined): number => Math.abs(Number(value ?? 0)) || 0;

/** Returns a stored balance, or '' if it isn't a number. The database would refuse everything calculated from it. */
const balanceText = (text: string | undefined): string => (Number.isNaN(Number(text ?? '')) ? '' : (text ?? ''));

/** The fields of the first prescription have no suffix, those of the second one end in 2, and so on. */
const suffixOf = (position: number): number | '' => (position === 0 ? '' : position + 1);

export function storedCountOf(row: MedPassItem): StoredCount | undefined {
  const { NarcCountData: data } = readMoreData(row.MoreData_ob || row.Medication_Detail?.MoreData_ob);
  if (!data) return undefined;
  const rows = Array.from({ length: Math.max(1, data.RxCount ?? 1) }, (_row, position) => {
    const suffix = suffixOf(position);
    return {
      Rx_Number: data[`NC_PrescriptionNum_var${suffix}`] ?? data.NarcCount_Presc_var ?? '',
      Adjust_Qty: quantityOf(data[`NC_QtyGiven_var${suffix}`]),
      Qty_Remaining: balanceText(data[`NC_QtyRemain_var${suffix}`]),
      Entered_Remaining: balanceText(data[`Corr_ActualRemaining_var${suffix}`]),
    };
  });
  return {
    rows,
    Count_Is: data.CountIs_var ?? '',
    isTaken: rows.some(({ Adjust_Qty }) => Adjust_Qty !== 0),
    isWasted: data.Wasted_cb === undefined ? undefined : Number(data.Wasted_cb) === 1,
  };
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
