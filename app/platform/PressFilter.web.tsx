import { type ReactNode, useEffect } from 'react';

import { forgetField, isForGoneLayer, isForMovedField } from './latePresses';
import { timeSinceChange } from './layersInFront';

/** How long keys are ignored after a dialog has opened or closed, in ms. A new dialog ignores touches just as long. */
const SETTLING = 400;

/** Controls that react-native-web presses with Enter only, although users also expect the space bar to work. */
const PRESSED_BY_SPACE = '[role=checkbox], [role=radio], [role=switch], [role=tab]';

let focused: HTMLElement | undefined;

/** Remembers the focused text field, because the browser moves the focus to the pressed button before the click. */
function keepFocused(): void {
  focused = document.querySelector<HTMLElement>('input:focus, textarea:focus') ?? undefined;
}

/**
 * Swallows a click that was meant for a dialog that has just closed, or for a text field that has moved. Clicks by
 * keyboard or screen reader have no position and always count.
 */
function stopLateClick(click: MouseEvent): void {
  const { detail, pageX, pageY, target } = click;
  if (detail === 0) return;
  const isForField = isForMovedField(pageX, pageY, target, focused);
  if (!isForGoneLayer(pageX, pageY) && !isForField) return;
  click.preventDefault();
  click.stopPropagation();
  // Move the focus back from the pressed button. Otherwise, the keyboard would close, and a third tap would count.
  if (isForField) focused?.focus({ preventScroll: true });
}

/**
 * Ignores keys that would press something the user hasn't seen: a dialog that opens takes the focus, so a second press
 * of Enter, or a key that is held down, would answer its question. Once it closes, the button behind it has the focus
 * again, and a second press would record something. Also makes the space bar press checkboxes.
 */
function filterKey(event: KeyboardEvent): void {
  const { key, target, repeat } = event;
  if ((key !== 'Enter' && key !== ' ') || !(target instanceof HTMLElement)) return;
  if (target.matches('input, textarea, select')) return;
  const isTooEarly = timeSinceChange() < SETTLING;
  const isChoice = key === ' ' && target.matches(PRESSED_BY_SPACE);
  if (!repeat && !isTooEarly && !isChoice) return;
  event.preventDefault();
  event.stopPropagation();
  if (!repeat && !isTooEarly) target.click();
}

/**
 * Filters keys and clicks. Filtering touches wouldn't be enough, because the browser's buttons react to a click even if
 * another view has claimed the touch.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  useEffect(() => {
    window.addEventListener('pointerdown', keepFocused, true);
    window.addEventListener('input', forgetField, true);
    window.addEventListener('click', stopLateClick, true);
    window.addEventListener('keydown', filterKey, true);
    return () => {
      window.removeEventListener('pointerdown', keepFocused, true);
      window.removeEventListener('input', forgetField, true);
      window.removeEventListener('click', stopLateClick, true);
      window.removeEventListener('keydown', filterKey, true);
    };
  }, []);
  return children;
}
