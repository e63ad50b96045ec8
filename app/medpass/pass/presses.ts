import { isLayerInFront } from '../../platform/layersInFront';

/** Whoever isn't sure that a press was taken presses again within this time, in milliseconds. */
const PATIENCE = 1000;

/** A second tick of the same box within this time, in milliseconds, is a bounce. */
const BOUNCE = 400;

/** So near, in pixels, a finger comes back to where it was. */
const FINGERTIP = 30;

interface Press {
  x: number;
  y: number;
  time: number;
}

/**
 * Tells a tick from a bounce, and from one more press on the button of a dialog that has gone: the box has come to light
 * under it.
 */
export class Presses {
  private inDialog?: Press;
  private last?: Press;
  private lastTick = { box: '', time: Number.NEGATIVE_INFINITY };

  /** Told of every press, also of those in a dialog. */
  follow(x: number, y: number): void {
    this.last = { x, y, time: performance.now() };
    if (isLayerInFront()) this.inDialog = this.last;
  }

  /** Whether this box was ticked without meaning it. */
  isSlip(box: string): boolean {
    const time = performance.now();
    if (this.isForDialog() || (box === this.lastTick.box && time - this.lastTick.time < BOUNCE)) return true;
    this.lastTick = { box, time };
    return false;
  }

  /** Whether the last press still means a dialog. It is taken soon, however often it comes. */
  private isForDialog(): boolean {
    const { inDialog, last } = this;
    if (!inDialog || !last || last === inDialog || performance.now() - inDialog.time >= PATIENCE) return false;
    return Math.hypot(last.x - inDialog.x, last.y - inDialog.y) < FINGERTIP;
  }
}
