import { isSameCode } from '../shell/commonUtils';
import { getDateTimeFromISO } from '../shell/dateTexts';
import { recordedWhen } from '../shell/wallClock';
import type { MedDeliveryRow } from './types/medicationTypes';

type Dose = Readonly<Partial<Record<keyof MedDeliveryRow, unknown>>>;

/** Whether a dose was given or refused here, and not poured for another try since. */
function hasOutcome({ Given, Is_Not_Given, Is_Poured }: Dose): boolean {
  return Given === true || (Is_Not_Given === true && Is_Poured !== true);
}

const isSamePerson = (first: unknown, second: unknown): boolean => isSameCode(first as string, second as string);

/** The log of attempts ends its lines with a return, a note with a line feed, and a server may write others. */
const linesOf = (text: unknown): string[] => (typeof text === 'string' ? text.split(/[\r\n]/) : []).filter(Boolean);

/** The lines of both texts; those of the second that the first lacks. */
export function joined(first: unknown, second: unknown): { lines: string[]; added: string[] } {
  const known = linesOf(first);
  const added = linesOf(second).filter((line) => !known.includes(line));
  return { lines: [...known, ...added], added };
}

/** What was recorded, when and by whom, for the note of another record. */
function told(what: unknown, { Given_or_Recorded_DT, EmployeeInitial }: Dose): string {
  const { date, time } = getDateTimeFromISO(String(Given_or_Recorded_DT), 'MM/DD/YY');
  return [what, date, time, EmployeeInitial].filter(Boolean).join(' ');
}

/** A refusal is an attempt like others once another record of the dose stands; its reason is in the note. */
function asAttempt(refusal: Dose): Dose {
  const { Given_or_Recorded_Person_ID: person, Not_Given_Reason: reason } = refusal;
  // The server may tell no seconds, and the same refusal must be the same line on every device.
  const time = `${String(refusal.Given_or_Recorded_DT).slice(0, 16).replace('T', ' ')}:00`;
  return {
    ...refusal,
    Attempts_Log: joined(refusal.Attempts_Log, `${time}\t${String(person)}`).lines.join('\r'),
    Attempts_Last_Employee_ID: person,
    Attempts_Last_When: refusal.Given_or_Recorded_When,
    Attempts_Last_When_Display: time,
    Note: [reason && told(reason, refusal), refusal.Note].filter(Boolean).join('\n'),
  };
}

/** What the record of a dose that stands takes over from another one, if that has attempts which it lacks. */
function withAttempts(standing: Dose, other: Dose): Dose | undefined {
  const log = joined(standing.Attempts_Log, other.Attempts_Log);
  if (log.added.length === 0) return undefined;
  const { Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display } = other;
  const isLast = Number(Attempts_Last_When) >= (Number(standing.Attempts_Last_When) || 0);
  return {
    ...(isLast && { Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display }),
    Attempts_Count: log.lines.length,
    Attempts_Log: log.lines.sort().join('\r') + '\r',
    Note: joined(standing.Note, other.Note).lines.join('\n'),
  };
}

const minuteOf = (time: unknown): string => String(time).slice(0, 16);

/** Also one that was poured for another try since, if the server doesn't know of the refusal yet. */
function isRefusedHere(waiting: Dose): boolean {
  const { Given_or_Recorded_DT: time, Given_or_Recorded_Person_ID: person, Known_Refusal } = waiting;
  const isKnown = !person || minuteOf(Known_Refusal) === minuteOf(time);
  return hasOutcome(waiting) || (waiting.Is_Not_Given === true && !isKnown);
}

/**
 * What a dose that a colleague has given keeps of the attempts made here. As long as the server doesn't know them, the
 * dose waits for its upload: as the colleague's, with the attempts beside it.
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
      // Under the same number they would replace the colleague's measurements.
      Record_Items: tried.Res_Vitals_UUID === given.Res_Vitals_UUID ? '' : tried.Record_Items,
    }),
    Record_Items: '',
    Scanned: false,
  };
}

/**
 * What the server's record of a given dose changes of one that waits here. A colleague's stands against whatever was
 * tried, and against a refusal too: whoever noted that didn't know of it. Who gave the dose may take that back.
 */
export function joinGiven(given: Dose, waiting: Dose): Dose {
  const isColleagues = !isSamePerson(given.Given_or_Recorded_Person_ID, waiting.Given_or_Recorded_Person_ID);
  // Not by a refusal that she has noted on another device before. Its clock can be a minute behind.
  const refused = Number(waiting.Given_or_Recorded_When) || Infinity;
  const isEarlier = refused + 1 < recordedWhen(String(given.Given_or_Recorded_DT));
  const isOverruled = !hasOutcome(waiting) || (!waiting.Given && (isColleagues || isEarlier));
  if (isOverruled) return { ...given, ...keptAttempts(given, waiting) };
  // Given by both: one record must tell of both.
  const colleagues = isColleagues && [given.Note, told('Given', given)].join('\n');
  return {
    UUID: given.UUID,
    ...withAttempts(waiting, given),
    ...(colleagues && { Note: joined(waiting.Note, colleagues).lines.join('\n') }),
  };
}

/**
 * What a colleague has tried or refused, as the server has it, adds to a dose that waits here. What was recorded here
 * stands. Sent as it is, it would replace her note and attempts, and with an outcome of its own her refusal.
 */
export function joinTried(theirs: Dose, waiting: Dose): Dose {
  // A refusal that was known here was replaced on purpose.
  const isNews = Boolean(theirs.Known_Refusal) && theirs.Known_Refusal !== waiting.Known_Refusal;
  // A pour leaves the name of whoever refused the dose before it.
  const recorder = waiting.Is_Poured === true ? waiting.Poured_Employee_ID : waiting.Given_or_Recorded_Person_ID;
  const isRefused = isNews && !isSamePerson(theirs.Given_or_Recorded_Person_ID, recorder);
  const isReplaced = waiting.Given === true || waiting.Is_Not_Given === true;
  return {
    UUID: theirs.UUID,
    ...(isRefused && { Note: joined(waiting.Note, theirs.Note).lines.join('\n') }),
    ...withAttempts(waiting, isRefused && isReplaced ? asAttempt(theirs) : theirs),
  };
}
