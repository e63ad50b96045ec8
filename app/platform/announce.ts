import { AccessibilityInfo } from 'react-native';

/** Says a text to who works with a screen reader; nobody else notices. */
export function announce(text: string): void {
  AccessibilityInfo.announceForAccessibility(text);
}
