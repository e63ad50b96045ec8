import { frontLayer, type LayerInFront } from './layersInFront';

/**
 * In milliseconds since the dialog closed or was last pressed. Longer than a double tap takes, even on a busy device,
 * but not longer than a user needs to see what is behind the dialog and to choose it.
 */
const PATIENCE = 700;

/** In milliseconds: longer than the time between the two taps of a double tap. */
const DOUBLE_TAP = 400;

/** In pixels: two taps that are closer together than this count as taps in the same place. */
const FINGERTIP = 30;

let last: { x: number; y: number; layer: LayerInFront } | undefined;

/** Whether a touch at this position is still meant for a dialog that has closed. */
export function isLate(x: number, y: number): boolean {
  if (last?.layer.goneAt === undefined || performance.now() - last.layer.goneAt >= PATIENCE) return false;
  return Math.hypot(x - last.x, y - last.y) < FINGERTIP;
}

/** Call this for every press that has a position. Returns whether it is still meant for a dialog that has closed. */
export function isForGoneLayer(x: number, y: number): boolean {
  const layer = frontLayer();
  if (last && isLate(x, y)) {
    // If the user keeps pressing, the presses are still meant for that dialog, unless another one has opened since.
    if ((layer?.number ?? 0) < last.layer.number) last.layer.goneAt = performance.now();
    return true;
  }
  last = layer && { x, y, layer };
  return false;
}

/**
 * Call this when a press outside a menu closes the menu. The next press there then counts, unless it is the second tap
 * of a double tap.
 */
export function forgetLayer(): void {
  // No layer has a lower number than 0, so further presses don't extend the time.
  if (last) last.layer = { number: 0, goneAt: performance.now() + DOUBLE_TAP - PATIENCE };
}
