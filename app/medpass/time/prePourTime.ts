import { type CommunityData, isOn } from '../../emar/types';
import { fieldsOf, MINUTE, parseDateBy } from '../../shell/dateFormat';
import { getHourAndMinute_24, getHoursMinsFrom24 } from '../../shell/dateTexts';
import { PRE_POUR } from '../../shell/texts/medPassTexts';
import { clockText, formatWall, readWall } from '../../shell/wallClock';

const QUARTER = 15 * MINUTE;
const HOUR = 60 * MINUTE;
const ENTRY =
  /^(((0?[1-9]|1[0-2]).[0-5]\d(.[0-5]\d)? ?( [AaPp][Mm]))|((0?\d|1\d|2[0-3]).[0-5]\d(.[0-5]\d)?)|(([01]\d|2[0-3])[0-5]\d))$/;

/** Result of the dialog: what time medications should be poured for. */
export interface PrePourChoice {
  pourTime: boolean;
  /** "HH:mm" with a 24-hour clock, otherwise "hh:mm A". */
  prePourTime: string;
  /** Formatted as "M/D/YYYY". */
  pouringDate: string;
}

/** State of the dialog for the pour time. All times are the community's wall-clock times. */
export interface PourTimeChoice {
  readonly isMilitary: boolean;
  readonly earliest: Date;
  readonly latest: Date;
  readonly time: Date;
  /** Text in the input field. */
  readonly text: string;
  readonly isWellFormed: boolean;
  /** Whether the typed text lacks an uppercase "AM" or "PM". Always false with a 24-hour clock. */
  readonly lacksMarker: boolean;
}

/** Starts an hour from now, rounded to 15 minutes. The latest time allowed is `hours` after that. */
export function startPourTime(communityDT: string, hours: number, isMilitary: boolean): PourTimeChoice {
  const now = Math.floor(readWall(communityDT).getTime() / MINUTE) * MINUTE;
  const time = new Date(Math.round((now + HOUR) / QUARTER) * QUARTER);
  return {
    isMilitary,
    earliest: new Date(now + 30 * MINUTE),
    latest: new Date(time.getTime() + hours * HOUR),
    time,
    text: clockText(time, isMilitary),
    isWellFormed: true,
    lacksMarker: false,
  };
}

const choose = (choice: PourTimeChoice, time: number): PourTimeChoice => ({
  ...choice,
  time: new Date(time),
  text: clockText(new Date(time), choice.isMilitary),
  isWellFormed: true,
  lacksMarker: false,
});

/** Moves the time forward by 15 minutes, but never past the latest time allowed. */
export function laterPourTime(choice: PourTimeChoice): PourTimeChoice {
  return choose(choice, Math.min(choice.time.getTime() + QUARTER, choice.latest.getTime()));
}

export function earlierPourTime(choice: PourTimeChoice): PourTimeChoice {
  return choose(choice, Math.max(choice.time.getTime() - QUARTER, choice.earliest.getTime()));
}

/** Parses a typed time of day and combines it with the date of `day`. Returns undefined if the text isn't a time. */
export function typedTime(text: string, isMilitary: boolean, day: Date): Date | undefined {
  const read = isMilitary
    ? getHoursMinsFrom24(text.replace(/^(\d{1,2})\D/, '$1').padStart(4, '0'))
    : getHourAndMinute_24(text);
  const [hour, minute] = [Number(read?.sHours), Number(read?.sMinutes)];
  if (!ENTRY.test(text) || !(hour <= 23 && minute <= 59)) return undefined;
  const fields = fieldsOf(day, 'utc');
  return new Date(Date.UTC(fields.year, fields.month - 1, fields.day, hour, minute));
}

/** Updates the time of day as the caregiver types. The date never changes. */
export function typePourTime(choice: PourTimeChoice, text: string): PourTimeChoice {
  const lacksMarker = !choice.isMilitary && !/AM|PM/.test(text);
  const time = typedTime(text, choice.isMilitary, choice.time);
  return { ...choice, text, lacksMarker, isWellFormed: time !== undefined, ...(time && { time }) };
}

export const mayBeLater = ({ time, latest }: PourTimeChoice): boolean => time < latest;
export const mayBeEarlier = ({ time, earliest }: PourTimeChoice): boolean => time > earliest;

export function isInRange({ time, earliest, latest }: PourTimeChoice): boolean {
  return earliest <= time && time <= latest;
}

export function canBeSaved(choice: PourTimeChoice): boolean {
  return choice.isWellFormed && isInRange(choice);
}

/** Returns the error message for the time, or '' if there is none. */
export function pourTimeMessage(choice: PourTimeChoice): string {
  if (!choice.isWellFormed) return PRE_POUR.VALIDATION_MSG.INCORRECT_TIME_FORMAT;
  return isInRange(choice) && !choice.lacksMarker ? '' : PRE_POUR.VALIDATION_MSG.BUFFER_VALIDATION;
}

export function prePourChoice(choice: PourTimeChoice): PrePourChoice {
  return {
    pourTime: choice.isWellFormed,
    prePourTime: formatWall(choice.time, choice.isMilitary ? 'HH:mm' : 'hh:mm A'),
    pouringDate: formatWall(choice.time, 'M/D/YYYY'),
  };
}

export function pouringFor({ prePour, selectedCommunitySetting }: CommunityData): string {
  const { prePourTime: time = '' } = prePour;
  const isMilitary = isOn(selectedCommunitySetting.Time_Use_Military_Format);
  return `Pouring For: ${isMilitary ? formatWall(parseDateBy(time, ['HH:mm', 'hh:mm A'], 'utc'), 'HHmm') : time}`;
}
