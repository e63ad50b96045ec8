import { CLOCK_OPTIONS, SERVICE_MESSAGES } from '../../shell/texts/servicesTexts';
import type { ClockOption, ClockOwner } from '../servicesContracts';

const { ALLOW_OVERRIDE_CLOCKED_MINUTES, FORCE_TIME_TO_ACTUAL, FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE } = CLOCK_OPTIONS;

/** Whether the device measures the minutes. Otherwise a service takes as long as planned. */
export function isMeasured(clockOption: ClockOption): boolean {
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_ACTUAL;
}

type Start = Pick<ClockOwner, 'clockOption' | 'scheduledMinutes' | 'isScheduleCompleted'> & {
  /** The minutes that the service already has, or 0. */
  ownMinutes: number;
};

/** Returns the minutes from which to start counting. A completed service keeps its own, even if fewer than planned. */
export function startMinutes({ clockOption, scheduledMinutes, ownMinutes, isScheduleCompleted }: Start): number {
  const least = isMeasured(clockOption) ? 1 : scheduledMinutes;
  return isScheduleCompleted && ownMinutes > 0 ? ownMinutes : Math.max(ownMinutes, least);
}

/** Whether the caregiver checks the minutes before a service is confirmed. */
export function isReviewed(clockOption: ClockOption, bundleEnabled: boolean): boolean {
  if (bundleEnabled) return false;
  return clockOption === ALLOW_OVERRIDE_CLOCKED_MINUTES || clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE;
}

/** Why a service can't be confirmed with these minutes; empty when it can. */
export function refusedMinutes(clockOption: ClockOption, minutes: number, scheduledMinutes: number): string {
  if (clockOption === FORCE_TIME_TO_SCHEDULED_ALLOW_OVERRIDE && minutes < scheduledMinutes) {
    return `${SERVICE_MESSAGES.MINIMUM_MINUTES}${scheduledMinutes}.`;
  }
  return minutes >= 0 ? '' : SERVICE_MESSAGES.NEGATIVE_MINUTES;
}
