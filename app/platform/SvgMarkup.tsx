import type { ReactNode } from 'react';
import { type JsxAST, parse, SvgAst } from 'react-native-svg';

interface Props {
  markup: string;
  size: number;
}

/** Cache of parsed icons, keyed by their markup. */
const parsed = new Map<string, JsxAST | null>();

function parseOnce(markup: string): JsxAST | null {
  const known = parsed.get(markup);
  if (known !== undefined) return known;
  const ast = parse(markup);
  parsed.set(markup, ast);
  return ast;
}

/** Renders SVG markup in a square, preserving its aspect ratio. */
export function SvgMarkup({ markup, size }: Props): ReactNode {
  return <SvgAst ast={parseOnce(markup)} override={{ width: size, height: size }} />;
}
