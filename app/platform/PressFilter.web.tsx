import { type ReactNode, useEffect } from 'react';

import { isForGoneLayer } from './latePresses';
import { frontLayer } from './layersInFront';

/** How long a new dialog ignores keys, in ms. As long as it ignores touches (`ModalLayer`). */
const SETTLING = 400;

/** Controls that react-native-web presses with Enter only, although users also expect the space bar to work. */
const PRESSED_BY_SPACE = '[role=checkbox], [role=radio], [role=switch], [role=tab]';

/**
 * Swallows a click that was meant for a dialog that has just closed. Clicks by keyboard or screen reader have no
 * position and always count.
 */
function stopLateClick(click: MouseEvent): void {
  if (click.detail === 0 || !isForGoneLayer(click.pageX, click.pageY)) return;
  click.preventDefault();
  click.stopPropagation();
}

/**
 * Ignores keys that would press something the user hasn't seen: a dialog that opens takes the focus, so a second press
 * of Enter, or a key that is held down, would answer its question.
 */
function filterKey(event: KeyboardEvent): void {
  const { key, target, repeat } = event;
  if ((key !== 'Enter' && key !== ' ') || !(target instanceof HTMLElement)) return;
  if (target.matches('input, textarea, select')) return;
  const isTooEarly = performance.now() - (frontLayer()?.openedAt ?? -Infinity) < SETTLING;
  const isChoice = key === ' ' && target.matches(PRESSED_BY_SPACE);
  if (!repeat && !isTooEarly && !isChoice) return;
  event.preventDefault();
  event.stopPropagation();
  if (!repeat && !isTooEarly) target.click();
}

/**
 * Filters keys, and clicks, because the browser's buttons react to clicks even if another view has claimed the touch.
 */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  useEffect(() => {
    window.addEventListener('click', stopLateClick, true);
    window.addEventListener('keydown', filterKey, true);
    return () => {
      window.removeEventListener('click', stopLateClick, true);
      window.removeEventListener('keydown', filterKey, true);
    };
  }, []);
  return children;
}
