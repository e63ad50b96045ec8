import type { PassLists, ShiftSummaryType } from '../types';

interface Summary {
  list: keyof Omit<PassLists, 'commDateTime'>;
  title: string;
}

/** The lists of the shift summary: what has happened in the shift, and what is still to come. */
export const SHIFT_SUMMARY: Readonly<Record<ShiftSummaryType, Summary>> = {
  givenNotGiven: { list: 'givenNotGivenList', title: 'Given/Not Given' },
  futureDue: { list: 'futureMedications', title: 'Future Due' },
  onHold: { list: 'onHoldList', title: 'On Hold' },
  recentDC: { list: 'recentDCList', title: 'Recent DC' },
};
