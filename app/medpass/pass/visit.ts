import { READING_HOLDS } from '../../emar/writers/earlierReadings';
import type { Selection } from '../types';

/** Inactivity timeout. After this long without a touch, an open resident's lists, notes and readings are stale. */
const LONGEST_PAUSE = READING_HOLDS;

/** Detects inactivity while a resident is open. */
export class Visit {
  private lastTouch: number;
  private isPausing = false;

  constructor(
    private readonly clock: () => Date,
    private readonly onPause: () => void,
  ) {
    this.lastTouch = clock().getTime();
  }

  /** Called every minute and on each touch. Reports each long pause only once. */
  follow(): void {
    const time = this.clock().getTime();
    // The device's clock may have been set back.
    this.lastTouch = Math.min(this.lastTouch, time);
    if (this.isPausing || time - this.lastTouch < LONGEST_PAUSE) return;
    this.isPausing = true;
    this.onPause();
  }

  /**
   * Resets the inactivity timer. Returns true if this touch woke the device. Such a touch must be ignored, because the
   * caregiver couldn't see the screen yet.
   */
  touch(): boolean {
    const wasPausing = this.isPausing;
    this.follow();
    const hasWoken = this.isPausing && !wasPausing;
    this.isPausing = false;
    this.lastTouch = this.clock().getTime();
    return hasWoken;
  }
}

/** Whether the caregiver has selected a dose or typed a note for a preselected one. */
export function isHalfWay(selection: Selection, notes: ReadonlyMap<string, string>): boolean {
  return [...selection].some(([id, { isPreselected }]) => !isPreselected || Boolean(notes.get(id)));
}
