import {
  getInterventionNo,
  getRecordIntervention,
  getRsnAndIntrValues,
  interventionsOf,
  isOrWasHeld,
} from './recordItems';
import { getNarcoticMoreData } from '../counts/storedCount';
import { readMoreData } from './moreData';
import { formatWall, readWall, recordedWhen } from '../../shell/wallClock';
import type {
  CommunitySettings,
  CountRow,
  MedPassItem,
  MedSpecificForm,
  NarcCountData,
  RecordFormHost,
  RecordFormState,
  SecondSignature,
  VerifiedBy,
} from '../types';

type PassNotes = Pick<RecordFormState, 'notes' | 'medPassNote'>;

/**
 * Adds the reasons for recording a missed or held dose late. `row` must be the dose as it was before this recording.
 */
export function applyMissedHeldReasons(row: MedPassItem, state: RecordFormState): MedPassItem {
  const { selectedMissedNotGivenReasonName: missedReason, selectedHeldNotGivenReasonName: heldReason } = state;
  return {
    ...row,
    Missed_Held_Update_Reason: isOrWasHeld(row) ? heldReason : missedReason,
    Missed_Late_Entry_Reason: missedReason,
  };
}

/** Removes the pass note that the dose was recorded with, which is at the end of its note. */
function withoutPassNote(lines: readonly string[], passNote = ''): readonly string[] {
  const start = lines.length - passNote.split('\n').length;
  return lines.slice(start).join('\n') === passNote ? lines.slice(0, start) : lines;
}

/**
 * Returns the dose's own note, followed by the note for the whole pass. Notes from earlier recordings are kept. Once
 * the dose is recorded, the list shows the first line of its note, so the typed text replaces only that line. If a dose
 * that was just given or refused is corrected, a new pass note replaces the old one.
 */
export function noteOf(selected: MedPassItem, { notes, medPassNote }: PassNotes): string {
  const typed = notes.get(selected.Unique_Id ?? '');
  const earlier = selected.Is_Prn ? [] : (selected.Note ?? '').split('\n');
  const isFirstReplaced = typed !== undefined && selected.isRecentReflection;
  const others = earlier.slice(isFirstReplaced ? 1 : 0);
  const isCorrected = selected.isRecentReflection && (selected.Given || selected.Is_Not_Given);
  const kept = isCorrected && medPassNote !== '' ? withoutPassNote(others, selected.Med_Pass_Note) : others;
  return [typed, ...kept, medPassNote].filter(Boolean).join('\n');
}

export function applyPassNotes(row: MedPassItem, selected: MedPassItem, notes: PassNotes): MedPassItem {
  const { medPassNote } = notes;
  return { ...row, Note: noteOf(selected, notes), ...(medPassNote !== '' && { Med_Pass_Note: medPassNote }) };
}

/** Adds the reason for giving an as-needed dose, and the other interventions that were tried. */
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

/**
 * Replaces the dose's earlier count. If the dose was wasted, its witness signed only for the waste: `Wasted_2ndSig` is
 * kept, because the waste has no other record of its witness, but the new recording isn't signed yet.
 */
export function withNewCount(
  row: MedPassItem,
  countRows: readonly CountRow[],
  settings: CommunitySettings,
): MedPassItem {
  if (countRows.length === 0) return row;
  const { Wasted_2ndSig } = readMoreData(row.MoreData_ob);
  return {
    ...row,
    ...(Wasted_2ndSig && NOT_SIGNED),
    MoreData_ob: { ...getNarcoticMoreData(countRows, settings), ...(Wasted_2ndSig && { Wasted_2ndSig }) },
  };
}

/** Merges fields into the stored count data of a dose. */
export function withCountData(row: MedPassItem, part: VerifiedBy & Pick<NarcCountData, 'Wasted_cb'>): MedPassItem {
  const moreData = readMoreData(row.MoreData_ob);
  return { ...row, MoreData_ob: { ...moreData, NarcCountData: { ...moreData.NarcCountData, ...part } } };
}

/** Returns when and where a count was taken, using the time shown on the screen. */
export function countStamp(communityDT: string, host: Pick<RecordFormHost, 'selectedCommunity'>): Partial<CountRow> {
  const time = readWall(communityDT);
  return {
    Community_Code: host.selectedCommunity.id,
    Date: formatWall(time, 'MM/DD/YYYY'),
    Time: formatWall(time, 'hh:mm A'),
    When: recordedWhen(communityDT),
  };
}
