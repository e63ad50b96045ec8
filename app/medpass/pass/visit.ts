import { READING_HOLDS } from '../../emar/writers/earlierReadings';
import type { Selection } from '../types';

/** Notes and lists of an opened resident are made for minutes, like its readings. */
const LONGEST_PAUSE = READING_HOLDS;

/** Counts the time in which nobody touches an opened resident. */
export class Visit {
  private lastTouch: number;
  private isPausing = false;

  constructor(
    private readonly clock: () => Date,
    private readonly onPause: () => void,
  ) {
    this.lastTouch = clock().getTime();
  }

  /** Called as time goes on; tells of each long pause once. */
  follow(): void {
    const time = this.clock().getTime();
    // The device's clock can be set back.
    this.lastTouch = Math.min(this.lastTouch, time);
    if (this.isPausing || time - this.lastTouch < LONGEST_PAUSE) return;
    this.isPausing = true;
    this.onPause();
  }

  /** Answers whether this touch has woken a device that slept: then nobody has seen yet what lies under it. */
  touch(): boolean {
    const wasPausing = this.isPausing;
    this.follow();
    const hasWoken = this.isPausing && !wasPausing;
    this.isPausing = false;
    this.lastTouch = this.clock().getTime();
    return hasWoken;
  }
}

/** Whether the caregiver has chosen a dose, or written about one that the app has chosen. */
export function isHalfWay(selection: Selection, notes: ReadonlyMap<string, string>): boolean {
  return [...selection].some(([id, { isPreselected }]) => !isPreselected || Boolean(notes.get(id)));
}
