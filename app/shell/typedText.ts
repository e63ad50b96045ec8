import emojiRegex from 'emoji-regex';

/** Finds every emoji of a text, a family or a flag as one; a new pattern at each call, since it keeps its place. */
export function regexForEmoji(): RegExp {
  return emojiRegex();
}

/** What is kept of a text as it is typed: no emoji, and not the blank that it begins with. */
export function cleanTypedText(text: string): string {
  return text.replace(regexForEmoji(), '').replace(/^\s/, '');
}

/** Number keys have a comma beside the point, and both mean the point. */
export const withPoint = (text: string): string => text.replace(',', '.');

/**
 * Finds what can't stand in a server's address: blanks, signs but "." and ":", and everything beyond ASCII. `valid` is
 * true when the text must be refused.
 */
export function checkEmoji(text: string): { valid: boolean; regex: RegExp } {
  const regex = /[ !-\-/;-@[-`{-~\u0080-\uffff]/;
  return { valid: regex.test(text), regex };
}
