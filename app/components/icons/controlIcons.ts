import { drawing, thickLine } from '../../shell/icons/shapes';

/** The signs on buttons, in the colour of the button's text. */
export const closeIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.2, 5, 5, 19, 19), thickLine(2.2, 19, 5, 5, 19));

export const checkIcon = (colour: string): string => drawing(200, colour, thickLine(2.6, 4, 12.5, 9.5, 18, 20, 6.5));

export const backArrowIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.2, 20, 12, 4.5, 12), thickLine(2.2, 11, 5, 4, 12, 11, 19));

export const leftChevronIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.4, 15.5, 4, 7.5, 12, 15.5, 20));
