import { getRecordIntervention, getInterventionNo, getRsnAndIntrValues, interventionsOf } from './recordItems';
import { readMoreData } from './moreData';
import type { MedicationNote, MedPassItem, MedSpecificForm, NarcCountData, SecondSignature, VerifiedBy } from './types';

/** Why a missed or held dose is recorded late. */
export function applyMissedHeldReasons(row: MedPassItem, missedReason: string, heldReason: string): MedPassItem {
  return {
    ...row,
    Missed_Held_Update_Reason: row.Is_Held ? heldReason : missedReason,
    Missed_Late_Entry_Reason: missedReason,
  };
}

/** The medication's own note, which missed and held doses don't have, and below it the note of the whole pass. */
export function applyPassNotes(row: MedPassItem, notes: readonly MedicationNote[], passNote: string): MedPassItem {
  const own = row.Is_Missed_Held
    ? undefined
    : notes.findLast((note) => Number(note.Res_Med_ID) === Number(row.Res_Med_ID))?.value;
  return {
    ...row,
    Note: [own, passNote].filter(Boolean).join('\n'),
    ...(passNote !== '' && { Med_Pass_Note: passNote }),
  };
}

/** Why a dose as needed was given, and what else was tried. */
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

export function verifiedBy(signature: SecondSignature): VerifiedBy {
  const { SecondSig_Employee_ID, SecondSig_When, ...verified } = signature;
  return verified;
}

export function withSecondSignature(row: MedPassItem, signature: SecondSignature | undefined): MedPassItem {
  if (!signature) return row;
  const { SecondSig_Employee_ID, SecondSig_When } = signature;
  return { ...row, SecondSig_Employee_ID, SecondSig_When };
}

/** Adds to what is stored about the dose's count. */
export function withCountData(row: MedPassItem, part: VerifiedBy & Pick<NarcCountData, 'Wasted_cb'>): MedPassItem {
  const moreData = readMoreData(row.MoreData_ob);
  return { ...row, MoreData_ob: { ...moreData, NarcCountData: { ...moreData.NarcCountData, ...part } } };
}
