import { AccessibilityInfo } from 'react-native';

/** Time during which the same text is announced only once, in ms. A dialog and the form behind it may both show it. */
const AT_ONCE = 300;

let last = { text: '', time: Number.NEGATIVE_INFINITY };

/**
 * Announces a text to screen readers without showing it. On iOS, the announcement is queued after the current one, and
 * a dialog that opens meanwhile doesn't interrupt it.
 */
export function announce(text: string): void {
  const time = performance.now();
  const isSaid = text === last.text && time - last.time < AT_ONCE;
  last = { text, time };
  if (!isSaid) AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true, priority: 'high' });
}
