import { dateTimeWithFormat } from '../../emar/lists/rowTexts';
import type { MedicationDetail, MedPassItem } from '../../emar/types';
import { parseJSON } from '../../shell/commonUtils';
import { getDateTimeFromISO, removeLeadingZeros } from '../../shell/dateTexts';

/** Returns the drug's shape, color and imprint. */
export function descriptionOf({ Drug_Shape, Drug_Color, Drug_Imprint }: MedicationDetail): string {
  const look = [Drug_Shape, Drug_Color].filter(Boolean).join(', ');
  return Drug_Imprint ? `${look}\nImprint: ${Drug_Imprint}` : look;
}

/** Returns when and by whom the medication was last given or refused. If it never was, the server sends "null". */
export function previousPass({ prevInfo }: MedicationDetail): string {
  return prevInfo && prevInfo !== 'null' ? prevInfo : '';
}

/** Returns the note typed in the list. Falls back to the first line of the dose's own note if it was just recorded. */
export function scheduledNote(row: MedPassItem, typed: string | undefined): string {
  const stored = row.isRecentReflection && row.Note?.trim() ? row.Note : '';
  return typed ?? stored.split('\n')[0] ?? '';
}

/** Returns the note typed in the list. If the dose still needs a result, falls back to the note it was given with. */
export function asNeededNote(row: MedPassItem, typed: string | undefined, isResultDue: boolean): string {
  return typed ?? (isResultDue ? (row.Note ?? '').trim() : '');
}

export function reasonsGiven({ PRN_Reason_Given }: MedPassItem): string {
  return (PRN_Reason_Given ?? '').replaceAll('\r', ', ');
}

/** Returns when and by whom an as-needed dose was given. */
export function givenText({ Given_or_Recorded_DT, EmployeeInitial = '' }: MedPassItem, isMilitary: boolean): string {
  const { date, time } = getDateTimeFromISO(Given_or_Recorded_DT, 'M/D/YY', isMilitary);
  return `${date} ${isMilitary ? time : removeLeadingZeros(time)} ${EmployeeInitial}`;
}

/** Returns when and by whom the result of an as-needed dose was recorded. */
export function resultText(row: MedPassItem, isMilitary: boolean): string {
  const { PRN_Results, PRN_Result_When_Display: when, PRN_Recorded_By } = row;
  if (!PRN_Results || !when) return '';
  const initials = parseJSON<{ Initials_Display?: string } | null>(PRN_Recorded_By)?.Initials_Display ?? '';
  return `${dateTimeWithFormat(when, 'M/D/YYYY hh:mm A', isMilitary)} ${initials}`;
}
