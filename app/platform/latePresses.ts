import { frontLayer, type LayerInFront } from './layersInFront';

/**
 * How long presses are ignored after a dialog has closed, in ms. Each ignored press restarts this time. It is longer
 * than a double tap takes on a busy device, but no longer than a user needs to see what is behind the dialog and tap
 * it.
 */
const PATIENCE = 700;

/** Maximum time between the two taps of a double tap, in ms. */
const DOUBLE_TAP = 400;

/** Taps closer together than this count as taps in the same place, in pixels. */
const FINGERTIP = 30;

/**
 * How long to expect further taps after a tap on a text field, in ms. A slow tablet needs a second to open the
 * keyboard. If somebody is still tapping by then, further taps are expected until `PATIENCE` after the last one.
 */
const KEYBOARD_PATIENCE = 1500;

let last: { x: number; y: number; layer: LayerInFront } | undefined;

/** The last press that counted. `field` is the view that it hit, or undefined if that was already being edited. */
let lastPress: { x: number; y: number; field: unknown; expectedUntil: number } | undefined;

/** Whether a touch at this position was probably meant for a dialog that has just closed. */
export function isLate(x: number, y: number): boolean {
  if (last?.layer.goneAt === undefined || performance.now() - last.layer.goneAt >= PATIENCE) return false;
  return Math.hypot(x - last.x, y - last.y) < FINGERTIP;
}

/**
 * Must be called for every press with a position. Returns whether it was probably meant for a dialog that has just
 * closed.
 */
export function isForGoneLayer(x: number, y: number): boolean {
  const layer = frontLayer();
  if (last && isLate(x, y)) {
    // Restart the timeout while the user keeps pressing, unless another dialog has opened since.
    if ((layer?.number ?? 0) < last.layer.number) last.layer.goneAt = performance.now();
    return true;
  }
  last = layer && { x, y, layer };
  return false;
}

/**
 * Call this when a press outside a menu has closed the menu. The next press in that place then counts, unless it is
 * part of a double tap.
 */
export function forgetLayer(): void {
  // No layer has a number below 0, so further presses don't restart the timeout.
  if (last) last.layer = { number: 0, goneAt: performance.now() + DOUBLE_TAP - PATIENCE };
}

/** Whether a view is a text field. Only text fields have `isFocused`, both on devices and in the browser. */
const isTextField = (view: unknown): boolean =>
  typeof (view as { isFocused?: unknown } | null)?.isFocused === 'function';

/**
 * Must be called for every press with a position. Returns whether it was probably meant for a text field that was there
 * until now. People tap a field again if the keyboard is slow. By then, the keyboard or a scroll may have put a button
 * there. `pressed` is the view under the finger, `focused` the text field that had the focus when the finger came down.
 * `isKeyboardOpen` matters on Android: a field keeps the focus when the user closes the keyboard, and a tap on it opens
 * the keyboard again.
 *
 * A press on another text field always counts: somebody who has hit the edge of the wrong field taps the next one at
 * once. If that was ignored, the number would be typed into the wrong field.
 */
export function isForMovedField(
  x: number,
  y: number,
  pressed: unknown,
  focused: unknown,
  isKeyboardOpen = true,
): boolean {
  const time = performance.now();
  const first = lastPress;
  const isRepeated =
    first !== undefined &&
    focused !== undefined &&
    focused === first.field &&
    (pressed === focused || !isTextField(pressed)) &&
    time < first.expectedUntil &&
    Math.hypot(x - first.x, y - first.y) < FINGERTIP;
  if (isRepeated) {
    first.expectedUntil = Math.max(first.expectedUntil, time + PATIENCE);
    return pressed !== focused;
  }
  // A field that was already being edited doesn't count: the finger may only have scrolled the form.
  const field = pressed === focused && isKeyboardOpen ? undefined : pressed;
  lastPress = { x, y, field, expectedUntil: time + KEYBOARD_PATIENCE };
  return false;
}

/**
 * Call this when something is typed. The user sees the keyboard by then, so the next press is meant for what it hits.
 * Otherwise, pressing "Given" right after typing a single digit would do nothing.
 */
export function forgetField(): void {
  lastPress = undefined;
}
