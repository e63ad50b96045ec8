export interface WheelOption {
  key: number;
  /** What is stored stands in brackets. */
  value: string;
}

const numbered = (texts: readonly string[]): WheelOption[] =>
  texts.map((value, position) => ({ key: position + 1, value }));

const SITES = [
  'Abdomen Left Above Novel',
  'Abdomen Right Above Novel',
  'Abdomen Left Below Novel',
  'Abdomen Right Below Novel',
  'Arm Left Upper',
  'Arm Right Upper',
  'Buttocks Upper Left',
  'Buttocks Upper Right',
  'Thigh Front Left',
  'Thigh Front Right',
  'Back Upper Left',
  'Back Upper Right',
  'Back Lower Left',
  'Back Lower Right',
  'Chest Upper Left',
  'Chest Upper Right',
  'Nostril Left',
  'Nostril Right',
  'Ear Behind Left',
  'Ear Behind Right',
  'Wrist Left',
  'Wrist Right',
  'Other',
];

export const siteOptionListData = numbered(SITES.map((site, position) => `${site} (${position + 1})`));

export const bmOptionListData = numbered(['None(0)', 'Small(S)', 'Medium(M)', 'Large(L)', 'Extra Large(XL)']);

export function storedValueOf({ value }: WheelOption): string {
  return /\(([^)]*)\)/.exec(value)?.[1] ?? '';
}
