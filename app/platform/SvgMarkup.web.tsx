import type { ReactNode } from 'react';

interface Props {
  markup: string;
  size: number;
}

/** Renders the markup as an image, so that the browser doesn't run any scripts in it. */
export function SvgMarkup({ markup, size }: Props): ReactNode {
  return <img src={`data:image/svg+xml,${encodeURIComponent(markup)}`} width={size} height={size} alt="" />;
}
