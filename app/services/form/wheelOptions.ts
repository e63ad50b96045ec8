import { SITES } from '../../emar/bodySites';

export interface WheelOption {
  key: number;
  /** The text on the wheel, with the value to be stored in brackets. */
  value: string;
}

const numbered = (texts: readonly string[]): WheelOption[] =>
  texts.map((value, position) => ({ key: position + 1, value }));

/** On this wheel, the Services write "Novel" instead of "Navel". */
export const siteOptionListData = numbered(
  SITES.map((site, position) => `${site.replace('Navel', 'Novel')} (${position + 1})`),
);

export const bmOptionListData = numbered(['None(0)', 'Small(S)', 'Medium(M)', 'Large(L)', 'Extra Large(XL)']);

export function storedValueOf({ value }: WheelOption): string {
  return /\(([^)]*)\)/.exec(value)?.[1] ?? '';
}
