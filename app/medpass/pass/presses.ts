/** A second tick of the same box within this time, in milliseconds, is a bounce. */
const BOUNCE = 400;

/** Tells a tick from a bounce. */
export class Presses {
  private last = { box: '', time: Number.NEGATIVE_INFINITY };

  isBounce(box: string): boolean {
    const time = performance.now();
    if (box === this.last.box && time - this.last.time < BOUNCE) return true;
    this.last = { box, time };
    return false;
  }
}
