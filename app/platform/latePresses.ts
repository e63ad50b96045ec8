import { frontLayer, type LayerInFront } from './layersInFront';

/**
 * In milliseconds, since the dialog has gone: more than a double tap takes, also on a busy device, and no more than it takes
 * to see what has come to light and to choose it.
 */
const PATIENCE = 700;

/** So near, in pixels, a finger comes back to where it was. */
const FINGERTIP = 30;

let last: { x: number; y: number; layer: LayerInFront } | undefined;

function isLate(x: number, y: number): boolean {
  if (last?.layer.goneAt === undefined || performance.now() - last.layer.goneAt >= PATIENCE) return false;
  return Math.hypot(x - last.x, y - last.y) < FINGERTIP;
}

/** Told of every press that has a place; answers whether it still means a dialog that has gone. */
export function isForGoneLayer(x: number, y: number): boolean {
  if (isLate(x, y)) return true;
  const layer = frontLayer();
  last = layer && { x, y, layer };
  return false;
}
