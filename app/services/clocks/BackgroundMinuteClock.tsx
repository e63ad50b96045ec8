import { Component, type ReactNode } from 'react';

import { now } from '../../platform/clock';
import { MINUTE } from '../../shell/dateFormat';
import { MOST_MINUTES } from '../form/MinuteCounter';
import type { ClockOwner } from '../servicesContracts';
import { isMeasured, startMinutes } from './clockMinutes';

/** Polling interval in ms. Minutes that pass while the device sleeps are added at the next check. */
const CHECK_INTERVAL = 1000;

/**
 * Counts the minutes spent on a service, without rendering anything. The form holds the current value, so that counting
 * continues from a corrected one.
 */
export class BackgroundMinuteClock extends Component<ClockOwner> {
  private countedUntil = now().getTime();
  private timer?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    const { standardMinutes, clockOption, isScheduleCompleted } = this.props;
    this.report(startMinutes({ ...this.props, ownMinutes: standardMinutes }));
    // Don't count the time that the caregiver spends on correcting a confirmed service.
    const isCounting = isMeasured(clockOption) && !isScheduleCompleted;
    if (isCounting) this.timer = setInterval(this.countPassedMinutes, CHECK_INTERVAL);
  }

  override componentWillUnmount(): void {
    clearInterval(this.timer);
  }

  private report(minutes: number): void {
    if (minutes !== this.props.standardMinutes) this.props.confirmedMinutesUpdate(minutes);
  }

  /** Compares timestamps instead of counting ticks, because timers stop while the device sleeps. */
  private countPassedMinutes = (): void => {
    const time = now().getTime();
    // If the device's clock was set back, continue from there. Otherwise counting would pause until it caught up.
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
