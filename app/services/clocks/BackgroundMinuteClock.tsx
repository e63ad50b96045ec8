import { Component, type ReactNode } from 'react';

import { now } from '../../platform/clock';
import { MINUTE } from '../../shell/dateFormat';
import { MOST_MINUTES } from '../form/MinuteCounter';
import type { ClockOwner } from '../servicesContracts';
import { isMeasured, startMinutes } from './clockMinutes';

/** Milliseconds between two checks. Minutes that pass while the device sleeps are counted at the next check. */
const CHECK_INTERVAL = 1000;

/**
 * Counts a form's minutes without showing them. The form holds them, so that counting continues from any correction.
 */
export class BackgroundMinuteClock extends Component<ClockOwner> {
  private countedUntil = now().getTime();
  private timer?: ReturnType<typeof setInterval>;

  override componentDidMount(): void {
    const { standardMinutes, clockOption, isScheduleCompleted } = this.props;
    this.report(startMinutes({ ...this.props, ownMinutes: standardMinutes }));
    // Correcting a service that is already confirmed doesn't add to its minutes.
    const isCounting = isMeasured(clockOption) && !isScheduleCompleted;
    if (isCounting) this.timer = setInterval(this.countPassedMinutes, CHECK_INTERVAL);
  }

  override componentWillUnmount(): void {
    clearInterval(this.timer);
  }

  private report(minutes: number): void {
    if (minutes !== this.props.standardMinutes) this.props.confirmedMinutesUpdate(minutes);
  }

  /** Compares times instead of counting ticks, since timers stop while the device sleeps. */
  private countPassedMinutes = (): void => {
    const time = now().getTime();
    // If the clock was set back, counting would otherwise stop until it has caught up.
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
