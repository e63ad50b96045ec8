import { frontLayer, type LayerInFront } from './layersInFront';

/**
 * In milliseconds, since the dialog has gone: more than a double tap takes, also on a busy device, and no more than it takes
 * to see what has come to light and to choose it.
 */
const PATIENCE = 700;

/** In milliseconds: longer than the time between the two taps of a double tap. */
const DOUBLE_TAP = 400;

/** So near, in pixels, a finger comes back to where it was. */
const FINGERTIP = 30;

interface Place {
  x: number;
  y: number;
}

let last: (Place & { layer: LayerInFront }) | undefined;
let tap = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY, isSecond: false };

const isNear = (one: Place, other: Place): boolean => Math.hypot(one.x - other.x, one.y - other.y) < FINGERTIP;

const isTapRecent = (): boolean => performance.now() - tap.time < DOUBLE_TAP;

/** Whether the press in hand came at once after another one in its place. */
export const isSecondTap = (): boolean => tap.isSecond && isTapRecent();

function isLate(place: Place): boolean {
  if (last?.layer.goneAt === undefined || performance.now() - last.layer.goneAt >= PATIENCE) return false;
  return isNear(place, last);
}

/** Told of every press that has a place; answers whether it still means a dialog that has gone. */
export function isForGoneLayer(x: number, y: number): boolean {
  tap = { x, y, time: performance.now(), isSecond: isTapRecent() && isNear({ x, y }, tap) };
  if (isLate(tap)) return true;
  const layer = frontLayer();
  last = layer && { x, y, layer };
  return false;
}
