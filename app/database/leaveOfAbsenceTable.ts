import { DOWNLOAD_LIMIT } from '../network/listFilters';
import { formatWall, readWall, wallText } from '../shell/wallClock';
import type { TableInput } from './databaseOption';
import { storedEpoch } from './residentTable';
import { serverRow } from './serverRow';
import { type Failure, passOn, requestList, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { type ResLeaveOfAbsenceRow, ResLeaveOfAbsenceSchema } from './types/residentTypes';

const ListResidentOnLeaveQuery = `
query listResLeaveofAbsences($filters: Res_Leave_of_Absence_List_Filters) {
  listResLeaveofAbsences(filters: $filters) {
    totalCount
    results {
      Res_Number From_Date From_Time To_Date To_Time Reason Who_Requested Facility Last_Updated Last_Updated_By
      Unique_ID From_When To_When_Future Service_On_Hold On_Leave Meds_On_Hold PrePour_Meds
    }
  }
}`;

/** A leave of absence as the server sends it, with separate dates and times. */
export type LeaveRecord = TableInput<'Res_Leave_of_Absence'> & { From_Time?: string | null; To_Time?: string | null };

/**
 * Downloads the leaves of absence of the communities' residents. With `isSinceEpoch`, only those changed since the last
 * download.
 */
export async function getResidentLeaveOfAbsence(
  communities: string | readonly string[],
  isSinceEpoch = false,
): Promise<{ success: true; data: LeaveRecord[] } | Failure> {
  const epoch = isSinceEpoch ? await storedEpoch() : undefined;
  const isChanged = { LastMod_Stamp: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: epoch } };
  const all = [{ Facility: { values: communities } }, ...(epoch === undefined ? [] : [isChanged])];
  const filters = { limit: DOWNLOAD_LIMIT, compoundAll: [{ all }] };
  const answer = await requestList<LeaveRecord>(
    '@getResidentLeaveOfAbsence',
    ListResidentOnLeaveQuery,
    { filters },
    'listResLeaveofAbsences',
  );
  if ('rows' in answer) return { success: true, data: answer.rows };
  return 'errors' in answer ? { success: false, data: answer.errors } : { success: false, error: answer.failure };
}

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
