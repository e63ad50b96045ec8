import type { ReactNode } from 'react';
import { SvgXml } from 'react-native-svg';

interface Props {
  markup: string;
  size: number;
}

/** Draws SVG markup in a square, keeping its proportions. */
export function SvgMarkup({ markup, size }: Props): ReactNode {
  return <SvgXml xml={markup} width={size} height={size} />;
}
