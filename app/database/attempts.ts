import { isSameCode } from '../shell/commonUtils';
import { isDaylightLabel } from '../shell/communityClock';
import { getDateTimeFromISO } from '../shell/dateTexts';
import { recordedWhen } from '../shell/wallClock';
import type { TableInput } from './databaseOption';
import { joinedLines } from './noteLines';
import { joinedAttempt } from './readings';

/*
 * Two people can record the same dose on different devices before either of them syncs. The server only has one record
 * of it, so `joinDoses` makes one out of both. It keeps one of them and adds the attempts of the other one:
 *
 * | on the server                 | here                       | record that is kept                                   |
 * | ----------------------------- | -------------------------- | ----------------------------------------------------- |
 * | given                         | not given                  | the server's, because the dose must not look open     |
 * | given only by the same person | refused later              | this device's, because the caregiver has corrected it |
 * | given only by the same person | given, then only attempted | this device's, because the caregiver has corrected it |
 * | given                         | given                      | this device's, with the colleague's name in the note  |
 * | not given                     | anything                   | this device's                                         |
 *
 * The counts of a controlled drug are merged separately (`updateEpochMedCountLogData`). While the dose waits for its
 * upload, this device's count replaces the server's, even if the server's record of the dose is kept. The balance is then
 * wrong if the two people entered different quantities for the same poured tablet.
 *
 * These fields of a dose say what happened to it:
 *
 * - `Given`, or `Is_Not_Given` for a refusal. If a refused dose is poured again, `Is_Not_Given` stays set.
 * - `Given_or_Recorded_Person_ID` and `Given_or_Recorded_DT`: who gave, refused or attempted it last, and when.
 * - `Known_Refusal`: when the dose was refused, according to the server. A recording on this device doesn't change it, so
 *   it tells which refusal the caregiver knew about.
 * - `Attempts_Log`: one line per attempt, with the time, a tab, and the employee's ID. A refusal is only added when
 *   another record replaces it.
 */

/** A stored dose, or a downloaded one, which can lack fields. */
type Dose = TableInput<'MedDelivery'>;

type State = 'open' | 'given' | 'refused' | 'refused, then poured again';

/** Returns the state of a dose. One that was only attempted or poured is open. */
function stateOf({ Given, Is_Not_Given, Is_Poured }: Dose): State {
  if (Given) return 'given';
  if (!Is_Not_Given) return 'open';
  return Is_Poured ? 'refused, then poured again' : 'refused';
}

/** Attempts to give a dose, from one of its two records. */
interface Attempts {
  log: string | null | undefined;
  last: Pick<Dose, 'Attempts_Last_Employee_ID' | 'Attempts_Last_When' | 'Attempts_Last_When_Display'>;
  note: string | null | undefined;
}

function attemptsOf(dose: Dose): Attempts {
  const { Attempts_Log, Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display, Note } = dose;
  const last = { Attempts_Last_Employee_ID, Attempts_Last_When, Attempts_Last_When_Display };
  return { log: Attempts_Log, last, note: Note };
}

/** Builds a line for the dose's note: what was recorded, when, and by whom. */
function summaryOf(what: string, { Given_or_Recorded_DT, EmployeeInitial }: Dose): string {
  const { date, time } = getDateTimeFromISO(Given_or_Recorded_DT, 'MM/DD/YY');
  return [what, date, time, EmployeeInitial].filter(Boolean).join(' ');
}

const minuteOf = (time: string | null | undefined): string => (time ?? '').slice(0, 16);

/** Returns the attempts of a refused dose, with the refusal as one of them and its reason in the note. */
function attemptsAndRefusalOf(dose: Dose): Attempts {
  const { Given_or_Recorded_DT, Given_or_Recorded_Person_ID: person, Not_Given_Reason: reason } = dose;
  // The server may not send seconds. Set them to 0, so that the same refusal gives the same line on every device.
  const time = `${minuteOf(Given_or_Recorded_DT).replace('T', ' ')}:00`;
  return {
    log: joinedLines(dose.Attempts_Log, `${time}\t${person ?? ''}`).lines.join('\r'),
    last: {
      Attempts_Last_Employee_ID: person,
      // During daylight-saving time, `Attempts_Last_When` is an hour ahead (see `getDateTimeFromStamp`).
      Attempts_Last_When: (dose.Given_or_Recorded_When ?? 0) + (isDaylightLabel() ? 60 : 0),
      Attempts_Last_When_Display: time,
    },
    note: joinedLines(reason && summaryOf(reason, dose), dose.Note).lines.join('\n'),
  };
}

/**
 * Returns the changes that add attempts and their note to the record that is kept. Returns undefined if it already has
 * all these attempts.
 */
function withAttempts(kept: Dose, { log, last, note }: Attempts): Dose | undefined {
  const { lines, added } = joinedLines(kept.Attempts_Log, log);
  if (added.length === 0) return undefined;
  return {
    ...((last.Attempts_Last_When ?? 0) >= (kept.Attempts_Last_When ?? 0) && last),
    Attempts_Count: lines.length,
    Attempts_Log: lines.sort().join('\r') + '\r',
    Note: joinedLines(kept.Note, note).lines.join('\n'),
  };
}

/** Whether the dose was refused on this device and the server doesn't know that yet. */
function hasUnsentRefusal(mine: Dose): boolean {
  const state = stateOf(mine);
  // The dose is waiting for its upload, so the server can't know about the refusal yet.
  if (state === 'refused') return true;
  if (state !== 'refused, then poured again') return false;
  // Without a person, nobody refused the dose: the office held it.
  if (!mine.Given_or_Recorded_Person_ID) return false;
  // The server may not keep the seconds.
  return minuteOf(mine.Known_Refusal) !== minuteOf(mine.Given_or_Recorded_DT);
}

/** Keeps the server's record, and adds the attempts and the refusal that only this device knows about. */
function keepTheirs(theirs: Dose, mine: Dose): Dose {
  const attempts = withAttempts(theirs, hasUnsentRefusal(mine) ? attemptsAndRefusalOf(mine) : attemptsOf(mine));
  // If nothing was added, there is nothing left to upload.
  if (!attempts) return { ...theirs, Is_Synced: true };
  return {
    ...theirs,
    ...attempts,
    Is_Attempted: true,
    LastMod_Stamp: mine.LastMod_Stamp,
    ...joinedAttempt(mine, theirs),
    Scanned: false,
  };
}

/**
 * Whether a colleague has refused the dose and this device only learns about it now. A refusal that was already known
 * here has been replaced deliberately.
 */
function hasNewRefusal(theirs: Dose, mine: Dose): boolean {
  const recorder = mine.Is_Poured ? mine.Poured_Employee_ID : mine.Given_or_Recorded_Person_ID;
  const isColleagues = !isSameCode(theirs.Given_or_Recorded_Person_ID, recorder);
  return Boolean(theirs.Known_Refusal) && theirs.Known_Refusal !== mine.Known_Refusal && isColleagues;
}

/** Keeps this device's record, and adds the server's note and attempts if the upload would otherwise erase them. */
function keepMine(theirs: Dose, mine: Dose): Dose {
  const { UUID, Note } = theirs;
  const withNote = { UUID, Note: joinedLines(mine.Note, Note).lines.join('\n') };
  // If nobody has recorded the dose on the server yet, its note there is from the office.
  if (Note && !theirs.Given_or_Recorded_Person_ID && !theirs.Attempts_Count) return withNote;
  if (!hasNewRefusal(theirs, mine)) return { UUID, ...withAttempts(mine, attemptsOf(theirs)) };
  // If the dose is still open here, the upload won't replace the refusal on the server, only its note.
  const attempts = stateOf(mine) === 'open' ? attemptsOf(theirs) : attemptsAndRefusalOf(theirs);
  return { ...withNote, ...withAttempts(mine, attempts) };
}

/** Finds the line that `joinDoses` adds to the note if two people have given the dose. */
const ALSO_GIVEN = /^Given \d\d\/\d\d\/\d\d \d\d:\d\d [AP]M\b/;

/**
 * Returns the lines of the server's note that name colleagues who have given the dose as well. Leaves out lines that are in
 * this device's note, too, because somebody has typed those: the note of a new recording comes from the lists on screen,
 * which are older than the lines that `joinDoses` adds.
 */
const alsoGiven = (theirs: Dose, mine: Dose): string[] =>
  joinedLines(mine.Note, theirs.Note).added.filter((line) => ALSO_GIVEN.test(line));

/** Whether the refusal or attempt on this device corrects the server's "given", which the same person had recorded. */
function isCorrection(theirs: Dose, mine: Dose): boolean {
  const person = mine.Given_or_Recorded_Person_ID;
  if (!isSameCode(theirs.Given_or_Recorded_Person_ID, person)) return false;
  // Pouring doesn't change `person`. If somebody else has poured the dose here, `person` may have given it on another
  // device since.
  if (mine.Is_Poured && !isSameCode(mine.Poured_Employee_ID, person)) return false;
  // If a colleague has given the dose as well, it must not look open after the correction.
  if (alsoGiven(theirs, mine).length > 0) return false;
  const givenAt = recordedWhen(theirs.Given_or_Recorded_DT ?? '');
  // Allow for a minute, because the server may round, and the clocks of two devices can differ.
  const isSameTime = (time: number | null | undefined): boolean => Math.abs((time ?? 0) - givenAt) <= 1;
  if (isSameTime(mine.Uploaded_Given_When)) return true;
  // An attempt doesn't change `Given_or_Recorded_When`. If the server's "given" has another time, it comes from another device.
  if (stateOf(mine) === 'open') return isSameTime(mine.Given_or_Recorded_When);
  // Only a later refusal corrects it, and not if the dose was poured again since, because it would look open. If the time is
  // missing, assume that the refusal came last.
  const isEarlier = (mine.Given_or_Recorded_When || Infinity) + 1 < givenAt;
  return stateOf(mine) === 'refused' && !isEarlier;
}

/** Returns the fields of a colleague's newer pour. Otherwise, an attempt made here would be uploaded with the old pour. */
function newerPour({ Poured_When, Poured_When_Display, Poured_Employee_ID, Poured_Initial }: Dose, mine: Dose): Dose {
  if (mine.Is_Poured || (Poured_When ?? 0) <= (mine.Poured_When ?? 0)) return {};
  return { Poured_When, Poured_When_Display, Poured_Employee_ID, Poured_Initial };
}

/**
 * Joins the server's record of a dose with the one on this device, which is waiting for its upload. Returns the changes
 * to the local row.
 */
export function joinDoses(theirs: Dose, mine: Dose): Dose {
  if (!theirs.Given) {
    // If the dose can still be given here, take over whether the office has put it on hold.
    const isDone = ['given', 'refused'].includes(stateOf(mine));
    return { ...keepMine(theirs, mine), ...(!isDone && { On_Hold: theirs.On_Hold, ...newerPour(theirs, mine) }) };
  }
  if (!mine.Given && !isCorrection(theirs, mine)) return keepTheirs(theirs, mine);

  const kept: Dose = { UUID: theirs.UUID, ...withAttempts(mine, attemptsOf(theirs)) };
  const isSamePerson = isSameCode(theirs.Given_or_Recorded_Person_ID, mine.Given_or_Recorded_Person_ID);
  // If two people have given the dose, the record has room for only one name, so the note must mention the other one.
  const colleagues = isSamePerson ? alsoGiven(theirs, mine) : [theirs.Note, summaryOf('Given', theirs)];
  if (colleagues.length === 0) return kept;
  return { ...kept, Note: joinedLines(kept.Note ?? mine.Note, colleagues.join('\n')).lines.join('\n') };
}
