import type { ReactNode } from 'react';

interface Props {
  markup: string;
  size: number;
}

/** As an image, which the browser draws by itself and in which no script runs. */
export function SvgMarkup({ markup, size }: Props): ReactNode {
  return <img src={`data:image/svg+xml,${encodeURIComponent(markup)}`} width={size} height={size} alt="" />;
}
