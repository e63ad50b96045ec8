import { type ReactNode, useEffect } from 'react';

import { isForGoneLayer } from './latePresses';

/**
 * Swallows a click that was meant for a dialog that has just closed. Clicks by keyboard or screen reader have no
 * position and always count.
 */
function stopLateClick(click: MouseEvent): void {
  if (click.detail === 0 || !isForGoneLayer(click.pageX, click.pageY)) return;
  click.preventDefault();
  click.stopPropagation();
}

/** Intercepts click events, because the browser's buttons react to them even if another view has claimed the touch. */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  useEffect(() => {
    window.addEventListener('click', stopLateClick, true);
    return () => window.removeEventListener('click', stopLateClick, true);
  }, []);
  return children;
}
