import { box, cut, disc, frame, line, poly, type Shape, thickLine } from '../../shell/icons/shapes';

/** Shapes shared by several icons, drawn on a grid of 24 by 24 units. */
type Part = readonly Shape[];

/** Draws an arc clockwise. Angles are in degrees, starting at three o'clock. */
export function arc(x: number, y: number, r: number, from: number, to: number, thickness = 1.8): Part {
  const steps = Math.ceil((to - from) / 15);
  const points = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = ((from + ((to - from) * step) / steps) * Math.PI) / 180;
    return [x + r * Math.cos(angle), y + r * Math.sin(angle)];
  });
  return thickLine(thickness, ...points.flat());
}

/** Returns a line as a single shape so it can be cut out of another shape. */
export function groove(thickness: number, ...points: readonly (readonly [x: number, y: number])[]): Shape {
  const sides = points.map(([x, y], position) => {
    const [x1, y1] = points[position - 1] ?? [x, y];
    const [x2, y2] = points[position + 1] ?? [x, y];
    const before = Math.atan2(y - y1, x - x1);
    const after = Math.atan2(y2 - y, x2 - x);
    const [start, end] = [position === 0 ? after : before, position === points.length - 1 ? before : after];
    const middle = (start + end) / 2;
    const reach = thickness / 2 / Math.cos((end - start) / 2);
    return { x, y, dx: -Math.sin(middle) * reach, dy: Math.cos(middle) * reach };
  });
  return poly(
    ...sides.flatMap(({ x, y, dx, dy }) => [x + dx, y + dy]),
    ...[...sides].reverse().flatMap(({ x, y, dx, dy }) => [x - dx, y - dy]),
  );
}

export function plusSign(x: number, y: number, r: number, thickness: number): Shape {
  const t = thickness / 2;
  const upperRight = [x + t, y - r, x + t, y - t, x + r, y - t];
  const lowerRight = [x + r, y + t, x + t, y + t, x + t, y + r];
  const lowerLeft = [x - t, y + r, x - t, y + t, x - r, y + t];
  const upperLeft = [x - r, y - t, x - t, y - t, x - t, y - r];
  return poly(...upperRight, ...lowerRight, ...lowerLeft, ...upperLeft);
}

const badge = (...holes: readonly Shape[]): Shape => cut(disc(17.4, 17.4, 5.6), ...holes);

export const checkBadge = badge(groove(1.6, [14.6, 17.6], [16.6, 19.6], [20.2, 15.4]));
export const exclamationBadge = badge(box(16.6, 13.8, 1.6, 4.4), disc(17.4, 20.2, 0.95));
export const crossBadge = badge(
  'M15.9 14.8L17.4 16.3L18.9 14.8L20 15.9L18.5 17.4L20 18.9L18.9 20L17.4 18.5L15.9 20L14.8 18.9L16.3 17.4L14.8 15.9Z',
);

/** Calendar with room for a badge in the lower right corner. */
export const calendarBehindBadge: Part = [
  ...line(10, 20.5, 2.5, 20.5, 2.5, 4.5, 19.5, 4.5, 19.5, 10),
  ...line(2.5, 9, 19.5, 9),
  ...line(7, 2.4, 7, 6),
  ...line(15, 2.4, 15, 6),
];

export const documentBehindBadge: Part = [
  ...line(10, 21.5, 3, 21.5, 3, 2.5, 17, 2.5, 17, 10),
  ...line(6.5, 7, 13.5, 7),
  ...line(6.5, 11, 11, 11),
  ...line(6.5, 15, 9, 15),
];

export const calendar: Part = [
  frame(2.5, 4, 19, 18),
  box(4, 5.5, 16, 4),
  ...line(7.5, 2, 7.5, 5),
  ...line(16.5, 2, 16.5, 5),
];

export const clipboard: Part = [frame(3.5, 3.4, 17, 19.6), box(8.2, 1.4, 7.6, 4.2)];

/** The two hands of a clock. */
export const clockHands = (x: number, y: number, r: number): Part => line(x, y - r, x, y, x + r * 0.7, y + r * 0.45);
