import emojiRegex from 'emoji-regex';

/**
 * Creates a regex that matches all emoji, including combined ones such as families and flags. Don't share it: a global
 * regex keeps its last position.
 */
export function regexForEmoji(): RegExp {
  return emojiRegex();
}

/** Removes emoji and a leading space from typed text. */
export function cleanTypedText(text: string): string {
  return text.replace(regexForEmoji(), '').replace(/^\s/, '');
}

/** Replaces a decimal comma with a point, because some number keyboards have both. */
export const withPoint = (text: string): string => text.replace(',', '.');

/**
 * Looks for characters that aren't allowed in a server address: spaces, symbols except "." and ":", and non-ASCII
 * characters. Caution: `valid` is true if the text is invalid.
 */
export function checkEmoji(text: string): { valid: boolean; regex: RegExp } {
  const regex = /[ !-\-/;-@[-`{-~\u0080-\uffff]/;
  return { valid: regex.test(text), regex };
}
