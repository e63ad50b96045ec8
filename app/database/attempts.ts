import { isSameCode } from '../shell/commonUtils';
import { getDateTimeFromISO } from '../shell/dateTexts';
import { recordedWhen } from '../shell/wallClock';
import { joinedAttempt } from './readings';
import type { MedDeliveryRow } from './types/medicationTypes';

type Dose = Readonly<Partial<Record<keyof MedDeliveryRow, unknown>>>;

/** Whether the dose was given or refused here and hasn't been poured again since. */
function hasOutcome({ Given, Is_Not_Given, Is_Poured }: Dose): boolean {
  return Given === true || (Is_Not_Given === true && Is_Poured !== true);
}

const isSamePerson = (first: unknown, second: unknown): boolean => isSameCode(first as string, second as string);

/**
 * Splits an attempts log or a note into lines. Logs use carriage returns and notes use line feeds, but a server may
 * send either.
 */
const linesOf = (text: unknown): string[] => (typeof text === 'string' ? text.split(/[\r\n]/) : []).filter(Boolean);

/** Merges the lines of two texts without duplicates. `added` has the lines that only the second text contains. */
export function joined(first: unknown, second: unknown): { lines: string[]; added: string[] } {
  const known = linesOf(first);
  const added = linesOf(second).filter((line) => !known.includes(line));
  return { lines: [...known, ...added], added };
}

/** Builds a line for the dose's note: what was recorded, when, and by whom. */
function summaryOf(what: unknown, { Given_or_Recorded_DT, EmployeeInitial }: Dose): string {
  const { date, time } = getDateTimeFromISO(String(Given_or_Recorded_DT), 'MM/DD/YY');
  return [what, date, time, EmployeeInitial].filter(Boolean).join(' ');
}

/** Converts a refusal into an attempt and moves its reason into the note. Used when another record of the dose wins. */
function asAttempt(refusal: Dose): Dose {
  const { Given_or_Recorded_Person_ID: person, Not_Given_Reason: reason } = refusal;
  // The server may not send seconds. Set them to 0, so that the same refusal gives the same line on every device.
  const time = `${String(refusal.Given_or_Recorded_DT).slice(0, 16).replace('T', ' ')}:00`;
  return {
    ...refusal,
    Attempts_Log: joined(refusal.Attempts_Log, `${time}\t${String(person)}`).lines.join('\r'),
    Attempts_Last_Employee_ID: person,
    Attempts_Last_When: refusal.Given_or_Recorded_When,
    Attempts_Last_When_Display: time,
    Note: joined(reason && summaryOf(reason, refusal), refusal.Note).lines.join('\n'),
  };
}

/**
 * Returns the changes that add another record's attempts to the record that is kept, or undefined if there are none to
 * add.
 */
function withAttempts(kept: Dose, other: Dose): Dose | undefined {
  const log = joined(kept.Attempts_Log, other.Attempts_Log);
  if (log.added.length === 0) return undefined;
  const { Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display } = other;
  const isLast = Number(Attempts_Last_When) >= (Number(kept.Attempts_Last_When) || 0);
  return {
    ...(isLast && { Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display }),
    Attempts_Count: log.lines.length,
    Attempts_Log: log.lines.sort().join('\r') + '\r',
    Note: joined(kept.Note, other.Note).lines.join('\n'),
  };
}

const minuteOf = (time: unknown): string => String(time).slice(0, 16);

/**
 * Whether the dose was refused here. If it has been poured again since, the refusal still counts as long as the server
 * doesn't know about it.
 */
function isRefusedHere(waiting: Dose): boolean {
  const { Given_or_Recorded_DT: time, Given_or_Recorded_Person_ID: person, Known_Refusal } = waiting;
  const isKnown = !person || minuteOf(Known_Refusal) === minuteOf(time);
  return hasOutcome(waiting) || (waiting.Is_Not_Given === true && !isKnown);
}

/**
 * Adds the attempts made on this device to a dose that a colleague has given. If the server doesn't know these
 * attempts, the dose must still be uploaded, as the colleague's record with the attempts added.
 */
function keptAttempts(given: Dose, waiting: Dose): Dose {
  const tried = isRefusedHere(waiting) ? asAttempt(waiting) : waiting;
  const attempts = withAttempts(given, tried);
  if (!attempts) return { Is_Synced: true };
  return {
    ...attempts,
    Is_Attempted: true,
    LastMod_Stamp: tried.LastMod_Stamp,
    ...joinedAttempt(tried, given),
    Scanned: false,
  };
}

/**
 * Resolves a conflict: the server says that the dose was given, while a local record of it is waiting for upload.
 * Returns the changes to the local row.
 *
 * A colleague's "given" wins over attempts and refusals made here, because they were recorded without knowing about it.
 * If the same person gave the dose and refused it later, the refusal wins as a correction.
 */
export function joinGiven(given: Dose, waiting: Dose): Dose {
  const isColleagues = !isSamePerson(given.Given_or_Recorded_Person_ID, waiting.Given_or_Recorded_Person_ID);
  // A refusal by the same person only wins if it is the later record. Allow for a clock difference of one minute
  // between devices.
  const refused = Number(waiting.Given_or_Recorded_When) || Infinity;
  const isEarlier = refused + 1 < recordedWhen(String(given.Given_or_Recorded_DT));
  const isOverruled = !hasOutcome(waiting) || (!waiting.Given && (isColleagues || isEarlier));
  if (isOverruled) return { ...given, ...keptAttempts(given, waiting) };
  // Both caregivers have given the dose. There is only one record, so it must mention both.
  const colleagues = isColleagues && [given.Note, summaryOf('Given', given)].join('\n');
  return {
    UUID: given.UUID,
    ...withAttempts(waiting, given),
    ...(colleagues && { Note: joined(waiting.Note, colleagues).lines.join('\n') }),
  };
}

/**
 * Resolves a conflict: a colleague has attempted or refused the dose, while a local record of it is waiting for upload.
 * Returns the changes to the local row.
 *
 * The local record is kept. The colleague's note and attempts are added to it, because the upload would otherwise erase
 * them. If the dose was also given or refused here, a colleague's refusal is added as an attempt.
 */
export function joinTried(theirs: Dose, waiting: Dose): Dose {
  // Ignore a refusal that this device already knew about. The caregiver has replaced it deliberately.
  const isNewRefusal = Boolean(theirs.Known_Refusal) && theirs.Known_Refusal !== waiting.Known_Refusal;
  // If a refused dose is poured again, `Given_or_Recorded_Person_ID` still names the person who refused it.
  const recorder = waiting.Is_Poured === true ? waiting.Poured_Employee_ID : waiting.Given_or_Recorded_Person_ID;
  const isRefused = isNewRefusal && !isSamePerson(theirs.Given_or_Recorded_Person_ID, recorder);
  const isReplaced = waiting.Given === true || waiting.Is_Not_Given === true;
  return {
    UUID: theirs.UUID,
    ...(isRefused && { Note: joined(waiting.Note, theirs.Note).lines.join('\n') }),
    ...withAttempts(waiting, isRefused && isReplaced ? asAttempt(theirs) : theirs),
  };
}
