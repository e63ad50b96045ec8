import type { ResCOVIDTrackerRow, ResLeaveOfAbsenceRow } from '../../database/types/residentTypes';
import type { ClockCommunity } from '../../shell/communityClock';
import { addDays } from '../../shell/dateFormat';
import { rowsOf } from './orders';
import { communityNow, formatWall, readWall, startOfDay } from '../../shell/wallClock';

type Rows<Row> = readonly Row[] | Readonly<Record<string, Row>> | null | undefined;
type DateValue = Date | string | null | undefined;
type LeaveTimes = Readonly<Partial<Record<keyof ResLeaveOfAbsenceRow & `${string}_Date_Time`, DateValue>>>;
export type Leaves = Rows<LeaveTimes>;

const instant = (value: DateValue): Date => (value instanceof Date ? value : readWall(value));

/** Returns the leaves of absence that include the given time. A leave without an end date is still running. */
export function leavesAt<Leave extends LeaveTimes>(leaves: Rows<Leave>, time: Date): Leave[] {
  return rowsOf(leaves).filter(
    ({ Start_Date_Time: start, End_Date_Time: end }) => time >= instant(start) && (!end || instant(end) > time),
  );
}

/** Returns an array with the resident's current leave of absence, if any. */
export function leaveOfAbsenceFormatter<Leave extends LeaveTimes>(
  leaves: Rows<Leave>,
  community: ClockCommunity,
): Leave[] {
  if (rowsOf(leaves).length === 0) return [];
  return leavesAt(leaves, communityNow(community)).slice(0, 1);
}

export interface QuarantineIsolationStatus {
  isQuarantine: boolean;
  isIsolate: boolean;
  quarantineStDate: string;
  quarantineEndDate: string;
  isolationStDate: string;
  isolationEndDate: string;
}

interface Period {
  start: string;
  end: string;
}

const earliest = (dates: readonly Date[]): string =>
  formatWall(new Date(Math.min(...dates.map((date) => date.getTime()))), 'MM/DD/YYYY');

/**
 * Returns the period that applies to a resident today, if any. A period includes the day after its end date. Periods
 * without an end date take precedence.
 */
function currentPeriod(periods: readonly Period[], today: Date): Period | undefined {
  const yesterday = addDays(today, -1, 'utc');
  const begun = periods
    .map(({ start, end }) => ({ start: startOfDay(readWall(start)), end, endDay: startOfDay(readWall(end)) }))
    .filter(({ start }) => start <= today);
  const open = begun.filter(({ end }) => end === '');
  if (open.length > 0) return { start: earliest(open.map(({ start }) => start)), end: '' };
  const running = begun.filter(({ endDay }) => endDay >= yesterday);
  const last = running.at(-1);
  return last && { start: earliest(running.map(({ start }) => start)), end: last.end };
}

const NEITHER: QuarantineIsolationStatus = {
  isQuarantine: false,
  isIsolate: false,
  quarantineStDate: '',
  quarantineEndDate: '',
  isolationStDate: '',
  isolationEndDate: '',
};

/** Returns whether the resident is in quarantine or isolation today, and the dates. */
export function getQuarantineIsolationCheck(
  trackerRows: Rows<Partial<ResCOVIDTrackerRow>>,
  community: ClockCommunity,
): QuarantineIsolationStatus {
  const rows = rowsOf(trackerRows);
  if (rows.length === 0) return NEITHER;
  const today = startOfDay(communityNow(community));
  const quarantine = currentPeriod(
    rows.map((row) => ({ start: row.Quarantine_Start ?? '', end: row.Quarantine_End ?? '' })),
    today,
  );
  const isolation = currentPeriod(
    rows.map((row) => ({ start: row.Isolation_Start ?? '', end: row.Isolation_End ?? '' })),
    today,
  );
  return {
    isQuarantine: quarantine !== undefined,
    isIsolate: isolation !== undefined,
    quarantineStDate: quarantine?.start ?? '',
    quarantineEndDate: quarantine?.end ?? '',
    isolationStDate: isolation?.start ?? '',
    isolationEndDate: isolation?.end ?? '',
  };
}
