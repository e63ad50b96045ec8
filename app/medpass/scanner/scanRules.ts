import { checkPrnResultWaiting } from '../../emar/lists/prnLists';
import { prnFrequencyValidation } from '../../emar/lists/timeChecks';
import { isOn, type MedPassItem } from '../../emar/types';
import { SCANNER_TEXT } from '../../shell/texts/medPassTexts';
import { NARCOTIC_VALIDATION_MSG } from '../../shell/texts/narcoticTexts';
import { cannotBePoured, isUnrecorded } from '../pass/selection';
import type { ScannerRoute } from '../types';
import {
  check2DBarTypeString,
  checkDescriptionAndImprint,
  codeKind,
  type CodeKind,
  delimiterOf,
  getAll4DBarCodeForMed,
  getAll4DBarCodeForMedication,
  getSuffixPrefixValueAsPerCommunity,
  isPrintedFor,
  type ScannedCodes,
} from './barcodes';
import { evaluateFormula } from './formula';

/** Result of a scan: the doses to select, and the feedback for the caregiver. */
export interface ScanOutcome {
  /** `Unique_Id`s of the doses to select. */
  taken: string[];
  toast?: string;
  alert?: string;
  feedback: 'success' | 'fail' | 'none';
}

/** Params that the scanner was opened with, and the doses it has selected since then. */
export interface ScanVisit {
  route: ScannerRoute;
  taken: readonly string[];
}

const FORMULA = 'EMAR_BarCode_Formula';
const fail = (toast: string): ScanOutcome => ({ taken: [], toast, feedback: 'fail' });
const settingsOf = ({ route }: ScanVisit) => route.communityData.selectedCommunitySetting;
const idOf = (row: MedPassItem): string => row.Unique_Id ?? '';

const isSelected = (row: MedPassItem, { route, taken }: ScanVisit): boolean =>
  taken.includes(idOf(row)) || route.selection.has(idOf(row));
const isScanned = (row: MedPassItem, { route, taken }: ScanVisit): boolean =>
  taken.includes(idOf(row)) || route.selection.get(idOf(row))?.isScanned === true;

/**
 * Filters out doses recorded since the resident was opened. If no others match, returns them anyway, because the
 * caregiver probably wants to correct one.
 */
function withoutRecorded(rows: readonly MedPassItem[]): readonly MedPassItem[] {
  const open = rows.filter(isUnrecorded);
  return open.length > 0 ? open : rows;
}

function formulaOf(visit: ScanVisit): string {
  return (settingsOf(visit).Community_Settings?.results ?? [])
    .filter((entry) => entry.Setting_Name === FORMULA)
    .map((entry) => ` ${(entry.Text1 ?? '').replaceAll('\r', ' ')}`)
    .join('')
    .trim();
}

// Messages

const discontinuedText = (row: MedPassItem, code: string): string =>
  `${row.Medication ?? ''} RX# ${code}${SCANNER_TEXT.TEXT_MED_DISCONTINUED_FOR_MULTIPLE_MSG}`;

interface Hit {
  row: MedPassItem;
  code: string;
}

function discontinueAlert(hits: readonly Hit[]): string {
  const [first] = hits;
  if (hits.length === 1 && first) {
    return `${first.row.Medication ?? ''} RX# ${first.code}${SCANNER_TEXT.TEXT_MED_DISCONTINUED}${checkDescriptionAndImprint(first.row)}`;
  }
  const lines = hits.map(({ row, code }) => discontinuedText(row, code) + checkDescriptionAndImprint(row));
  return hits.length > 0 ? SCANNER_TEXT.TEXT_MED_DISCONTINUED_FOR_MULTIPLE + lines.join('\n\n') : '';
}

const futureDueAlert = (hits: readonly Hit[]): string =>
  hits
    .map(({ row, code }) => `${row.Medication ?? ''} RX# ${code}${SCANNER_TEXT.TEXT_MED_FUTURE_DUE}${code}`)
    .join('\n\n');

const noBarCodeString = (codes: readonly string[]): string =>
  codes.length > 0 ? `The RX# ${codes.join(',')}${SCANNER_TEXT.TEXT_NOT_ACTIVE}`.trim() : '';

const alertOf = (...texts: string[]): string => texts.filter((text) => text !== '').join('\n\n');

function discontinuedHits(codes: readonly string[], { route }: ScanVisit): Hit[] {
  return route.recentDcList.flatMap((row) =>
    codes.filter((code) => getAll4DBarCodeForMed(row).includes(code)).map((code) => ({ row, code })),
  );
}

function futureHits(codes: readonly string[], { route }: ScanVisit): Hit[] {
  const unmatched = new Set(codes);
  return route.futureDueData.flatMap((row) =>
    getAll4DBarCodeForMedication(row)
      .filter((code) => unmatched.delete(code))
      .map((code) => ({ row, code })),
  );
}

// Barcodes with a single code

/** Returns why a matching dose can't be selected, or undefined if it can. */
function refusalOf(row: MedPassItem, code: string, visit: ScanVisit): ScanOutcome | undefined {
  const { route } = visit;
  if (isSelected(row, visit)) {
    return fail(
      isScanned(row, visit)
        ? `The RX# ${code}${SCANNER_TEXT.TEXT_MED_RESULT_ALREADY_SCANNED}`
        : SCANNER_TEXT.TEXT_MED_RESULT_ALREADY_SELECTED,
    );
  }
  if (checkPrnResultWaiting(row, route.commDateTime)) return fail(SCANNER_TEXT.TEXT_MED_RESULT_NOT_NOTED);
  if (route.isPrePour && cannotBePoured(row, settingsOf(visit))) {
    return { taken: [], alert: NARCOTIC_VALIDATION_MSG.CANNOT_POUR, feedback: 'fail' };
  }
  const { selectedCommunity } = route.communityData;
  const interval = row.Is_Prn ? prnFrequencyValidation(row, route.commDateTime, selectedCommunity) : undefined;
  return interval?.isShow ? { taken: [], alert: interval.message, feedback: 'none' } : undefined;
}

function matchOne(read: string, kind: CodeKind, visit: ScanVisit, formula: string): ScanOutcome {
  return matchCode(read, getSuffixPrefixValueAsPerCommunity(settingsOf(visit), read, kind), visit, formula);
}

function matchCode(read: string, code: string, visit: ScanVisit, formula: string): ScanOutcome {
  const rows = withoutRecorded(
    visit.route.selectedTabObj.filter((row) => getAll4DBarCodeForMedication(row).includes(code)),
  );
  const refusals = rows.map((row) => refusalOf(row, code, visit));
  const taken = rows.filter((_row, index) => !refusals[index]).map(idOf);
  const discontinued = discontinueAlert(discontinuedHits([code], visit));
  if (taken.length > 0) {
    return {
      taken,
      toast: SCANNER_TEXT.TEXT_SCANNED,
      feedback: 'success',
      ...(discontinued && { alert: discontinued }),
    };
  }
  const refusal = refusals.at(-1);
  if (refusal) return { ...refusal, ...(discontinued && { alert: discontinued }) };
  if (discontinued) return { taken, alert: discontinued, feedback: 'fail' };
  const [future] = futureHits([code], visit);
  if (future) {
    const text = `${future.row.Medication ?? ''} RX# ${code}${SCANNER_TEXT.TEXT_MED_FUTURE_DUE}${read}`;
    return { taken, alert: text, feedback: 'fail' };
  }
  // Nothing matches the printed code. Retry once with the code that the community's formula returns.
  if (formula !== '') {
    const changed = evaluateFormula(formula, read, '1D') ?? read;
    return matchCode(changed, changed, visit, '');
  }
  return { taken, alert: noBarCodeString([code]), feedback: 'fail' };
}

// Barcodes with several medications

function matchList(scanned: ScannedCodes, visit: ScanVisit, formula: string): ScanOutcome {
  const { route } = visit;
  const unmatched = new Set(scanned.codes);
  const taken: string[] = [];
  const refused: string[] = [];
  let alreadySelected = 0;
  const hitsOf = (row: MedPassItem): string[] =>
    getAll4DBarCodeForMedication(row).filter((code) => scanned.codes.includes(code));
  const packed = route.selectedTabObj.filter(
    (row) => isPrintedFor(row, scanned, route.Pharmacy_PID) && hitsOf(row).length > 0,
  );
  for (const code of packed.flatMap(hitsOf)) unmatched.delete(code);
  for (const row of withoutRecorded(packed)) {
    if (isSelected(row, visit)) alreadySelected += 1;
    else if (route.isPrePour && cannotBePoured(row, settingsOf(visit))) refused.push(idOf(row));
    else taken.push(idOf(row));
  }
  const future = futureHits([...unmatched], visit);
  for (const { code } of future) unmatched.delete(code);
  const discontinued = discontinuedHits(scanned.codes, visit);
  for (const { code } of discontinued) unmatched.delete(code);
  const alertSoFar = alertOf(
    refused.length > 0 ? NARCOTIC_VALIDATION_MSG.CANNOT_POUR : '',
    discontinueAlert(discontinued),
    futureDueAlert(future),
  );

  if (unmatched.size > 0 && formula !== '') {
    const changed = [...unmatched].map((code) => evaluateFormula(formula, code, '2D'));
    if (changed.every((code) => code !== undefined)) {
      const again = matchList({ ...scanned, codes: changed }, { ...visit, taken: [...visit.taken, ...taken] }, '');
      const alert = alertOf(alertSoFar, again.alert ?? '');
      const all = [...taken, ...again.taken];
      return { ...again, taken: all, ...(alert && { alert }), feedback: all.length > 0 ? 'success' : 'fail' };
    }
  }
  const alert = alertOf(alertSoFar, noBarCodeString([...unmatched]));
  const feedback = taken.length > 0 ? 'success' : 'fail';
  if (alert !== '') return { taken, alert, feedback };
  const toast =
    taken.length > 0 || alreadySelected === 0
      ? SCANNER_TEXT.TEXT_SCANNED
      : SCANNER_TEXT.TEXT_MED_RESULT_ALREADY_SELECTED;
  return { taken, toast, feedback };
}

// Entry point

function readPacket(code: string, kind: CodeKind, visit: ScanVisit, formula: string): ScanOutcome {
  const settings = settingsOf(visit);
  if (settings.EMAR_Barcode_2D_Type === '') {
    return { taken: [], alert: SCANNER_TEXT.TEXT_BAR_CODE_TYPE_MISMATCH, feedback: 'none' };
  }
  const delimiter = delimiterOf(settings);
  if (!code.includes(delimiter)) return matchOne(code, kind, visit, formula);
  if (visit.route.isPrn) return fail(SCANNER_TEXT.TEXT_2D_BARCODE_PRN_MESSAGE);
  const scanned = check2DBarTypeString(code, delimiter);
  return scanned ? matchList(scanned, visit, formula) : fail(SCANNER_TEXT.TEXT_NO_MATCH_FOUND_MESSAGE);
}

/** Handles a scanned barcode: looks it up in the current list, and returns what to select and what to show. */
export function readCode(read: { data: string; type: string }, visit: ScanVisit): ScanOutcome {
  const settings = settingsOf(visit);
  const code = read.data.replaceAll('*', '');
  const kind = codeKind(read.type);
  const formula = formulaOf(visit);
  if (!kind) return fail(SCANNER_TEXT.TEXT_BAR_CODE_TYPE_MISMATCH);
  if (isOn(settings.EMAR_Barcode_2D)) return readPacket(code, kind, visit, formula);
  if (kind === '2D') return fail(SCANNER_TEXT.TEXT_2D_NOT_ENABLING_MESSAGE);
  if (/[|,;]/.test(code)) {
    return fail(
      visit.route.isPrn ? SCANNER_TEXT.TEXT_2D_BARCODE_PRN_MESSAGE : SCANNER_TEXT.TEXT_2D_NOT_ENABLING_MESSAGE,
    );
  }
  return matchOne(code, kind, visit, formula);
}
