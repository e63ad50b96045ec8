import { expect, it } from 'vitest';

import { checkEmoji, regexForEmoji } from './typedText';

it.each([
  ['family', 'a\u{1F468}\u200D\u{1F469}\u200D\u{1F467}b', 'ab'],
  ['heart as text', '\u2764', '\u2764'],
  ['heart as picture', '\u2764\uFE0F', ''],
  ['keycap without its selector', '1\u20E3', '1\u20E3'],
  ['flag', '\u{1F1E9}\u{1F1EA}', ''],
  ['later emoji', '\u{1F971}', '\u{1F971}'],
])('%s', (_name, text, left) => {
  expect(text.replace(regexForEmoji(), '')).toBe(left);
});

it.each([
  ['10.0.2.2:8081', false],
  ['', false],
  ['a b', true],
  ['a,b', true],
  ['a/b', true],
  ['caf\u00e9', true],
  ['\u{1F600}', true],
])('rejects the address "%s": %s', (text, isRefused) => {
  expect(checkEmoji(text).valid).toBe(isRefused);
});
