import { passingBuffers } from '../../emar/lists/shiftWindow';
import type { CommunitySettings, ShiftProvider } from '../../emar/types';
import { addDays, MINUTE } from '../../shell/dateFormat';
import { clockText, formatWall, readWall } from '../../shell/wallClock';
import { PRE_POUR, SELECT_MED_TIME } from '../../shell/texts/medPassTexts';
import { typedTime } from './prePourTime';

const STEP = 5 * MINUTE;
const HALF_DAY = 12 * 60 * MINUTE;

/** State of the dialog for an earlier administration time. All times are the community's wall-clock times. */
export interface TimeChoice {
  readonly isMilitary: boolean;
  /** Earliest time allowed: the start of the shift, minus how early its doses can be given. */
  readonly earliest: Date | undefined;
  /** The community's current time. */
  readonly now: Date;
  readonly time: Date;
  /** Text in the input field. */
  readonly text: string;
  readonly isWellFormed: boolean;
  readonly isAccepted: boolean;
}

const toTheMinute = (time: Date): Date => new Date(Math.floor(time.getTime() / MINUTE) * MINUTE);

function shiftStart(provider: ShiftProvider, settings: CommunitySettings): Date | undefined {
  const { Schedule, Shift_Start } = provider;
  const start = readWall(`${'Start_Date' in Schedule ? Schedule.Start_Date : ''} ${Shift_Start}`);
  return Number.isNaN(start.getTime())
    ? undefined
    : new Date(start.getTime() - passingBuffers(settings).before * MINUTE);
}

/** Returns the initial state, which starts from the time shown in the medication pass. */
export function startTimeChoice(
  shownTime: string,
  communityDT: string,
  provider: ShiftProvider,
  settings: CommunitySettings,
  isMilitary: boolean,
): TimeChoice {
  const time = toTheMinute(readWall(shownTime));
  return {
    isMilitary,
    earliest: shiftStart(provider, settings),
    now: readWall(communityDT),
    time,
    text: clockText(time, isMilitary),
    isWellFormed: true,
    isAccepted: true,
  };
}

const choose = (choice: TimeChoice, time: number): TimeChoice => ({
  ...choice,
  time: new Date(time),
  text: clockText(new Date(time), choice.isMilitary),
  isWellFormed: true,
  isAccepted: true,
});

export const mayBeLater = ({ time, now }: TimeChoice): boolean => time < toTheMinute(now);
export const mayBeEarlier = ({ time, earliest }: TimeChoice): boolean => !earliest || time > earliest;

/** Moves the time forward by five minutes, but never past the current time. */
export function laterTime(choice: TimeChoice): TimeChoice {
  return choose(choice, Math.min(choice.time.getTime() + STEP, toTheMinute(choice.now).getTime()));
}

export function earlierTime(choice: TimeChoice): TimeChoice {
  return choose(choice, Math.max(choice.time.getTime() - STEP, choice.earliest?.getTime() ?? 0));
}

/** Updates the current time while the dialog is open. */
export const atTime = (choice: TimeChoice, communityDT: string): TimeChoice => ({
  ...choice,
  now: readWall(communityDT),
});

/** Whether a time is ambiguous without AM or PM. For example, a long shift can include both 6:30 AM and 6:30 PM. */
function isUnclear(text: string, time: Date, { isMilitary, earliest, now }: TimeChoice): boolean {
  const lacksMarker = !isMilitary && !/m$/i.test(text);
  return lacksMarker && (!earliest || time >= earliest) && time.getTime() + HALF_DAY <= now.getTime();
}

/** Parses a typed time. A future time means yesterday's, provided that the shift had already started by then. */
function lastTime(text: string, { isMilitary, earliest, now }: TimeChoice): Date | undefined {
  const today = typedTime(text, isMilitary, now);
  if (!today || today <= now) return today;
  const before = addDays(today, -1, 'utc');
  return earliest && before >= earliest ? before : today;
}

export function typeTime(choice: TimeChoice, typed: string): TimeChoice {
  const text = typed.trimStart();
  const read = lastTime(text.trimEnd(), choice);
  const time = read && !isUnclear(text.trimEnd(), read, choice) ? read : undefined;
  const isAccepted = time !== undefined && (!choice.earliest || time >= choice.earliest);
  return { ...choice, text, isWellFormed: time !== undefined, isAccepted, ...(isAccepted && { time }) };
}

export const isAfterNow = ({ time, now }: TimeChoice): boolean => time > now;

export const canBeSaved = (choice: TimeChoice): boolean => choice.isAccepted && !isAfterNow(choice);

/** Returns the error message for the time, or '' if there is none. */
export function timeMessage(choice: TimeChoice): string {
  if (!choice.isWellFormed) return PRE_POUR.VALIDATION_MSG.INCORRECT_TIME_FORMAT;
  return canBeSaved(choice) ? '' : SELECT_MED_TIME.INCORRECT_BEYOND_PROVIDER;
}

/** Returns the time in the format that the medication pass expects. */
export const chosenTime = ({ time }: TimeChoice): string => formatWall(time, 'MM/DD/YYYY HH:mm');
