import { AccessibilityInfo } from 'react-native';

/** In milliseconds. A dialog and the form behind it may show the same text, which is then read only once. */
const AT_ONCE = 300;

let last = { text: '', time: Number.NEGATIVE_INFINITY };

/**
 * Makes the screen reader read a text, without showing anything. On iOS, it waits until the current text has been read,
 * and a dialog that opens meanwhile doesn't interrupt it.
 */
export function announce(text: string): void {
  const time = performance.now();
  const isSaid = text === last.text && time - last.time < AT_ONCE;
  last = { text, time };
  if (!isSaid) AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true, priority: 'high' });
}
