import { PROMPT_USER } from '../../shell/texts/narcoticTexts';

/** Whether the caregiver must type details when selecting this entry of a choice list. */
export const asksForWords = (item: string): boolean => item.includes(PROMPT_USER);

/** Returns the display text of an entry, without its marker and any tab-separated fields after it. */
export const choiceText = (item: string): string => (item.split(PROMPT_USER)[0]?.split('\t')[0] ?? '').trim();
