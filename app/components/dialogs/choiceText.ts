import { PROMPT_USER } from '../../shell/texts/narcoticTexts';

/** Whether the caregiver must type details for this entry of a choice list. */
export const asksForWords = (item: string): boolean => item.includes(PROMPT_USER);

/** The part of an entry that is shown: without its mark and without the fields that can follow a tab. */
export const choiceText = (item: string): string => (item.split(PROMPT_USER)[0]?.split('\t')[0] ?? '').trim();
