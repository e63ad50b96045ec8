import { getRecordIntervention, getInterventionNo, getRsnAndIntrValues, interventionsOf } from './recordItems';
import { getNarcoticMoreData } from '../counts/countRows';
import { readMoreData } from './moreData';
import type {
  CommunitySettings,
  CountRow,
  MedPassItem,
  MedSpecificForm,
  NarcCountData,
  RecordFormState,
  SecondSignature,
  VerifiedBy,
} from '../types';

type PassNotes = Pick<RecordFormState, 'notes' | 'medPassNote'>;

/** Adds why a missed or held dose is recorded late. Needs the dose as it was before this recording. */
export function applyMissedHeldReasons(row: MedPassItem, missedReason: string, heldReason: string): MedPassItem {
  return {
    ...row,
    Missed_Held_Update_Reason: row.Is_Held || row.Not_Given_Reason ? heldReason : missedReason,
    Missed_Late_Entry_Reason: missedReason,
  };
}

/**
 * The dose's own note, followed by the note for the whole pass. A note from an attempt stays until it is changed. Once
 * the resident is opened again, the list no longer shows that note, so a new one is added to it.
 */
export function noteOf(selected: MedPassItem, { notes, medPassNote }: PassNotes): string {
  const typed = notes.get(selected.Unique_Id ?? '');
  const isKept = !selected.Is_Prn && (typed === undefined || !selected.isRecentReflection);
  return [typed, isKept && selected.Note, medPassNote].filter(Boolean).join('\n');
}

export function applyPassNotes(row: MedPassItem, selected: MedPassItem, notes: PassNotes): MedPassItem {
  const { medPassNote } = notes;
  return {
    ...row,
    Note: noteOf(selected, notes),
    ...(medPassNote !== '' && { Med_Pass_Note: medPassNote }),
  };
}

/** Adds why an as-needed dose was given, and what else was tried. */
export function applyPrnReasonAndInterventions(
  row: MedPassItem,
  selected: MedPassItem,
  form: MedSpecificForm,
): MedPassItem {
  const { Indicated_For = '', NonMedication_Intervention } = selected.Medication_Detail ?? {};
  const reasons = Indicated_For.split(',');
  const chosen = getRsnAndIntrValues(form, selected, 'Intervention');
  const offered = getRecordIntervention(interventionsOf(NonMedication_Intervention));
  const numbers = offered.length === 1 ? '1' : NonMedication_Intervention && chosen ? getInterventionNo(chosen) : '';
  return {
    ...row,
    PRN_Reason_Given:
      reasons.length === 1 ? Indicated_For : getRsnAndIntrValues(form, selected, 'Reason').replaceAll('\r', ', '),
    NonMed_Intervention_Numbers: numbers,
    InterventionsResults: numbers && `Intervention(s): ${numbers}`,
  };
}

const NOT_SIGNED = { SecondSig_Employee_ID: '', SecondSig_When: 0 };

export function isSigned(signature: SecondSignature | undefined): signature is SecondSignature {
  return signature !== undefined && signature.SecondSig_Employee_ID !== '';
}

export function verifiedBy(signature: SecondSignature): VerifiedBy {
  const { VerifiedBy_UserName_var, VerifiedBy_NameTitle_var, VerifiedBy_UserID_var, VerifiedBy_when } = signature;
  return { VerifiedBy_UserName_var, VerifiedBy_NameTitle_var, VerifiedBy_UserID_var, VerifiedBy_when };
}

export function withSecondSignature(row: MedPassItem, signature: SecondSignature | undefined): MedPassItem {
  if (!signature) return row;
  const { SecondSig_Employee_ID, SecondSig_When } = signature;
  return { ...row, SecondSig_Employee_ID, SecondSig_When };
}

/** A new count replaces the earlier one. If that was a waste, its witness is removed, too: they signed nothing else. */
export function withNewCount(
  row: MedPassItem,
  countRows: readonly CountRow[],
  settings: CommunitySettings,
): MedPassItem {
  if (countRows.length === 0) return row;
  const isWaste = readMoreData(row.MoreData_ob).Wasted_2ndSig !== undefined;
  return { ...row, ...(isWaste && NOT_SIGNED), MoreData_ob: getNarcoticMoreData(countRows, settings) };
}

/** Adds to what is stored about the dose's count. */
export function withCountData(row: MedPassItem, part: VerifiedBy & Pick<NarcCountData, 'Wasted_cb'>): MedPassItem {
  const moreData = readMoreData(row.MoreData_ob);
  return { ...row, MoreData_ob: { ...moreData, NarcCountData: { ...moreData.NarcCountData, ...part } } };
}
