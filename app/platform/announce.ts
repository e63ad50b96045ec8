import { AccessibilityInfo } from 'react-native';

/** In milliseconds. What a dialog says may also stand in the form behind it. */
const AT_ONCE = 300;

let last = { text: '', time: Number.NEGATIVE_INFINITY };

/**
 * Says a text to who works with a screen reader; nobody else notices. On iOS it waits for what is being said, and a
 * dialog that opens meanwhile doesn't cut it off.
 */
export function announce(text: string): void {
  const time = performance.now();
  const isSaid = text === last.text && time - last.time < AT_ONCE;
  last = { text, time };
  if (!isSaid) AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true, priority: 'high' });
}
