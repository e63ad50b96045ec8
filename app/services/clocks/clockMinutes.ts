import { CLOCK_OPTIONS, SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import type { ClockOption, ClockOwner } from '../servicesContracts';

const { ALLOW_OVERRIDE_CLOCKED_MINUTES, FORCE_TIME_TO_ACTUAL, FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE } = CLOCK_OPTIONS;

/** Whether the device measures the minutes. Otherwise the planned minutes are used. */
export function isMeasured(clockOption: ClockOption): boolean {
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_ACTUAL;
}

/** Returns the fewest minutes allowed: 1 if the device measures them, otherwise the planned minutes. */
export function leastMinutes(clockOption: ClockOption, plannedMinutes: number): number {
  return isMeasured(clockOption) ? 1 : plannedMinutes;
}

type Start = Pick<ClockOwner, 'clockOption' | 'scheduledMinutes' | 'isScheduleCompleted'> & {
  /** Minutes already recorded for the service, or 0. */
  ownMinutes: number;
};

/** Returns the clock's initial minutes. A completed service keeps its recorded minutes, even if more were planned. */
export function startMinutes({ clockOption, scheduledMinutes, ownMinutes, isScheduleCompleted }: Start): number {
  if (isScheduleCompleted && ownMinutes > 0) return ownMinutes;
  return Math.max(ownMinutes, leastMinutes(clockOption, scheduledMinutes));
}

/** Whether the caregiver may change the minutes of a service or a whole visit. */
export function areMinutesEditable(clockOption: ClockOption): boolean {
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE;
}

/** Returns an error message if a service or a visit can't have these minutes, otherwise an empty string. */
export function refusedMinutes(clockOption: ClockOption, minutes: number, plannedMinutes: number): string {
  if (clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE && minutes < plannedMinutes) {
    return `${SERVICE_MESSAGES.MINIMUM_MINUTES}${plannedMinutes}.`;
  }
  return minutes >= 0 ? '' : SERVICE_MESSAGES.NEGATIVE_MINUTES;
}
