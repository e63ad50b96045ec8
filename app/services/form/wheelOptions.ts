import { SITES } from '../../emar/bodySites';

export interface WheelOption {
  key: number;
  /** Text on the wheel. The value to store is in parentheses, as in "Small(S)". */
  value: string;
}

const numbered = (texts: readonly string[]): WheelOption[] =>
  texts.map((value, position) => ({ key: position + 1, value }));

/** "Novel" is intentional. The Services use this spelling for "Navel" on their wheel. */
export const siteOptionListData = numbered(
  SITES.map((site, position) => `${site.replace('Navel', 'Novel')} (${position + 1})`),
);

export const bmOptionListData = numbered(['None(0)', 'Small(S)', 'Medium(M)', 'Large(L)', 'Extra Large(XL)']);

export function storedValueOf({ value }: WheelOption): string {
  return /\(([^)]*)\)/.exec(value)?.[1] ?? '';
}
