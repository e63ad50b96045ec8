import { isSameCode } from '../shell/commonUtils';
import { getDateTimeFromISO } from '../shell/dateTexts';
import type { MedDeliveryRow } from './types/medicationTypes';

type Dose = Readonly<Partial<Record<keyof MedDeliveryRow, unknown>>>;

/** Whether a dose was given or refused here, and not poured for another try since. */
function hasOutcome({ Given, Is_Not_Given, Is_Poured }: Dose): boolean {
  return Given === true || (Is_Not_Given === true && Is_Poured !== true);
}

const linesOf = (text: unknown, end: string): string[] =>
  (typeof text === 'string' ? text.split(end) : []).filter(Boolean);

/** The lines of both texts; those of the second that the first lacks. */
export function joined(first: unknown, second: unknown, end: string): { lines: string[]; added: string[] } {
  const known = linesOf(first, end);
  const added = linesOf(second, end).filter((line) => !known.includes(line));
  return { lines: [...known, ...added], added };
}

const LAST_ATTEMPT = ['Attempts_Last_Employee_ID', 'Attempts_Last_When', 'Attempts_Last_When_Display'] as const;

/** A refusal is an attempt like others once a colleague has given the dose; its reason stands in the note. */
function asAttempt(waiting: Dose): Dose {
  if (!hasOutcome(waiting)) return waiting;
  const { Attempts_Log = '', Given_or_Recorded_Person_ID: person, Not_Given_Reason: reason } = waiting;
  const time = String(waiting.Given_or_Recorded_DT).slice(0, 19).replace('T', ' ');
  return {
    ...waiting,
    Attempts_Log: `${String(Attempts_Log)}${time}\t${String(person)}\r`,
    Attempts_Last_Employee_ID: person,
    Attempts_Last_When: waiting.Given_or_Recorded_When,
    Attempts_Last_When_Display: time,
    Note: [reason, waiting.Note].filter(Boolean).join('\n'),
  };
}

/**
 * What a dose that a colleague has given keeps of the attempts made here. As long as the server doesn't know them, the
 * dose waits for its upload: as the colleague's, with the attempts beside it.
 */
function keptAttempts(given: Dose, waiting: Dose): Dose {
  const tried = asAttempt(waiting);
  const log = joined(given.Attempts_Log, tried.Attempts_Log, '\r');
  if (log.added.length === 0) return { Is_Synced: true };
  const isLast = Number(tried.Attempts_Last_When) >= (Number(given.Attempts_Last_When) || 0);
  return {
    ...(isLast && Object.fromEntries(LAST_ATTEMPT.map((field) => [field, tried[field]]))),
    Attempts_Count: log.lines.length,
    Attempts_Log: log.lines.sort().join('\r') + '\r',
    Is_Attempted: true,
    Note: joined(given.Note, tried.Note, '\n').lines.join('\n'),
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

/** The note of a dose that was given here and by a colleague: it has one record, which must tell of both. */
function noteOfBoth(given: Dose, own: Dose): string {
  const { date, time } = getDateTimeFromISO(String(given.Given_or_Recorded_DT), 'MM/DD/YY');
  const colleagues = [given.Note, `Given ${date} ${time} ${String(given.EmployeeInitial)}`].filter(Boolean).join('\n');
  return joined(own.Note, colleagues, '\n').lines.join('\n');
}

/**
 * What the server's record of a given dose changes of one that waits here. A colleague's stands against whatever was
 * tried, and against a refusal too: whoever noted that didn't know of it. Who gave the dose may take that back.
 */
export function joinGiven(given: Dose, waiting: Dose): Dose {
  const isColleagues = !isSameCode(
    given.Given_or_Recorded_Person_ID as string,
    waiting.Given_or_Recorded_Person_ID as string,
  );
  if (!hasOutcome(waiting) || (isColleagues && !waiting.Given)) return { ...given, ...keptAttempts(given, waiting) };
  return isColleagues ? { UUID: given.UUID, Note: noteOfBoth(given, waiting) } : { UUID: given.UUID };
}
