import { convertObjectsIntoString, IsJsonString } from '../../shell/commonUtils';
import { parseDate } from '../../shell/dateFormat';
import {
  convertISODateToDtTm,
  getDateTimeFromISO,
  getDateTimeInCommunityFormat,
  removeLeadingZeros,
} from '../../shell/dateTexts';
import { REFILL_STATUS } from '../../shell/texts/medPassTexts';
import type { MedPassItem } from '../types';
import { formatWall, getDateTimeFromStamp, pouredTimeFromWhen, readWall, recordedWhen } from '../../shell/wallClock';

/** Returns the text for when a dose is due: its time, or the name of its time range. */
export function dueTime(row: MedPassItem, isMilitary: boolean): string {
  const { Pass_Time_Desc } = row.Medication_Detail ?? {};
  const due = getDateTimeInCommunityFormat(isMilitary, Pass_Time_Desc, row.SchStartDT, row.SchEndDT);
  const text = due.pass_time_desc || due.passTime;
  return isMilitary ? text : removeLeadingZeros(text);
}

type PassState = 'Poured' | 'Attempted' | 'Held' | 'Given' | '';

/**
 * Whether a poured dose is still ready in its cup, that is, it wasn't refused or attempted since. The server keeps
 * `Poured_When` in both cases, so compare it with the time of the last attempt. If both are in the same minute, assume
 * that the attempt came last. Otherwise the dose would be preselected, and the next "Given" would record it.
 *
 * A dose that isn't in a list yet has no `isLastActionheld`, so check separately whether it was refused.
 */
export function isReadyInCup(row: MedPassItem): boolean {
  const { Is_Poured, Is_Attempted, isLastActionheld, isRecentReflection, Poured_When = 0, Attempts_Log = '' } = row;
  if (!Is_Poured) return false;
  if (isRecentReflection) return true;
  if (isLastActionheld) return false;
  if (!Is_Attempted) return true;
  const [lastAttempt = ''] =
    Attempts_Log.split(/[\r\n]/)
      .findLast(Boolean)
      ?.split('\t') ?? [];
  return Poured_When > recordedWhen(lastAttempt);
}

export interface ScheduledStatus {
  statusVal: string;
  statusColor: string;
  timeColStatus: PassState;
}

/** Status colors. `done` stands for doses that were given or poured. */
const STATUS_COLOR = { done: 'green', attempted: '#0078db', held: 'red', none: '#333' } as const;

/** Returns the status text and color for the row of a scheduled dose. */
export function getSchStatus(row: MedPassItem, isMilitary: boolean, isPrePour: boolean): ScheduledStatus {
  const initials = row.EmployeeInitial ?? '';
  const recorded = `${convertISODateToDtTm(row.Given_or_Recorded_DT, isMilitary).time} ${initials}`;
  const poured = `${pouredTimeFromWhen(row.Poured_When ?? 0, isMilitary).pouredTime} ${row.Poured_Initial ?? ''}: `;
  const done = (statusVal: string, timeColStatus: PassState): ScheduledStatus => ({
    statusVal,
    statusColor: STATUS_COLOR.done,
    timeColStatus,
  });
  const held = (statusVal: string): ScheduledStatus => ({
    statusVal,
    statusColor: STATUS_COLOR.held,
    timeColStatus: 'Held',
  });

  if (row.Is_Attempted) {
    if (isReadyInCup(row)) return done(`${poured}Poured`, 'Poured');
    const attempted = row.Attempts_Last_When ? getDateTimeFromStamp(row.Attempts_Last_When, isMilitary).Time : '';
    return {
      statusVal: `${attempted} ${initials}: Attempted`,
      statusColor: STATUS_COLOR.attempted,
      timeColStatus: 'Attempted',
    };
  }
  if (row.Is_Poured) {
    return row.Not_Given_Reason && !row.isRecentReflection
      ? held(`${poured}Poured /\n${recorded}: Held`)
      : done(`${poured}\nPoured`, 'Poured');
  }
  if (row.Is_Not_Given) return held(isPrePour ? 'Held' : `${recorded}: Held: ${row.Not_Given_Reason ?? ''} `);
  if (row.Given) return done(recorded, 'Given');
  return { statusVal: '', statusColor: STATUS_COLOR.none, timeColStatus: '' };
}

export interface MissedHeldStatus {
  status: string;
  timeColStatus: PassState;
}

/** Returns the status text for the row of a missed or held dose. */
export function getMissHeldStatus(row: MedPassItem, isMilitary: boolean): MissedHeldStatus {
  const recorded = `${convertISODateToDtTm(row.Given_or_Recorded_Date, isMilitary).time} ${row.EmployeeInitial ?? ''}`;
  const state = row.Not_Given_Reason ? 'Held' : 'Missed';
  if (isReadyInCup(row)) {
    const { pouredTime } = pouredTimeFromWhen(row.Poured_When ?? 0, isMilitary);
    const poured = `${pouredTime} ${row.Poured_Initial ?? ''}: Poured`;
    return { status: row.isRecentReflection ? poured : `${state}\n${poured}`, timeColStatus: 'Poured' };
  }
  if (row.Given) return { status: recorded, timeColStatus: 'Given' };
  if (!row.Not_Given_Reason) return { status: state, timeColStatus: '' };
  return { status: row.isRecentReflection ? `${recorded} Held` : state, timeColStatus: 'Held' };
}

/** Formats the values recorded with a dose as a single text. */
export function getRecordAtPassing(recordText: string | undefined, keepAsIs = false): string {
  if (!recordText || !IsJsonString(recordText)) return '';
  const text = convertObjectsIntoString(JSON.parse(recordText) as Record<string, string>);
  return keepAsIs
    ? text
    : text
        .split(',')
        .map((part) => part.trim())
        .join(', ');
}

/** Returns when and by whom an as-needed dose was last given, and what was recorded with it. */
export function getPrnRecord(row: MedPassItem, isShown: boolean, isMilitary: boolean, recordText?: string): string {
  if (!isShown) return '';
  const { date, time } = getDateTimeFromISO(row.Given_or_Recorded_DT, 'MM/DD/YY', isMilitary);
  const interventions = row.InterventionsResults ? ` ${row.InterventionsResults}` : '';
  const record = row.Record ? `\n${getRecordAtPassing(recordText)}` : '';
  return `${date} ${time} ${row.EmployeeInitial ?? ''}${interventions}${record}`;
}

export function dateTimeWithFormat(value: string, inputPattern: string, isMilitary: boolean): string {
  const time = parseDate(value, inputPattern, 'utc');
  // Results recorded on this device have seconds in their times, which `inputPattern` doesn't match.
  const read = Number.isNaN(time.getTime()) ? readWall(value) : time;
  return formatWall(read, isMilitary ? 'M/D/YY HHmm' : 'M/D/YY hh:mm A');
}

export function getRefillStatus(medication: { Refill_Ordered?: boolean; Needs_Refill?: boolean }): string {
  if (medication.Refill_Ordered) return REFILL_STATUS.REFILL_ORDERED;
  return medication.Needs_Refill ? REFILL_STATUS.NEEDS_REFILL : '';
}
