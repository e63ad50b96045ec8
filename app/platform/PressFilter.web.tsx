import { type ReactNode, useEffect } from 'react';

import { isForGoneLayer } from './latePresses';

/** One by keyboard or screen reader has no place, and always counts. */
function stopLateClick(click: MouseEvent): void {
  if (click.detail === 0 || !isForGoneLayer(click.pageX, click.pageY)) return;
  click.preventDefault();
  click.stopPropagation();
}

/** The browser's buttons go by the click, whoever has taken the touch. */
export function PressFilter({ children }: { children: ReactNode }): ReactNode {
  useEffect(() => {
    window.addEventListener('click', stopLateClick, true);
    return () => window.removeEventListener('click', stopLateClick, true);
  }, []);
  return children;
}
