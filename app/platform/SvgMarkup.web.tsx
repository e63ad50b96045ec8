import type { ReactNode } from 'react';

interface Props {
  markup: string;
  size: number;
}

/** Draws the markup as an image, in which the browser runs no scripts. */
export function SvgMarkup({ markup, size }: Props): ReactNode {
  return <img src={`data:image/svg+xml,${encodeURIComponent(markup)}`} width={size} height={size} alt="" />;
}
