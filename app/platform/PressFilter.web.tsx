import { type ReactNode, useEffect } from 'react';

import { isForGoneLayer } from './latePresses';

/** A click by keyboard or screen reader has no position, and always counts. */
function stopLateClick(click: MouseEvent): void {
  if (click.detail === 0 || !isForGoneLayer(click.pageX, click.pageY)) return;
  click.preventDefault();
  click.stopPropagation();
}

/** Listens for clicks, since the browser's buttons react to these even if another view has taken the touch. */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  useEffect(() => {
    window.addEventListener('click', stopLateClick, true);
    return () => window.removeEventListener('click', stopLateClick, true);
  }, []);
  return children;
}
