import { box, cut, disc, drawing, frame, inColors, line, ring, thickLine } from '../../shell/icons/shapes';
import { arc, groove, plusSign } from './signs';

/** Icons for buttons, in the color of the button's text. */
export const closeIcon = inColors((color) =>
  drawing(200, color, thickLine(2.2, 5, 5, 19, 19), thickLine(2.2, 19, 5, 5, 19)),
);

export const checkIcon = inColors((color) => drawing(200, color, thickLine(2.6, 4, 12.5, 9.5, 18, 20, 6.5)));

export const backArrowIcon = inColors((color) =>
  drawing(200, color, thickLine(2.2, 20, 12, 4.5, 12), thickLine(2.2, 11, 5, 4, 12, 11, 19)),
);

export const leftChevronIcon = inColors((color) => drawing(200, color, thickLine(2.4, 15.5, 4, 7.5, 12, 15.5, 20)));

export const questionIcon = drawing(
  200,
  '#fff',
  thickLine(3, 7, 8, 8.5, 5, 12, 3.8, 15.5, 5, 17, 8, 15.5, 11, 12, 13.2, 12, 15.8),
  disc(12, 20.5, 1.9),
);

export const exclamationIcon = drawing(200, '#fff', thickLine(3.4, 12, 3.5, 12, 14.5), disc(12, 20, 2.1));

export const bulletedListIcon = inColors((color) =>
  drawing(
    200,
    color,
    [5, 12, 19].flatMap((y) => [disc(3.5, y, 1.8), box(8, y - 1.1, 14, 2.2)]),
  ),
);

export const gridIcon = inColors((color) =>
  drawing(
    200,
    color,
    [3, 13].flatMap((x) => [box(x, 3, 8, 8), box(x, 13, 8, 8)]),
  ),
);

export const keyIcon = drawing(
  200,
  '#000',
  ring(7.5, 12, 5),
  thickLine(2.2, 12.5, 12, 22, 12),
  thickLine(2.2, 18, 12, 18, 16),
  thickLine(2.2, 21.5, 12, 21.5, 15),
);

export const noteIcon = drawing(
  200,
  '#000',
  frame(4, 2.5, 16, 19),
  thickLine(1.6, 7.5, 8, 16.5, 8),
  thickLine(1.6, 7.5, 12, 16.5, 12),
  thickLine(1.6, 7.5, 16, 13, 16),
);

export const infoIcon = drawing(200, '#000', ring(12, 12, 10), disc(12, 7.2, 1.5), thickLine(2.4, 12, 11.2, 12, 17));

export const plusCircleIcon = inColors((color) => drawing(200, color, ring(12, 12, 10), plusSign(12, 12, 5.5, 2.2)));

export const checkCircleIcon = inColors((color) =>
  drawing(200, color, cut(disc(12, 12, 11), groove(2.4, [6.4, 12.6], [10.4, 16.6], [17.6, 8.4]))),
);

export const exclamationCircleIcon = inColors((color) =>
  drawing(200, color, cut(disc(12, 12, 11), box(10.7, 5.6, 2.6, 7.8), disc(12, 17, 1.6))),
);

const eye = [arc(12, 18, 11.5, 213, 327), arc(12, 6, 11.5, 33, 147), disc(12, 12, 3.4)];

export const eyeIcon = drawing(200, '#666', ...eye);

export const crossedEyeIcon = drawing(200, '#666', ...eye, thickLine(2, 4, 20, 20, 4));

export const rightChevronIcon = inColors((color) => drawing(200, color, thickLine(2.4, 8.5, 4, 16.5, 12, 8.5, 20)));

/** Barcode between the corners of a camera viewfinder. */
export const scanIcon = inColors((color) =>
  drawing(
    200,
    color,
    ...[5.5, 8.3, 10.2, 12.6, 15, 17.2].map((x, position) => box(x, 7, position % 2 === 0 ? 1.6 : 0.9, 10)),
    line(1.5, 6, 1.5, 2, 6, 2),
    line(18, 2, 22.5, 2, 22.5, 6),
    line(22.5, 18, 22.5, 22, 18, 22),
    line(6, 22, 1.5, 22, 1.5, 18),
  ),
);
