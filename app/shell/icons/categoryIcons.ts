import { box, cut, disc, drawing, frame, line, poly, ring, type Shape, thickLine } from './shapes';

const BLACK = '#000';
const GREY = '#333';

export const HEART: Shape = 'M12 21C3 14 1 9.5 3.5 6C5.8 3 10 3.6 12 7C14 3.6 18.2 3 20.5 6C23 9.5 21 14 12 21Z';
/** Symbol for observation notes: a heart with an eye. */
export const HEEDWELL_MARK: readonly Shape[] = [cut(HEART, disc(12, 11.5, 4.2)), disc(12, 11.5, 2.2)];
const cross = (x: number, y: number, size: number): readonly Shape[] => [
  ...thickLine(size / 2.6, x - size / 2, y, x + size / 2, y),
  ...thickLine(size / 2.6, x, y - size / 2, x, y + size / 2),
];

export const activitiesIconXMLData = drawing(
  100,
  BLACK,
  disc(12, 4, 2.6),
  line(3, 7, 12, 10, 21, 7),
  thickLine(3, 12, 10, 12, 15),
  line(12, 15, 8, 22),
  line(12, 15, 16, 22),
);
export const bathingIconXMLData = drawing(
  200,
  BLACK,
  poly(2, 12, 22, 12, 20, 19, 4, 19),
  line(7, 19, 6, 21.5),
  line(17, 19, 18, 21.5),
  line(5, 12, 5, 4, 10, 4, 10, 6),
  disc(10, 9, 0.8),
  disc(12.5, 8, 0.8),
  disc(7.7, 8, 0.8),
);
export const callLightIconXMLData = drawing(
  200,
  BLACK,
  ring(12, 11, 5),
  box(9.8, 16.5, 4.4, 2),
  box(10.4, 19.3, 3.2, 1.8),
  line(12, 1.5, 12, 3.5),
  line(3, 11, 5, 11),
  line(19, 11, 21, 11),
  line(5.3, 4.3, 6.8, 5.8),
  line(18.7, 4.3, 17.2, 5.8),
);
export const cognitionIconXMLData = drawing(
  50,
  GREY,
  cut(
    'M12 2C18 2 20 6.5 20 10C20 14 17.5 15.5 17 18L17 22L8 22L8 19L5 19L5 15L3 14L5 10C5 5 7.5 2 12 2Z',
    disc(12, 10, 4.6),
  ),
  ring(12, 10, 3.2, 1.6),
  line(12, 5.9, 12, 7),
  line(12, 13, 12, 14.1),
  line(7.9, 10, 9, 10),
  line(15, 10, 16.1, 10),
);
export const dietaryIconXMLData = drawing(
  50,
  GREY,
  ring(12, 12, 6),
  disc(12, 12, 2.4),
  line(3, 9, 3, 21),
  line(1.6, 3, 1.6, 8, 4.4, 8, 4.4, 3),
  line(3, 3, 3, 8),
  poly(20.5, 3, 23, 6, 22.6, 13, 20.5, 13),
  line(21.4, 12, 21.4, 21),
);
export const dressingIconXMLData = drawing(
  200,
  BLACK,
  'M8 3C9.5 5.5 14.5 5.5 16 3L22 6.5L19.8 11L17.5 10L17.5 21L6.5 21L6.5 10L4.2 11L2 6.5Z',
);
export const groomingIconXMLData = drawing(
  50,
  GREY,
  box(2, 6, 20, 4),
  ...[3, 6.4, 9.8, 13.2, 16.6, 20].map((x) => box(x, 10, 1.8, 8)),
);
export const healthMonitoringIconXMLData = drawing(
  200,
  BLACK,
  frame(3, 2, 14, 20),
  cross(10, 8.5, 6),
  line(7, 14.5, 13, 14.5),
  line(7, 18, 11, 18),
  poly(15, 20, 15.6, 16.8, 21, 11.4, 23.2, 13.6, 17.8, 19),
);
export const houseKeepingIconXMLData = drawing(
  200,
  BLACK,
  poly(2, 11, 13, 11, 11.5, 21, 3.5, 21),
  line(3, 10.5, 4.5, 6.5, 10.5, 6.5, 12, 10.5),
  line(20, 2, 16.5, 15),
  poly(14.2, 14.5, 19.2, 15.8, 20, 22, 12.5, 22),
);
export const laundaryIconXMLData = drawing(
  200,
  BLACK,
  frame(4, 2, 16, 20),
  ring(12, 13.5, 4.6),
  box(5, 6.4, 14, 1.2),
  disc(7.6, 5, 0.9),
);
export const maintenanceIconXMLData = drawing(
  200,
  BLACK,
  thickLine(2.6, 7.5, 7.5, 20, 20),
  cut(disc(6, 6, 4), poly(0.5, 3.5, 3.5, 0.5, 6.8, 5.2, 5.2, 6.8)),
  thickLine(2.6, 4, 20, 13, 11),
  thickLine(1.4, 13, 11, 19.5, 4.5),
  poly(18.2, 4.2, 19.8, 2.6, 21.4, 4.2, 19.8, 5.8),
);
export const medicationIconXMLData = drawing(
  50,
  GREY,
  box(3, 2, 9, 3),
  frame(2, 6, 11, 16),
  cross(7.5, 14, 5),
  frame(15, 6, 8, 16, 1.4),
  disc(19, 10, 1.5),
  disc(19, 14, 1.5),
  disc(19, 18, 1.5),
);
export const mobilityIconXMLData = drawing(
  50,
  GREY,
  disc(13.5, 4, 2.4),
  thickLine(3.2, 11, 8, 8.5, 14),
  line(8.5, 14, 6, 22),
  line(9, 14.5, 12.5, 18, 12.5, 22),
  line(11, 8.5, 15, 12, 18, 12),
  line(18, 11, 18, 22),
);
export const petCareIconXMLData = drawing(
  200,
  BLACK,
  'M12 11C16 11 19 15.5 19 18.5C19 22 15 21.5 12 20.5C9 21.5 5 22 5 18.5C5 15.5 8 11 12 11Z',
  disc(4, 11, 2.3),
  disc(8.8, 5.6, 2.5),
  disc(15.2, 5.6, 2.5),
  disc(20, 11, 2.3),
);
export const safetyIconXMLData = drawing(
  200,
  BLACK,
  box(2, 19.5, 20, 2.5),
  poly(10.8, 2, 13.2, 2, 14.4, 7, 9.6, 7),
  poly(9.1, 9, 14.9, 9, 16.2, 13.5, 7.8, 13.5),
  poly(7.3, 15.5, 16.7, 15.5, 17.5, 18.5, 6.5, 18.5),
);
export const toiletingIconXMLData = drawing(
  200,
  BLACK,
  box(4, 2, 5.5, 10),
  'M4 13L21 13C21 17 18 19 14.5 19L15 22L7 22L7 18.5C5 17.5 4 15.5 4 13Z',
);
export const transportIconXMLData = drawing(
  50,
  GREY,
  poly(7, 6, 16, 6, 16, 16, 7, 16),
  cut(poly(17, 9, 20.5, 9, 23, 12.5, 23, 16, 17, 16), poly(18.2, 10.2, 20, 10.2, 21.5, 12.5, 18.2, 12.5)),
  ring(10.5, 17.5, 2.4, 1.2),
  ring(19.5, 17.5, 2.4, 1.2),
  line(2, 8, 5, 8),
  line(1.5, 11.5, 5, 11.5),
  line(2.5, 15, 5, 15),
);
export const treatmentIconXMLData = drawing(
  50,
  GREY,
  cut(box(2, 7, 20, 14), ...[box(10.9, 10, 2.2, 8), box(8, 12.9, 2.9, 2.2), box(13.1, 12.9, 2.9, 2.2)]),
  line(8, 6.5, 8, 3.5, 16, 3.5, 16, 6.5),
);
export const h4lIconXMLData = drawing(200, BLACK, HEEDWELL_MARK);
