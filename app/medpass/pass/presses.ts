/** A second tap on the same checkbox within this time (in ms) is considered accidental. */
const BOUNCE = 400;

/** Detects accidental double taps on a checkbox. */
export class Presses {
  private last = { box: '', time: Number.NEGATIVE_INFINITY };

  isBounce(box: string): boolean {
    const time = performance.now();
    if (box === this.last.box && time - this.last.time < BOUNCE) return true;
    this.last = { box, time };
    return false;
  }
}
