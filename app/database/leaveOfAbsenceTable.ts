import { formatWall, readWall, wallText } from '../shell/wallClock';
import type { TableInput } from './databaseOption';
import { serverRow } from './serverRow';
import { passOn, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { type ResLeaveOfAbsenceRow, ResLeaveOfAbsenceSchema } from './types/residentTypes';

/** A leave of absence as the server sends it, with separate dates and times. */
export type LeaveRecord = TableInput<'Res_Leave_of_Absence'> & { From_Time?: string | null; To_Time?: string | null };

/**
 * Returns the start or end of a leave. If the time is unreadable, falls back to the start of the day. Returning null
 * instead would keep the resident on leave forever.
 */
const momentOfLeave = (day: string | null | undefined, time: string | null | undefined): string | null =>
  day ? (wallText(`${day} ${time ?? ''}`) ?? wallText(day)) : null;

/**
 * Start time of a leave that begins on a day without a time. The extra second distinguishes it from a leave that begins
 * at midnight.
 */
const AT_NO_TIME = '00:00:01';

/**
 * Returns the time when a leave starts. The server may send blanks or zeros if no time was entered. Zeros only mean
 * midnight if the end has a time of day.
 */
function startTime({ From_Time, To_Time }: LeaveRecord): string {
  const time = From_Time ?? '';
  const isTime = /[1-9]/.test(time) || (/\S/.test(time) && /[1-9]/.test(To_Time ?? ''));
  return isTime ? time : AT_NO_TIME;
}

/**
 * Adjusts a leave for the Services. If it starts on a day without a time, the resident still needs services on that
 * day, so the leave starts at the end of it. The stored leave starts at the beginning of the day, because the
 * medication pass uses it as well.
 */
export function fromDayAfter<Leave extends { Start_Date_Time: string | null }>(leave: Leave): Leave {
  const start = readWall(leave.Start_Date_Time);
  const isDay = formatWall(start, 'HH:mm:ss') === AT_NO_TIME;
  return isDay ? { ...leave, Start_Date_Time: `${formatWall(start, 'YYYY-MM-DD')} 23:59:59` } : leave;
}

/** Converts leaves to the stored form. Both modules must use it, because they store the same leaves. */
export function addLeaveDateTimes(leaves: readonly LeaveRecord[]): TableInput<'Res_Leave_of_Absence'>[] {
  return leaves.map((leave) => ({
    ...serverRow(ResLeaveOfAbsenceSchema, leave),
    Start_Date_Time: momentOfLeave(leave.From_Date, startTime(leave)),
    End_Date_Time: momentOfLeave(leave.To_Date, leave.To_Time),
  }));
}

export function insertIntoResLeaveOfAbsenceTable(leaves: readonly LeaveRecord[]): Promise<WriteAnswer> {
  const tag = 'ResLeaveofAbsence: insertIntoResLeaveOfAbsenceTable';
  return storeAll(tag, ResLeaveOfAbsenceSchema, addLeaveDateTimes(leaves));
}

/**
 * Returns the leaves that apply at the given time, which is the community's local time stored as if it were UTC. Leaves
 * without an end are omitted, because they don't hide services in the list by time.
 */
export function queryResidentLeaveOfAbsence(now: Date): Promise<ResLeaveOfAbsenceRow[]> {
  return withDatabase(
    'ResLeaveofAbsence: queryResidentLeaveOfAbsence',
    (database) =>
      database.read(ResLeaveOfAbsenceSchema, {
        where: 'Start_Date_Time <= $0 AND End_Date_Time >= $0',
        args: [now],
      }),
    passOn,
  );
}
