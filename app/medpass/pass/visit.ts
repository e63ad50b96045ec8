import { READING_HOLDS } from '../../emar/writers/earlierReadings';
import type { Selection } from '../types';

/** After this long without a touch, an open resident's lists, notes and readings are out of date. */
const LONGEST_PAUSE = READING_HOLDS;

/** Detects when nobody has touched an open resident for a long time. */
export class Visit {
  private lastTouch: number;
  private isPausing = false;

  constructor(
    private readonly clock: () => Date,
    private readonly onPause: () => void,
  ) {
    this.lastTouch = clock().getTime();
  }

  /** Called every minute and at each touch. Reports each long pause once. */
  follow(): void {
    const time = this.clock().getTime();
    // The device's clock can be set back.
    this.lastTouch = Math.min(this.lastTouch, time);
    if (this.isPausing || time - this.lastTouch < LONGEST_PAUSE) return;
    this.isPausing = true;
    this.onPause();
  }

  /** Returns whether this touch woke a sleeping device: the caregiver can't have seen yet what lies under it. */
  touch(): boolean {
    const wasPausing = this.isPausing;
    this.follow();
    const hasWoken = this.isPausing && !wasPausing;
    this.isPausing = false;
    this.lastTouch = this.clock().getTime();
    return hasWoken;
  }
}

/** Whether the caregiver has selected a dose, or written a note for one that the app has selected. */
export function isHalfWay(selection: Selection, notes: ReadonlyMap<string, string>): boolean {
  return [...selection].some(([id, { isPreselected }]) => !isPreselected || Boolean(notes.get(id)));
}
