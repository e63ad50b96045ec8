import emojiRegex from 'emoji-regex';

/** Matches every emoji, a family or a flag as one. Always a new pattern, since a used one keeps its position. */
export function regexForEmoji(): RegExp {
  return emojiRegex();
}

/** Removes emoji and a leading space from a text while it is typed. */
export function cleanTypedText(text: string): string {
  return text.replace(regexForEmoji(), '').replace(/^\s/, '');
}

/** Number keyboards have a comma next to the point. Both mean a decimal point. */
export const withPoint = (text: string): string => text.replace(',', '.');

/**
 * Finds characters that can't be part of a server's address: spaces, symbols except "." and ":", and everything beyond
 * ASCII. Caution: `valid` is true if the text is invalid.
 */
export function checkEmoji(text: string): { valid: boolean; regex: RegExp } {
  const regex = /[ !-\-/;-@[-`{-~\u0080-\uffff]/;
  return { valid: regex.test(text), regex };
}
