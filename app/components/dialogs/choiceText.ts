import { PROMPT_USER } from '../../shell/texts/narcoticTexts';

/** Whether an entry of a choice list is complete only with words of the user's own. */
export const asksForWords = (item: string): boolean => item.includes(PROMPT_USER);

/** An entry as the user reads it: without its mark, and without the fields that can follow a tab. */
export const choiceText = (item: string): string => (item.split(PROMPT_USER)[0]?.split('\t')[0] ?? '').trim();
