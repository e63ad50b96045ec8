import { Component, type ReactNode } from 'react';

import { now } from '../../platform/clock';
import { MINUTE } from '../../shell/dateFormat';
import { MOST_MINUTES } from '../form/MinuteCounter';
import type { ClockOwner } from '../servicesContracts';
import { isMeasured, startMinutes } from './clockMinutes';

/** How soon after a sleep of the device its minutes are counted. */
const LOOK_EVERY = 1000;

/**
 * Counts a form's minutes without showing them. The form holds them: what a caregiver corrects there is counted on from.
 */
export class BackgroundMinuteClock extends Component<ClockOwner> {
  private countedUntil = now().getTime();
  private looking?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    const { standardMinutes, clockOption, isScheduleCompleted } = this.props;
    this.report(startMinutes({ ...this.props, ownMinutes: standardMinutes }));
    // Who corrects a service that was given doesn't give it longer.
    const isCounting = isMeasured(clockOption) && !isScheduleCompleted;
    if (isCounting) this.looking = setInterval(this.countPassedMinutes, LOOK_EVERY);
  }

  override componentWillUnmount(): void {
    clearInterval(this.looking);
  }

  private report(minutes: number): void {
    if (minutes !== this.props.standardMinutes) this.props.confirmedMinutesUpdate(minutes);
  }

  /** By the time of day: while the device sleeps nothing ticks, but the caregiver goes on. */
  private countPassedMinutes = (): void => {
    const time = now().getTime();
    // A clock that was set back would hold the count up until it has caught up.
    if (time < this.countedUntil) this.countedUntil = time;
    const passed = Math.floor((time - this.countedUntil) / MINUTE);
    if (passed === 0) return;
    this.countedUntil += passed * MINUTE;
    const { standardMinutes } = this.props;
    this.report(Math.max(standardMinutes, Math.min(standardMinutes + passed, MOST_MINUTES)));
  };

  override render(): ReactNode {
    return null;
  }
}
