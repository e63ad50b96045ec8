import { CLOCK_OPTIONS, SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import type { ClockOption, ClockOwner } from '../servicesContracts';

const { ALLOW_OVERRIDE_CLOCKED_MINUTES, FORCE_TIME_TO_ACTUAL, FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE } = CLOCK_OPTIONS;

/** Whether the device measures the minutes. Otherwise the planned minutes are used. */
export function isMeasured(clockOption: ClockOption): boolean {
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_ACTUAL;
}

type Start = Pick<ClockOwner, 'clockOption' | 'scheduledMinutes' | 'isScheduleCompleted'> & {
  /** Minutes already recorded for the service, or 0. */
  ownMinutes: number;
};

/** Returns the clock's initial minutes. A completed service keeps its recorded minutes, even if more were planned. */
export function startMinutes({ clockOption, scheduledMinutes, ownMinutes, isScheduleCompleted }: Start): number {
  const least = isMeasured(clockOption) ? 1 : scheduledMinutes;
  return isScheduleCompleted && ownMinutes > 0 ? ownMinutes : Math.max(ownMinutes, least);
}

/** Whether the caregiver may change the minutes of a service or a whole visit. */
export function areMinutesEditable(clockOption: ClockOption): boolean {
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE;
}

/** Whether the caregiver reviews the minutes before confirming a service. */
export function isReviewed(clockOption: ClockOption, bundleEnabled: boolean): boolean {
  return !bundleEnabled && areMinutesEditable(clockOption);
}

/** Returns an error message if a service can't be confirmed with these minutes, otherwise an empty string. */
export function refusedMinutes(clockOption: ClockOption, minutes: number, scheduledMinutes: number): string {
  if (clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE && minutes < scheduledMinutes) {
    return `${SERVICE_MESSAGES.MINIMUM_MINUTES}${scheduledMinutes}.`;
  }
  return minutes >= 0 ? '' : SERVICE_MESSAGES.NEGATIVE_MINUTES;
}
