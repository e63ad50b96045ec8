import { MINUTE, readDate } from '../../shell/dateFormat';
import { isMeasured, refusedMinutes } from '../clocks/clockMinutes';
import type { BundleTotals, ClockOption } from '../servicesContracts';

/** Parses typed minutes as an integer. Returns 0 if there is no number. */
export const wholeMinutes = (text: string): number => Number.parseInt(text, 10) || 0;

type Counts = Pick<BundleTotals, 'completedServiceCount' | 'cancelledServiceCount' | 'h4LServiceCount'>;

/** Returns the initial value of the visit's minutes field. Both times are in the community's time zone. */
export function startingMinutes(
  { startTime, totalServiceMinutes, ...counts }: Counts & Pick<BundleTotals, 'startTime' | 'totalServiceMinutes'>,
  clockOption: ClockOption,
  currentTime: string,
): number {
  if (counts.cancelledServiceCount > 0 && counts.completedServiceCount + counts.h4LServiceCount === 0) return 0;
  if (!isMeasured(clockOption)) return totalServiceMinutes;
  const elapsed = readDate(currentTime, 'utc').getTime() - readDate(startTime, 'utc').getTime();
  return Math.max(Math.round(Math.abs(elapsed) / MINUTE), 1);
}

/** Returns an error message if the visit can't be stored with these minutes, otherwise an empty string. */
export function refusedVisit(
  totals: Counts & Pick<BundleTotals, 'confirmedServiceMinutes'>,
  clockOption: ClockOption,
  confirmedMinutes: string,
  attemptMinutes: string,
): string {
  const { completedServiceCount, h4LServiceCount, confirmedServiceMinutes } = totals;
  const minutes = wholeMinutes(confirmedMinutes);
  if (!(Number(confirmedMinutes) >= 0)) return 'Attempt time minutes should not be negative';
  const isTimeMissing = minutes + wholeMinutes(attemptMinutes) === 0 && completedServiceCount > 0;
  if (isTimeMissing && h4LServiceCount === 0 && isMeasured(clockOption)) {
    return 'Please enter the number of minutes used.';
  }
  return refusedMinutes(clockOption, minutes, confirmedServiceMinutes);
}
