/** SVG path data on a 24-unit grid, limited to absolute move, line, curve and close commands. */
export type Shape = string;

const CURVE = 0.5523;

type Point = readonly [x: number, y: number];

function pairs(numbers: readonly number[]): Point[] {
  return Array.from({ length: numbers.length / 2 }, (_, place) => [
    numbers[2 * place] ?? 0,
    numbers[2 * place + 1] ?? 0,
  ]);
}

function isClockwise(points: readonly Point[]): boolean {
  const [lastX, lastY] = points.at(-1) ?? [0, 0];
  let [x, y, area] = [lastX, lastY, 0];
  for (const [nextX, nextY] of points) {
    area += x * nextY - nextX * y;
    [x, y] = [nextX, nextY];
  }
  return area > 0;
}

/** Shapes without holes, drawn clockwise. Several of them can be merged into one path, even if they overlap. */
const SOLID = new Set<Shape>();

function solidShape(shape: Shape): Shape {
  SOLID.add(shape);
  return shape;
}

const rounded = (number: number): number => Math.round(number * 1000) / 1000;

/** Creates a polygon that is drawn clockwise, regardless of the order of its points. */
export function poly(...numbers: readonly number[]): Shape {
  const points = pairs(numbers.map(rounded));
  if (!isClockwise(points)) points.reverse();
  return solidShape(`M${points.map((point) => point.join(' ')).join('L')}Z`);
}

export function disc(centerX: number, centerY: number, r: number): Shape {
  const c = r * CURVE;
  const [left, nearLeft, x, nearRight, right] = [-r, -c, 0, c, r].map((step) => rounded(centerX + step));
  const [top, nearTop, y, nearBottom, bottom] = [-r, -c, 0, c, r].map((step) => rounded(centerY + step));
  return solidShape(
    `M${left} ${y}C${left} ${nearTop} ${nearLeft} ${top} ${x} ${top}` +
      `C${nearRight} ${top} ${right} ${nearTop} ${right} ${y}` +
      `C${right} ${nearBottom} ${nearRight} ${bottom} ${x} ${bottom}` +
      `C${nearLeft} ${bottom} ${left} ${nearBottom} ${left} ${y}Z`,
  );
}

export function box(x: number, y: number, width: number, height: number): Shape {
  return poly(x, y, x + width, y, x + width, y + height, x, y + height);
}

/** Cuts holes into a shape. */
export function cut(shape: Shape, ...holes: readonly Shape[]): Shape {
  return shape + holes.join('');
}

export function ring(x: number, y: number, r: number, thickness = 1.8): Shape {
  return cut(disc(x, y, r), disc(x, y, r - thickness));
}

export function frame(x: number, y: number, width: number, height: number, thickness = 1.8): Shape {
  return cut(
    box(x, y, width, height),
    box(x + thickness, y + thickness, width - 2 * thickness, height - 2 * thickness),
  );
}

/** Creates a line through the points, with the default thickness. */
export function line(...points: readonly number[]): readonly Shape[] {
  return thickLine(1.8, ...points);
}

export function thickLine(thickness: number, ...points: readonly number[]): readonly Shape[] {
  const half = thickness / 2;
  const shapes: Shape[] = [];
  for (let position = 0; position + 3 < points.length; position += 2) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = points.slice(position, position + 4);
    const length = Math.hypot(x2 - x1, y2 - y1);
    const [dx, dy] = [(-(y2 - y1) / length) * half, ((x2 - x1) / length) * half];
    shapes.push(poly(x1 + dx, y1 + dy, x2 + dx, y2 + dy, x2 - dx, y2 - dy, x1 - dx, y1 - dy));
    shapes.push(disc(x1, y1, half), disc(x2, y2, half));
  }
  return shapes;
}

/** Creates an SVG document in one color, scaled so that the 24 units of the grid span `size`. */
export function drawing(
  size: number | readonly [width: number, height: number],
  color: string,
  ...shapes: readonly (Shape | readonly Shape[])[]
): string {
  return coloredDrawing(size, [color, ...shapes]);
}

export function coloredDrawing(
  size: number | readonly [width: number, height: number],
  ...layers: readonly (readonly [color: string, ...shapes: (Shape | readonly Shape[])[]])[]
): string {
  const [width, height] = typeof size === 'number' ? [size, size] : size;
  // The longer side spans the whole grid. The drawing is centered along the shorter side.
  const unit = Math.max(width, height) / 24;
  const [wide, high] = [width / unit, height / unit];
  const groups = layers.map(([color, ...shapes]) => {
    const solid: Shape[] = [];
    const paths: string[] = [];
    for (const shape of shapes.flat()) {
      if (SOLID.has(shape)) solid.push(shape);
      else paths.push(`<path fill-rule="evenodd" d="${shape}"/>`);
    }
    if (solid.length > 0) paths.push(`<path d="${solid.join('')}"/>`);
    return `<g fill="${color}">${paths.join('')}</g>`;
  });
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" preserveAspectRatio="xMidYMid" width="${width}" height="${height}" ` +
    `viewBox="${(24 - wide) / 2} ${(24 - high) / 2} ${wide} ${high}">${groups.join('')}</svg>`
  );
}

/** Caches the icon for each color, so that it is only drawn once. */
export function inColors(draw: (color: string) => string): (color: string) => string {
  const drawn = new Map<string, string>();
  return (color) => {
    const icon = drawn.get(color) ?? draw(color);
    drawn.set(color, icon);
    return icon;
  };
}
