import { box, disc, drawing, thickLine } from '../../shell/icons/shapes';

/** The signs on buttons, in the colour of the button's text. */
export const closeIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.2, 5, 5, 19, 19), thickLine(2.2, 19, 5, 5, 19));

export const checkIcon = (colour: string): string => drawing(200, colour, thickLine(2.6, 4, 12.5, 9.5, 18, 20, 6.5));

export const backArrowIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.2, 20, 12, 4.5, 12), thickLine(2.2, 11, 5, 4, 12, 11, 19));

export const leftChevronIcon = (colour: string): string =>
  drawing(200, colour, thickLine(2.4, 15.5, 4, 7.5, 12, 15.5, 20));

export const questionIcon = drawing(
  200,
  '#fff',
  thickLine(3, 7, 8, 8.5, 5, 12, 3.8, 15.5, 5, 17, 8, 15.5, 11, 12, 13.2, 12, 15.8),
  disc(12, 20.5, 1.9),
);

export const exclamationIcon = drawing(200, '#fff', thickLine(3.4, 12, 3.5, 12, 14.5), disc(12, 20, 2.1));

export const bulletedListIcon = (colour: string): string =>
  drawing(
    200,
    colour,
    [5, 12, 19].flatMap((y) => [disc(3.5, y, 1.8), box(8, y - 1.1, 14, 2.2)]),
  );

export const gridIcon = (colour: string): string =>
  drawing(
    200,
    colour,
    [3, 13].flatMap((x) => [box(x, 3, 8, 8), box(x, 13, 8, 8)]),
  );
