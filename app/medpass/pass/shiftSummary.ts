import type { PassLists, ShiftSummaryType } from '../types';

interface Summary {
  list: keyof Omit<PassLists, 'commDateTime'>;
  title: string;
}

/** List and title of each section of the shift summary. */
export const SHIFT_SUMMARY: Readonly<Record<ShiftSummaryType, Summary>> = {
  givenNotGiven: { list: 'givenNotGivenList', title: 'Given/Not Given' },
  futureDue: { list: 'futureMedications', title: 'Future Due' },
  onHold: { list: 'onHoldList', title: 'On Hold' },
  recentDC: { list: 'recentDCList', title: 'Recent DC' },
};
