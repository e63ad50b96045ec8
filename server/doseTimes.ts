import type { Row } from './store';
import { WallTime } from './wallClock';

/** Number of minutes before and after its planned time during which a dose can be given. */
const WINDOW = 30;

const display = (when: unknown): string => WallTime.fromWhen(Number(when) || 0).text();

function scheduledTimes({ Scheduled_Date, Scheduled_Time }: Row): Row {
  const time = WallTime.of(Scheduled_Date, Scheduled_Time);
  if (!time) return {};
  return {
    Pass_Time_Desc: time.clock(),
    Date_Time_Sort: time.when(),
    Scheduled_When: time.when(),
    Scheduled_When_Display: time.text(),
    Scheduled_Earliest_When: time.when() - WINDOW,
    Scheduled_Earliest_When_Display: time.plusMinutes(-WINDOW).text(),
    Scheduled_Latest_When: time.when() + WINDOW,
    Scheduled_Latest_When_Display: time.plusMinutes(WINDOW).text(),
  };
}

/**
 * Adds the time fields that are derived from a dose's own fields. Devices only send dates and times, but also expect
 * them back as minutes and as formatted text.
 */
export function withTimes(dose: Row): Row {
  const recorded = WallTime.of(dose.Given_or_Recorded_Date, dose.Given_or_Recorded_Time);
  const result = WallTime.of(dose.PRN_Result_Date, dose.PRN_Result_Time);
  return {
    ...scheduledTimes(dose),
    ...('Given_or_Recorded_Date' in dose && {
      Given_or_Recorded_When: recorded?.when() ?? 0,
      Given_or_Recorded_When_Display: recorded?.text() ?? '',
    }),
    ...('PRN_Result_Date' in dose && { PRN_Result_When_Display: result ? `${result.date()} ${result.clock()}` : '' }),
    ...('Poured_When' in dose && { Poured_When_Display: display(dose.Poured_When) }),
    ...('Attempts_Last_When' in dose && { Attempts_Last_When_Display: display(dose.Attempts_Last_When) }),
    ...dose,
    ...(recorded && { Given_or_Recorded_Date: recorded.date(), Given_or_Recorded_Time: recorded.clock() }),
  };
}
