import { frontLayer, type LayerInFront } from './layersInFront';

/**
 * In milliseconds, since the dialog has gone or was last pressed: more than a double tap takes, also on a busy device, and no
 * more than it takes to see what has come to light and to choose it.
 */
const PATIENCE = 700;

/** In milliseconds: longer than the time between the two taps of a double tap. */
const DOUBLE_TAP = 400;

/** So near, in pixels, a finger comes back to where it was. */
const FINGERTIP = 30;

let last: { x: number; y: number; layer: LayerInFront } | undefined;

/** Whether a touch there still means a dialog that has gone. */
export function isLate(x: number, y: number): boolean {
  if (last?.layer.goneAt === undefined || performance.now() - last.layer.goneAt >= PATIENCE) return false;
  return Math.hypot(x - last.x, y - last.y) < FINGERTIP;
}

/** Told of every press that has a place; answers whether it still means a dialog that has gone. */
export function isForGoneLayer(x: number, y: number): boolean {
  const layer = frontLayer();
  if (last && isLate(x, y)) {
    // Whoever goes on pressing still means it, unless another one has come.
    if ((layer?.number ?? 0) < last.layer.number) last.layer.goneAt = performance.now();
    return true;
  }
  last = layer && { x, y, layer };
  return false;
}

/** The press in hand was beside what it closes: the same one again means what lies there, unless it is a double tap's. */
export function forgetLayer(): void {
  // The first of all: its time isn't renewed.
  if (last) last.layer = { number: 0, goneAt: performance.now() + DOUBLE_TAP - PATIENCE };
}
