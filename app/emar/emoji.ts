import emojiRegex from 'emoji-regex';

/** Finds every emoji of a text, a family or a flag as one; a new pattern at each call, since it keeps its place. */
export function regexForEmoji(): RegExp {
  return emojiRegex();
}

/** Whatever can't stand in a server's address: blanks, signs but "." and ":", and everything beyond ASCII. */
const NO_ADDRESS = /[ !-\-/;-@[-`{-~\u0080-\uffff]/;

/** `valid` is true when the text holds something that must be refused. */
export function checkEmoji(text: string): { valid: boolean; regex: RegExp } {
  return { valid: NO_ADDRESS.test(text), regex: NO_ADDRESS };
}

/** A time of the 12-hour clock without the "0" before it. */
export function removeLeadingZeros(text: string): string {
  return text.replace(/^0+/, '');
}
