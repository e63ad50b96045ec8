import { isSameCode } from '../shell/commonUtils';
import { getDateTimeFromISO } from '../shell/dateTexts';
import { recordedWhen } from '../shell/wallClock';
import type { MedDeliveryRow } from './types/medicationTypes';

type Dose = Readonly<Partial<Record<keyof MedDeliveryRow, unknown>>>;

/** Whether a dose was given or refused here, and hasn't been poured again since. */
function hasOutcome({ Given, Is_Not_Given, Is_Poured }: Dose): boolean {
  return Given === true || (Is_Not_Given === true && Is_Poured !== true);
}

const isSamePerson = (first: unknown, second: unknown): boolean => isSameCode(first as string, second as string);

/**
 * Splits a log of attempts or a note into lines: logs use carriage returns, notes line feeds, and a server may use
 * either.
 */
const linesOf = (text: unknown): string[] => (typeof text === 'string' ? text.split(/[\r\n]/) : []).filter(Boolean);

/** The lines of both texts, and those that only the second one has (`added`). */
export function joined(first: unknown, second: unknown): { lines: string[]; added: string[] } {
  const known = linesOf(first);
  const added = linesOf(second).filter((line) => !known.includes(line));
  return { lines: [...known, ...added], added };
}

/** What was recorded, when, and by whom: a line for the note of another record. */
function summaryOf(what: unknown, { Given_or_Recorded_DT, EmployeeInitial }: Dose): string {
  const { date, time } = getDateTimeFromISO(String(Given_or_Recorded_DT), 'MM/DD/YY');
  return [what, date, time, EmployeeInitial].filter(Boolean).join(' ');
}

/** Turns a refusal into an attempt, since another record of the dose is kept. The reason goes into the note. */
function asAttempt(refusal: Dose): Dose {
  const { Given_or_Recorded_Person_ID: person, Not_Given_Reason: reason } = refusal;
  // Set the seconds to 0, since the server may not send them: the same refusal must give the same line everywhere.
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

/** What the kept record of a dose takes over from another one; undefined if that has no further attempts. */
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
 * Whether the dose was refused here. A dose poured again since counts, too, if the server doesn't know of the refusal
 * yet.
 */
function isRefusedHere(waiting: Dose): boolean {
  const { Given_or_Recorded_DT: time, Given_or_Recorded_Person_ID: person, Known_Refusal } = waiting;
  const isKnown = !person || minuteOf(Known_Refusal) === minuteOf(time);
  return hasOutcome(waiting) || (waiting.Is_Not_Given === true && !isKnown);
}

/**
 * Adds the attempts made here to a dose that a colleague has given. If the server doesn't know these attempts, the dose
 * still has to be uploaded: as the colleague's record, with the attempts added.
 */
function keptAttempts(given: Dose, waiting: Dose): Dose {
  const tried = isRefusedHere(waiting) ? asAttempt(waiting) : waiting;
  const attempts = withAttempts(given, tried);
  if (!attempts) return { Is_Synced: true };
  return {
    ...attempts,
    Is_Attempted: true,
    LastMod_Stamp: tried.LastMod_Stamp,
    Joined_Attempt: JSON.stringify({
      Given_or_Recorded_DT: tried.Given_or_Recorded_DT,
      Given_or_Recorded_Person_ID: tried.Given_or_Recorded_Person_ID,
      Res_Vitals_UUID: tried.Res_Vitals_UUID,
      // In the same vitals record, they would replace the colleague's readings.
      Record_Items: tried.Res_Vitals_UUID === given.Res_Vitals_UUID ? '' : tried.Record_Items,
    }),
    Record_Items: '',
    Scanned: false,
  };
}

/**
 * What the server's record of a given dose changes in a dose that is waiting here. If a colleague has given it, her
 * record is kept: attempts and refusals made here were recorded without knowing that. If the same person gave it, a
 * later refusal corrects her record.
 */
export function joinGiven(given: Dose, waiting: Dose): Dose {
  const isColleagues = !isSamePerson(given.Given_or_Recorded_Person_ID, waiting.Given_or_Recorded_Person_ID);
  // An earlier refusal by the same person doesn't count. Allow for a minute's difference between the devices' clocks.
  const refused = Number(waiting.Given_or_Recorded_When) || Infinity;
  const isEarlier = refused + 1 < recordedWhen(String(given.Given_or_Recorded_DT));
  const isOverruled = !hasOutcome(waiting) || (!waiting.Given && (isColleagues || isEarlier));
  if (isOverruled) return { ...given, ...keptAttempts(given, waiting) };
  // Both have given the dose, so its one record must mention both.
  const colleagues = isColleagues && [given.Note, summaryOf('Given', given)].join('\n');
  return {
    UUID: given.UUID,
    ...withAttempts(waiting, given),
    ...(colleagues && { Note: joined(waiting.Note, colleagues).lines.join('\n') }),
  };
}

/**
 * What a colleague's attempt or refusal adds to a dose that is waiting here. The recording made here is kept. Uploaded
 * without this addition, it would erase her note and attempts and, if the dose was given or refused here, her refusal.
 */
export function joinTried(theirs: Dose, waiting: Dose): Dose {
  // A refusal that this device already knew was replaced on purpose.
  const isNewRefusal = Boolean(theirs.Known_Refusal) && theirs.Known_Refusal !== waiting.Known_Refusal;
  // After a pour, `Given_or_Recorded_Person_ID` still names the person who refused the dose before it.
  const recorder = waiting.Is_Poured === true ? waiting.Poured_Employee_ID : waiting.Given_or_Recorded_Person_ID;
  const isRefused = isNewRefusal && !isSamePerson(theirs.Given_or_Recorded_Person_ID, recorder);
  const isReplaced = waiting.Given === true || waiting.Is_Not_Given === true;
  return {
    UUID: theirs.UUID,
    ...(isRefused && { Note: joined(waiting.Note, theirs.Note).lines.join('\n') }),
    ...withAttempts(waiting, isRefused && isReplaced ? asAttempt(theirs) : theirs),
  };
}
