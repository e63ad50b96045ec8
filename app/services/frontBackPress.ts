import { onBackPress } from '../platform/backButton';
import type { Navigation } from '../shell/navigationUtils';

/** Handles the back button while the screen is focused. Returns a function that removes the handler. */
export function onFrontBackPress(navigation: Navigation, answer: () => boolean): () => void {
  let stopAnswering: (() => void) | undefined;
  const handleFocus = (): void => {
    stopAnswering ??= onBackPress(answer);
  };
  const handleBlur = (): void => {
    stopAnswering?.();
    stopAnswering = undefined;
  };
  const stopFocus = navigation.addListener('focus', handleFocus);
  const stopBlur = navigation.addListener('blur', handleBlur);
  if (navigation.isFocused()) handleFocus();
  return () => {
    handleBlur();
    stopFocus();
    stopBlur();
  };
}
