import { expect, it } from 'vitest';

import { choiceText } from './choiceText';

it.each([
  ['Pulse <60', 'Pulse <60'],
  ['Other <PromptUser>', 'Other'],
  ['Other\t7 <PromptUser>', 'Other'],
])('shows the entry "%s" as "%s"', (item, expected) => {
  expect(choiceText(item)).toBe(expected);
});
